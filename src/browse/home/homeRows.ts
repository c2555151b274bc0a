// Home is one list of rows. What is a row's is told by how its keys begin.

import type { Favorite } from '../../household/favorites'
import { favoriteSourceKey, isMediaFavorite, makeFavorite } from '../../household/favorites'
import type { Recent } from '../../household/recents'
import { isMediaUrl } from '../../household/titleUrl'
import type { Playable, SeriesItem, Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { LEAGUES } from '../../sports/leagues'
import { type ContentKey, contentKeyOf, playedKey } from '../keys'

export const HOME_HERO_KEY = 'home-hero'

export type HomeRowPlace = {
  id: string
  /** From the top of Home. */
  order: number
  /** Home scrolls by sections: the tabs and the shelf under them are one. */
  section: string
}

const HERO: HomeRowPlace = { id: 'home-hero', order: 0, section: 'home-hero' }

const ROWS: readonly [start: string, place: HomeRowPlace][] = [
  ['home-tab-', { id: 'tabs', order: 1, section: 'home-shelf' }],
  ...['home-favorites-', 'home-continue-', 'home-recent-'].map((start): [string, HomeRowPlace] => [
    start,
    { id: 'home-shelf', order: 2, section: 'home-shelf' },
  ]),
  ['home-added-movies-', { id: 'home-added-movies', order: 3, section: 'home-added-movies' }],
  ['home-added-series-', { id: 'home-added-series', order: 4, section: 'home-added-series' }],
  ...LEAGUES.map((league, index): [string, HomeRowPlace] => [
    leagueRow(league),
    { id: leagueRow(league), order: 5 + index, section: leagueRow(league) },
  ]),
]

/** A league's row, and what the keys of its games begin with. */
export function leagueRow(league: string): string {
  return `home-${league}-`
}

export function homeRowOf(key: ContentKey): HomeRowPlace {
  return ROWS.find(([start]) => key.startsWith(start))?.[1] ?? HERO
}

type Entering = {
  row: Pick<HomeRowPlace, 'id' | 'order'>
  firstKey: ContentKey
  /** Where focus is, when it is on Home. */
  focused: ContentKey | null
  /** The last key focused in each row. */
  last: ReadonlyMap<string, ContentKey>
  isThere(key: ContentKey): boolean
}

/** Where focus lands in a row: coming up, where it was; coming down or from elsewhere, at the start. */
export function homeEntry({ row, firstKey, focused, last, isThere }: Entering): ContentKey {
  if (focused === null) return firstKey
  const from = homeRowOf(focused)
  if (from.id === row.id) return focused
  const before = from.order > row.order ? last.get(row.id) : undefined
  return before !== undefined && isThere(before) ? before : firstKey
}

export type HomeTab = {
  title: string
  /** What the keys of its tiles begin with. */
  prefix: string
  items: readonly (PlayItem & { favorite?: Favorite })[]
}

export const RECENT_PREFIX = 'home-recent'
const FAVORITES_PREFIX = 'home-favorites'
const CONTINUE_PREFIX = 'home-continue'

export function homeTabs(
  recents: readonly Recent[],
  continueWatching: readonly PlayItem[],
  favorites: readonly (PlayItem & { favorite: Favorite })[],
): HomeTab[] {
  // Media servers tell themselves where their titles were left.
  const begun = recents.filter(({ kind, descriptor }) => kind !== 'live' && !isMediaUrl(descriptor.url))
  const tabs: HomeTab[] = [
    { title: 'Favorites', prefix: FAVORITES_PREFIX, items: favorites },
    { title: 'Continue Watching', prefix: CONTINUE_PREFIX, items: [...continueWatching, ...begun] },
    { title: 'Recently Watched', prefix: RECENT_PREFIX, items: recents },
  ]
  return tabs.filter(({ items }) => items.length > 0)
}

export const homeTabKey = (index: number): ContentKey => `home-tab-${index}`

/** The favourites that open here: those of the current source, and titles of media servers. */
export function favoriteCards(favorites: readonly Favorite[], source: Source): (PlayItem & { favorite: Favorite })[] {
  const sourceKey = favoriteSourceKey(source)
  return favorites
    .filter(favorite => favorite.sourceKey === sourceKey || isMediaFavorite(favorite))
    .map(favorite => ({
      name: favorite.name,
      kind: favorite.kind,
      adult: false,
      // A series plays nothing itself: the address only tells its card apart.
      descriptor: favorite.descriptor ?? {
        url: `favorite:${favorite.kind}:${favorite.sourceKey}|${favorite.itemId}`,
      },
      ...(favorite.artworkUrl && { artworkUrl: favorite.artworkUrl }),
      favorite,
    }))
}

/** What the heart beside the hero stands for; null where nothing could be found again. */
export function heroFavorite(source: Source, { kind, name, channelId, descriptor, adult, ...art }: PlayItem) {
  const artworkUrl = art.posterUrl ?? art.artworkUrl
  return makeFavorite(source, {
    kind,
    name,
    adult,
    url: descriptor.url,
    ...(kind === 'live' && channelId !== undefined && { id: channelId }),
    ...(artworkUrl && { artworkUrl }),
  })
}
export const addedMovieKey = (movie: Playable): ContentKey => playedKey('home-added-movies', movie)
export const addedSeriesKey = ({ seriesId }: SeriesItem): ContentKey => `home-added-series-${seriesId}`

/** Whether focus is on a row of Home under the hero; null where it isn't on Home. */
export function isBelowHero(focused: string | null): boolean | null {
  const key = contentKeyOf(focused)
  return key?.startsWith('home-') ? homeRowOf(key).section !== HERO.section : null
}
