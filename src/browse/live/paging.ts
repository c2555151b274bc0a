// How many channels of a category to ask the catalogue for: a screenful at first, more as focus nears the end.

import { channelPosition } from '../keys'

export const LIVE_FIRST_COUNT = 80
const PAGE = 40
const NEAR_END = 20

export type ChannelPaging = { category: number; upTo: number }

export const firstPaging = (category: number): ChannelPaging => ({ category, upTo: LIVE_FIRST_COUNT })

/** Also reaches a channel that focus should return to, however deep it lies. */
export function channelsWanted(
  paging: ChannelPaging,
  category: number,
  ...keys: (string | null | undefined)[]
): number {
  const upTo = paging.category === category ? paging.upTo : LIVE_FIRST_COUNT
  return Math.max(upTo, ...keys.map(key => channelPosition(key ?? null, category) + PAGE))
}

/** Answers the same record when nothing more is needed. */
export function pagingAfterFocus(
  paging: ChannelPaging,
  category: number,
  focused: string | null,
  loaded: number,
  size: number,
): ChannelPaging {
  const position = channelPosition(focused, category)
  if (position < 0 || loaded >= size || position < loaded - NEAR_END) return paging
  if (paging.category === category && paging.upTo > loaded) return paging
  return { category, upTo: loaded + PAGE }
}
