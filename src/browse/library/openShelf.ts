// The page behind "Show more" stays as it was opened, so that no refresh moves the posters under the viewer. Only when the
// household hides or locks something, or renews the login, does it go on with the new library.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import { PAGE } from '../../catalog/pageCache'
import type { CatalogView } from '../../catalog/view'
import type { Source } from '../../live/records'
import { type ContentKey, type LibraryTab, pageTileKey, pageTileOf, posterKey, shelfPlaceOf } from '../keys'
import { keyAfterChange, kindOf, type Library, type LibraryKind, positionOf, rowAfterChange } from './library'

/** A category opened as a page of its own. */
export type OpenShelf = { library: Library; source: Source; destination: LibraryTab; row: number }

/** The same page while it may stay; null when its shelf is gone. */
export function shelfAfterChange(open: OpenShelf, after: Library, source: Source): OpenShelf | null {
  const kind = kindOf(open.destination)
  // The catalogue of another login is soon gone, and so would be what the page has yet to read.
  if (source === open.source && !hasLost(open.library.catalog, after.catalog, kind)) return open
  const row = rowAfterChange(open.library, after, kind, open.row)
  return row === null ? null : { ...open, library: after, source, row }
}

/** Whether a category that the viewer could watch without the PIN is there no longer. */
function hasLost(before: CatalogView, after: CatalogView, kind: LibraryKind): boolean {
  const plain = (view: CatalogView) => view.categories(kind).flatMap(({ name, adult }) => (adult ? [] : [name]))
  const left = new Set(plain(after))
  return plain(before).some(name => !left.has(name))
}

/** What a change of the library moves. */
export type LibraryMoves = {
  keys: ReadonlyMap<ContentKey, ContentKey>
  /** The page behind "Show more" when it is another one now, or null when it closes. */
  shelves: ReadonlyMap<OpenShelf, OpenShelf | null>
}

type Change = { before: Library; next: Library; shelf: OpenShelf | null; shelfNow: OpenShelf | null }

/** Each key is that of a tile in Movies or Series, or on the page. */
export function movesOf(keys: readonly ContentKey[], { before, next, shelf, shelfNow }: Change): Answer<LibraryMoves> {
  function placeOf(key: ContentKey): Answer<ContentKey> {
    if (shelf && pageTileOf(key) !== null) {
      return shelfNow ? tileAfterChange(shelf, shelfNow, key) : answered(firstKey(next, shelf.destination))
    }
    // Where a category left, its destination's first title takes over.
    const { destination = 'movies' } = shelfPlaceOf(key) ?? {}
    return thenAnswer(keyAfterChange(before, next, key), place => place ?? firstKey(next, destination))
  }
  return thenAnswer(allAnswers(keys.map(placeOf)), places => ({
    keys: new Map(keys.map((key, index) => [key, places[index] ?? key])),
    shelves: new Map(shelf && shelf !== shelfNow ? [[shelf, shelfNow]] : []),
  }))
}

function firstKey({ view }: Library, destination: LibraryTab): ContentKey {
  const row = view.categories(kindOf(destination)).findIndex(({ size }) => size > 0)
  return posterKey(destination, Math.max(0, row), 0)
}

/** Where a poster of the page stands after it went on. One that is gone leaves its place to its neighbour. */
function tileAfterChange(before: OpenShelf, after: OpenShelf, key: ContentKey): Answer<ContentKey> {
  const kind = kindOf(before.destination)
  const index = pageTileOf(key) ?? 0
  const last = Math.max(0, (after.library.view.categories(kind)[after.row]?.size ?? 0) - 1)
  return thenAnswer(before.library.view.page(kind, before.row, index, 1), ([item]) =>
    thenAnswer(item ? positionOf(after.library.view, kind, after.row, item) : answered(null), position =>
      // A daily shelf may have been shuffled anew. To follow one film through it could take thousands of others.
      pageTileKey(position !== null && position < index + PAGE ? position : Math.min(index, last)),
    ),
  )
}
