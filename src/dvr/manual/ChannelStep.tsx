/*
 * Lists what one channel will show, grouped under day headings, with a button for a timer set by
 * hand. The programmes arrive filtered and in order; they are cut to a fixed number, split into
 * days and drawn as rows. Choosing a row hands its programme and key to `move`, and the same kind
 * of key decides which row gets the first focus.
 */
import type { Programme } from '../../live/records'
import { dayHeading } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { DvrListRow } from '../controls/DvrListRow'
import { FocusRow } from '../controls/FocusRow'
import type { DvrChannelRef } from '../records'
import { SheetActions, SheetBody, SheetHeader, SheetRows } from '../sheets/SheetFrame'
import { airingBadge, lengthOf, timesOf } from './airings'
import { firstOf, type StepProps } from './stepProps'

/**
 * Limits the rows, not the count in the header: of 120 programmes the header announces 120 and the
 * list shows the first 40.
 */
const LISTED = 40

type Props = StepProps & {
  channel: DvrChannelRef
  /**
   * Changes only the header line; programmes that are already there are listed meanwhile.
   */
  isLoading: boolean
  /** Those that have not ended, by start. */
  programmes: readonly Programme[]
}

/** What one channel shows over the coming days. */
export function ChannelStep({ state, move, first, nowMs, schedules, channel, isLoading, programmes, onClose }: Props) {
  // Keeps the earliest ones, because the programmes come sorted by start.
  const listed = programmes.slice(0, LISTED)
  const rows = listed.map(rowKey)
  // With no programmes the custom button takes the focus, so the step is never without a target.
  // Its key cannot equal a row's, as those are numbers written as text.
  const preferred = firstOf(state, [...rows, 'custom'], rows[0] ?? 'custom')
  return (
    <>
      <SheetHeader
        logo={{ label: channel.channelName, uri: channel.channelLogo }}
        kicker="CHANNEL GUIDE"
        title={channel.channelName}
        meta={isLoading ? 'Loading full multi-day guide…' : summary(programmes.length)}
      />
      <FocusRow>
        <DvrButton
          ref={preferred === 'custom' ? first : undefined}
          label="Custom timed recording on this channel"
          onPress={() => move({ to: 'custom', channel, nowMs: Date.now() })}
        />
      </FocusRow>
      <SheetBody>
        {daysOf(listed, nowMs).map(({ heading, programmes: day }) => (
          <SheetRows key={heading} label={heading.toUpperCase()}>
            {day.map(programme => {
              // React's key, the focus check and the move must all use this same key.
              const row = rowKey(programme)
              return (
                <DvrListRow
                  key={row}
                  ref={row === preferred ? first : undefined}
                  title={programme.title}
                  subtitle={`${timesOf(programme)}  ·  ${lengthOf(programme)}`}
                  meta={programme.description}
                  {...airingBadge(channel.channelId, programme, schedules, nowMs)}
                  chevron
                  onPress={() => move({ to: 'airing', channel, programme, row })}
                />
              )
            })}
          </SheetRows>
        ))}
      </SheetBody>
      <SheetActions>
        <DvrButton label="Back to channels" onPress={() => move({ to: 'back' })} />
        <DvrButton label="Close" onPress={onClose} />
      </SheetActions>
    </>
  )
}

/**
 * The start is enough within one channel, provided that no two of its programmes begin at the same
 * millisecond.
 */
const rowKey = ({ startMs }: Programme) => String(startMs)

function summary(count: number): string {
  return count > 0
    ? `${count} upcoming programmes — select any show to record.`
    : 'No EPG listings for this channel — set a custom timed recording below.'
}

/**
 * Compares each programme with the last group only, so the input has to be in order of time. Two
 * programmes today and one tomorrow give two groups; out of order, a heading could appear twice,
 * and headings are the React keys.
 */
function daysOf(programmes: readonly Programme[], nowMs: number) {
  const days: { heading: string; programmes: Programme[] }[] = []
  for (const programme of programmes) {
    const heading = dayHeading(programme.startMs, nowMs)
    const last = days[days.length - 1]
    if (last?.heading === heading) last.programmes.push(programme)
    else days.push({ heading, programmes: [programme] })
  }
  return days
}
