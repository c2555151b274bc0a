// Schedules reach three days ahead, and titles leave the libraries meanwhile. A schedule counts up to the first one to
// come that is gone. What a media server took along comes back with it: the lineup remembers the run that each channel had.

import type { Steps } from '../live/steps'
import { titleKey } from '../media/itemRef'
import type { MediaCatalog } from '../media/records'
import { mapped } from '../platform/stores/mapped'
import { fromProgrammeOn } from './extension'
import { upNext } from './layout'
import type { Lineup, Programming, ResumableRun, Slot } from './lineup'
import { itemsByKeySteps, playsAnythingSteps } from './pool'

export type Followed = {
  lineup: Lineup
  /** The schedules as far as they count; the same object where all of them do. */
  programming: Programming
  /** Channels that have something to play again. */
  outdated: string[]
}

export function* followLibrariesSteps(
  lineup: Lineup,
  stored: Programming,
  catalog: MediaCatalog,
  nowMs: number,
): Steps<Followed> {
  const read = readServers(catalog)
  const left = yield* withoutGoneSteps(lineup, stored, catalog, read, nowMs)
  const outdated: string[] = []
  const isThere = (id: string) => lineup.channels.some(channel => channel.id === id)
  // A server is back whose channels made room for others.
  let isUnfilled = lineup.resumable?.some(({ channelId, serverId }) => read.has(serverId) && !isThere(channelId))
  for (const channel of lineup.channels) {
    if (channel.deletedAt !== undefined || left.programming.channels[channel.id]?.length !== 0) continue
    if (yield* playsAnythingSteps(channel, catalog)) outdated.push(channel.id)
    // It makes room for another.
    else if (channel.origin === 'auto') isUnfilled = true
  }
  return { ...left, lineup: isUnfilled ? { ...left.lineup, unfilled: true } : left.lineup, outdated }
}

/** The runs that channels lost with servers which are linked again, by channel, and the lineup without the memory of them. */
export function runsToResume(lineup: Lineup, catalog: MediaCatalog): { lineup: Lineup; starts: Map<string, number> } {
  const { resumable = [], ...rest } = lineup
  const read = readServers(catalog)
  const ids = new Set(lineup.channels.map(({ id }) => id))
  // A channel that had made room for another comes back when the lineup is filled.
  const isBack = ({ channelId, serverId }: ResumableRun) =>
    read.has(serverId) && (ids.has(channelId) || !lineup.unfilled)
  const left = resumable.filter(run => !isBack(run))
  if (left.length === resumable.length) return { lineup, starts: new Map() }
  return {
    lineup: left.length > 0 ? { ...rest, resumable: left } : rest,
    starts: new Map(resumable.filter(isBack).map(({ channelId, createdAt }) => [channelId, createdAt])),
  }
}

function* withoutGoneSteps(
  lineup: Lineup,
  stored: Programming,
  catalog: MediaCatalog,
  read: ReadonlySet<string>,
  nowMs: number,
): Steps<{ lineup: Lineup; programming: Programming }> {
  const items = yield* itemsByKeySteps(catalog)
  const linked = new Set(catalog.servers.map(({ serverId }) => serverId))
  function isGone({ kind, item }: Slot): boolean {
    // Commercials lie in libraries of their own.
    if (kind === 'commercial' || !item || items.has(titleKey(item))) return false
    return read.has(item.serverId) || !linked.has(item.serverId)
  }

  const isTitleLeft = (slot: Slot) => slot.kind !== 'commercial' && slot.item !== undefined && !isGone(slot)

  const channels = { ...stored.channels }
  const resumable = [...(lineup.resumable ?? [])]
  let isChanged = false
  for (const { id, createdAt } of lineup.channels) {
    yield
    const former = channels[id] ?? []
    // The rest of an hour is mostly filled from the film just watched, which many delete then. What comes behind stays.
    const slots = mapped(former, slot =>
      slot.kind === 'bonus' && isGone(slot) ? upNext(id, slot.startMs, slot.endMs) : slot,
    )
    if (slots !== former) {
      isChanged = true
      channels[id] = slots
    }
    const gone = slots.findIndex(slot => slot.endMs > nowMs && isGone(slot))
    if (gone < 0) continue
    isChanged = true
    const left = slots.slice(0, gone)
    // A break, or a film that is over, is nothing to carry on.
    channels[id] = fromProgrammeOn(left, nowMs).some(isTitleLeft) ? left : []
    const serverId = slots[gone]?.item?.serverId
    const isKnown = resumable.some(run => run.channelId === id && run.serverId === serverId)
    if (serverId && !linked.has(serverId) && !isKnown) resumable.push({ channelId: id, serverId, createdAt })
  }
  if (!isChanged) return { lineup, programming: stored }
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
