// Movies and Series: one shelf for each category, shown one at a time under the hero.

import {
  memo,
  startTransition,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { Animated, type ScrollView, StyleSheet, View } from 'react-native'
import type { CatalogItem } from '../../catalog/titles'
import { useCategoryItems } from '../../catalog/useCategoryItems'
import type { CatalogView, CategorySummary } from '../../catalog/view'
import { RowWindow } from '../../ui/glass/RowWindow'
import { reducedMotionNow } from '../../ui/motion/reduceMotion'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { EmptyDestination } from '../EmptyDestination'
import { useBrowseFocus } from '../focus/context'
import { type ContentKey, type LibraryTab, moreKey, posterKey, railKey, shelfPlaceOf } from '../keys'
import { SHADOW_ROOM, SHELF_ROW_HEIGHT } from '../sizes'
import { Shelf } from '../tiles/Shelf'
import { titleTile } from '../tiles/tile'
import { AddMediaServerCard } from './AddMediaServerCard'
import { cardsShown, kindOf, SHELF_LIMIT } from './library'
import { SeasonMark } from './SeasonMark'
import { ShelfSkeleton } from './ShelfSkeleton'
import { useRowSlide } from './useRowSlide'

/** The next row all but vanishes below the first one: it can follow a moment later. */
const ROWS_AT_FIRST = 1
/**
 * Drawn in a transition after the first picture, so that key presses go before it.
 */
const ROWS_SOON = 3
/**
 * Rows kept drawn below the one in use: reaching place 4 asks for 4 + 2 + 1 = 7 rows, places 0 to
 * 6.
 */
const ROWS_AHEAD = 2

type Props = {
  view: CatalogView
  destination: LibraryTab
  /** Media libraries are still being read. */
  loading: boolean
  width: number
  onAddMediaServer?: (() => void) | undefined
  onOpen(item: CatalogItem, key: ContentKey, adult: boolean): void
  onShowMore(row: number, key: ContentKey): void
}

/**
 * Picks one of four states, and the order matters. Titles that are there win over loading, so a
 * library still being read shows its shelves with one skeleton above them. The offer to add a
 * server comes only once loading is over and nothing was found.
 */
export const PosterShelves = memo(function PosterShelves(props: Props) {
  const { view, destination, loading, onAddMediaServer } = props
  const categories = view.categories(kindOf(destination))
  // Holds positions in categories, not the categories themselves: sizes 5, 0, 3 give [0, 2]. Such
  // a position is the "row" in keys and callbacks, while "place" is the position among the shelves
  // shown. Mixing them up would open the wrong category as soon as an empty one lies in between.
  const rows = useMemo(() => categories.flatMap((category, index) => (category.size > 0 ? [index] : [])), [categories])
  if (rows.length > 0) return <Rows {...props} categories={categories} rows={rows} />
  if (loading) return <ShelfSkeleton rows={3} />
  if (onAddMediaServer) return <AddMediaServerCard destination={destination} onPress={onAddMediaServer} />
  return <NoTitles destination={destination} />
})

function NoTitles({ destination }: { destination: LibraryTab }) {
  const { model, mirror } = useBrowseFocus()
  // The last titles may have been locked while the viewer stood at one of them, or read its page.
  useEffect(() => {
    // An armed key goes before the mirror's, as it says where the focus is bound. Only a poster or
    // "more" tile of this destination is sent to the rail; any other key gives null or the other
    // destination, and the focus is left alone.
    if (shelfPlaceOf(model.armed() ?? mirror.get())?.destination === destination) model.arm(railKey(destination))
  }, [model, mirror, destination])
  return <EmptyDestination />
}

type RowsProps = Props & { categories: readonly CategorySummary[]; rows: readonly number[] }

function Rows({ view, destination, loading, width, categories, rows, ...props }: RowsProps) {
  const { model } = useBrowseFocus()
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  const pending = shelfPlaceOf(armed)
  // Turns the armed row into a place: row 2 in rows [0, 2] is place 1. It is -1 when nothing is
  // armed here, or when the armed row has no shelf.
  const pendingPlace = pending?.destination === destination ? rows.indexOf(pending.row) : -1
  const skeletons = loading ? 1 : 0

  const [drawn, setDrawn] = useState(ROWS_AT_FIRST)
  // An armed row is counted in during this very render, so that its tiles exist for the focus to
  // land on. Once focus is there, reach raises drawn to the same number and the rows stay.
  const count = Math.max(drawn, pendingPlace < 0 ? 0 : pendingPlace + ROWS_AHEAD + 1)
  // Starts at the armed row, so that the shelves open on it. A ref is enough, because moving
  // between rows needs no render of its own.
  const current = useRef(Math.max(0, pendingPlace))
  // The skeleton takes a row of its own at the top: place 2 lies at 2 row heights, or at 3 while
  // loading.
  const offsetOf = (place: number) => (place + skeletons) * SHELF_ROW_HEIGHT
  const { slide, rowStyle, to } = useRowSlide(offsetOf(current.current))
  const scroller = useRef<ScrollView>(null)

  const calls = useStableCallbacks({
    // Scroller and slide must get the same offset, or the rows would stand elsewhere than where
    // the scroller believes them to be. Neither is animated here.
    jump(place: number) {
      current.current = place
      scroller.current?.scrollTo({ y: offsetOf(place), animated: false })
      to(offsetOf(place), false)
    },
    // Called for each tile that takes focus. Rows are asked for before the early return, because a
    // row that was armed is already current while drawn may lag behind. A step sideways then ends
    // there and moves nothing.
    reach(place: number) {
      setDrawn(before => Math.max(before, place + ROWS_AHEAD + 1))
      if (place === current.current) return
      current.current = place
      scroller.current?.scrollTo({ y: offsetOf(place), animated: false })
      // Only the slide may glide; the scroller has jumped already. Any setting but "off" for
      // reduced motion makes the slide jump too.
      to(offsetOf(place), reducedMotionNow() === 'off')
    },
    open: props.onOpen,
    showMore: props.onShowMore,
  })
  // The maximum keeps rows that were already drawn for a place further down.
  useEffect(() => startTransition(() => setDrawn(before => Math.max(before, ROWS_SOON))), [])
  const above = useRef(0)
  // The skeleton over the rows comes and goes; the viewer's row stays where it is.
  useLayoutEffect(() => {
    // A window that opens at its start stands there: to scroll it would cost the first picture a layout of its own.
    const isThere = above.current === skeletons && current.current === 0
    // Noted before the jump, for the next comparison. When the skeleton goes while place 2 is
    // current, the offset falls from 3 row heights to 2. When loading from the start, 0 differs
    // from 1, so even the first shelf is jumped to and the skeleton lies above it.
    above.current = skeletons
    if (!isThere) calls.jump(current.current)
  }, [skeletons, calls])
  // Focus is being brought to another row: it is to be there, not to glide by.
  useLayoutEffect(() => {
    // Without an armed row there is nothing to do, and a row that is already current needs no
    // jump.
    if (pendingPlace >= 0 && pendingPlace !== current.current) calls.jump(pendingPlace)
  }, [pendingPlace, calls])

  return (
    <RowWindow ref={scroller} slide={slide} style={styles.window} contentStyle={styles.content}>
      {loading && (
        <Animated.View style={[styles.row, rowStyle(0)]}>
          <ShelfSkeleton rows={1} />
        </Animated.View>
      )}
      {rows.slice(0, count).map((row, place) => {
        const category = categories[row]
        if (!category) return null
        // Keyed by the category's position, so a shelf keeps its state when one above it fills or
        // empties and only its place changes.
        return (
          <Animated.View key={row} style={[styles.row, rowStyle(place + skeletons)]}>
            <CategoryShelf
              view={view}
              destination={destination}
              row={row}
              place={place}
              category={category}
              width={width}
              onReach={calls.reach}
              onOpen={calls.open}
              onShowMore={calls.showMore}
            />
          </Animated.View>
        )
      })}
    </RowWindow>
  )
}

type CategoryShelfProps = {
  view: CatalogView
  destination: LibraryTab
  row: number
  place: number
  category: CategorySummary
  width: number
  onReach(place: number): void
  onOpen(item: CatalogItem, key: ContentKey, adult: boolean): void
  onShowMore(row: number, key: ContentKey): void
}

const CategoryShelf = memo(function CategoryShelf(props: CategoryShelfProps) {
  const { view, destination, row, place, category, width } = props
  const styles = useStyles()
  const { focusItem } = useBrowseFocus()
  const items: readonly CatalogItem[] = useCategoryItems(view, kindOf(destination), row, SHELF_LIMIT)
  // Goes by the category's full size, because items never asks for more than the limit and so
  // cannot tell that there are more.
  const hasMore = category.size > SHELF_LIMIT
  // The tiles are the first of items in the same order, so a tile's index is also its title's
  // index, which press relies on.
  const tiles = useMemo(
    () =>
      items.slice(0, cardsShown(category.size)).map((item, card) => titleTile(item, posterKey(destination, row, card))),
    [items, category.size, destination, row],
  )
  const calls = useStableCallbacks({
    // When focusItem refuses the key, the row is not reached either, and the shelves do not move
    // to a row without focus.
    focus(key: ContentKey) {
      if (!focusItem(key)) return false
      props.onReach(place)
      return true
    },
    press(index: number, key: ContentKey) {
      const item = items[index]
      if (item) props.onOpen(item, key, category.adult === true)
    },
    showMore: () => props.onShowMore(row, moreKey(destination, row)),
  })
  const { name } = category
  // Undefined leaves the shelf without a "more" tile. The memo keeps one object from render to
  // render while its parts are the same.
  const more = useMemo(
    () => (hasMore ? { name, key: moreKey(destination, row), onPress: calls.showMore } : undefined),
    [hasMore, name, destination, row, calls],
  )
  return (
    <>
      <View style={styles.heading}>
        <SeasonMark season={category.holiday} height={u(30)} />
        <BrandText numberOfLines={1} style={styles.name}>
          {name}
        </BrandText>
      </View>
      <Shelf
        bare
        tiles={tiles}
        width={width}
        entry={posterKey(destination, row, 0)}
        more={more}
        onFocusItem={calls.focus}
        onPress={calls.press}
      />
    </>
  )
})

/**
 * The window is one shelf high, with room for shadows. The negative margin and the equal padding
 * cancel out: posters stay in line with the page, while their shadows are not cut off at the left
 * edge.
 */
const styles = StyleSheet.create({
  window: { height: SHELF_ROW_HEIGHT + SHADOW_ROOM, flexShrink: 1, marginLeft: -SHADOW_ROOM },
  content: { paddingLeft: SHADOW_ROOM, paddingBottom: SHADOW_ROOM },
  row: { height: SHELF_ROW_HEIGHT },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    heading: {
      height: u(40),
      marginTop: u(12),
      marginBottom: u(16),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(14),
    },
    name: { flexShrink: 1, color: palette.ivory, fontFamily: font.semi, fontSize: u(31), lineHeight: u(40) },
  }),
)
