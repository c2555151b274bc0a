/*
 * Lays a category's titles out as a grid that is read piece by piece: the number wanted follows
 * the tile under focus, or the one that an armed key names. A tile's key carries its index in the
 * whole list, and that index leads back to the title, the row and the scroll offset. The list
 * moves only after focusItem has accepted the key. When a tile is armed on opening, its row is
 * drawn and scrolled to before the first picture.
 */
import { memo, useCallback, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { type FlatList, StyleSheet, View } from 'react-native'
import type { CatalogItem } from '../../catalog/titles'
import { useCategoryItems } from '../../catalog/useCategoryItems'
import { FixedList } from '../../ui/FixedList'
import { createGlide } from '../../ui/glass/focusScroll'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useBrowseFocus } from '../focus/context'
import { type ContentKey, pageTileKey, pageTileOf } from '../keys'
import { PAGE_ROW_HEIGHT, SHADOW_ROOM } from '../sizes'
import { ShelfTile } from '../tiles/Shelf'
import { titleTile } from '../tiles/tile'
import { columnsFor, type GridRow, gridRows, titlesWanted } from './grid'
import { kindOf } from './library'
import type { OpenShelf } from './openShelf'
import { SeasonMark } from './SeasonMark'

type Props = { shelf: OpenShelf; width: number; onOpen(item: CatalogItem, key: ContentKey, adult: boolean): void }

/** Every title of one shelf. */
export function ShelfPage({ shelf, width, onOpen }: Props) {
  const { destination, row } = shelf
  const { view } = shelf.library
  const styles = useStyles()
  const { model, focusItem } = useBrowseFocus()
  const category = view.categories(kindOf(destination))[row]
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  const columns = columnsFor(width)
  // Null unless the armed key names a tile of this page.
  const pending = pageTileOf(armed)
  const [held, setWanted] = useState(() => titlesWanted(0, pending, columns))
  // While a tile is armed, the number is worked out in the render itself, so that its title is
  // read at once. Afterwards the held number counts, which focus raises.
  const wanted = pending === null ? held : titlesWanted(held, pending, columns)
  const items: readonly CatalogItem[] = useCategoryItems(view, kindOf(destination), row, wanted)
  const made = useRef<GridRow[]>([])
  // gridRows also gets the rows made last time. Row is memoized, so a row that comes back as the
  // same object is not drawn again when more titles arrive.
  const rows = useMemo(() => {
    made.current = gridRows(items, columns, made.current)
    return made.current
  }, [items, columns])

  const list = useRef<FlatList<GridRow>>(null)
  const [mayGlide] = useState(() => createGlide())
  const calls = useStableCallbacks({
    // A refused key neither scrolls nor reads. An accepted one brings its row into position and
    // then asks for the titles that the new index calls for.
    focus(key: ContentKey, index: number) {
      if (!focusItem(key)) return
      list.current?.scrollToOffset({ offset: offsetOf(index, columns), animated: mayGlide() })
      setWanted(before => titlesWanted(before, index, columns))
    },
    // The index counts through the whole list, not within a row. A tile whose title is gone does
    // nothing.
    press(key: ContentKey, index: number) {
      const item = items[index]
      if (item) onOpen(item, key, category?.adult === true)
    },
  })
  // Taken once, at opening: tile 23 in 5 columns lies in row 4. The list then draws 4 + 3 = 7 rows
  // at first, so that row exists when the layout effect scrolls to it.
  const [firstRow] = useState(() => Math.floor((pending ?? 0) / columns))
  useLayoutEffect(() => {
    // offsetOf wants the index of a tile, hence the row times the columns. Row 0 needs no
    // scrolling.
    if (firstRow > 0) list.current?.scrollToOffset({ offset: offsetOf(firstRow * columns, columns), animated: false })
  }, [firstRow, columns])
  const renderRow = useCallback(({ item }: { item: GridRow }) => <Row row={item} {...calls} />, [calls])
  return (
    <View style={styles.page}>
      <View style={styles.header}>
        <SeasonMark season={category?.holiday} height={u(34)} />
        <BrandText numberOfLines={1} style={styles.name}>
          {category?.name}
        </BrandText>
      </View>
      <FixedList
        ref={list}
        data={rows}
        style={styles.grid}
        keyExtractor={rowKey}
        pitch={PAGE_ROW_HEIGHT}
        renderItem={renderRow}
        // Rows drawn at first stay. One drawn at a later start is dropped again, with the focus in it.
        initialNumToRender={firstRow + 3}
        maxToRenderPerBatch={2}
        windowSize={5}
      />
    </View>
  )
}

type RowProps = {
  row: GridRow
  focus(key: ContentKey, index: number): void
  press(key: ContentKey, index: number): void
}

const Row = memo(function Row({ row: { start, items }, focus, press }: RowProps) {
  return (
    <View style={rowStyle.row}>
      {items.map((item, column) => {
        // A row starting at 10 has index 12 in its third column; pageTileOf reads the same number
        // back from "shelf-12".
        const index = start + column
        // Written after the spread, so the item's own artwork replaces whatever titleTile put
        // there.
        const tile = { ...titleTile(item, pageTileKey(index)), artworkUrl: item.artworkUrl }
        return <ShelfTile key={tile.key} bare variant="poster" tile={tile} index={index} focus={focus} press={press} />
      })}
    </View>
  )
})

/** The focused row stands half a row below the top, so that the one above shows. */
function offsetOf(index: number, columns: number): number {
  // Row 3 gives 2.5 row heights. Row 0 would give -0.5 and is held at 0.
  return Math.max(0, (Math.floor(index / columns) - 0.5) * PAGE_ROW_HEIGHT)
}

/**
 * The first index stays the same as titles are added at the end, so rows already drawn keep their
 * keys.
 */
const rowKey = ({ start }: GridRow) => `row-${start}`
const rowStyle = StyleSheet.create({
  row: { height: PAGE_ROW_HEIGHT, flexDirection: 'row', alignItems: 'center' },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    page: { flex: 1 },
    header: { height: u(96), flexDirection: 'row', alignItems: 'center', gap: u(16) },
    name: { flexShrink: 1, color: palette.ivory, fontFamily: font.display, fontSize: u(56), lineHeight: u(72) },
    grid: { flex: 1, marginLeft: -SHADOW_ROOM, paddingLeft: SHADOW_ROOM },
  }),
)
