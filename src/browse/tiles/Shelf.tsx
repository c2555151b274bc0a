// The one horizontal row of tiles that every destination shows its titles on.

import { memo, useCallback, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { fixedRows } from '../../ui/fixedRows'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { KeyGuide, useBrowseFocus } from '../focus/context'
import { type ContentKey, contentKeyOf } from '../keys'
import { SHELVES } from '../sizes'
import { Card } from './Card'
import { Poster } from './Poster'
import { ShowMoreTile } from './ShowMoreTile'
import { sameTile, type Tile } from './tile'

type Props = {
  tiles: readonly Tile[]
  variant?: 'poster' | 'card'
  bare?: boolean
  width: number
  /** Where focus comes in; without it at the nearest tile. */
  entry?: ContentKey | null
  more?: { name: string; key: ContentKey; onPress(): void } | undefined
  /** Answers whether the focus was accepted; by default it is the screen that says so. */
  onFocusItem?(key: ContentKey): boolean
  onPress(index: number, key: ContentKey): void
}

/** Room for the focused tile's zoom and shadow inside the scroller, which cuts off what reaches out of it. */
const EDGE = u(20)

export const Shelf = memo(function Shelf(props: Props) {
  const { tiles, variant = 'poster', bare = false, width, entry, more } = props
  const { focusItem, model } = useBrowseFocus()
  const { ref, onLayout, scrollToIndex } = useFocusScroll<Tile>()
  const { pitch, height, window } = SHELVES[variant]
  const items = useMemo(() => {
    // Alone, the last tile would take the focus of somebody who is quicker than the titles.
    return more && tiles.length > 0 ? [...tiles, { key: more.key, label: more.name }] : tiles
  }, [tiles, more])
  const moreKey = more?.key
  // A tile that focus is being brought to may not be drawn yet.
  const armed = useSyncExternalStore(model.subscribe, () => {
    const key = contentKeyOf(model.armed())
    return key === null ? -1 : items.findIndex(item => item.key === key)
  })
  const [start] = useState(armed)
  useLayoutEffect(() => {
    if (armed >= 0) scrollToIndex({ index: armed, viewPosition: 0.5, animated: false })
  }, [armed, scrollToIndex])

  const calls = useStableCallbacks({
    focus(key: ContentKey, index: number) {
      if (!(props.onFocusItem ?? focusItem)(key)) return
      scrollToIndex({ index, viewPosition: variant === 'poster' ? 0.5 : 0, animated: true })
    },
    press: (key: ContentKey, index: number) => props.onPress(index, key),
    pressMore: () => props.more?.onPress(),
  })
  const renderTile = useCallback(
    ({ item, index }: { item: Tile; index: number }) =>
      item.key === moreKey ? (
        <ShowMoreTile
          name={item.label}
          tileKey={item.key}
          onFocus={() => calls.focus(item.key, index)}
          onPress={calls.pressMore}
        />
      ) : (
        <ShelfTile tile={item} index={index} variant={variant} bare={bare} focus={calls.focus} press={calls.press} />
      ),
    [variant, bare, moreKey, calls],
  )
  const layout = useMemo(() => fixedRows(pitch), [pitch])
  return (
    <KeyGuide to={entry} trapFocusLeft trapFocusRight style={{ width: width + EDGE, height, marginLeft: -EDGE }}>
      <FlatList
        {...window}
        horizontal
        ref={ref}
        onLayout={onLayout}
        onScrollToIndexFailed={nothing}
        removeClippedSubviews={false}
        showsHorizontalScrollIndicator={false}
        // Lists drop tiles far from their start again, even the one that has just taken the focus.
        initialNumToRender={Math.max(window.initialNumToRender, start + 1)}
        contentContainerStyle={styles.content}
        data={items}
        keyExtractor={tileKey}
        getItemLayout={layout}
        renderItem={renderTile}
      />
    </KeyGuide>
  )
})

type ShelfTileProps = {
  tile: Tile
  index: number
  variant: 'poster' | 'card'
  bare: boolean
  focus(key: ContentKey, index: number): void
  press(key: ContentKey, index: number): void
}

export const ShelfTile = memo(
  function ShelfTile({ tile, index, variant, bare, focus, press }: ShelfTileProps) {
    const Shown = variant === 'card' ? Card : Poster
    return (
      <Shown tile={tile} bare={bare} onFocus={() => focus(tile.key, index)} onPress={() => press(tile.key, index)} />
    )
  },
  (a, b) =>
    sameTile(a.tile, b.tile) &&
    a.index === b.index &&
    a.variant === b.variant &&
    a.bare === b.bare &&
    a.focus === b.focus &&
    a.press === b.press,
)

/** Keeps a shelf's place while it has no tiles yet. */
export function ShelfSpace({ variant = 'poster' }: { variant?: 'poster' | 'card' }) {
  return <View style={{ height: SHELVES[variant].height }} />
}

// Keys hold places, and so a tile keeps the focus when its page is read again.
const tileKey = ({ key }: Tile) => key
function nothing(): void {}

const styles = StyleSheet.create({ content: { paddingLeft: EDGE, paddingRight: u(96), alignItems: 'center' } })
