// Warms the Movies or Series page while the viewer's focus is still on its entry in the rail.

import { Image } from 'react-native'
import { isDemoArtwork } from '../live/demo/address'
import { artworkUri } from '../ui/artworkUri'
import { keepCategory, readCategory, requestCategory } from './pageCache'
import type { CatalogItem } from './titles'
import type { CatalogView } from './view'

/** Posters fetched ahead for the first row. */
export const POSTERS = 6

export type ArrivalRows = { kind: 'vod' | 'series'; categories: number[] }

/** The first rows that the page will show. */
export function arrivalRows(view: CatalogView, destination: string, count: number): ArrivalRows {
  const kind = destination === 'movies' ? 'vod' : 'series'
  const categories = view.categories(kind).flatMap(({ size }, index) => (size > 0 ? [index] : []))
  return { kind, categories: categories.slice(0, count) }
}

const prefetched = new WeakMap<CatalogView, Set<string>>()

/** `accept` tells which addresses the image layer can load ahead. */
export function prefetchShelves(
  view: CatalogView,
  { kind, categories }: ArrivalRows,
  wanted: number,
  posters: number,
  accept: (uri: string) => boolean,
  prefetchImage: (uri: string) => Promise<unknown> = Image.prefetch,
): void {
  for (const category of categories) requestCategory(view, kind, category, wanted)
  const [first] = categories
  if (first === undefined) return
  const done = prefetched.get(view) ?? new Set<string>()
  prefetched.set(view, done)
  const mark = `${kind}:${first}`
  if (done.has(mark)) return
  done.add(mark)

  function prefetchArt(): boolean {
    const items = readCategory(view, kind, first ?? 0, posters)
    if (items.length === 0) return false
    for (const uri of artworkOf(items.slice(0, posters))) {
      if (isDemoArtwork(uri) || !accept(uri)) continue
      Promise.resolve()
        .then(() => prefetchImage(uri))
        .catch(() => {})
    }
    return true
  }

  if (prefetchArt()) return
  const stop = keepCategory(view, kind, first, () => {
    if (prefetchArt()) stop()
  })
}

/** How many of the rows have something to show now. */
export function rowsReady(view: CatalogView, { kind, categories }: ArrivalRows): number {
  return categories.filter(category => readCategory(view, kind, category, 1).length > 0).length
}

function artworkOf(items: readonly (CatalogItem & { posterUrl?: string })[]): string[] {
  const posters = items.map(item => item.posterUrl ?? item.artworkUrl)
  return [...posters, items[0]?.metadata?.backdropUrl].flatMap(address => artworkUri(address) ?? [])
}
