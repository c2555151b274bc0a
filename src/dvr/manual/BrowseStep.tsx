/*
 * Draws the step in which the viewer looks for something to record: search results while there is
 * a query, otherwise one category's shows or channels. Query, mode and category belong to the
 * parent, so typing and button presses go out through callbacks and come back as props. Choosing a
 * show, a channel or the custom timer calls `move`, which changes the step. Row keys link the
 * lists to the focus: the element whose key is preferred receives the `first` ref.
 */
import { useMemo } from 'react'
import type { Guide } from '../../live/records'
import { clockTime } from '../../ui/clock'
import { formatDayTime } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { DvrField } from '../controls/DvrField'
import { DvrListRow } from '../controls/DvrListRow'
import { FocusRow } from '../controls/FocusRow'
import type { DvrChannelRef } from '../records'
import { SheetActions, SheetBody, SheetHeader, SheetRows, SheetText } from '../sheets/SheetFrame'
import { isOnAir, timesOf } from './airings'
import type { ChannelCategory, Findings } from './findings'
import { channelCount, counted, guideShows, type ShowGroup } from './shows'
import { firstOf, type StepProps } from './stepProps'

type Props = StepProps & {
  /** The one that a timer set by hand would record. */
  channel: DvrChannelRef | null
  /**
   * Without a guide, channel rows fall back to a hint in place of what is on now.
   */
  guide: Guide | null
  /**
   * The button that changes the category appears only when there are at least two.
   */
  categories: readonly ChannelCategory[]
  /**
   * An index into `categories`. The button wraps around: with three categories, 2 leads to (2 + 1)
   * % 3 = 0.
   */
  category: number
  /**
   * Used only while nothing is searched for; a search takes its channels from `findings`.
   */
  categoryChannels: readonly DvrChannelRef[]
  /**
   * The text as typed, with its spaces.
   */
  query: string
  findings: Findings
  mode: 'shows' | 'channels'
  onQuery(query: string): void
  onMode(mode: 'shows' | 'channels'): void
  onCategory(category: number): void
}

export function BrowseStep(props: Props) {
  const { state, move, first, nowMs, channel, guide, categories, category, mode, findings, onMode, onClose } = props
  // Only the trimmed text decides whether this is a search, so blanks alone leave the category
  // view in place. The field itself shows the untrimmed text, or a space typed between two words
  // would vanish at once.
  const query = props.query.trim()
  const isSearch = query !== ''
  // Grouping a category's guide is repeated only when one of these inputs changes. `nowMs` is
  // among them, because the grouping depends on the time.
  const listed = useMemo(
    () => (isSearch ? findings.shows : guideShows(props.categoryChannels, guide, nowMs)),
    [isSearch, findings.shows, props.categoryChannels, guide, nowMs],
  )
  const channels = isSearch ? findings.channels : props.categoryChannels
  // The keys of shows, channels and the custom button share one list. `query` and `mode` are not
  // in it, yet `refFor` matches them as well: they belong to the search field and the Shows
  // button.
  const rows = [...listed.map(({ key }) => key), ...channels.map(({ channelId }) => channelId), 'custom']
  const preferred = firstOf(state, rows, isSearch ? 'query' : 'mode')
  const refFor = (row: string) => (row === preferred ? first : undefined)

  // Built once and placed in either the search results or the category view. The shorter word for
  // channels is used outside a search.
  const shows = listed.map(show => (
    <DvrListRow
      key={show.key}
      ref={refFor(show.key)}
      {...showRow(show, isSearch ? 'channel' : 'ch', nowMs)}
      onPress={() => move({ to: 'show', show })}
    />
  ))
  const channelRows = channels.map(each => (
    <DvrListRow
      key={each.channelId}
      ref={refFor(each.channelId)}
      title={each.channelName}
      logoLabel={each.channelName}
      logoUrl={each.channelLogo}
      subtitle={
        onNow(each, guide, nowMs) ?? (isSearch ? 'View channel guide & schedule' : 'Browse upcoming guide & schedule')
      }
      chevron
      onPress={() => move({ to: 'channel', channel: each })}
    />
  ))
  // The custom timer reads the clock when pressed, since `nowMs` is only as recent as the last
  // render. Its button is missing when there is no channel to record.
  return (
    <>
      <SheetHeader
        kicker="SET UP NEW RECORDING"
        title="Find a show or channel"
        meta="Search any programme across your guide, or browse channels to see their full upcoming schedule."
      />
      <DvrField
        ref={refFor('query')}
        label="Search shows or channels"
        hint="Searches all channels & loaded EPG shows"
        value={props.query}
        onChangeText={props.onQuery}
      />
      {!isSearch && (
        <FocusRow>
          <DvrButton
            ref={refFor('mode')}
            label="Shows (EPG)"
            primary={mode === 'shows'}
            onPress={() => onMode('shows')}
          />
          <DvrButton label="Channels" primary={mode === 'channels'} onPress={() => onMode('channels')} />
          {categories.length > 1 && (
            <DvrButton
              label={`Category: ${categories[category]?.name || 'All'}`}
              onPress={() => props.onCategory((category + 1) % categories.length)}
            />
          )}
        </FocusRow>
      )}
      <SheetBody>
        {isSearch && findings.isSearching && <SheetText>Searching guide and channels…</SheetText>}
        {isSearch && (
          <>
            <SheetRows label={`SHOWS (${shows.length})`}>
              {shows.length > 0 ? shows : <SheetText>{`No loaded EPG programmes match “${query}”.`}</SheetText>}
            </SheetRows>
            <SheetRows label={`CHANNELS (${channels.length})`}>
              {channels.length > 0 ? channelRows : <SheetText>{`No channels match “${query}”.`}</SheetText>}
            </SheetRows>
          </>
        )}
        {!isSearch && mode === 'shows' && (
          <SheetRows>
            {shows.length > 0 ? (
              shows
            ) : (
              <SheetText>
                No EPG shows in this category yet — switch to Channels or pick another category above.
              </SheetText>
            )}
          </SheetRows>
        )}
        {!isSearch && mode === 'channels' && <SheetRows>{channelRows}</SheetRows>}
      </SheetBody>
      <SheetActions>
        {channel && (
          <DvrButton
            ref={refFor('custom')}
            label="Custom manual timer"
            onPress={() => move({ to: 'custom', channel, nowMs: Date.now() })}
          />
        )}
        <DvrButton label="Cancel" onPress={onClose} />
      </SheetActions>
    </>
  )
}

/**
 * Gives the props that are spread over a show's row. The first airing stands for the whole group:
 * its channel, times and logo are shown, and it alone decides the ON NOW badge.
 */
function showRow(show: ShowGroup, channelWord: string, nowMs: number) {
  const { title, description, airings } = show
  const [first] = airings
  // A group without airings still gets a row, with nothing but its title.
  if (!first) return { title }
  const { channel, programme } = first
  const times = `${formatDayTime(programme.startMs)} – ${clockTime(programme.endMs)}`
  // Added only from the second airing on; a single one is already described by its channel and
  // times.
  const more = `  ·  ${counted(airings.length, 'airing')} on ${counted(channelCount(show), channelWord)}`
  const onAir = isOnAir(programme, nowMs)
  return {
    title,
    subtitle: `${channel.channelName}  ·  ${times}${airings.length > 1 ? more : ''}`,
    meta: description,
    logoLabel: channel.channelName,
    logoUrl: channel.channelLogo,
    badge: onAir ? 'ON NOW' : undefined,
    badgeLive: onAir,
    chevron: true,
  }
}

/**
 * Undefined when there is no guide, the guide lacks the channel or nothing is on, which lets the
 * caller's `??` choose its hint.
 */
function onNow({ channelId }: DvrChannelRef, guide: Guide | null, nowMs: number): string | undefined {
  const programme = guide?.channels.get(channelId)?.find(each => isOnAir(each, nowMs))
  return programme && `On now: ${programme.title} (${timesOf(programme)})`
}
