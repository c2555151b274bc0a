// The channels of demo mode and what they show. The guide is worked out from the time alone, so that it has no end and
// is the same on every TV.

import type { Programme, TimeRange } from '../records'
import { demoHash } from './address'
import { MOVIES } from './titles'

/** Channels with programmes that are films have none of their own. */
type DemoChannelCategory = { name: string; channels: string[]; description: string; programmes: string[] }

/**
 * Order matters here: ids are places in the flattened list, so a channel added in the middle
 * renumbers those after it. News and Sports take 0 to 11, which makes Cinema One 12.
 */
export const CHANNEL_CATEGORIES: readonly DemoChannelCategory[] = [
  {
    name: 'News',
    channels: ['Northline News', 'Meridian 24', 'Civic Desk', 'Globe Watch', 'City Pulse', 'Weather Now'],
    description: 'Headlines, interviews and reports from home and around the world.',
    programmes: [
      'Headline Hour',
      'The Evening Report',
      'World Tonight',
      'The Panel',
      'Late Edition',
      'Local Desk',
      'Global Business',
      'Weather Watch',
    ],
  },
  {
    name: 'Sports',
    channels: ['Summit Sports 1', 'Summit Sports 2', 'Fieldhouse', 'Racing Lane', 'Fairway Hours', 'Pitchside'],
    description: 'Live matches, highlights and talk from every league.',
    programmes: [
      'Matchday Live: Harbor City vs Pine Valley',
      'The Locker Room',
      'Highlights Hour',
      'Race Day Replay',
      'Fourth Quarter',
      'Training Ground',
      'Live: Northport vs Redfield',
      'Season Preview',
    ],
  },
  {
    name: 'Movies',
    channels: ['Cinema One', 'Midnight Reels', 'Classic Screen', 'Matinee', 'Thrill Channel'],
    description: '',
    programmes: [],
  },
  {
    name: 'Kids',
    channels: ['Bumblebee Kids', 'Pebble TV', 'Cartoon Cove', 'Little Lanterns'],
    description: 'Cartoons, stories and puzzles for the youngest viewers.',
    programmes: [
      'Robo Pals',
      'Tiny Explorers',
      'Lantern Bears Adventures',
      'Moss & Pebble Go Further',
      'Story Time',
      'Paint Along',
      'Puzzle Patrol',
    ],
  },
  {
    name: 'Documentaries',
    channels: ['Field Notes', 'Deep Time', 'Atlas Channel', 'Planet Hour'],
    description: 'Nature, history and engineering, told by those who know them best.',
    programmes: [
      'Deep Blue Cathedral',
      'Wild Rivers',
      'Build It Big',
      'Ocean Rooms',
      'Under Northern Skies',
      'The Clockmakers',
      'Engines of Tomorrow',
    ],
  },
  {
    name: 'Music',
    channels: ['Neon Loop', 'Vinyl Lounge', 'Jazz Corner', 'Hit Rotation'],
    description: 'Videos, sessions and countdowns around the clock.',
    programmes: [
      'Morning Mix',
      'Vinyl Sessions',
      'Countdown 40',
      'Unplugged at Midnight',
      'The Jazz Hour',
      'Throwback Request',
      'New Music Friday',
    ],
  },
  {
    name: 'Lifestyle',
    channels: ['Home & Hearth', 'Kitchen Table', 'Travel Window', 'Garden Hour'],
    description: 'Cooking, travel, homes and gardens at an easy pace.',
    programmes: [
      'Kitchen Atlas',
      'Weekend Makeover',
      'Garden Rescue',
      'Tiny Homes, Big Ideas',
      'Market to Table',
      'Coastal Escapes',
      'The Fix-It Show',
    ],
  },
]

/**
 * Holds the category itself rather than its name, so that demoProgrammes gets from an id to the
 * programme list in one step.
 */
type DemoChannel = { name: string; category: DemoChannelCategory }

/** A channel's place in this list is its id. */
export const CHANNELS: readonly DemoChannel[] = CHANNEL_CATEGORIES.flatMap(category =>
  category.channels.map(name => ({ name, category })),
)

/** What the channel shows in the range, without gaps; only the first and last programme are cut to it. */
export function demoProgrammes(channel: number, { fromMs, toMs }: TimeRange): Programme[] {
  // An id past the end, such as 33, or NaN finds no channel and gives an empty list instead of an
  // error.
  const category = CHANNELS[channel]?.category
  if (!category) return []
  const programmes: Programme[] = []
  // From the midnight before, so that whatever still runs when the range begins is found.
  let startMs = Math.floor(fromMs / DAY_MS) * DAY_MS - DAY_MS
  // Each programme begins where the last one ended, so the chain has to be walked from a fixed
  // point. Two chains begun at different midnights run alike from the first start they share.
  while (startMs < toMs) {
    // The choice hangs on the channel and on the number of the half hour since the epoch, not on
    // the range asked for. The slots are split off because a Programme carries times instead.
    const { slots, ...shown } = programmeAt(category, demoHash(`${channel}:${Math.floor(startMs / SLOT_MS)}`, 1048576))
    const endMs = startMs + slots * SLOT_MS
    // A programme that ends exactly when the range begins is left out, as cutting it would leave
    // no length.
    if (endMs > fromMs) {
      // In a range from 12:10, a programme from 12:00 to 13:00 becomes one from 12:10 to 13:00.
      programmes.push({ ...shown, startMs: Math.max(startMs, fromMs), endMs: Math.min(endMs, toMs) })
    }
    // The loop ends because a programme takes at least one slot; a count of 0 would keep it here
    // for good.
    startMs = endMs
  }
  return programmes
}

/**
 * Set after the functions above, so demoProgrammes can't be called while this module is still
 * loading.
 */
const DAY_MS = 86_400_000
const SLOT_MS = 1_800_000
/**
 * Repeats act as weights: 30 and 60 minutes come up two times in five each, 90 minutes once.
 */
const SLOT_COUNTS = [1, 1, 2, 2, 3]

/**
 * One number picks both title and length. For News, 17 gives 17 % 8 = 1, "The Evening Report", and
 * 17 % 5 = 2, two slots. A list of exactly five programmes would tie each title to one length.
 */
function programmeAt(category: DemoChannelCategory, chance: number) {
  const film = category.programmes.length === 0 ? MOVIES[chance % MOVIES.length] : undefined
  // Rounded up to whole half hours, so that the next programme starts on one: 95 minutes take 4
  // slots.
  if (film) return { title: film.name, description: film.overview, slots: Math.ceil(film.minutes / 30) }
  return {
    title: category.programmes[chance % category.programmes.length] ?? '',
    description: category.description,
    slots: SLOT_COUNTS[chance % SLOT_COUNTS.length] ?? 1,
  }
}
