// Every focusable thing of the browse screen has a text key. Keys hold positions, so that a list knows where a key
// lies without having drawn it.

import type { MenuTab } from '../household/menu'
import { withoutPassword } from '../live/address'
import type { Playable } from '../live/records'

export const FAVORITES_CATEGORY = -1
/** Stands where other lists of channels have their category. */
export const MY_CHANNELS = -2

/** Names something in the content area. In the register it stands behind "item:". */
export type ContentKey = string

/** The header's own buttons. */
export type HeaderKey = 'search' | 'settings' | 'profile'

export const railKey = (tab: MenuTab) => `rail:${tab}`
/** The header's search button. */
export const SEARCH_KEY = 'search'
export const contentKey = (key: ContentKey) => `item:${key}`
export const contentKeyOf = (key: string | null): ContentKey | null =>
  key?.startsWith('item:') ? key.slice('item:'.length) : null
export const isContentKey = (key: string | null) => key?.startsWith('item:') === true
export const isRailKey = (key: string | null) => key?.startsWith('rail:') === true

export const liveCategoryKey = (category: number): ContentKey => `live-category-${category}`
export const myChannelKey = (id: string): ContentKey => `my-channel-${id}`
export const channelKey = (category: number, position: number): ContentKey => `live-${category}-${position}`

/** The channel's place in the category, or -1 for any other key. Takes a key with or without "item:". */
export function channelPosition(key: string | null, category: number): number {
  const start = `live-${category}-`
  const content = contentKeyOf(key) ?? key
  if (!content?.startsWith(start)) return -1
  const rest = content.slice(start.length)
  return /^\d+$/.test(rest) ? Number(rest) : -1
}

/** A row of the channel list, whichever category shows. */
export const isChannelKey = (key: string | null) => /^item:live-\d+-\d+$/.test(key ?? '')

/** A tile by what it plays. The provider's address for it changes with the household's password. */
export const playedKey = (start: string, { descriptor }: Pick<Playable, 'descriptor'>): ContentKey =>
  `${start}-${withoutPassword(descriptor.url)}`

/** Movies and Series: a poster's place on the shelf of a category. */
export const posterKey = (destination: LibraryTab, row: number, card: number): ContentKey =>
  `${destination}-${row}-${card}`
export const moreKey = (destination: LibraryTab, row: number): ContentKey => `${destination}-${row}-more`

export type LibraryTab = 'movies' | 'series'
export type ShelfPlace = { destination: LibraryTab; row: number; card: number | 'more' }

/** Where a key of Movies or Series lies; null for any other. Takes a key with or without "item:". */
export function shelfPlaceOf(key: string | null | undefined): ShelfPlace | null {
  const [, destination, row, card] = /^(?:item:)?(movies|series)-(\d+)-(\d+|more)$/.exec(key ?? '') ?? []
  if (row === undefined) return null
  return {
    destination: destination as LibraryTab,
    row: Number(row),
    card: card === 'more' ? card : Number(card),
  }
}

export const keyOfPlace = ({ destination, row, card }: ShelfPlace): ContentKey => `${destination}-${row}-${card}`

/** A poster of the page behind "Show more". */
export const pageTileKey = (index: number): ContentKey => `shelf-${index}`

export function pageTileOf(key: string | null | undefined): number | null {
  const [, digits] = /^(?:item:)?shelf-(\d+)$/.exec(key ?? '') ?? []
  return digits === undefined ? null : Number(digits)
}

/** The buttons of a title page, in the order in which focus looks for one when it comes in. */
export const TITLE_ACTION_KEYS = [
  'title-play',
  'title-favorite',
  'title-restart',
  'title-watched',
  'title-trailer',
] as const

export const seasonKey = (index: number): ContentKey => `season-${index}`
export const episodeKey = (season: number, index: number): ContentKey => `episode-${season}-${index}`
export const castKey = (index: number): ContentKey => `cast-${index}`
export const SERIES_LOADING_KEY = 'series-loading'
