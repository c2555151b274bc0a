// Live TV: the categories, and beside them the channels of the selected one. Once focus is among the channels, they take
// the whole width.

import { useEffect, useRef, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import type { CategorySummary } from '../../catalog/view'
import type { NowNext } from '../../live/records'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { EntryGuide } from '../focus/context'
import { CATEGORY_COLUMN_WIDTH, LIVE_GAP, LIVE_INSET } from '../sizes'
import { CategoriesColumn } from './CategoriesColumn'
import { ChannelList } from './ChannelList'
import type { ChannelRow } from './channelRows'
import { useGuidePlace } from './guide/place'
import type { ChannelTimers } from './guide/timers'
import type { GuideWindowState } from './guide/window'
import { ListPanel } from './ListPanel'

const TUCK_MS = 220
const COLUMN = CATEGORY_COLUMN_WIDTH + LIVE_GAP

type Props = {
  categories: readonly CategorySummary[]
  favoritesShown: boolean
  locksShown: boolean
  /** The drawn category waits for the PIN. */
  locked: boolean
  selected: number
  followSelected: boolean
  /** The category whose channels these are. It follows the selected one a moment later. */
  drawn: number
  channels: readonly ChannelRow[]
  /** There are none, which is not the same as none yet. */
  empty: boolean
  /** Where the viewer last was in this category. */
  startKey: string | undefined
  entryFor(id: string): NowNext | undefined
  window: GuideWindowState
  timers?: ChannelTimers
  scrollToKey: string | null
  /** Focus is among the channels. */
  tucked: boolean
  onFocusCategory(key: string): boolean
  onSelectCategory(index: number): void
  onOpenCategory(index: number): void
  onCategoryMenu(index: number): void
  onFocusChannel(key: string): boolean
  onPlay(row: ChannelRow): void
}

export function LivePanel(props: Props) {
  const { tucked } = props
  const styles = useStyles()
  const { fade, slide } = useTuck(tucked)
  // Left leads back to now before it leads to the categories.
  const isAway = useGuidePlace(({ offset, scrubbed }) => offset > 0 || scrubbed !== null)
  return (
    <ListPanel>
      {listHeight => (
        <>
          <Animated.View style={[styles.categories, { opacity: fade }]}>
            {/* With nothing beside them, Right would leave for the header. */}
            <EntryGuide which="categories" trapFocusRight={props.locked || props.empty} style={styles.fill}>
              <CategoriesColumn
                categories={props.categories}
                favoritesShown={props.favoritesShown}
                locksShown={props.locksShown}
                labelsShown={!tucked}
                selected={props.selected}
                followSelected={props.followSelected}
                height={listHeight}
                onFocusItem={props.onFocusCategory}
                onSelect={props.onSelectCategory}
                onOpen={props.onOpenCategory}
                onMenu={props.onCategoryMenu}
              />
            </EntryGuide>
          </Animated.View>
          {/* The channels lie over the categories now, so Left finds its way back through this strip. */}
          {tucked && !isAway && <EntryGuide which="categories" style={styles.wayBack} />}
          <Animated.View
            style={[styles.channels, tucked && styles.channelsWide, { transform: [{ translateX: slide }] }]}
          >
            <EntryGuide which="channels" trapFocusLeft={isAway} style={styles.fill}>
              <ChannelList
                category={props.drawn}
                channels={props.channels}
                empty={props.empty}
                locked={props.locked}
                startKey={props.startKey}
                entryFor={props.entryFor}
                inset={tucked ? 0 : COLUMN}
                height={listHeight}
                scrollToKey={props.scrollToKey}
                window={props.window}
                {...(props.timers && { timers: props.timers })}
                onFocusItem={props.onFocusChannel}
                onPlay={props.onPlay}
              />
            </EntryGuide>
          </Animated.View>
        </>
      )}
    </ListPanel>
  )
}

/** The categories fade out while the channels slide over them. */
function useTuck(tucked: boolean) {
  const reduced = useReducedMotion()
  const [fade] = useState(() => new Animated.Value(tucked ? 0 : 1))
  const [slide] = useState(() => new Animated.Value(0))
  const shown = useRef(tucked)
  useEffect(() => {
    const moved = shown.current !== tucked
    shown.current = tucked
    if (!moved || reduced !== 'off') {
      fade.setValue(tucked ? 0 : 1)
      slide.setValue(0)
      return undefined
    }
    slide.setValue(tucked ? COLUMN : -COLUMN)
    const motion = { duration: TUCK_MS, useNativeDriver: true }
    const move = Animated.parallel([
      Animated.timing(fade, { ...motion, toValue: tucked ? 0 : 1 }),
      Animated.timing(slide, { ...motion, toValue: 0 }),
    ])
    move.start()
    return () => move.stop()
  }, [tucked, reduced, fade, slide])
  return { fade, slide }
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    fill: { flex: 1 },
    categories: {
      position: 'absolute',
      top: u(22),
      bottom: u(22),
      left: LIVE_INSET,
      width: CATEGORY_COLUMN_WIDTH,
    },
    wayBack: { position: 'absolute', top: 0, bottom: 0, left: 0, width: u(6) },
    channels: { position: 'absolute', top: u(22), bottom: u(22), left: LIVE_INSET + COLUMN, right: LIVE_INSET },
    channelsWide: { left: LIVE_INSET, backgroundColor: palette.surface },
  }),
)
