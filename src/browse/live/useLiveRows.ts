// What the channel list shows: the drawn category's channels as far as they are wanted, and what is on them.

import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { useAnswer } from '../../catalog/useAnswer'
import { useCategoryItems } from '../../catalog/useCategoryItems'
import type { CatalogView } from '../../catalog/view'
import type { Favorite } from '../../household/favorites'
import { viewFavoriteChannels } from '../../household/viewFavorites'
import { idsAround } from '../../live/nowNextLoader'
import type { NowNext, Source } from '../../live/records'
import { useNowNext } from '../../live/useNowNext'
import type { PlayItem } from '../../playback/playItem'
import { useBrowseFocus } from '../focus/context'
import { contentKeyOf } from '../keys'
import { type ChannelRow, channelRows, favoriteRows, placeOf } from './channelRows'
import { useGuideAhead } from './guide/ahead'
import { channelsWanted, firstPaging, pagingAfterFocus } from './paging'

/**
 * One shared empty list: a new `[]` at each render would count as a change in the hooks that
 * depend on it.
 */
const NONE: never[] = []

export function useFavoriteRows(
  view: CatalogView,
  source: Source,
  favorites: readonly Favorite[],
  adultUnlocked: boolean,
): ChannelRow[] {
  // Memoized so that a new answer is made when one of these four changes, and not at every render.
  const answer = useMemo(
    () => viewFavoriteChannels(view, source, favorites, adultUnlocked),
    [view, source, favorites, adultUnlocked],
  )
  const listings = useAnswer(answer, NONE)
  return useMemo(() => favoriteRows(view, listings), [view, listings])
}

/** The channels of one category, none while it is locked. More are read as focus comes near the last one. */
export function useCategoryRows(
  view: CatalogView,
  category: number,
  lastChannel: string | undefined,
  locked: boolean,
): ChannelRow[] {
  const { mirror, model } = useBrowseFocus()
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  // The state outlives a change of category. Both paging functions compare the category it holds,
  // so a count grown elsewhere reads as the first 80 here.
  const [paging, setPaging] = useState(() => firstPaging(category))
  const summary = view.categories('live')[category]
  // Zero while locked or when the category doesn't exist. Otherwise the last channel and the armed
  // key both count, so that a channel focus should go to is read even if it lies beyond the pages
  // so far.
  const wanted = summary && !locked ? channelsWanted(paging, category, lastChannel, armed) : 0
  const items = useCategoryItems(view, 'live', category, wanted)
  const size = summary?.size ?? 0

  useEffect(() => {
    const grow = () => setPaging(held => pagingAfterFocus(held, category, mirror.get(), items.length, size))
    // Focus may already be near the end when channels arrive, and then no move would follow to ask
    // for more. When nothing more is needed the held record comes back and React has no new state
    // to draw.
    grow()
    return mirror.subscribe(grow)
  }, [mirror, category, items, size])

  const adult = summary?.adult === true
  // Holds the rows made last, so that `channelRows` can hand back the same objects for channels
  // that didn't change. Locking empties it, and unlocking then makes new rows.
  const made = useRef<ChannelRow[]>([])
  return useMemo(() => {
    made.current = locked ? NONE : channelRows(items, category, adult, made.current)
    return made.current
  }, [items, category, adult, locked])
}

/**
 * Whatever `useGuideAhead` takes is part of this type, because the same object is passed on to it
 * whole.
 */
type OnAir = Parameters<typeof useGuideAhead>[0] & {
  preview: PlayItem | null
  loadNowNext(source: Source, ids: readonly string[]): Promise<Record<string, NowNext>>
}

/** What is on a channel. The provider is asked about those near the focus, and about the one in the preview. */
export function useOnAir(shown: OnAir) {
  const { source, rows, preview, window, loadNowNext } = shown
  const { mirror } = useBrowseFocus()
  const { entryFor, isUncovered, want } = useNowNext({
    guide: useGuideAhead(shown),
    nowMs: window.nowMs,
    shownFromMs: window.startMs,
    loadNowNext,
  })
  useEffect(() => {
    // The preview is matched to a row by its address. If it isn't among the rows shown, the
    // channel id it carries itself is used.
    const shown = preview && rows.find(row => row.descriptor.url === preview.descriptor.url)
    const previewId = shown?.id ?? preview?.channelId
    // Nothing is asked for a preview that the guide already covers.
    const hero = previewId && isUncovered(previewId) ? previewId : null
    const ask = () => {
      const focusedRow = placeOf(rows, contentKeyOf(mirror.get()))
      // The preview's channel is left out here, since it is already wanted as `previewId`.
      want({ source, previewId: hero, rowIds: idsAround(rows, focusedRow, id => id !== hero && isUncovered(id)) })
    }
    // Asks at once for the current focus, then again at each move. New rows, another preview or a
    // change in what is uncovered run the effect anew.
    ask()
    return mirror.subscribe(ask)
  }, [isUncovered, mirror, preview, rows, source, want])
  return entryFor
}
