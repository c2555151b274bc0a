// Recents and the channel before this one were kept before the household hid, locked or unlocked something. They are
// checked against today's catalogue whenever they show or play.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogView, KeyedListing } from '../../catalog/view'
import { isMediaUrl } from '../../household/titleUrl'
import { CATALOG_KINDS, type CatalogKind } from '../../live/records'

export type KeptItem = {
  kind: CatalogKind
  descriptor: { url: string }
  adult: boolean
  /** An episode's address is no title's: it is found by its series. */
  episode?: { show: string; seriesId?: string }
}

/** Where the title of an item stands in each view, as the categories' adult flags. null for one that is unknown. */
type Places = { known: boolean; shown: boolean[] }

/**
 * The items that still show, in their order, each saying whether it asks for the PIN. What the catalogue doesn't know
 * comes from another one, and stays as it was kept.
 */
export function keptItems<Item extends KeptItem>(
  base: CatalogView,
  controlled: CatalogView,
  items: readonly Item[],
): Answer<Item[]> {
  return thenAnswer(allAnswers(items.map(item => titleOf(base, item))), ids => {
    const found = CATALOG_KINDS.map(kind => {
      const own = ids.filter((id, index) => id !== null && items[index]?.kind === kind).map(id => id ?? '')
      return placesIn(base, controlled, kind, own)
    })
    return thenAnswer(allAnswers(found), ([live, vod, series]) => {
      const places = { live, vod, series }
      return items.flatMap((item, index) => checked(item, places[item.kind]?.get(ids[index] ?? '')))
    })
  })
}

function titleOf(base: CatalogView, item: KeptItem): Answer<string | null> {
  if (item.kind !== 'series') return answered(item.descriptor.url)
  // What the provider does with a series of the same name says nothing of the household's own.
  if (isMediaUrl(item.descriptor.url)) return answered(null)
  // A trailer of the series.
  if (!item.episode) return answered(item.descriptor.url)
  const { show, seriesId } = item.episode
  const byId = seriesId === undefined ? answered(null) : base.title('series', seriesId)
  // Providers count their series alike, so the id alone might be another source's.
  return thenAnswer(byId, own =>
    own?.name === show ? own.seriesId : thenAnswer(base.seriesByName(show), series => series?.seriesId ?? null),
  )
}

function placesIn(
  base: CatalogView,
  controlled: CatalogView,
  kind: CatalogKind,
  ids: readonly string[],
): Answer<Map<string, Places>> {
  if (ids.length === 0) return answered(new Map())
  return thenAnswer(
    allAnswers([base.allListings(kind, 'id', ids), controlled.allListings(kind, 'id', ids)]),
    ([all, shown]) => {
      const categories = controlled.categories(kind)
      const flagsOf = (id: string) => (listing: KeyedListing<unknown>) =>
        listing.key === id ? [categories[listing.category]?.adult === true] : []
      return new Map(
        ids.map(id => [id, { known: all.some(({ key }) => key === id), shown: shown.flatMap(flagsOf(id)) }]),
      )
    },
  )
}

function checked<Item extends KeptItem>(item: Item, places: Places | undefined): Item[] {
  if (!places?.known) return [item]
  if (places.shown.length === 0) return []
  const adult = places.shown.every(Boolean)
  return [adult === item.adult ? item : { ...item, adult }]
}
