/*
 * Runs the search for the words submitted last, hands the results to the page, and moves focus
 * once to the first result. The clock ticks every 30 seconds so that the programme labels keep up.
 */
import { useEffect, useRef } from 'react'
import { useNow } from '../../ui/useNow'
import { useBrowseFocus } from '../focus/context'
import { contentKey } from '../keys'
import type { CatalogBrowseProps } from '../types'
import type { Pages } from '../usePages'
import { SearchResults } from './SearchResults'
import { firstSearchKey, SEARCH_AGAIN_KEY } from './searchRows'
import { useSearch } from './useSearch'

const TICK_MS = 30_000

type Props = { props: CatalogBrowseProps; query: string; width: number; pages: Pages }

export function SearchDestination({ props, query, width, pages }: Props) {
  const { model, mirror } = useBrowseFocus()
  const nowMs = useNow(TICK_MS, props.hidden)
  const results = useSearch(query, { ...props, nowMs })

  // A page that closes brings focus back to its own tile; only a new search goes to the first one.
  const again = contentKey(SEARCH_AGAIN_KEY)
  // Only the value from the first render is kept: new means that focus was on its way to the
  // search button when this mounted.
  const isNew = useRef(model.armed() === again)
  // Waits for results, then acts once. If the viewer has moved off the button meanwhile, focus
  // stays where it is; with nothing found, the key is the button's own.
  useEffect(() => {
    if (!results || !isNew.current) return
    isNew.current = false
    if ((model.armed() ?? mirror.get()) === again) model.arm(contentKey(firstSearchKey(results)))
  }, [results, model, mirror, again])

  return (
    <SearchResults
      query={query}
      results={results}
      nowMs={nowMs}
      width={width}
      onOpen={pages.openFound}
      onSearchAgain={() => pages.openSearch(again)}
    />
  )
}
