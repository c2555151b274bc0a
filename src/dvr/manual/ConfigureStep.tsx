/*
 * Shows the timer that is about to be saved and turns it into a request. Title, start and length
 * are part of the step state and change through `move`, while the remaining options are held by
 * the parent and change through `onOptions`. Saving merges both with the channel, hands the result
 * to `onSave` and closes the sheet. Only a custom timer gets fields for title, start and length.
 */
import { clockTime } from '../../ui/clock'
import { formatDayTime, LENGTH_OPTIONS, nextIn } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { DvrField } from '../controls/DvrField'
import { FocusRow } from '../controls/FocusRow'
import { compact } from '../readers'
import type { DvrChannelRef, DvrSchedule, DvrScheduleRequest } from '../records'
import { isSeriesRule } from '../series'
import { SheetActions, SheetBody, SheetHeader, SheetSection, SheetText } from '../sheets/SheetFrame'
import { ConflictWarning, type TimerOptions, TimerOptionsView } from '../sheets/TimerOptions'
import { formatDurationMs } from '../words'
import type { StepProps } from './stepProps'
import { movedStart } from './steps'

const MINUTE_MS = 60_000

/**
 * Minutes to add to the start; 1440 is 24 × 60. `movedStart` also receives the current time with
 * each press.
 */
const MOVES = [
  { label: '-15m', minutes: -15 },
  { label: '+15m', minutes: 15 },
  { label: '+1h', minutes: 60 },
  { label: '+1 day', minutes: 1440 },
]

type Props = StepProps & {
  channel: DvrChannelRef
  /**
   * Null for a new timer. Otherwise its id goes along with the save, and Delete takes the place of
   * Back.
   */
  editing: DvrSchedule | null
  options: TimerOptions
  maxConnections: number | null
  onOptions(changes: Partial<TimerOptions>): void
  onSave(request: DvrScheduleRequest, id: string | null): void
  onDelete(id: string): void
}

/** When, what and how often: the last step before a timer is saved. */
export function ConfigureStep(props: Props) {
  const { state, move, first, nowMs, schedules, channel, editing, options, maxConnections, onClose } = props
  const { title, description, startMs, lengthMin, custom } = state
  // The end is derived and never stored, so moving the start keeps the length: 20:00 with 90
  // minutes ends at 21:30, and an hour later at 22:30.
  const endMs = startMs + lengthMin * MINUTE_MS
  const length = formatDurationMs(lengthMin * MINUTE_MS)
  const change = (changes: Partial<typeof state>) => move({ to: 'change', changes })
  // The fields named after the two spreads win over any of the same name in the channel or the
  // options. A blank title becomes the channel's name, and a series rule uses that same text as
  // its series title.
  const save = () => {
    const shown = title.trim() || channel.channelName
    props.onSave(
      compact<DvrScheduleRequest>({
        ...channel,
        ...options,
        title: shown,
        seriesTitle: isSeriesRule(options) ? shown : undefined,
        description,
        startMs,
        endMs,
      }),
      editing?.id ?? null,
    )
    // Closes right after handing over the request; `onSave` returns nothing to wait for, so its
    // outcome cannot be shown here.
    onClose()
  }
  // Up to one minute ahead counts as now, as does a start in the past: at 20:00:00 a start at
  // 20:00:50 reads "Start recording", one at 20:05 "Schedule recording". An edited timer reads
  // "Save changes" whatever its start.
  const saveLabel = editing ? 'Save changes' : startMs <= nowMs + MINUTE_MS ? 'Start recording' : 'Schedule recording'
  // The conflict check gets the values as they stand on screen, so it follows each change before
  // anything is saved. An edited timer is passed under its own id, a new one as `candidate`.
  return (
    <>
      <SheetHeader
        logo={{ label: channel.channelName, uri: channel.channelLogo }}
        kicker={`${editing ? 'EDIT RECORDING' : 'RECORDING OPTIONS'}  ·  ${channel.channelName}`}
        title={title || channel.channelName}
        titleLines={2}
        meta={`${formatDayTime(startMs)} – ${clockTime(endMs)}  ·  ${length}`}
      />
      <SheetBody>
        {description ? <SheetText kind="description">{description}</SheetText> : null}
        <ConflictWarning
          schedules={schedules}
          maxConnections={maxConnections}
          candidate={{ ...options, id: editing?.id ?? 'candidate', sourceId: channel.sourceId, startMs, endMs }}
        />
        {custom && (
          <>
            <DvrField label="Recording title" value={title} onChangeText={text => change({ title: text })} />
            <SheetSection label="Start time & length">
              <FocusRow>
                <DvrButton label="Start now" onPress={() => change({ startMs: Date.now() })} />
                {MOVES.map(({ label, minutes }) => (
                  <DvrButton
                    key={label}
                    label={label}
                    onPress={() => change({ startMs: movedStart(startMs, minutes, Date.now()) })}
                  />
                ))}
                <DvrButton
                  label={`Length: ${length}`}
                  onPress={() => change({ lengthMin: nextIn(LENGTH_OPTIONS, lengthMin) })}
                />
              </FocusRow>
            </SheetSection>
          </>
        )}
        <TimerOptionsView options={options} channelName={channel.channelName} onChange={props.onOptions} />
      </SheetBody>
      <SheetActions>
        <DvrButton ref={first} primary label={saveLabel} onPress={save} />
        {editing ? (
          <DvrButton
            label="Delete recording"
            onPress={() => {
              // Takes effect with this press; this step asks no further question.
              props.onDelete(editing.id)
              onClose()
            }}
          />
        ) : (
          <DvrButton label="Back" onPress={() => move({ to: 'back' })} />
        )}
        <DvrButton label="Cancel" onPress={onClose} />
      </SheetActions>
    </>
  )
}
