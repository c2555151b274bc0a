/*
 * Lists the airings of one show across its channels, so that the viewer can pick the one to
 * record. Each airing has a key made of channel and start; it serves the list, the first focus and
 * the move that a press triggers. Only part of a long list is mounted, which is why the number of
 * initial rows depends on the row to be focused.
 */
import { FlatList, StyleSheet } from 'react-native'
import { u } from '../../ui/theme/layout'
import { dayHeading } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { DvrListRow } from '../controls/DvrListRow'
import { SheetActions, SheetHeader, SheetText } from '../sheets/SheetFrame'
import { airingBadge, lengthOf, timesOf } from './airings'
import { channelCount, counted, type ShowAiring, type ShowGroup } from './shows'
import { firstOf, type StepProps } from './stepProps'

/**
 * The least number of rows in the first render; a preferred row further down raises it.
 */
const FIRST_ROWS = 8

/** All coming airings of one show. */
export function ProgrammeStep({
  state,
  move,
  first,
  nowMs,
  schedules,
  show,
  onClose,
}: StepProps & { show: ShowGroup }) {
  const { airings, title, description } = show
  const channels = counted(channelCount(show), 'channel')
  const rows = airings.map(rowKey)
  // Undefined when there are no airings, and then no row takes the ref.
  const preferred = firstOf(state, rows, rows[0])
  // The preferred row must be in the first render, or there would be nothing to focus. At index 20
  // that means 21 rows; when it is not found, -1 + 1 = 0 and the minimum of 8 applies.
  return (
    <>
      <SheetHeader
        kicker="PROGRAMME AIRINGS"
        title={title}
        titleLines={2}
        meta={`${counted(airings.length, 'upcoming airing')} across ${channels} — pick an airing to record or set a series pass.`}
      />
      {description ? <SheetText kind="description">{description}</SheetText> : null}
      {/* News on forty channels has a thousand airings a week. */}
      <FlatList
        style={styles.list}
        contentContainerStyle={styles.rows}
        data={airings}
        keyExtractor={rowKey}
        initialNumToRender={Math.max(FIRST_ROWS, rows.indexOf(preferred ?? '') + 1)}
        maxToRenderPerBatch={6}
        windowSize={5}
        removeClippedSubviews={false}
        showsVerticalScrollIndicator={false}
        renderItem={({ item: { channel, programme } }) => {
          const row = rowKey({ channel, programme })
          return (
            <DvrListRow
              ref={row === preferred ? first : undefined}
              title={channel.channelName}
              logoLabel={channel.channelName}
              logoUrl={channel.channelLogo}
              subtitle={`${dayHeading(programme.startMs, nowMs)}  ·  ${timesOf(programme)}  (${lengthOf(programme)})`}
              meta={programme.description}
              {...airingBadge(channel.channelId, programme, schedules, nowMs)}
              chevron
              onPress={() => move({ to: 'airing', channel, programme, row })}
            />
          )
        }}
      />
      <SheetActions>
        <DvrButton label="Back to search" onPress={() => move({ to: 'back' })} />
        <DvrButton label="Close" onPress={onClose} />
      </SheetActions>
    </>
  )
}

/**
 * The start alone would not do, since two channels can begin the same show at the same moment.
 */
function rowKey({ channel, programme }: ShowAiring): string {
  return `${channel.channelId}-${programme.startMs}`
}

/**
 * The list is as tall as its rows while they fit, and shrinks and scrolls when they do not, which
 * leaves room for the buttons below.
 */
const styles = StyleSheet.create({ list: { flexGrow: 0, flexShrink: 1 }, rows: { gap: u(10) } })
