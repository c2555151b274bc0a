import { memo, useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react'
import { useWindowDimensions, View } from 'react-native'
import type { NowNext } from '../../live/records'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { keyWords } from '../../ui/keyWords'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { EmptyDestination } from '../EmptyDestination'
import { CHANNEL_ROW_HEIGHT, GUIDE_HEADER_HEIGHT, LIST_MARGIN, LIVE_LIST_WINDOW, timelineWidth } from '../sizes'
import { ChannelRowView } from './ChannelRowView'
import { type ChannelRow, placeOf } from './channelRows'
import { GuideHeader } from './guide/GuideHeader'
import { GuideNowContext, ShownGuideContext } from './guide/shown'
import type { ChannelTimers } from './guide/timers'
import type { GuideWindowState } from './guide/window'

type Props = {
  category: number
  channels: readonly ChannelRow[]
  empty: boolean
  /** Waits for the PIN. */
  locked?: boolean
  /** The row that another category starts at; its first when absent. */
  startKey: string | undefined
  entryFor(id: string): NowNext | undefined
  /** The width that the categories take beside the list. */
  inset: number
  height: number
  /** A row to bring into view: the playing channel's, or one that focus is being brought to. */
  scrollToKey: string | null
  window: GuideWindowState
  timers?: ChannelTimers
  onFocusItem(key: string): boolean
  onPlay(row: ChannelRow): void
  /** A long press. */
  onEdit?(row: ChannelRow): void
}

export const ChannelList = memo(function ChannelList(props: Props) {
  const { category, channels, entryFor, inset, height, scrollToKey, window, timers } = props
  const width = timelineWidth(useWindowDimensions().width, inset)
  // A moved guide stays one while the days that it shows are still being read.
  const isMoved = window.offsetHalfHours > 0
  const isGrid = useMemo(
    () => isMoved || hasProgrammes(channels, entryFor, window),
    [isMoved, channels, entryFor, window],
  )
  const { scrollToIndex, ...scrolls } = useFocusScroll<ChannelRow>()
  const scrolledTo = useRef(0)
  const scrollTo = useCallback(
    (place: number, animated: boolean) => {
      scrolledTo.current = place
      scrollToIndex({ index: place, viewPosition: ROW_POSITION, animated })
    },
    [scrollToIndex],
  )
  const listHeight = isGrid ? height - GUIDE_HEADER_HEIGHT : height
  const calls = useStableCallbacks({
    focus(row: ChannelRow, place: number) {
      if (props.onFocusItem(row.key)) scrollTo(place, true)
    },
    play: (row: ChannelRow) => props.onPlay(row),
    edit: (row: ChannelRow) => props.onEdit?.(row),
  })

  const jumps = useStableCallbacks({
    toStart() {
      if (channels.length > 0) scrollTo(Math.max(0, placeOf(channels, props.startKey)), false)
    },
  })
  // The list would otherwise stay as far down as the category before it was.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another category starts anew.
  useLayoutEffect(jumps.toStart, [category, jumps])

  useEffect(() => {
    const place = placeOf(channels, scrollToKey)
    if (place < 0) return undefined
    const scroll = () => scrollTo(place, false)
    scroll()
    // A list that just grew does not reach its new rows before the next frame.
    const frame = requestAnimationFrame(scroll)
    return () => cancelAnimationFrame(frame)
  }, [channels, scrollToKey, scrollTo])

  const isInSight = useCallback(
    (place: number) => isRowInSight(place, { scrolledTo: scrolledTo.current, rows: channels.length, listHeight }),
    [channels.length, listHeight],
  )
  const { startMs, endMs, nowMs } = window
  const hours = useMemo(() => ({ startMs, endMs }), [startMs, endMs])
  const shown = useMemo(() => ({ width, hours, entryFor }), [width, hours, entryFor])
  const style = useMemo(() => ({ height: listHeight, paddingHorizontal: LIST_MARGIN }), [listHeight])

  const { focus, play } = calls
  const edit = props.onEdit && calls.edit
  const renderRow = useCallback(
    ({ item, index }: { item: ChannelRow; index: number }) => (
      <ChannelRowView
        row={item}
        place={index}
        isGrid={isGrid}
        isInSight={isInSight}
        timers={timers?.get(item.id || item.descriptor.url)}
        focus={focus}
        play={play}
        {...(edit && { edit })}
      />
    ),
    [isGrid, isInSight, timers, focus, play, edit],
  )
  if (props.locked) return <EmptyDestination text={`Locked · press ${keyWords.select} to enter the PIN`} />
  if (channels.length === 0) return props.empty ? <EmptyDestination /> : null
  return (
    <View>
      {isGrid && <GuideHeader width={width} window={window} />}
      <ShownGuideContext value={shown}>
        <GuideNowContext value={nowMs}>
          <FixedList
            {...LIVE_LIST_WINDOW}
            {...scrolls}
            style={style}
            data={channels}
            keyExtractor={rowKey}
            pitch={CHANNEL_ROW_HEIGHT}
            renderItem={renderRow}
          />
        </GuideNowContext>
      </ShownGuideContext>
    </View>
  )
})

/** Where in the list the focused row stands, from its top to its end. */
const ROW_POSITION = 0.4

/** Whether a row can be seen in a list that brought another one to its place. */
export function isRowInSight(
  place: number,
  { scrolledTo, rows, listHeight }: { scrolledTo: number; rows: number; listHeight: number },
): boolean {
  const wanted = scrolledTo * CHANNEL_ROW_HEIGHT - ROW_POSITION * (listHeight - CHANNEL_ROW_HEIGHT)
  const top = Math.max(0, Math.min(wanted, rows * CHANNEL_ROW_HEIGHT - listHeight))
  const row = place * CHANNEL_ROW_HEIGHT
  return row + CHANNEL_ROW_HEIGHT > top && row < top + listHeight
}

/** Without any programme in sight the timelines would be empty boxes, so a plain list shows. */
export function hasProgrammes(
  channels: readonly ChannelRow[],
  entryFor: (id: string) => NowNext | undefined,
  { startMs, endMs }: Pick<GuideWindowState, 'startMs' | 'endMs'>,
): boolean {
  return channels.some(
    ({ id }) =>
      id && entryFor(id)?.programmes?.some(programme => programme.endMs > startMs && programme.startMs < endMs),
  )
}

// A key holds the place: a provider may list a channel twice, and a row keeps its focus when its page is read again.
const rowKey = (row: ChannelRow) => row.key
