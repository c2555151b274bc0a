// How a timer repeats, how much it records round the programme, and how many recordings it keeps.

import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { u } from '../../ui/theme/layout'
import { AIRING_REPEAT_OPTIONS, keepLabel, nextIn, ruleSummary, SLOT_REPEAT_OPTIONS } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { FocusRow } from '../controls/FocusRow'
import { type DvrSchedule, KEEP_COUNT_OPTIONS, PAD_END_OPTIONS, PAD_START_OPTIONS } from '../records'
import { type DvrConflict, scheduleConflict } from '../rules'
import { formatRepeatRule } from '../words'
import { SheetSection, SheetText, SheetWarning } from './SheetFrame'

/**
 * The part of a timer that the viewer sets. It has the same field names as DvrSchedule, so it can
 * be spread into a new choice or sent as changes to an existing timer.
 */
export type TimerOptions = Pick<DvrSchedule, 'padStartMin' | 'padEndMin' | 'repeat' | 'keepCount'>

export type DefaultPads = { defaultPadStartMin: number; defaultPadEndMin: number }

/** Begins with what an existing timer has and doesn't follow it: the viewer is changing it. */
export function useTimerOptions(existing: DvrSchedule | null | undefined, pads: DefaultPads) {
  // The function runs on the first render alone, so later changes to `existing` or the pads have
  // no effect. `??` keeps a chosen zero: a timer with padStartMin 0 stays at 0 even if the default
  // is 5.
  const [options, setOptions] = useState<TimerOptions>(() => ({
    padStartMin: existing?.padStartMin ?? pads.defaultPadStartMin,
    padEndMin: existing?.padEndMin ?? pads.defaultPadEndMin,
    repeat: existing?.repeat ?? 'once',
    keepCount: existing?.keepCount ?? null,
  }))
  // Builds on the options held at that moment, so two changes made before the next render both
  // count.
  const change = (changes: Partial<TimerOptions>) => setOptions(held => ({ ...held, ...changes }))
  return [options, change] as const
}

type Props = { options: TimerOptions; channelName: string | undefined; onChange(changes: Partial<TimerOptions>): void }

/**
 * Holds no state: a press reports the one field that changes, and the new value comes back through
 * `options`. The pad and keep buttons step through their lists with nextIn, one value a press.
 */
export function TimerOptionsView({ options, channelName, onChange }: Props) {
  // `repeat` also decides whether the keep button is there. Going back to 'once' hides it but
  // leaves keepCount as it was.
  const { padStartMin, padEndMin, repeat, keepCount } = options
  return (
    <>
      <SheetSection label="What to record">
        {[AIRING_REPEAT_OPTIONS, SLOT_REPEAT_OPTIONS].map(rules => (
          <FocusRow key={rules[0]}>
            {rules.map(rule => (
              <DvrButton
                key={rule}
                label={formatRepeatRule(rule)}
                primary={rule === repeat}
                style={styles.option}
                onPress={() => onChange({ repeat: rule })}
              />
            ))}
          </FocusRow>
        ))}
        {channelName !== undefined && <SheetText>{ruleSummary(repeat, channelName)}</SheetText>}
      </SheetSection>
      <SheetSection label="Recording options">
        <FocusRow>
          <DvrButton
            label={`Start early: ${padStartMin}m`}
            style={styles.option}
            onPress={() => onChange({ padStartMin: nextIn(PAD_START_OPTIONS, padStartMin) })}
          />
          <DvrButton
            label={`End late: ${padEndMin}m`}
            style={styles.option}
            onPress={() => onChange({ padEndMin: nextIn(PAD_END_OPTIONS, padEndMin) })}
          />
          {repeat !== 'once' && (
            <DvrButton
              label={keepLabel(keepCount)}
              style={styles.option}
              onPress={() => onChange({ keepCount: nextIn(KEEP_COUNT_OPTIONS, keepCount) })}
            />
          )}
        </FocusRow>
      </SheetSection>
    </>
  )
}

/**
 * Taken from scheduleConflict itself, so the two can't drift apart.
 */
type Candidate = Parameters<typeof scheduleConflict>[1]

/** Warns before a recording takes a stream that another one needs. */
export function ConflictWarning(props: {
  schedules: readonly DvrSchedule[]
  candidate: Candidate
  maxConnections: number | null
}) {
  // Worked out on each render. The programme sheet spreads the current options into the candidate,
  // so the warning follows a changed pad or repeat rule at once.
  const conflict = scheduleConflict(props.schedules, props.candidate, props.maxConnections)
  return conflict.exceedsLimit ? <SheetWarning>{conflictText(conflict)}</SheetWarning> : null
}

/**
 * Names two titles at most to keep the warning short: limit 2 with A, B and C overlapping gives
 * “Connection limit (2): overlaps A, B.”
 */
function conflictText({ limit, overlapping }: DvrConflict): string {
  const titles = overlapping.slice(0, 2).map(({ title }) => title)
  return `Connection limit (${limit}): overlaps ${titles.join(', ')}.`
}

/**
 * Holds no theme colour, so it can be made once for the module, without a hook.
 */
const styles = StyleSheet.create({ option: { minWidth: u(200) } })
