// A refreshed catalogue may list its categories and channels in other places. The viewer stays on the same ones.

import { type Answer, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogView, CategorySummary } from '../../catalog/view'
import { type ContentKey, FAVORITES_CATEGORY } from '../keys'
import { type ChannelRow, firstFilled, placeOf } from './channelRows'

export function categoryAfterRefresh(
  before: readonly CategorySummary[],
  after: readonly CategorySummary[],
  category: number,
): number {
  if (category === FAVORITES_CATEGORY) return category
  const name = before[category]?.name
  if (after[category]?.name === name && after[category]?.size) return category
  const moved = after.findIndex(summary => summary.name === name && summary.size > 0)
  if (moved >= 0) return moved
  // The one that took its place, or else the nearest one before that.
  const filled = [...after.keys()].filter(place => (after[place]?.size ?? 0) > 0)
  const isKnown = ({ name }: CategorySummary) => before.some(known => known.name === name)
  // Where all have other names, places say little. The viewer then isn't led to a locked one.
  const open = after.some(isKnown) ? [] : filled.filter(place => !after[place]?.adult)
  const left = open.length > 0 ? open : filled
  return left.find(place => place >= category) ?? left.at(-1) ?? firstFilled(after)
}

/** The key that a focused favourite has now. Keys hold places in the catalogue, so another favourite may have its old one. */
export function favoriteAfterRefresh(
  before: readonly ChannelRow[],
  after: readonly ChannelRow[],
  focused: ContentKey | null,
): ContentKey | undefined {
  const channel = before[placeOf(before, focused)]
  return after.find(({ id, descriptor }) => id === channel?.id && descriptor.url === channel?.descriptor.url)?.key
}

/** The channel's place in the category of the new catalogue, or -1 when it left. */
export function positionAfterRefresh(view: CatalogView, category: number, channel: ChannelRow): Answer<number> {
  return thenAnswer(view.listings('live', channel.descriptor.url), listings => {
    const here = listings.filter(listing => listing.category === category)
    const same = here.find(({ item }) => item.id === channel.id) ?? here[0]
    return answered(same?.position ?? -1)
  })
}
