// Timers that are still to come, that try again, or that went wrong.

import { clockTime } from '../../ui/clock'
import { formatDayTime } from '../controls/choices'
import type { DvrRecording, DvrSchedule } from '../records'
import { formatDurationMs, formatRepeatRule } from '../words'
import type { RecordingActions } from './actions'
import { Card, ItemButton } from './cards'
import { failure, failureReason, reconnecting } from './lists'

/**
 * The time comes from the parent, so a countdown or the end of an airing shows only when the
 * parent draws with a newer `nowMs`.
 */
type ScheduleProps = RecordingActions & { schedule: DvrSchedule; nowMs: number }

/**
 * Channel, reason and countdown are joined into a single line, so all of it gets the colour that
 * `attention` gives to the first line.
 */
export function ReconnectingCard({ schedule, nowMs, onRetrySchedule, onCancelSchedule }: ScheduleProps) {
  const { id, title, channelName } = schedule
  const { pill, reason, countdown } = reconnecting(schedule, nowMs)
  return (
    <Card
      attention
      channel={schedule}
      title={title}
      pill={pill}
      lines={[[channelName, reason, countdown].join('  ·  ')]}
    >
      <ItemButton item={`rec-retry:${id}`} primary label="Retry now" onPress={() => onRetrySchedule(id)} />
      <ItemButton item={`rec-retry-cancel:${id}`} label="Cancel" onPress={() => onCancelSchedule(id)} />
    </Card>
  )
}

/**
 * Offers what fits the failure and highlights exactly one answer: Resume while the programme is on
 * air, otherwise the partial recording, then the storage, then the next airing. Each `primary`
 * rules out the answers before it, so a new button has to be worked into those after it. With full
 * storage, no partial and the airing over, Fix storage is highlighted and Find next airing is
 * plain.
 */
export function FailedCard({
  schedule,
  nowMs,
  recordings,
  ...actions
}: ScheduleProps & { recordings: readonly DvrRecording[] }) {
  const { id, title, channelName } = schedule
  const { isAiring, isStorage, partial } = failure(schedule, recordings, nowMs)
  // Undefined without a partial recording; the second line and the Watch button both check for
  // that before they show it.
  const captured = partial && formatDurationMs(partial.durationMs)
  return (
    <Card
      attention
      channel={schedule}
      title={title}
      pill={isAiring ? 'INTERRUPTED' : 'MISSED / FAILED'}
      lines={[
        `${channelName}  ·  ${failureReason(schedule)}`,
        timesOf(schedule) + (captured ? `  ·  ${captured} captured` : ''),
      ]}
    >
      {isAiring && (
        <ItemButton
          item={`failed-resume:${id}`}
          primary
          label="Resume now"
          onPress={() => actions.onRetrySchedule(id)}
        />
      )}
      {partial && (
        <ItemButton
          item={`failed-watch:${id}`}
          primary={!isAiring}
          label={`Watch partial (${captured})`}
          onPress={() => actions.onPlayRecording(partial)}
        />
      )}
      {isStorage && (
        <ItemButton
          item={`failed-storage:${id}`}
          primary={!isAiring && !partial}
          label="Fix storage…"
          onPress={actions.onOpenDvrSettings}
        />
      )}
      {!isAiring && (
        <ItemButton
          item={`failed-next:${id}`}
          primary={!partial && !isStorage}
          label="Find next airing"
          onPress={() => actions.onFindNextAiring(schedule.seriesTitle ?? title)}
        />
      )}
      <ItemButton item={`failed-dismiss:${id}`} label="Dismiss" onPress={() => actions.onDismissFailedSchedule(id)} />
    </Card>
  )
}

/**
 * Nothing on this card depends on the current time, so it does without `nowMs` and need not be
 * drawn again as the clock moves on.
 */
export function ScheduledCard({ schedule, onEditSchedule, onCancelSchedule }: Omit<ScheduleProps, 'nowMs'>) {
  const { id, title, channelName, repeat } = schedule
  // The separator is part of the rule's text, so a timer that runs once ends without a dangling
  // dot.
  const rule = repeat === 'once' ? '' : `  ·  ${formatRepeatRule(repeat)}`
  return (
    <Card channel={schedule} title={title} lines={[`${channelName}  ·  ${timesOf(schedule)}${rule}`]}>
      <ItemButton item={`sched-edit:${id}`} label="Edit" onPress={() => onEditSchedule(schedule)} />
      <ItemButton item={`sched-cancel:${id}`} label="Cancel" onPress={() => onCancelSchedule(id)} />
    </Card>
  )
}

/**
 * These are the programme's own times: with padding, the recording may begin earlier and end later
 * than shown. The end is given by its clock time alone, even when the programme runs past
 * midnight.
 */
function timesOf({ startMs, endMs }: DvrSchedule): string {
  return `${formatDayTime(startMs)} – ${clockTime(endMs)}`
}
