/*
 * Names the callbacks through which the cards hand a press to the screen around them; some take
 * the whole record, others just its id or a title.
 */
import type { DvrRecording, DvrSchedule } from '../records'

export type RecordingActions = {
  onNewManual(): void
  onRefresh(): void
  onOpenDvrSettings(): void
  onPlayRecording(recording: DvrRecording): void
  onStopRecording(recordingId: string): void
  onDeleteRecording(recording: DvrRecording): void
  onRetrySchedule(scheduleId: string): void
  onCancelSchedule(scheduleId: string): void
  onEditSchedule(schedule: DvrSchedule): void
  onDismissFailedSchedule(scheduleId: string): void
  onClearFailedSchedules(): void
  onFindNextAiring(title: string): void
}
