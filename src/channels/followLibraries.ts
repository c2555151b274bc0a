// Schedules reach three days ahead, and titles leave the libraries meanwhile. A schedule counts up to the first one that is
// gone. What a media server took along comes back with it: the lineup remembers the run that each channel had.

import type { Steps } from '../live/steps'
import { titleKey } from '../media/itemRef'
import type { MediaCatalog } from '../media/records'
import type { Lineup, Programming, Slot } from './lineup'
import { itemsByKeySteps, playsAnythingSteps } from './pool'

export type Followed = {
  lineup: Lineup
  /** The schedules as far as they count; the same object where all of them do. */
  programming: Programming
  /** Channels that have other titles to play than their schedules say. */
  outdated: string[]
}

export function* followLibrariesSteps(lineup: Lineup, stored: Programming, catalog: MediaCatalog): Steps<Followed> {
  const read = readServers(catalog)
  const resumed = withRunsResumed(lineup, read)
  const left = yield* withoutGoneSteps(resumed.lineup, stored, catalog, read)
  const outdated = [...resumed.ids]
  let { unfilled } = left.lineup
  for (const channel of left.lineup.channels) {
    if (channel.deletedAt !== undefined || left.programming.channels[channel.id]?.length !== 0) continue
    if (yield* playsAnythingSteps(channel, catalog)) outdated.push(channel.id)
    // It makes room for another.
    else if (channel.origin === 'auto') unfilled = true
  }
  return { ...left, lineup: unfilled ? { ...left.lineup, unfilled } : left.lineup, outdated }
}

/** Lets the channels go back to the runs that they lost with servers which are linked again. */
function withRunsResumed(lineup: Lineup, read: ReadonlySet<string>): { lineup: Lineup; ids: Iterable<string> } {
  const { resumable = [], ...rest } = lineup
  const away = resumable.filter(({ serverId }) => !read.has(serverId))
  if (away.length === resumable.length) return { lineup, ids: [] }
  const starts = new Map(
    resumable.flatMap(({ channelId, serverId, createdAt }) => (read.has(serverId) ? [[channelId, createdAt]] : [])),
  )
  const channels = lineup.channels.map(channel => {
    const createdAt = starts.get(channel.id)
    return createdAt === undefined ? channel : { ...channel, createdAt }
  })
  const resumed: Lineup = { ...rest, channels }
  if (away.length > 0) resumed.resumable = away
  // An automatic channel had nothing left, and made room for another.
  if ([...starts.keys()].some(id => channels.every(channel => channel.id !== id))) resumed.unfilled = true
  return { lineup: resumed, ids: starts.keys() }
}

function* withoutGoneSteps(
  lineup: Lineup,
  stored: Programming,
  catalog: MediaCatalog,
  read: ReadonlySet<string>,
): Steps<{ lineup: Lineup; programming: Programming }> {
  const items = yield* itemsByKeySteps(catalog)
  const linked = new Set(catalog.servers.map(({ serverId }) => serverId))
  function isGone({ kind, item }: Slot): boolean {
    // Commercials lie in libraries of their own.
    if (kind === 'commercial' || !item || items.has(titleKey(item))) return false
    return read.has(item.serverId) || !linked.has(item.serverId)
  }

  const channels = { ...stored.channels }
  const resumable = [...(lineup.resumable ?? [])]
  let isCut = false
  for (const { id, createdAt } of lineup.channels) {
    yield
    const slots = channels[id] ?? []
    const gone = slots.findIndex(isGone)
    if (gone < 0) continue
    isCut = true
    channels[id] = slots.slice(0, gone)
    const serverId = slots[gone]?.item?.serverId
    const isKnown = resumable.some(run => run.channelId === id && run.serverId === serverId)
    if (serverId && !linked.has(serverId) && !isKnown) resumable.push({ channelId: id, serverId, createdAt })
  }
  if (!isCut) return { lineup, programming: stored }
  return {
    lineup: resumable.length > 0 ? { ...lineup, resumable } : lineup,
    programming: { ...stored, channels },
  }
}

/** The media servers whose libraries are known. One that is off may not have been read since the television started. */
function readServers({ servers, unavailable, libraries }: MediaCatalog): ReadonlySet<string> {
  const isRead = (id: string) => unavailable.length === 0 || libraries.some(({ connectionId }) => connectionId === id)
  return new Set(servers.flatMap(({ id, serverId }) => (serverId && isRead(id) ? [serverId] : [])))
}
