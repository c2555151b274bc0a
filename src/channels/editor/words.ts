// How the editor puts a channel's settings into words.

import { clockOfDay } from '../../ui/clock'
import type { Channel, ChannelContent, Lineup, PlayOrder, TimeBlock } from '../lineup'

/**
 * The index is the day number in a time block, so Sunday has to stay at 0.
 */
export const DAY_NAMES = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const

export const decadeName = (decade: number) => `${decade}s`

export function contentSummary({ genres = [], decades = [], include = [] }: ChannelContent): string {
  const titles = include.length === 0 ? [] : [include.length === 1 ? '1 title' : `${include.length} titles`]
  // Kinds and left-out titles aren't mentioned, so a content with nothing else reads 'Nothing
  // yet'.
  return [...genres, ...decades.map(decadeName), ...titles].join(' · ') || 'Nothing yet'
}

export function blockName({ days, start, end }: Pick<TimeBlock, 'days' | 'start' | 'end'>): string {
  return `${daysName(days)} ${clockOfDay(start)}–${clockOfDay(end)}`
}

function daysName(days: readonly number[]): string {
  // Sorts a copy, as sort works in place and the days belong to the lineup.
  const sorted = [...days].sort((a, b) => a - b)
  if (sorted.length === 7) return 'Every day'
  if (sorted.join() === '1,2,3,4,5') return 'Mon–Fri'
  return sorted.map(day => DAY_NAMES[day]).join(' ')
}

const ORDER_NAMES: Record<PlayOrder, string> = { binge: 'Binge', random: 'Random' }

export function channelLine({ hidden, order, origin }: Channel, lineup: Pick<Lineup, 'order'>): string {
  // The channel's own order goes before that of the lineup. Parts that don't apply are false and
  // drop out.
  return [hidden && 'Hidden', ORDER_NAMES[order ?? lineup.order], origin === 'custom' && 'Edited']
    .filter(Boolean)
    .join(' · ')
}

/** A name that no channel has yet. */
export function newName(channels: readonly Pick<Channel, 'name'>[]): string {
  const taken = new Set(channels.map(({ name }) => name.toLowerCase()))
  let name = 'New channel'
  // Counts from 2 until a name is free, whatever its case: with 'New channel' and 'new channel 2'
  // taken, it stops at 3.
  for (let number = 2; taken.has(name.toLowerCase()); number++) name = `New channel ${number}`
  return name
}
