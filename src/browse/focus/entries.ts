// Where focus lands when it moves into a region of the screen.

import type { MenuTab } from '../../household/menu'
import { contentKey, isContentKey, liveCategoryKey } from '../keys'
import type { FocusEntries } from './mirror'

export type EntrySituation = {
  shown: MenuTab
  /** The keys that can take focus now, in the order in which they appeared. */
  registered: { has(key: string): boolean; keys(): Iterable<string> }
  selectedCategory: number
  /** The channel focused last in the drawn category. */
  lastChannel: string | undefined
  firstChannel: string | undefined
  lastContent: string | null
}

export function entriesFor(situation: EntrySituation): FocusEntries {
  const { shown, registered } = situation
  const mounted = (key: string | null | undefined) => {
    const full = key ? contentKey(key) : null
    return full && registered.has(full) ? full : null
  }
  if (shown === 'live') {
    const categories = mounted(liveCategoryKey(situation.selectedCategory))
    return {
      categories,
      content: categories ?? firstContent(registered.keys()),
      channels: mounted(situation.lastChannel) ?? mounted(situation.firstChannel),
    }
  }
  if (shown === 'my-channels') {
    const content = mounted(situation.lastChannel) ?? mounted(situation.firstChannel)
    return { content: content ?? firstContent(registered.keys()), categories: null, channels: null }
  }
  return {
    content: mounted(situation.lastContent) ?? firstContent(registered.keys()),
    categories: null,
    channels: null,
  }
}

function firstContent(keys: Iterable<string>): string | null {
  for (const key of keys) if (isContentKey(key)) return key
  return null
}
