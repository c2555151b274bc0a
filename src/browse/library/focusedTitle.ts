// The title that Movies and Series are about at the moment: the one under focus, else where the viewer was last.

import { readCategory } from '../../catalog/pageCache'
import type { CatalogItem } from '../../catalog/titles'
import { usePagesOf } from '../../catalog/useCategoryItems'
import type { CatalogView } from '../../catalog/view'
import { useBrowseFocus, useFocusAt } from '../focus/context'
import { type ContentKey, isContentKey, type LibraryTab, type ShelfPlace, shelfPlaceOf } from '../keys'
import { kindOf } from './library'

/** Reads only what is there already. */
export function focusedTitle(
  view: CatalogView,
  destination: LibraryTab,
  focused: string | null,
  lastContent: string | null,
): CatalogItem | null {
  const kind = kindOf(destination)
  const here = shelfPlaceOf(isContentKey(focused) ? focused : null)
  const last = shelfPlaceOf(lastContent)
  const places: (Pick<ShelfPlace, 'row' | 'card'> | null)[] = [
    here?.destination === destination ? here : null,
    last?.destination === destination ? { row: last.row, card: 0 } : null,
    { row: view.categories(kind).findIndex(({ size }) => size > 0), card: 0 },
  ]
  for (const place of places) {
    if (!place || place.card === 'more') continue
    const item = readCategory(view, kind, place.row, place.card + 1)[place.card]
    if (item) return item
  }
  return null
}

/**
 * Follows the focus and the pages that arrive, without the screen around it. `openedFrom`: the tile that a page over the
 * shelves was opened from.
 */
export function useFocusedTitle(
  view: CatalogView,
  destination: LibraryTab,
  openedFrom?: ContentKey,
): CatalogItem | null {
  const { memory } = useBrowseFocus()
  usePagesOf(view)
  return useFocusAt(key => focusedTitle(view, destination, key, openedFrom ?? memory.lastContent))
}
