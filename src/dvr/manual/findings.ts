// What the sheet lists: a category's channels, and whatever a search finds in the catalogue and the guide.

import { useEffect, useMemo, useState } from 'react'
import { answered } from '../../catalog/answer'
import { viewProgrammeSearch } from '../../catalog/programmeSearch'
import { normalizeSearchText } from '../../catalog/search'
import { useAnswer } from '../../catalog/useAnswer'
import type { CatalogView } from '../../catalog/view'
import type { Guide, Playable, Programme, Source } from '../../live/records'
import type { DvrChannelRef } from '../records'
import { channelRef } from '../targets'
import { foundShows, type ShowGroup } from './shows'

const PAGE = 50
const FOUND_CHANNELS = 20
const TYPING_MS = 180

/**
 * One shared array, so that a fallback stays the same value from render to render. A fresh [] each
 * time would make the memo over a category's items run again on every render.
 */
const NONE: never[] = []

export type ChannelCategory = { index: number; name: string; adult: boolean }

/** Those that the viewer may look into. */
export function openCategories(view: CatalogView, adultUnlocked: boolean): ChannelCategory[] {
  // The index is taken before the filter, because a page is asked for by the category's place in
  // the whole list. With sizes 0, 4 and 7, the two categories left keep the indexes 1 and 2.
  return view
    .categories('live')
    .map(({ name, adult = false, size }, index) => ({ index, name, adult, size }))
    .filter(({ adult, size }) => size > 0 && (adultUnlocked || !adult))
}

export function useCategoryChannels(
  view: CatalogView,
  source: Source,
  category: ChannelCategory | undefined,
): DvrChannelRef[] {
  // Only the index goes into the memo, so a new category object for the same place doesn't ask for
  // the page again. Without a category the answer is an empty list, and with one it is the first
  // 50 channels at most.
  const index = category?.index
  const answer = useMemo(() => (index === undefined ? answered([]) : view.page('live', index, 0, PAGE)), [view, index])
  const items = useAnswer<readonly Playable[]>(answer, NONE)
  const adult = category?.adult ?? false
  return useMemo(() => items.map(item => channelRef(source, { ...item, adult })), [items, source, adult])
}

export type Findings = { isSearching: boolean; shows: readonly ShowGroup[]; channels: readonly DvrChannelRef[] }

/**
 * Compared by identity when a search starts, so clearing the findings must set this very object
 * and not a copy of it.
 */
const NOTHING: Findings = { isSearching: false, shows: NONE, channels: NONE }
const SEARCHING: Findings = { ...NOTHING, isSearching: true }

type Searched = { view: CatalogView; source: Source; guide: Guide | null; adultUnlocked: boolean }

export function useFindings(query: string, { view, source, guide, adultUnlocked }: Searched): Findings {
  const [findings, setFindings] = useState(NOTHING)
  // Kept over keystrokes and made anew only when the catalogue or the guide changes.
  const programmes = useMemo(() => viewProgrammeSearch(view, guide), [view, guide])
  useEffect(() => {
    const words = normalizeSearchText(query)
    if (words === '') {
      setFindings(NOTHING)
      return undefined
    }
    // What was found before stays in view while the next search runs. Only from the cleared state
    // does the list start out empty.
    setFindings(held => (held === NOTHING ? SEARCHING : { ...held, isSearching: true }))
    // Clearing the timer stops a search that hasn't begun, but not one that is already waiting for
    // its answers. This flag drops those, so a slow answer for "new" can't overwrite the one for
    // "news".
    let isCurrent = true
    const timer = setTimeout(async () => {
      const nowMs = Date.now()
      // Each search catches its own failure and then counts as empty, so the other one's results
      // are still shown and isSearching still ends.
      const [channels, hits] = await Promise.all([
        view.search('live', query.trim(), { adultUnlocked, limit: FOUND_CHANNELS }).catch(() => NONE),
        programmes(words, adultUnlocked, nowMs).catch(() => NONE),
      ])
      if (!isCurrent) return
      const airings = hits.map(({ channel, adult, programme }) => ({
        channel: channelRef(source, { ...channel, adult }),
        programme,
      }))
      setFindings({
        isSearching: false,
        shows: foundShows(airings, guide, nowMs),
        channels: channels.map(({ item, adult }) => channelRef(source, { ...item, adult })),
      })
    }, TYPING_MS)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [query, view, source, guide, adultUnlocked, programmes])
  return findings
}

/** A channel's coming programmes: those in memory at once, and the days after them as soon as they are read. */
export function useChannelProgrammes(
  channelId: string | null,
  guide: Guide | null,
  load: (channelId: string) => Promise<readonly Programme[]>,
) {
  const [loaded, setLoaded] = useState<{ channelId: string; programmes: readonly Programme[] }>()
  useEffect(() => {
    if (!channelId) return undefined
    let isCurrent = true
    const show = (programmes: readonly Programme[]) => isCurrent && setLoaded({ channelId, programmes })
    // A failed read is held as an empty list: that ends the loading and leaves the guide's
    // programmes in view.
    load(channelId).then(show, () => show(NONE))
    return () => {
      isCurrent = false
    }
  }, [channelId, load])
  // The held list carries its channel's id, so in the very render that switches channels the old
  // channel's programmes already count as not loaded.
  const isLoaded = loaded?.channelId === channelId
  const days =
    isLoaded && loaded.programmes.length > 0 ? loaded.programmes : (guide?.channels.get(channelId ?? '') ?? NONE)
  return { isLoading: channelId !== null && !isLoaded, programmes: days }
}
