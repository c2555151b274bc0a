// Where focus lands when it moves into a region of the screen.

import { RECORDINGS_ENTRY_KEY } from '../../dvr/recordings/lists'
import { segmentKey } from '../favorites/favoriteItems'
import { homeRowOf } from '../home/homeRows'
import { contentKey, contentKeyOf, isContentKey, keyOfPlace, liveCategoryKey, shelfPlaceOf } from '../keys'
import type { Destination } from '../nav/state'
import type { FocusEntries } from './mirror'

/** What is drawn now. */
export type Drawn = {
  shown: Destination
  /** A page lies over the destination. */
  hasPage?: boolean
  selectedCategory?: number
  /** The channel focused last in the drawn category. */
  lastChannel?: string | undefined
  firstChannel?: string | undefined
}

export type EntrySituation = Drawn & {
  /** The keys that can take focus now, in the order in which they appeared. */
  registered: { has(key: string): boolean; keys(): Iterable<string> }
  lastContent: string | null
}

export function entriesFor(situation: EntrySituation): FocusEntries {
  const { shown, registered, lastContent, hasPage = false } = situation
  const mounted = (key: string | null | undefined) => {
    const full = key ? contentKey(key) : null
    return full && registered.has(full) ? full : null
  }
  const first = () => (shown === 'home' && !hasPage ? topOfHome : firstContent)(registered.keys())
  if (shown === 'live' && !hasPage) {
    const categories = mounted(liveCategoryKey(situation.selectedCategory ?? 0))
    return {
      categories,
      content: categories ?? first(),
      channels: mounted(situation.lastChannel) ?? mounted(situation.firstChannel),
    }
  }
  if (shown === 'my-channels' && !hasPage) {
    const content = mounted(situation.lastChannel) ?? mounted(situation.firstChannel)
    return { content: content ?? first(), categories: null, channels: null }
  }
  const place = hasPage ? null : shelfPlaceOf(lastContent)
  const rowStart = place?.destination === shown ? mounted(keyOfPlace({ ...place, card: 0 })) : null
  const segment = shown === 'favorites' && !hasPage ? mounted(segmentKey('live')) : null
  const fixed = shown === 'recordings' ? mounted(RECORDINGS_ENTRY_KEY) : segment
  return { content: fixed ?? rowStart ?? mounted(lastContent) ?? first(), categories: null, channels: null }
}

/** A shelf's last tile, which leads to more of it, only where there is nothing else. */
function firstContent(keys: Iterable<string>): string | null {
  let more: string | null = null
  for (const key of keys) {
    if (!isContentKey(key)) continue
    if (!key.endsWith('-more')) return key
    more ??= key
  }
  return more
}

/** Home's rows come one by one, and not from the top down. */
function topOfHome(keys: Iterable<string>): string | null {
  let [top, topOrder]: [string | null, number] = [null, Number.POSITIVE_INFINITY]
  for (const key of keys) {
    const content = contentKeyOf(key)
    const order = content === null ? topOrder : homeRowOf(content).order
    if (order < topOrder) [top, topOrder] = [key, order]
  }
  return top
}
