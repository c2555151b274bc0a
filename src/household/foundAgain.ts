// Finds again what was kept by a number or an address of its provider. Providers number their channels anew, and playlists
// bring addresses with new tokens: what was "BBC One" is then a stranger, or gone.

import { type Answer, allAnswers, answered, thenAnswer } from '../catalog/answer'
import type { CatalogView, ItemOf } from '../catalog/view'
import { withLogin } from '../live/address'
import type { CatalogKind, Source } from '../live/records'

/** `id` is the title's address where the source is a playlist, else the provider's own id. `name` is the one it had. */
export type KnownTitle = { id: string; name: string }

/** More titles that begin with one name than any provider has. */
const MOST_HITS = 500

/**
 * What each is now, by the id it was known by. Another name alone changes nothing, since providers rename channels; only
 * where exactly one other has the old name, that is it. What can't be found has no entry.
 */
export function findAgain<K extends CatalogKind>(
  view: CatalogView,
  source: Source,
  kind: K,
  known: readonly KnownTitle[],
): Answer<Map<string, ItemOf<K>>> {
  if (known.length === 0) return answered(new Map())
  const byAddress = source.kind === 'm3u'
  // A playlist's streams have the password of its link, or others.
  const idsNow = (id: string) => (byAddress ? [id, withLogin(source, id)] : [id])
  const listings = view.firstListings(
    kind,
    byAddress ? 'id' : 'ref',
    known.flatMap(({ id }) => idsNow(id)),
    {},
  )
  return thenAnswer(listings, found => {
    const items = new Map(found.map(({ key, item }) => [key, item]))
    const now = known.map(({ id, name }) => {
      const item = idsNow(id).flatMap(each => items.get(each) ?? [])[0]
      return item?.name === name ? answered(item) : thenAnswer(onlyOneNamed(view, kind, name), only => only ?? item)
    })
    return thenAnswer(allAnswers(now), all => {
      const titles = new Map<string, ItemOf<K>>()
      known.forEach(({ id }, index) => {
        const item = all[index]
        if (item) titles.set(id, item)
      })
      return titles
    })
  })
}

function onlyOneNamed<K extends CatalogKind>(view: CatalogView, kind: K, name: string): Answer<ItemOf<K> | undefined> {
  return thenAnswer(view.search(kind, name, { adultUnlocked: true, limit: MOST_HITS }), hits => {
    const [only, ...others] = hits.filter(({ item }) => item.name === name)
    return others.length === 0 ? only?.item : undefined
  })
}
