// Opens the pages that lie over a destination, and brings focus to what the viewer will want there.

import { useLayoutEffect, useRef } from 'react'
import { type Answer, answered, answerNow } from '../catalog/answer'
import type { CatalogItem } from '../catalog/titles'
import { useKeepCategory } from '../catalog/useCategoryItems'
import { seriesErrorLine } from '../household/deviceWords'
import type { Favorite } from '../household/favorites'
import type { Playable, SeriesItem } from '../live/records'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { openedFavorite } from './favorites/favoriteItems'
import type { BrowseFocus } from './focus/context'
import {
  type ContentKey,
  contentKey,
  episodeKey,
  type LibraryTab,
  pageTileKey,
  SEARCH_KEY,
  SERIES_LOADING_KEY,
  seasonKey,
  shelfPlaceOf,
} from './keys'
import { kindOf, type Library } from './library/library'
import { type BrowseNav, hasTicket, type NavAction } from './nav/state'
import { type Found, SEARCH_AGAIN_KEY, SEARCH_FIELD_KEY } from './search/searchRows'
import { hasEpisodes } from './titles/episodes'
import type { CatalogBrowseProps } from './types'

type Inputs = {
  props: CatalogBrowseProps
  nav: BrowseNav
  library: Library
  focus: BrowseFocus
  dispatch(action: NavAction): void
}

export type Pages = ReturnType<typeof usePages>

export function usePages({ props, nav, library, focus, dispatch }: Inputs) {
  const { model, mirror } = focus
  // Answers arrive after later renders, when the `props` and `nav` of their closure are old. They
  // read this ref instead, which holds what was last committed.
  const latest = useRef({ props, nav })
  useLayoutEffect(() => {
    latest.current = { props, nav }
  })

  // The shelf under a page loses nothing while the page is read for a long time.
  const shelf = shelfPlaceOf(nav.pages[0] && contentKey(nav.pages[0].from))
  useKeepCategory(library.view, shelf && kindOf(shelf.destination), shelf?.row)

  /** A late answer counts only while the viewer still waits for it at the same place. */
  function whileThere<T>(answer: Answer<T>, use: (value: T) => void): void {
    // The focus at the time of asking marks the place. A pending answer is dropped if focus has
    // moved by then or something covers the screen; a known one is used in the same turn, without
    // these checks.
    const at = mirror.get()
    const now = answerNow(answer)
    if (now) use(now.value)
    else answer.then(value => mirror.get() === at && !latest.current.props.covered && use(value), ignored)
  }

  function openMovie(item: Playable, from: ContentKey, adult = false): void {
    dispatch({ type: 'open-page', page: { kind: 'movie', item, adult, from } })
    model.arm(contentKey('title-play'))
  }

  function openSeries(series: SeriesItem, from: ContentKey, adult = false, isGone = false): void {
    // An empty object is equal only to itself. If the same series is opened twice, the answer to
    // the first request finds no page with its ticket and can't fill the second.
    const ticket = {}
    const isOpen = () => hasTicket(latest.current.nav, ticket)
    // The loading key may still be armed or may already have focus. Either way the viewer hasn't
    // moved on, so both are checked.
    const waits = () => [model.armed(), mirror.get()].includes(contentKey(SERIES_LOADING_KEY))
    dispatch({ type: 'open-page', page: { kind: 'series', series, adult, detail: null, ticket, from } })
    model.arm(contentKey(SERIES_LOADING_KEY))
    // The page is opened before the request starts, so even an answer that comes at once finds it
    // in place.
    const loading = props.onLoadSeries(series.seriesId)
    // Its page stays open without episodes: there the viewer takes the heart away.
    const loaded = isGone ? loading.catch(() => ({ name: series.name, seasons: [] })) : loading
    loaded.then(
      detail => {
        dispatch({ type: 'series-loaded', ticket, detail })
        // The viewer may have gone on to another button meanwhile.
        if (isOpen() && waits()) model.arm(contentKey(hasEpisodes(detail) ? 'title-play' : 'title-favorite'))
      },
      error => {
        // A refresh may have moved the poster since.
        const page = latest.current.nav.pages.find(open => open.kind === 'series' && open.ticket === ticket)
        dispatch({ type: 'series-failed', ticket, notice: seriesErrorLine(error) })
        // Focus goes back to the tile that opened the page, but only if that page was still open
        // when the request failed and no search is open. Otherwise it would be pulled away from
        // where the viewer went since.
        if (page && latest.current.nav.searchFrom === null) model.arm(contentKey(page.from))
      },
    )
  }

  const pages = {
    openMovie,
    openSeries,

    /** A title of a shelf of Movies or Series, or of the page behind "Show more". */
    openTitle(item: CatalogItem, from: ContentKey, adult: boolean): void {
      // Only playable titles carry a descriptor, so its presence separates a film from a series.
      if ('descriptor' in item) openMovie(item, from, adult)
      else openSeries(item, from, adult)
    },

    showMore(destination: LibraryTab, row: number, from: ContentKey): void {
      // The page keeps the library and source of the moment it was opened, together with the row,
      // since a row number means something only within its own library.
      const shelf = { library, source: props.source, destination, row }
      dispatch({ type: 'open-page', page: { kind: 'shelf', shelf, from } })
      model.arm(contentKey(pageTileKey(0)))
    },

    selectSeason(season: number): void {
      // The page's origin is the season's own button, so no `from` has to be passed in. Focus is
      // armed for the first episode, index 0.
      dispatch({ type: 'open-page', page: { kind: 'season', season, from: seasonKey(season) } })
      model.arm(contentKey(episodeKey(season, 0)))
    },

    openFavorite(favorite: Favorite, from: ContentKey): void {
      const { catalog, withHidden, source, recording, onPlay } = props
      // Without recording the answer is a known false, not a pending promise, so this check alone
      // doesn't delay opening the favorite.
      const isRecording = (url: string) => recording?.isRecording(url) ?? answered(false)
      whileThere(openedFavorite(catalog, withHidden(), source, favorite, isRecording), opened => {
        // A favorite that resolves to nothing falls through all three branches, and the press has
        // no effect.
        if (opened?.kind === 'play') onPlay(opened.item)
        else if (opened?.kind === 'movie') openMovie(opened.item, from, opened.adult)
        else if (opened) openSeries(opened.item, from, opened.adult, opened.isGone)
      })
    },

    openFound(found: Found, from: ContentKey): void {
      if (found.kind === 'play') props.onPlay(found.item)
      else if (found.kind === 'movie') openMovie(found.item, from, found.adult)
      else openSeries(found.item, from, found.adult)
    },

    openSearch(from: string = SEARCH_KEY): void {
      dispatch({ type: 'open-search', from })
      model.arm(contentKey(SEARCH_FIELD_KEY))
    },

    search(text: string): void {
      // Blank input leaves the page and focus as they are: "  " does nothing, while " news "
      // searches for "news".
      const query = text.trim()
      if (query === '') return
      dispatch({ type: 'search', query })
      // Until there is something to go to.
      model.arm(contentKey(SEARCH_AGAIN_KEY))
    },
  }
  return useStableCallbacks(pages)
}

/**
 * Takes the rejection of a late answer, so a failed lookup opens nothing and raises no unhandled
 * rejection.
 */
function ignored(): void {}
