// Which channels a viewer finds in the guide.

import type { MediaCatalog } from '../media/records'
import { kidsKnown, sameForKids } from './kids'
import type { Channel, Lineup } from './lineup'

export function listedChannels(lineup: Lineup | null): Channel[] {
  return lineup?.enabled ? lineup.channels.filter(({ deletedAt, hidden }) => deletedAt === undefined && !hidden) : []
}

/** While it is still being found out what is for kids, channels that were listed before and play the same stay. */
export function kidsListedSoFar(lineup: Lineup | null, catalog: MediaCatalog, previous: readonly Channel[]): Channel[] {
  return listedChannels(lineup).filter(
    channel => kidsKnown(channel, catalog) ?? previous.some(old => old.id === channel.id && sameForKids(old, channel)),
  )
}
