// The rows of a category too large to hold: the pages around the focus, and empty places for the rest.

import { useEffect, useMemo, useRef, useState } from 'react'
import type { Playable } from '../../live/records'
import { DRAWER_PAGE, type DrawerCategory, isPaged } from './drawerCategory'

const KEPT_PAGES = 2

type Pages = ReadonlyMap<number, readonly Playable[]>

export function pagesWanted(focusedPage: number, size: number): number[] {
  const last = Math.max(0, Math.ceil(size / DRAWER_PAGE) - 1)
  return [focusedPage - 1, focusedPage, focusedPage + 1].filter(page => page >= 0 && page <= last)
}

/** Pages far from the focus make room; one that arrives after the focus has left is not kept at all. */
export function pagesWith(pages: Pages, page: number, items: readonly Playable[], focusedPage: number): Pages {
  return new Map([...pages, [page, items] as const].filter(([held]) => Math.abs(held - focusedPage) <= KEPT_PAGES))
}

export function rowsOf(pages: Pages, size: number): (Playable | undefined)[] {
  const rows = new Array<Playable | undefined>(size).fill(undefined)
  for (const [page, items] of pages) {
    items.forEach((item, index) => {
      const place = page * DRAWER_PAGE + index
      if (place < size) rows[place] = item
    })
  }
  return rows
}

export function useDrawerRows(category: DrawerCategory['category'], focusedPage: number): (Playable | undefined)[] {
  const [loaded, setLoaded] = useState<{ of: DrawerCategory['category']; pages: Pages }>()
  const inFlight = useRef(new Set<string>())
  /** Where focus is when a page arrives, which may be far from where it was asked for. */
  const focused = useRef(focusedPage)
  const paged = isPaged(category) ? category : null
  const first = useMemo<Pages>(() => new Map(paged ? [[paged.first.page, paged.first.items]] : []), [paged])
  const pages = loaded && loaded.of === category ? loaded.pages : first

  useEffect(() => {
    focused.current = focusedPage
    if (!paged) return
    const { view, index, playingAt, size } = paged
    for (const page of pagesWanted(focusedPage, size)) {
      const key = `${index}:${playingAt}:${view.version}:${page}`
      if (pages.has(page) || inFlight.current.has(key)) continue
      inFlight.current.add(key)
      const done = () => inFlight.current.delete(key)
      view.page('live', index, page * DRAWER_PAGE, DRAWER_PAGE).then(items => {
        done()
        setLoaded(held => {
          const before = held && held.of === paged ? held.pages : first
          return { of: paged, pages: pagesWith(before, page, items, focused.current) }
        })
      }, done)
    }
  }, [paged, focusedPage, pages, first])

  return useMemo(() => (isPaged(category) ? rowsOf(pages, category.size) : category.items), [category, pages])
}
