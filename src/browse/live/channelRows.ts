// The rows of the channel list, made from what the catalogue has.

import type { ImageSourcePropType } from 'react-native'
import type { CatalogView, CategorySummary, Listing } from '../../catalog/view'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { Playable } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { type ContentKey, channelKey, FAVORITES_CATEGORY } from '../keys'

export type ChannelRow = {
  key: ContentKey
  name: string
  /** Absent where a playlist gives none; such a channel has no guide and no catch-up. */
  id?: string
  /** Its id in the guide's files. */
  guideId?: string
  artworkUrl?: string
  /** A packaged picture, which goes before `artworkUrl`. */
  logo?: ImageSourcePropType
  adult: boolean
  descriptor: PlaybackDescriptor
}

export type CategoryRow = { index: number; name: string; locked?: true }

export function categoryRows(
  categories: readonly CategorySummary[],
  favoritesShown: boolean,
  locksShown: boolean,
): CategoryRow[] {
  const filled = categories.flatMap(({ name, size, adult }, index) =>
    size > 0 ? [{ index, name, ...(adult && locksShown && { locked: true as const }) }] : [],
  )
  return favoritesShown ? [{ index: FAVORITES_CATEGORY, name: 'Favorites' }, ...filled] : filled
}

export function firstFilled(categories: readonly CategorySummary[]): number {
  return Math.max(
    0,
    categories.findIndex(({ size }) => size > 0),
  )
}

/** Rows made `before` stay the same objects, so that those on screen are not drawn again when more channels arrive. */
export function channelRows(
  items: readonly Playable[],
  category: number,
  adult: boolean,
  before: readonly ChannelRow[] = [],
): ChannelRow[] {
  return items.map((item, position) => {
    const known = before[position]
    const isSame = known?.descriptor === item.descriptor && known.adult === adult
    return isSame && known.key === channelKey(category, position) ? known : rowOf(item, category, position, adult)
  })
}

/** Where the row with this key is, or -1. Most keys hold places; favourites and My Channels, which are few, are searched. */
export function placeOf(rows: readonly Pick<ChannelRow, 'key'>[], key: ContentKey | null | undefined): number {
  if (!key) return -1
  const [, digits] = /^live-\d+-(\d+)$/.exec(key) ?? []
  const place = Number(digits)
  return rows[place]?.key === key ? place : rows.findIndex(row => row.key === key)
}

/** A favourite keeps the key of its own place in its category, so that both rows are the same to the focus. */
export function favoriteRows(view: CatalogView, listings: readonly Listing<Playable>[]): ChannelRow[] {
  const categories = view.categories('live')
  return listings.map(({ category, position, item }) =>
    rowOf(item, category, position, categories[category]?.adult === true),
  )
}

function rowOf(item: Playable, category: number, position: number, adult: boolean): ChannelRow {
  const { name, id, guideId, artworkUrl, descriptor } = item
  return {
    key: channelKey(category, position),
    name,
    adult,
    descriptor,
    ...(id && { id }),
    ...(guideId && { guideId }),
    ...(artworkUrl && { artworkUrl }),
  }
}

export function playItemOf({ name, adult, descriptor, id, artworkUrl }: ChannelRow): PlayItem {
  return {
    name,
    kind: 'live',
    adult,
    descriptor,
    ...(artworkUrl && { artworkUrl }),
    ...(id && { channelId: id }),
  }
}
