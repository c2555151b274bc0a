// What everything that shows a title shares: which title the viewer is at, and how outside facts are asked for.

import { type ReactNode, useLayoutEffect, useMemo, useState } from 'react'
import type { TitleMetadataLookup } from '../../media/metadata'
import type { MediaTitles } from '../../media/records'
import type { BrowseFocus } from '../focus/context'
import { focusedTitle } from '../library/focusedTitle'
import type { Library } from '../library/library'
import type { BrowseNav } from '../nav/state'
import { createTitleSelection, type SelectedTitle, TitleSelectionContext } from './selection'
import { TitleMetadataContext, type TitleMetadataScope } from './titleMetadata'
import { MediaTitlesContext } from './watch'

type Props = {
  nav: BrowseNav
  library: Library
  focus: BrowseFocus
  lookup: TitleMetadataLookup | undefined
  mediaTitles: MediaTitles | undefined
  /**
   * While true, the scope is inactive and no new lookup is started beneath it.
   */
  covered: boolean
  children: ReactNode
}

export function TitleScope({ nav, library, focus, lookup, mediaTitles, covered, children }: Props) {
  const { mirror, memory } = focus
  // Created once, so the context value keeps its identity. A move of focus reaches subscribers of
  // the selection without redrawing the whole tree.
  const [selection] = useState(() => createTitleSelection())
  const { pages, shown } = nav
  // Runs once at once, because the mirror reports only later changes, then on each of them. As a
  // layout effect it sets the selection before the screen is painted. Returning the unsubscribe
  // keeps an outdated closure over pages or library from writing to the selection.
  useLayoutEffect(() => {
    const follow = () => selection.set(selectedTitle({ pages, shown }, library, mirror.get(), memory.lastContent))
    follow()
    return mirror.subscribe(follow)
  }, [selection, pages, shown, library, mirror, memory])

  const opened = pages.some(({ kind }) => kind === 'movie' || kind === 'series')
  // An open page outranks the shelf behind it: a series page opened over 'movies' still gives
  // 'series'.
  const isMovie = pages.some(({ kind }) => kind === 'movie') || (!opened && shown === 'movies')
  const active = !covered && nav.searchFrom === null && (opened || shown === 'movies' || shown === 'series')
  // Memoised because each consumer of the context redraws when this object changes identity.
  const scope = useMemo<TitleMetadataScope>(
    () => ({ kind: isMovie ? 'movie' : 'series', active, opened, ...(lookup && { lookup }) }),
    [isMovie, active, opened, lookup],
  )
  return (
    <TitleSelectionContext value={selection}>
      <TitleMetadataContext value={scope}>
        <MediaTitlesContext value={mediaTitles ?? null}>{children}</MediaTitlesContext>
      </TitleMetadataContext>
    </TitleSelectionContext>
  )
}

/**
 * An open title page decides; without one, the title comes from the focused key. The last argument
 * to focusedTitle is the key the first page was opened from, or else the last content key.
 */
function selectedTitle(
  { pages, shown }: Pick<BrowseNav, 'pages' | 'shown'>,
  { view }: Library,
  focused: string | null,
  lastContent: string | null,
): SelectedTitle {
  const open = pages.find(page => page.kind === 'movie' || page.kind === 'series')
  const title =
    open?.kind === 'movie'
      ? open.item
      : open?.kind === 'series'
        ? open.series
        : focusedTitle(view, shown === 'movies' ? 'movies' : 'series', focused, pages[0]?.from ?? lastContent)
  // An empty object stands for no title, so readers get undefined fields instead of null.
  if (!title) return {}
  return { name: title.name, ...(title.metadata && { facts: title.metadata }) }
}
