/*
 * Draws the live categories as a fixed-pitch list in which focusing a row selects it, a press
 * opens it and a long press asks for its menu. The selection comes back in as a prop and is passed
 * on through a shared mark that the rows subscribe to, so the list needn't render its rows anew
 * for it. The list scrolls after focus, and also after the selection when that follows the playing
 * channel.
 */
import { memo, useCallback, useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CategorySummary } from '../../catalog/view'
import { createFocusIndex, type FocusIndex } from '../../playback/screens/focusIndex'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Icon } from '../../ui/Icon'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useRegistered } from '../focus/context'
import { contentKey, FAVORITES_CATEGORY, liveCategoryKey } from '../keys'
import { CATEGORY_ROW_HEIGHT, LIVE_LIST_WINDOW } from '../sizes'
import { type CategoryRow, categoryRows } from './channelRows'

type Props = {
  categories: readonly CategorySummary[]
  favoritesShown: boolean
  /** Locked categories carry a lock until the PIN was shown. */
  locksShown: boolean
  /** Names show while focus is not among the channels. */
  labelsShown: boolean
  /**
   * The index that a row carries, not its place in the list.
   */
  selected: number
  /** The selection follows the playing channel, so the column has to bring it into view. */
  followSelected: boolean
  height: number
  /** Answers false for a stray, which selects nothing. */
  onFocusItem(key: string): boolean
  /**
   * Called as focus lands on a row, before any press.
   */
  onSelect(index: number): void
  onOpen(index: number): void
  /** A long press. */
  onMenu(index: number): void
}

export const CategoriesColumn = memo(function CategoriesColumn(props: Props) {
  const { categories, favoritesShown, locksShown, labelsShown, selected, followSelected, height } = props
  const rows = useMemo(
    () => categoryRows(categories, favoritesShown, locksShown),
    [categories, favoritesShown, locksShown],
  )
  const { scrollToIndex, ...scrolls } = useFocusScroll<CategoryRow>()
  const [mark] = useState(() => createFocusIndex(selected))
  // Set before paint, so that the highlight doesn't lag a frame behind the new selection.
  useLayoutEffect(() => mark.land(selected), [mark, selected])
  const style = useMemo(() => ({ height }), [height])
  // These go into renderRow and each memoized row, so they have to stay the same functions from
  // render to render, or the rows would redraw each time.
  const calls = useStableCallbacks({
    // The index names the category for the callbacks; the place is where the row stands in the
    // list, which is what scrolling needs.
    focus(row: CategoryRow, place: number) {
      // A refused focus must neither select nor scroll.
      if (!props.onFocusItem(liveCategoryKey(row.index))) return
      props.onSelect(row.index)
      scrollToIndex({ index: place, viewPosition: 0.4, animated: true })
    },
    open: (row: CategoryRow) => props.onOpen(row.index),
    menu: (row: CategoryRow) => props.onMenu(row.index),
  })

  useEffect(() => {
    // -1 stands both for not following and for a selection that has no row, and neither scrolls.
    // The search runs again when the rows change, since the place may have moved.
    const place = followSelected ? rows.findIndex(row => row.index === selected) : -1
    if (place >= 0) scrollToIndex({ index: place, viewPosition: 0.4, animated: false })
  }, [followSelected, rows, selected, scrollToIndex])

  // The selection is left out of the dependencies on purpose: with it, each step would redraw all
  // mounted rows. A change of labelsShown does redraw them, as it alters each one.
  const renderRow = useCallback(
    ({ item, index }: { item: CategoryRow; index: number }) => (
      <CategoryRowView row={item} place={index} labelled={labelsShown} mark={mark} {...calls} />
    ),
    [labelsShown, mark, calls],
  )
  return (
    <FixedList
      {...LIVE_LIST_WINDOW}
      {...scrolls}
      style={style}
      data={rows}
      keyExtractor={rowKey}
      pitch={CATEGORY_ROW_HEIGHT}
      renderItem={renderRow}
    />
  )
})

type RowProps = {
  row: CategoryRow
  place: number
  labelled: boolean
  /** The selected category. Each row follows it by itself, so that a step redraws two of hundreds. */
  mark: FocusIndex
  focus(row: CategoryRow, place: number): void
  open(row: CategoryRow): void
  menu(row: CategoryRow): void
}

/**
 * Without labels the row stays focusable and keeps its accessibility label, but draws no text and
 * isn't held.
 */
const CategoryRowView = memo(function CategoryRowView(props: RowProps) {
  const { row, place, labelled, mark, focus, open, menu } = props
  const styles = useStyles()
  // The snapshot is a boolean, so React redraws a row only when it flips: from index 4 to 5, just
  // those two.
  const selected = useSyncExternalStore(mark.subscribe, () => mark.get().index === row.index)
  return (
    <GlassPressable
      ref={useRegistered(contentKey(liveCategoryKey(row.index)))}
      accessibilityLabel={row.index === FAVORITES_CATEGORY ? 'Favorite channels' : row.name}
      tone={labelled ? 'wash' : 'plain'}
      held={selected && labelled}
      style={styles.row}
      onFocus={() => focus(row, place)}
      onPress={() => open(row)}
      onLongPress={() => menu(row)}
    >
      {({ focused }) =>
        labelled && (
          <View style={styles.label}>
            <BrandText numberOfLines={1} style={focused || selected ? styles.brightName : styles.name}>
              {row.name}
            </BrandText>
            {row.locked && <Icon name="lock" size={u(18)} />}
          </View>
        )
      }
    </GlassPressable>
  )
})

/**
 * Keyed by index rather than name, because providers may repeat names.
 */
const rowKey = (row: CategoryRow) => liveCategoryKey(row.index)

const useStyles = themedStyles(palette => {
  const name = { flexShrink: 1, color: palette.text, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) }
  // Row height and bottom margin add up to CATEGORY_ROW_HEIGHT, the pitch given to the list.
  // Change one without the other and scrolling misses its rows.
  return StyleSheet.create({
    row: {
      height: CATEGORY_ROW_HEIGHT - u(6),
      marginBottom: u(6),
      borderRadius: u(14),
      paddingHorizontal: u(22),
      justifyContent: 'center',
    },
    label: { flexDirection: 'row', alignItems: 'center', gap: u(10) },
    name,
    brightName: { ...name, color: palette.ivory },
  })
})
