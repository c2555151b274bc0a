// Home picks up where the household stopped: the last title large, then rows of what goes on, what is loved and what is new.

import { type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { channelIdOf } from '../../channels/address'
import type { Favorite } from '../../household/favorites'
import type { Recent } from '../../household/recents'
import type { NowNext, Playable, SeriesItem, Source } from '../../live/records'
import type { ContinueItem } from '../../media/records'
import type { PlayItem } from '../../playback/playItem'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { EmptyDestination } from '../EmptyDestination'
import { KeyGuide, useArmedAt, useBrowseFocus, useFocusAt } from '../focus/context'
import { useFocusedTile } from '../focus/useFocusedTile'
import { type ContentKey, contentKey, contentKeyOf, playedKey } from '../keys'
import { ShelfSkeleton } from '../library/ShelfSkeleton'
import { SHADOW_ROOM } from '../sizes'
import { Shelf } from '../tiles/Shelf'
import { type Tile, titleTile } from '../tiles/tile'
import { episodeBadge } from '../titles/episodes'
import { useSectionScroll } from '../useSectionScroll'
import { HomeHero } from './HomeHero'
import { HomeTabs } from './HomeTabs'
import {
  addedMovieKey,
  addedSeriesKey,
  favoriteCards,
  HOME_HERO_KEY,
  type HomeTab,
  homeEntry,
  homeRowOf,
  homeTabKey,
  homeTabs,
} from './homeRows'

/** One more row, under its heading. Its keys begin as the rows' table says. */
export type HomeShelf = {
  heading: string
  /**
   * Gives the row its id and section through homeRowOf, so two rows must not share an id.
   */
  firstKey: ContentKey
  /** Home has its own say about the focus: it remembers each row's place. */
  draw(focusItem: (key: ContentKey) => boolean): ReactNode
}

export type HomeProps = {
  source: Source
  preview: PlayItem | null
  recents: readonly Recent[]
  continueWatching: readonly ContinueItem[]
  favorites: readonly Favorite[]
  addedMovies: readonly Playable[]
  addedSeries: readonly SeriesItem[]
  /** Rows after those of the household's own titles. */
  moreRows?: readonly HomeShelf[]
  /** More is to come. */
  loading?: boolean
  width: number
  entryFor(channelId: string): NowNext | undefined
  /** What is on one of the household's own channels. */
  channelNow?: ((channelId: string) => string | null) | undefined
  onPlay(item: PlayItem): void
  onOpenFavorite(favorite: Favorite, key: ContentKey): void
  onOpenMovie(item: Playable, key: ContentKey): void
  onOpenSeries(item: SeriesItem, key: ContentKey): void
  onToggleFavorite(favorite: Favorite): void
  onClearHistory?: (() => void) | undefined
}

/**
 * One shared empty list: a new one on each render would look like a changed value to
 * useDeferredValue.
 */
const NONE: never[] = []

/**
 * Picks the hero, the tabs and the rows, and sends focus reports through calls.focus, which
 * remembers the place in the row and scrolls to its section. Hooks come before the early return
 * for an empty Home, so their order holds from render to render.
 */
export function HomeView(props: HomeProps) {
  const { source, preview, recents, favorites, width, onClearHistory } = props
  const sheet = useStyles()
  const { focusItem } = useBrowseFocus()
  const { page, measured, show, jumpTo } = useSectionScroll()
  // The last focused key of each row, by row id. The map is changed in place and causes no render;
  // HomeRow reads it when it works out its entry.
  const [last] = useState(() => new Map<string, ContentKey>())

  const cards = useMemo(() => favoriteCards(favorites, source), [favorites, source])
  // Continue watching alone is held back; changes to recents and favorites reach the tabs at once.
  const continueWatching = useHeldWhileFocused(props.continueWatching)
  const tabs = useMemo(() => homeTabs(recents, continueWatching, cards), [recents, continueWatching, cards])
  const [active, setActive] = useActiveTab(tabs)
  const tab = tabs[active]
  // Maps the front tab's card keys to their names. With no tab the map is empty.
  useFocusedTile(useMemo(() => new Map(tab?.items.map(item => [playedKey(tab.prefix, item), item.name])), [tab]))
  // With recents there is a hero to show first, so the rows below can wait. Without them these
  // rows may be the first thing on screen and come at once.
  const addedMovies = useAfterFirst(props.addedMovies, recents.length > 0)
  const addedSeries = useAfterFirst(props.addedSeries, recents.length > 0)
  const moreRows = useAfterFirst(props.moreRows ?? NONE, recents.length > 0)

  const calls = useStableCallbacks({
    focus(key: ContentKey) {
      // A refused focus leaves no trace: nothing is remembered, nothing scrolls, and the false
      // goes back to the caller.
      if (!focusItem(key)) return false
      const { id, section } = homeRowOf(key)
      last.set(id, key)
      if (section === 'home-hero') jumpTo(section)
      else show(section)
      return true
    },
    focusTab(index: number) {
      // The tab comes to the front only when the focus was accepted, so the shelf doesn't change
      // on a refused report.
      if (calls.focus(homeTabKey(index))) setActive(index)
    },
    play: (item: PlayItem) => props.onPlay(item),
    toggleFavorite: (favorite: Favorite) => props.onToggleFavorite(favorite),
    clearHistory: () => props.onClearHistory?.(),
  })
  // Gives the title of what is on, or null when there is nothing to tell.
  const nowOn = ({ kind, channelId, descriptor }: PlayItem) => {
    const own = channelIdOf(descriptor.url)
    // One of the household's own channels is answered by channelNow alone and never falls through
    // to the guide.
    if (own !== null) return props.channelNow?.(own) ?? null
    // Films, series, items without a channel id, unknown programmes and titles made of spaces all
    // end as null, because a falsy result falls to the right side.
    return (kind === 'live' && channelId && props.entryFor(channelId)?.now?.trim()) || null
  }

  const firstCard = tab?.items[0]
  // A running preview takes the place of the most recent title.
  const hero: PlayItem | undefined = preview ?? recents[0]
  // Without a hero there are no recents, so useAfterFirst has held nothing back and the counts
  // here are complete.
  const isEmpty = !hero && tabs.length + props.addedMovies.length + props.addedSeries.length + moreRows.length === 0
  if (isEmpty) return props.loading ? <ShelfSkeleton rows={2} /> : <EmptyDestination />

  const own: HomeShelf[] = [
    ...shelfOf('Recently Added Movies', addedMovies, addedMovieKey, props.onOpenMovie),
    ...shelfOf('Recently Added TV Shows', addedSeries, addedSeriesKey, props.onOpenSeries),
  ]
  // Makes a list of one row or none, so spreading an empty one adds no heading. As a function
  // declaration it is hoisted, which lets the list above call it.
  function shelfOf<Item extends Playable | SeriesItem>(
    heading: string,
    items: readonly Item[],
    keyOf: (item: Item) => ContentKey,
    open: (item: Item, key: ContentKey) => void,
  ): HomeShelf[] {
    const [first] = items
    if (!first) return []
    const draw = () => (
      <Shelf
        tiles={items.map(item => titleTile(item, keyOf(item)))}
        width={width}
        onFocusItem={calls.focus}
        onPress={(index, key) => {
          // The index comes from the tiles, which are made from items in the same order.
          const item = items[index]
          if (item) open(item, key)
        }}
      />
    )
    return [{ heading, firstKey: keyOf(first), draw }]
  }

  // The tab's shelf is keyed by the tab's prefix, so changing tabs mounts a new shelf instead of
  // reusing the old one with its state.
  return (
    <ScrollView
      {...page}
      showsVerticalScrollIndicator={false}
      style={styles.scroller}
      contentContainerStyle={styles.content}
    >
      {hero && (
        <KeyGuide to={HOME_HERO_KEY}>
          <HomeHero
            hero={hero}
            source={source}
            now={nowOn(hero)}
            previewing={preview !== null}
            favorites={favorites}
            onFocusItem={calls.focus}
            onPlay={calls.play}
            onToggleFavorite={calls.toggleFavorite}
          />
        </KeyGuide>
      )}
      {tab && firstCard && (
        <View onLayout={measured('home-shelf')}>
          <KeyGuide to={homeTabKey(active)}>
            <HomeTabs
              tabs={tabs}
              active={active}
              onFocusTab={calls.focusTab}
              {...(onClearHistory && { onClearHistory: calls.clearHistory })}
            />
          </KeyGuide>
          <HomeRow firstKey={playedKey(tab.prefix, firstCard)} last={last}>
            <Shelf
              key={tab.prefix}
              bare
              tiles={tab.items.map(item => ({ ...playTile(item, tab.prefix), subtitle: nowOn(item) }))}
              width={width}
              onFocusItem={calls.focus}
              onPress={(index, key) => {
                const item = tab.items[index]
                // An item that carries a favorite opens that favorite's page; the others play
                // directly.
                if (item?.favorite) props.onOpenFavorite(item.favorite, key)
                else if (item) props.onPlay(item)
              }}
            />
          </HomeRow>
        </View>
      )}
      {[...own, ...moreRows].map(({ heading, firstKey, draw }) => {
        // The id is the React key here and the key in last, while the section is the name that
        // calls.focus scrolls to. Both must come from the same function for the two sides to
        // match.
        const { id, section } = homeRowOf(firstKey)
        return (
          <View key={id} onLayout={measured(section)}>
            <BrandText style={sheet.heading}>{heading}</BrandText>
            <HomeRow firstKey={firstKey} last={last}>
              {draw(calls.focus)}
            </HomeRow>
          </View>
        )
      })}
    </ScrollView>
  )
}

type HomeRowProps = { firstKey: ContentKey; last: ReadonlyMap<string, ContentKey>; children: ReactNode }

/**
 * Wraps a row so that the focus enters at a chosen card and can't leave by its left or right edge.
 */
function HomeRow({ firstKey, last, children }: HomeRowProps) {
  const { model } = useBrowseFocus()
  // The entry is worked out again as the focus changes, which is how it picks up new places in
  // last without a render of its own.
  const entry = useFocusAt(key =>
    homeEntry({
      row: homeRowOf(firstKey),
      firstKey,
      focused: contentKeyOf(key),
      last,
      // Lets homeEntry check a key against the focus model, as a remembered card may have gone
      // since.
      isThere: content => model.has(contentKey(content)),
    }),
  )
  return (
    <KeyGuide to={entry} trapFocusLeft trapFocusRight>
      {children}
    </KeyGuide>
  )
}

/** The tab in front. Focus that is being brought to a card of another one brings that tab to the front. */
function useActiveTab(tabs: readonly HomeTab[]) {
  // Gives the index of the tab that the armed key belongs to, or -1 when no key is armed or it
  // lies elsewhere.
  const wanted = useArmedAt(key => {
    const armed = contentKeyOf(key)
    // The hyphen stops a prefix from matching a longer one: "fav-" fits "fav-12" but not
    // "favour-12".
    return tabs.findIndex(({ prefix }) => armed?.startsWith(`${prefix}-`))
  })
  const [chosen, setChosen] = useState(0)
  // Setting state during render makes React start over with the new value, and the comparison
  // keeps that from looping. Storing it keeps the tab in front once the key is no longer armed.
  if (wanted >= 0 && wanted !== chosen) setChosen(wanted)
  // The index is kept within the list: a choice of 2 with two tabs left gives 1. With no tabs it
  // gives 0, where the caller finds undefined.
  return [Math.max(0, Math.min(wanted >= 0 ? wanted : chosen, tabs.length - 1)), setChosen] as const
}

/** While the viewer is on the tabs or their shelf, the list doesn't change under them. */
function useHeldWhileFocused<Items>(items: Items): Items {
  const isFocused = useFocusAt(key => {
    const content = contentKeyOf(key)
    return content !== null && homeRowOf(content).section === 'home-shelf'
  })
  const held = useRef(items)
  // The ref follows the items while the focus is elsewhere and stays put while it is here. Leaving
  // changes the answer of useFocusAt, and the render that follows catches up.
  if (!isFocused) held.current = items
  return held.current
}

/** Rows further down may come a moment later, so that the first picture doesn't wait for them. */
function useAfterFirst<Item>(items: readonly Item[], hasMoreAbove: boolean): readonly Item[] {
  // The first render gets the empty list and a later one the items. The hook runs even when its
  // result isn't used, because hooks can't be called conditionally.
  const deferred = useDeferredValue(items, NONE)
  return hasMoreAbove ? deferred : items
}

/**
 * An episode is labelled with its show's name, and a poster is preferred over other artwork. The
 * key must be built as in the name map and the row's first key, or focus wouldn't find the card.
 */
function playTile(item: PlayItem, prefix: string): Tile {
  return {
    key: playedKey(prefix, item),
    label: item.episode?.show ?? item.name,
    artworkUrl: item.posterUrl ?? item.artworkUrl,
    badge: episodeBadge(item.episode),
    live: item.kind === 'live',
    watch: item.watch,
    url: item.descriptor.url,
  }
}

/**
 * The negative margin and the equal padding cancel out: the content stays in place, while the
 * scroller's clipping edge moves left and leaves room for shadows.
 */
const styles = StyleSheet.create({
  scroller: { flex: 1, marginLeft: -SHADOW_ROOM },
  content: { paddingLeft: SHADOW_ROOM, paddingBottom: u(64) },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    heading: {
      color: palette.ivory,
      fontFamily: font.semi,
      fontSize: u(31),
      lineHeight: u(40),
      marginTop: u(12),
      marginBottom: u(16),
    },
  }),
)
