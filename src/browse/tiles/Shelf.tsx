// The one horizontal row of tiles that every destination shows its titles on.

import { memo, useCallback, useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { KeyGuide, useBrowseFocus } from '../focus/context'
import type { ContentKey } from '../keys'
import { SHADOW_ROOM, SHELVES } from '../sizes'
import { Card } from './Card'
import { Poster } from './Poster'
import { ShowMoreTile } from './ShowMoreTile'
import { sameTile, type Tile } from './tile'
import { useArmedTile } from './useArmedTile'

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

export const Shelf = memo(function Shelf(props: Props) {
  const { variant = 'poster', bare = false, width, entry, more } = props
  const tiles = useSteadyTiles(props.tiles)
  const { focusItem } = useBrowseFocus()
  const { scrollToIndex, ...scrolls } = useFocusScroll<Tile>()
  const { pitch, height, window } = SHELVES[variant]
  const { key: moreKey, name: moreName } = more ?? {}
  const items = useMemo(() => {
    // Alone, the last tile would take the focus of somebody who is quicker than the titles.
    return moreKey && moreName !== undefined && tiles.length > 0 ? [...tiles, { key: moreKey, label: moreName }] : tiles
  }, [tiles, moreKey, moreName])
  const needed = useArmedTile(key => items.findIndex(item => item.key === key), 0.5, scrollToIndex)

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
  return (
    <KeyGuide
      to={entry}
      trapFocusLeft
      trapFocusRight
      style={{ width: width + SHADOW_ROOM, height, marginLeft: -SHADOW_ROOM }}
    >
      <FixedList
        {...window}
        horizontal
        {...scrolls}
        initialNumToRender={Math.max(window.initialNumToRender, needed)}
        style={styles.list}
        contentContainerStyle={styles.content}
        data={items}
        keyExtractor={tileKey}
        pitch={pitch}
        renderItem={renderTile}
      />
    </KeyGuide>
  )
})

/** Screens make their tiles anew at each tick of the clock. While they say the same, the whole list stays as it is. */
function useSteadyTiles(tiles: readonly Tile[]): readonly Tile[] {
  const [held, setHeld] = useState(tiles)
  if (held === tiles) return held
  const isSame =
    held.length === tiles.length &&
    held.every((tile, index) => tiles[index] !== undefined && sameTile(tile, tiles[index]))
  if (isSame) return held
  setHeld(tiles)
  return tiles
}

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

// Keys hold places, and so a tile keeps the focus when its page is read again.
const tileKey = ({ key }: Tile) => key

const styles = StyleSheet.create({
  // Reaches over what comes below, where nothing but a shadow falls.
  list: { flexGrow: 0, flexShrink: 0, marginBottom: -SHADOW_ROOM },
  content: { paddingTop: u(24), paddingBottom: u(24) + SHADOW_ROOM, paddingLeft: SHADOW_ROOM, paddingRight: u(96) },
})
