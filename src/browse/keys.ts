// Every focusable thing of the browse screen has a text key. Keys hold positions, so that a list knows where a key
// lies without having drawn it.

import type { MenuTab } from '../household/menu'

export const FAVORITES_CATEGORY = -1

/** Names something in the content area. In the register it stands behind "item:". */
export type ContentKey = string

export const railKey = (tab: MenuTab) => `rail:${tab}`
export const contentKey = (key: ContentKey) => `item:${key}`
export const contentKeyOf = (key: string | null): ContentKey | null =>
  key?.startsWith('item:') ? key.slice('item:'.length) : null
export const isContentKey = (key: string | null) => key?.startsWith('item:') === true
export const isRailKey = (key: string | null) => key?.startsWith('rail:') === true

export const liveCategoryKey = (category: number): ContentKey => `live-category-${category}`
export const channelKey = (category: number, position: number): ContentKey => `live-${category}-${position}`

/** The channel's place in the category, or -1 for any other key. Takes a key with or without "item:". */
export function channelPosition(key: string | null, category: number): number {
  const start = `live-${category}-`
  const content = contentKeyOf(key) ?? key
  if (!content?.startsWith(start)) return -1
  const rest = content.slice(start.length)
  return /^\d+$/.test(rest) ? Number(rest) : -1
}

/** A row of the channel list, whichever category shows. */
export const isChannelKey = (key: string | null) => /^item:live-\d+-\d+$/.test(key ?? '')
