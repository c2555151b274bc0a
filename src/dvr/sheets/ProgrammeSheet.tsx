// Offers to record one programme, or to change, watch or stop what records it already.

import { clockTime } from '../../ui/clock'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { formatDayTime } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { type RegisterBack, useBackStep } from '../controls/useBackStep'
import { compact } from '../readers'
import type { DvrSchedule } from '../records'
import { isSeriesRule } from '../series'
import type { DvrProgrammeTarget } from '../targets'
import { formatDurationMs } from '../words'
import { SheetActions, SheetBody, SheetFrame, SheetHeader, SheetText } from './SheetFrame'
import { ConflictWarning, type DefaultPads, type TimerOptions, TimerOptionsView, useTimerOptions } from './TimerOptions'

/** The programme with what the viewer chose about it. */
export type DvrProgrammeChoice = TimerOptions &
  Pick<DvrSchedule, 'title' | 'seriesTitle' | 'description' | 'startMs' | 'endMs'>

export type ProgrammeSheetProps = DefaultPads & {
  target: DvrProgrammeTarget
  schedules: readonly DvrSchedule[]
  /** How many streams the source allows at once; null when it doesn't say. */
  maxConnections: number | null
  onSchedule(choice: DvrProgrammeChoice): void
  onUpdateSchedule(id: string, changes: TimerOptions): void
  onCancelSchedule(id: string): void
  onStopRecording?(recordingId: string): void
  onWatchRecording?(recordingId: string): void
  onWatchLive?(): void
  onClose(): void
  registerBack: RegisterBack
}

/**
 * An action without `run` just closes the sheet, as Close does.
 */
type Action = { label: string; run?(): void }

/**
 * Reads from the target whether the programme is new, scheduled or being recorded, and draws
 * heading, options and buttons to match. Changes to the options stay in this sheet until a button
 * hands them to the caller; closing or going back discards them.
 */
export function ProgrammeSheet(props: ProgrammeSheetProps) {
  const { target, schedules, maxConnections, onClose } = props
  const { programme, existing, channelName } = target
  // The props serve as the default pads here, used where no timer exists yet.
  const [options, change] = useTimerOptions(existing, props)
  const { first, onFocus } = useFirstFocus()
  useBackStep(props.registerBack, onClose)

  const { title, startMs, endMs, description } = programme
  // Shows at least one minute: a programme from 0 to 20,000 ms counts as 60,000, and so does one
  // whose end lies before its start.
  const duration = formatDurationMs(Math.max(60_000, endMs - startMs))
  const isRecording = existing?.status === 'recording'
  // Built anew on each render, so the button that saves or schedules sends the options now on
  // show.
  const actions = actionsOf(props, options)
  return (
    <SheetFrame size="programme" onFocus={onFocus}>
      <SheetHeader
        logo={{ label: channelName, uri: target.channelLogo }}
        kicker={`${stateOf(target)}  ·  ${channelName}`}
        live={isRecording}
        title={title}
        titleLines={2}
        meta={`${formatDayTime(startMs)} – ${clockTime(endMs)}  ·  ${duration}`}
      />
      <SheetBody>
        {description ? <SheetText kind="description">{description}</SheetText> : null}
        <ConflictWarning
          schedules={schedules}
          maxConnections={maxConnections}
          candidate={{ ...options, id: existing?.id ?? 'candidate', sourceId: target.sourceId, startMs, endMs }}
        />
        {!isRecording && <TimerOptionsView options={options} channelName={channelName} onChange={change} />}
      </SheetBody>
      <SheetActions>
        {[...actions, { label: 'Close' }].map(({ label, run }: Action, index) => (
          <DvrButton
            key={label}
            ref={index === 0 ? first : undefined}
            label={label}
            primary={index === 0 && label !== 'Close' && label !== 'Stop recording'}
            onPress={() => {
              // Runs before onClose, so the caller has the viewer's choice by the time the sheet
              // goes away. Both happen in the same press; nothing here waits for a result.
              run?.()
              onClose()
            }}
          />
        ))}
      </SheetActions>
    </SheetFrame>
  )
}

/**
 * A timer's state wins over the clock: a programme that is on now but already being recorded reads
 * RECORDING NOW, not ON NOW. Timers with another status count as if there were none.
 */
function stateOf({ existing, isLiveNow }: DvrProgrammeTarget): string {
  if (existing?.status === 'recording') return 'RECORDING NOW'
  if (existing?.status === 'scheduled') return 'SCHEDULED'
  return isLiveNow ? 'ON NOW' : 'UPCOMING'
}

/** The first one gets the focus. */
function actionsOf(props: ProgrammeSheetProps, options: TimerOptions): Action[] {
  const { existing, isLiveNow, programme } = props.target
  const recordingId = existing?.status === 'recording' ? existing.recordingId : undefined
  if (recordingId !== undefined) {
    // Taken out as constants so that the check for onWatchRecording still holds inside the
    // function that runs later. Without that handler, Stop recording comes first and gets the
    // focus, but the sheet doesn't draw it as primary.
    const { onWatchRecording, onStopRecording } = props
    return [
      ...(onWatchRecording ? [{ label: 'Watch from start', run: () => onWatchRecording(recordingId) }] : []),
      { label: 'Stop recording', run: () => onStopRecording?.(recordingId) },
    ]
  }
  // Both actions work on the timer's own id, so saving changes the existing timer and adds no
  // second one.
  if (existing?.status === 'scheduled') {
    return [
      { label: 'Save changes', run: () => props.onUpdateSchedule(existing.id, options) },
      { label: 'Cancel recording', run: () => props.onCancelSchedule(existing.id) },
    ]
  }
  const { title, description, startMs, endMs } = programme
  // The options are joined with the programme's own times; the pads stay separate minutes and
  // aren't worked into startMs or endMs. The title doubles as seriesTitle when the repeat rule is
  // a series rule.
  const choice = compact<DvrProgrammeChoice>({
    ...options,
    title,
    description,
    startMs,
    endMs,
    seriesTitle: isSeriesRule(options) ? title : undefined,
  })
  const { onWatchLive } = props
  // Starting now and scheduling for later go through the same onSchedule; the label alone differs.
  // Watch live needs both a programme that is on and a caller that can show it.
  return [
    { label: isLiveNow ? 'Start recording' : 'Schedule recording', run: () => props.onSchedule(choice) },
    ...(isLiveNow && onWatchLive ? [{ label: 'Watch live', run: onWatchLive }] : []),
  ]
}
