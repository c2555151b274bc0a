// The My Channels of demo mode. They last until the app ends.

import { DEMO_CHANNEL_COUNT, DEMO_TIME_MS, demoMediaCatalog } from '../media/demoServer'
import { automaticLineup, newLineup } from './automatic'
import type { Lineup } from './lineup'
import type { LineupStore } from './lineupStore'

export function createDemoLineupStore(today: () => Date = () => new Date()): LineupStore {
  let held: Lineup | undefined
  const get = async () => {
    held ??= demoLineup(today())
    return held
  }
  return {
    get,
    load: get,
    async set(lineup) {
      held = lineup
    },
  }
}

/** The same on every television on the same day. */
export function demoLineup(date: Date): Lineup {
  const base = { ...newLineup('kavri-demo', DEMO_TIME_MS), count: DEMO_CHANNEL_COUNT }
  const lineup = automaticLineup(demoMediaCatalog(), base, date)
  const made = { createdAt: DEMO_TIME_MS, editedAt: DEMO_TIME_MS }
  return { ...lineup, channels: lineup.channels.map(channel => ({ ...channel, ...made })) }
}
