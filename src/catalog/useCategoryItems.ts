import { useCallback, useEffect, useMemo, useRef, useSyncExternalStore } from 'react'
import type { CatalogKind } from '../live/records'
import { categorySource } from './categorySource'
import {
  categoryKey,
  keepCategory,
  keepSource,
  pageChanges,
  pagesFor,
  readSource,
  requestSource,
  sizeOf,
} from './pageCache'
import type { CatalogItem } from './titles'
import type { CatalogView, ItemOf } from './view'

/** The first `wanted` titles of a category, as far as they are there. More come as they are read. */
export function useCategoryItems<K extends CatalogKind>(
  view: CatalogView,
  kind: K,
  category: number,
  wanted: number,
): ItemOf<K>[] {
  const { version } = view
  // biome-ignore lint/correctness/useExhaustiveDependencies: under a new version the category may lie elsewhere.
  const source = useMemo(() => categorySource(view, kind, category), [view, version, kind, category])
  const pages = pagesFor(view, kind, category, wanted)
  const subscribe = useCallback((listener: () => void) => keepSource(source, kind, listener), [source, kind])
  const read = useSyncExternalStore(subscribe, () => readSource(source, kind, pages))
  useEffect(() => requestSource(source, kind, pages), [source, kind, pages])

  // While a refreshed category is read again, the row keeps the length that the viewer stands in.
  const shown = useRef<{ key: string; items: CatalogItem[] }>({ key: '', items: [] })
  // By name too: for another profile, other categories stand at the same places.
  const key = `${categoryKey(kind, category)}:${view.categories(kind)[category]?.name}`
  const isShorter =
    shown.current.key === key &&
    read.length < shown.current.items.length &&
    read.length < Math.min(wanted, sizeOf(view, kind, category))
  if (!isShorter) shown.current = { key, items: read }
  return shown.current.items as ItemOf<K>[]
}

/** Redraws its owner whenever pages of the view, or of a shelf on it, arrive. */
export function usePagesOf(view: CatalogView): number {
  const changes = useMemo(() => pageChanges(view), [view])
  return useSyncExternalStore(changes.subscribe, changes.tick)
}

/** Keeps a category's pages while its owner is shown. */
export function useKeepCategory(view: CatalogView, kind?: CatalogKind | null, category?: number | null): void {
  useEffect(() => {
    if (kind && typeof category === 'number') return keepCategory(view, kind, category)
  }, [view, kind, category])
}
