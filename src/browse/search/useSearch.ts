/*
 * Turns typed words into results that may be ready at once or only later. A new search is built
 * for each catalogue and guide; an answer that is ready is read during render, and for one that
 * isn't, an effect waits, stores it in a ref and forces a redraw.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { answerNow } from '../../catalog/answer'
import { oneSearchAtATime, type SearchResults, sameSearch, viewSearch } from '../../catalog/searchView'
import type { CatalogView } from '../../catalog/view'
import type { Guide } from '../../live/records'

type Inputs = { catalog: CatalogView; guide: Guide | null; adultUnlocked: boolean; nowMs: number }

/**
 * What the words find; null until that is known. The same words are searched again at each tick of the clock, and what
 * they found stays meanwhile.
 */
export function useSearch(text: string, { catalog, guide, adultUnlocked, nowMs }: Inputs): SearchResults | null {
  const search = useMemo(() => oneSearchAtATime(viewSearch(catalog, guide), sameSearch(guide)), [catalog, guide])
  const words = text.trim()
  const answer = useMemo(
    () => (words === '' ? null : search(words, adultUnlocked, nowMs)),
    [search, words, adultUnlocked, nowMs],
  )
  const [, redraw] = useState(0)
  const found = useRef<{ words: string; results: SearchResults }>(undefined)
  const now = answer && answerNow(answer)
  if (now) found.current = { words, results: now.value }
  useEffect(() => {
    if (!answer || answerNow(answer)) return undefined
    let current = true
    answer.then(
      results => {
        // The cleanup below clears this flag when the words or the answer change, so a late answer
        // can't overwrite a newer one.
        if (!current) return
        found.current = { words, results }
        redraw(count => count + 1)
      },
      () => {},
    )
    return () => {
      current = false
    }
  }, [answer, words])
  // Results carry their words: a clock tick keeps the old ones showing, while one more letter
  // gives null until its own answer comes.
  return found.current?.words === words ? found.current.results : null
}
