// What the picker lists: the viewer's favourites first, then the categories of the open source.

import type { CatalogView, CategorySummary, Listing } from '../../catalog/view'
import type { Playable } from '../../live/records'
import type { LiveOrigin } from '../playItem'
import { type MultiviewChannel, type MultiviewSlot, multiviewChannel } from './model'

/** No category of a catalogue has it. */
export const FAVORITES_INDEX = -1
/** Who looks for a channel further down finds it faster in the guide. */
export const PICKER_PAGE_SIZE = 120

/** `index` is the category's place in the catalogue. */
export type PickerCategory = { index: number; name: string; count: number }

export function pickerCategories(
  favorites: number,
  categories: readonly CategorySummary[],
  adultUnlocked: boolean,
): PickerCategory[] {
  const listed = categories.flatMap(({ name, size, adult }, index) =>
    size > 0 && (adultUnlocked || !adult) ? [{ index, name, count: size }] : [],
  )
  return favorites > 0 ? [{ index: FAVORITES_INDEX, name: 'Favorites', count: favorites }, ...listed] : listed
}

export function categoryChannels(
  items: readonly Playable[],
  { adult, ...origin }: LiveOrigin & { adult: boolean },
): MultiviewChannel[] {
  return items.slice(0, PICKER_PAGE_SIZE).map(item => channelOf(item, adult, origin.sourceKey, origin))
}

export function favoriteChannels(
  view: CatalogView,
  listings: readonly Listing<Playable>[],
  sourceKey: string,
): MultiviewChannel[] {
  const categories = view.categories('live')
  return listings.map(({ category, item }) => channelOf(item, categories[category]?.adult === true, sourceKey))
}

function channelOf(item: Playable, adult: boolean, sourceKey: string, liveOrigin?: LiveOrigin): MultiviewChannel {
  const { id, name, descriptor, artworkUrl } = item
  return multiviewChannel(
    {
      name,
      descriptor,
      adult,
      ...(id && { channelId: id }),
      ...(artworkUrl && { artworkUrl }),
      ...(liveOrigin && { liveOrigin }),
    },
    sourceKey,
  )
}

export function connectionWords(
  slots: readonly MultiviewSlot[],
  sourceKey: string,
  maxConnections: number | null,
): string {
  if (maxConnections === null) return 'Pick a live channel'
  const used = slots.filter(({ channel }) => channel.sourceKey === sourceKey).length
  return `${used} of ${maxConnections} ${maxConnections === 1 ? 'connection' : 'connections'} in use on this source`
}
