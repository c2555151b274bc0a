/*
 * Holds the draft while the search sheet is open and searches on every change, but only to show a
 * count. The draft becomes a real search when it is submitted through `pages`.
 */
import { useState } from 'react'
import type { CatalogBrowseProps } from '../types'
import type { Pages } from '../usePages'
import { SearchSheet } from './SearchSheet'
import { resultCount } from './searchRows'
import { useSearch } from './useSearch'

type Props = { props: CatalogBrowseProps; lastQuery: string; pages: Pages; onClose(): void }

/** The sheet with what is typed on it. It begins with the words searched last. */
export function SearchLayer({ props, lastQuery, pages, onClose }: Props) {
  const [draft, setDraft] = useState(lastQuery)
  // Fixed at opening, so typing doesn't hand the search a new time with each letter.
  const [openedAtMs] = useState(() => Date.now())
  const results = useSearch(draft, { ...props, nowMs: openedAtMs })
  return (
    <SearchSheet
      draft={draft}
      count={results && resultCount(results)}
      onChange={setDraft}
      onSubmit={() => pages.search(draft)}
      onClose={onClose}
    />
  )
}
