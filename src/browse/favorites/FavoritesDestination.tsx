/*
 * Shows the favourites of one sort as a grid under a bar of segments. The rows are worked out once
 * and shared by the focus bookkeeping and the grid, so both see the same tiles. Focus goes from a
 * cell through the grid's stable callbacks to focusItem, whose result decides whether the list
 * scrolls; presses and removals go up through the props. The caller owns the chosen segment, and
 * the bar itself keeps only which segment has the focus.
 */
import { memo, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { type FlatList, Pressable, StyleSheet, View } from 'react-native'
import { otherSourceLine } from '../../household/deviceWords'
import { type Favorite, favoriteSourceKey, isMediaFavorite } from '../../household/favorites'
import type { CatalogKind, NowNext, Source } from '../../live/records'
import { FavoriteTile } from '../../ui/FavoriteTile'
import { FixedList } from '../../ui/FixedList'
import { createGlide } from '../../ui/glass/focusScroll'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassLens } from '../../ui/glass/GlassLens'
import { useLensFrames } from '../../ui/glass/lensFrames'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { EmptyDestination } from '../EmptyDestination'
import { KeyGuide, useArmedAt, useBrowseFocus, useRegistered } from '../focus/context'
import { useFocusedTile } from '../focus/useFocusedTile'
import { type ContentKey, contentKey, contentKeyOf } from '../keys'
import { SHADOW_ROOM } from '../sizes'
import { Card } from '../tiles/Card'
import { Poster } from '../tiles/Poster'
import { FAVORITE_SEGMENTS, favoriteKey, favoriteRows, segmentKey } from './favoriteItems'

type Props = {
  favorites: readonly Favorite[]
  source: Source
  segment: CatalogKind
  width: number
  entryFor(channelId: string): NowNext | undefined
  onSelectSegment(kind: CatalogKind): void
  onOpen(favorite: Favorite, key: ContentKey): void
  onToggleFavorite(favorite: Favorite): void
}

export function FavoritesDestination(props: Props) {
  const { favorites, segment, width } = props
  const styles = useStyles()
  const rows = useMemo(() => favoriteRows(favorites, segment, width), [favorites, segment, width])
  // Names the tiles of the segment on view by their keys; memoised on the rows, so the map keeps
  // its identity until they change.
  useFocusedTile(useMemo(() => new Map(rows.flat().map(favorite => [favoriteKey(favorite), favorite.name])), [rows]))
  return (
    <View style={styles.page}>
      <BrandText style={styles.title}>Favorites</BrandText>
      {/* As wide as the grid, or Up would pass it by from most tiles. */}
      <KeyGuide to={segmentKey(segment)}>
        <Segments chosen={segment} onChoose={props.onSelectSegment} />
      </KeyGuide>
      {rows.length > 0 ? <Grid key={segment} {...props} rows={rows} /> : <EmptyDestination text="No favorites yet" />}
    </View>
  )
}

function Segments({ chosen, onChoose }: { chosen: CatalogKind; onChoose(kind: CatalogKind): void }) {
  const styles = useStyles()
  const { frames, track } = useLensFrames()
  const [focused, setFocused] = useState<CatalogKind>()
  // The lens follows the focus and falls back to the chosen segment. Moving onto Films while
  // Channels is chosen moves the lens, but the grid changes only on a press.
  const at = focused ?? chosen
  return (
    <GlassBar style={styles.segments}>
      <GlassLens frame={frames[at]} at={at} focused={focused !== undefined} />
      {FAVORITE_SEGMENTS.map(({ kind, label }) => (
        <Segment
          key={kind}
          kind={kind}
          label={label}
          chosen={kind === chosen}
          lit={kind === at}
          onLayout={track(kind)}
          onFocus={() => setFocused(kind)}
          // The next segment may have taken the focus before this one hears that it lost it.
          onBlur={() => setFocused(now => (now === kind ? undefined : now))}
          onPress={() => kind !== chosen && onChoose(kind)}
        />
      ))}
    </GlassBar>
  )
}

type SegmentProps = Pick<React.ComponentProps<typeof Pressable>, 'onLayout' | 'onBlur' | 'onPress'> & {
  kind: CatalogKind
  label: string
  chosen: boolean
  lit: boolean
  onFocus(): void
}

/**
 * The layout, blur and press handlers pass straight through; onFocus is taken out because it has
 * to be joined with focusItem below.
 */
function Segment({ kind, label, chosen, lit, onFocus, ...pressable }: SegmentProps) {
  const styles = useStyles()
  const { focusItem } = useBrowseFocus()
  return (
    <Pressable
      {...pressable}
      ref={useRegistered(contentKey(segmentKey(kind)))}
      collapsable={false}
      accessibilityLabel={label}
      accessibilityState={{ selected: chosen }}
      style={styles.segment}
      onFocus={() => {
        onFocus()
        focusItem(segmentKey(kind))
      }}
    >
      <BrandText style={lit || chosen ? styles.litLabel : styles.label}>{label}</BrandText>
    </Pressable>
  )
}

const ROW_HEIGHTS = { card: u(288), poster: u(392) }

/**
 * The parent keys this by segment, so another sort mounts a new grid with its own scroll position,
 * glide and first row.
 */
function Grid({ rows, segment, source, entryFor, onOpen, onToggleFavorite }: Props & { rows: Favorite[][] }) {
  // The list's pitch, the row style and the scroll offset all use this one height. If one of them
  // differed, show would stop beside the row it aims at.
  const height = segment === 'live' ? ROW_HEIGHTS.card : ROW_HEIGHTS.poster
  const list = useRef<FlatList<Favorite[]>>(null)
  // Made once for each mounted grid; every focus that focusItem accepts asks it whether to scroll
  // with animation.
  const [mayGlide] = useState(() => createGlide())
  // Gives -1 when the key has no content key or when no tile in these rows carries it; either way
  // there is nothing to scroll to.
  const armedRow = useArmedAt(key => {
    const armed = contentKeyOf(key)
    return armed === null ? -1 : rows.findIndex(row => row.some(favorite => favoriteKey(favorite) === armed))
  })
  // Kept from the first render, as it only sets how many rows are drawn at the start: row 7 asks
  // for 9 rows, and -1 falls back to 4.
  const [firstRow] = useState(armedRow)
  const { focusItem } = useBrowseFocus()
  const calls = useStableCallbacks({
    open: onOpen,
    toggle: onToggleFavorite,
    /** Half of the row above stays in sight, or Up would find what stands over the grid first. */
    show(row: number, animated: boolean) {
      // With a height of 400, row 3 scrolls to 1000, which leaves the lower half of row 2 in
      // sight. Row 0 would give -200 and is held at 0.
      list.current?.scrollToOffset({ offset: Math.max(0, (row - 0.5) * height), animated })
    },
    focus(key: ContentKey, row: number) {
      if (focusItem(key)) calls.show(row, mayGlide())
    },
  })
  // Runs before the paint and without animation, so the list doesn't first appear at the top and
  // then jump to the armed row.
  useLayoutEffect(() => {
    if (armedRow >= 0) calls.show(armedRow, false)
  }, [armedRow, calls])
  const sourceKey = favoriteSourceKey(source)
  // A change of entryFor or sourceKey has to make a new renderer, or rows already drawn would keep
  // old programmes and old away marks. The stable calls don't force that by themselves.
  const renderRow = useCallback(
    ({ item: row, index }: { item: Favorite[]; index: number }) => (
      <View style={[grid.row, { height }]}>
        {row.map(favorite => {
          // A media favourite counts as here whichever source is open; any other needs the open
          // source's key.
          const here = favorite.sourceKey === sourceKey || isMediaFavorite(favorite)
          // The lookup goes by itemId alone, so it is limited to favourites that are here: the
          // same id in another source may be another channel.
          const now = here && favorite.kind === 'live' ? entryFor(favorite.itemId)?.now?.trim() : undefined
          return (
            <Cell key={favoriteKey(favorite)} favorite={favorite} here={here} now={now ?? ''} row={index} {...calls} />
          )
        })}
      </View>
    ),
    [height, sourceKey, entryFor, calls],
  )
  return (
    <FixedList
      ref={list}
      data={rows}
      style={grid.list}
      keyExtractor={rowKey}
      pitch={height}
      renderItem={renderRow}
      // The row that focus comes back to has to stay drawn.
      initialNumToRender={Math.max(4, firstRow + 2)}
      maxToRenderPerBatch={4}
      windowSize={5}
    />
  )
}

type CellProps = {
  favorite: Favorite
  /** It opens while this source is in use. */
  here: boolean
  /**
   * The trimmed programme text of a live tile. As a plain string it is compared by content, so
   * memo can skip a cell whose programme stayed the same.
   */
  now: string
  row: number
  focus(key: ContentKey, row: number): void
  open(favorite: Favorite, key: ContentKey): void
  toggle(favorite: Favorite): void
}

const Cell = memo(function Cell({ favorite, here, now, row, focus, open, toggle }: CellProps) {
  const styles = useStyles()
  const key = favoriteKey(favorite)
  // Away tiles are dimmed and don't open. A film from another source that has a descriptor still
  // opens, a series from another source doesn't, and without a descriptor nothing from elsewhere
  // does.
  const isAway = !here && (favorite.kind === 'series' || !favorite.descriptor)
  const isLive = favorite.kind === 'live'
  const Tile = isLive ? Card : Poster
  return (
    <FavoriteTile name={favorite.name} onRemove={() => toggle(favorite)}>
      <View style={isAway && styles.away}>
        <Tile
          bare
          tile={{
            key,
            label: favorite.name,
            artworkUrl: favorite.artworkUrl,
            live: isLive,
            subtitle: now,
            url: favorite.descriptor?.url ?? favorite.itemId,
          }}
          onFocus={() => focus(key, row)}
          // Another source may have another series under the same id.
          onPress={() => !isAway && open(favorite, key)}
        />
        {isAway && (
          <BrandText numberOfLines={1} style={styles.otherSource}>
            {otherSourceLine(favorite.sourceKey)}
          </BrandText>
        )}
      </View>
    </FavoriteTile>
  )
})

/**
 * A row is known by its tiles in order. With four columns, removing the second of nine favourites
 * shifts the later ones forward, so both remaining rows get new keys and mount anew.
 */
const rowKey = (row: Favorite[]) => row.map(favoriteKey).join('|')

/**
 * The negative margin and the equal padding cancel out: tiles keep their left edge, while the list
 * reaches further left by SHADOW_ROOM, so shadows there aren't clipped.
 */
const grid = StyleSheet.create({
  list: { flex: 1, marginLeft: -SHADOW_ROOM, paddingLeft: SHADOW_ROOM },
  row: { flexDirection: 'row', paddingTop: u(12) },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    page: { flex: 1 },
    title: { color: palette.ivory, fontFamily: font.display, fontSize: u(72), lineHeight: u(92) },
    segments: { flexDirection: 'row', alignSelf: 'flex-start', borderRadius: u(36), marginVertical: u(16) },
    segment: { paddingVertical: u(12), paddingHorizontal: u(28) },
    label: { color: palette.muted, fontFamily: font.medium, fontSize: u(22), lineHeight: u(30) },
    litLabel: { color: palette.ivory, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30) },
    away: { opacity: 0.45 },
    otherSource: {
      width: u(240),
      marginTop: u(10),
      color: palette.muted,
      fontFamily: font.medium,
      fontSize: u(20),
      lineHeight: u(24),
    },
  }),
)
