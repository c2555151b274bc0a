import { useEffect } from 'react'
import { arrivalRows, POSTERS, prefetchShelves } from '../../catalog/prefetch'
import type { CatalogView } from '../../catalog/view'
import { useArtworkSource } from '../../ui/artworkHeaders'
import type { FocusMirror } from '../focus/mirror'
import { railKey } from '../keys'
import { SHELF_LIMIT } from './library'

const ROWS = 3

/** Reads the first shelves of Movies or Series while focus is still on their tab, so that OK finds them there. */
export function usePrefetch(view: CatalogView, mirror: FocusMirror): void {
  const sourceOf = useArtworkSource()
  useEffect(() => {
    const look = () => {
      const destination = (['movies', 'series'] as const).find(tab => mirror.get() === railKey(tab))
      if (!destination) return
      // The image layer can't send headers ahead.
      const isPlain = (uri: string) => sourceOf(uri).headers === undefined
      prefetchShelves(view, arrivalRows(view, destination, ROWS), SHELF_LIMIT, POSTERS, isPlain)
    }
    look()
    return mirror.subscribe(look)
  }, [view, mirror, sourceOf])
}
