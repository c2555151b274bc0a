// The one thing that changes the stored lineup and its schedules. It keeps nothing between two calls, and they never
// overlap. Whatever fails ends the call; the next one takes up what this one left.

import { createSlices, type Slices } from '../live/slices'
import { inSlices, type Steps } from '../live/steps'
import type { MediaCatalog, MediaClient } from '../media/records'
import { episodesLoaded } from '../media/titles/catalog'
import type { ReadTurns } from '../platform/ports/readTurns'
import { automaticLineupSteps, kidsChannelsDueSteps, newLineup, randomSeed } from './automatic'
import { commercialItems, loadCommercialInventory } from './commercials'
import { channelCounts } from './counts'
import { editLineup, type LineupEdit } from './edits'
import { extensionSteps, restartCut } from './extension'
import { followLibrariesSteps, runsToResume } from './followLibraries'
import { onAirSince } from './grid'
import type { Commercial } from './inventory'
import type { CommercialInventoryCache } from './inventoryStore'
import { kidsCanSeeSteps } from './kids'
import { breaksInsideOn } from './layout'
import type { Channel, Lineup, Programming, Slot } from './lineup'
import type { LineupStore } from './lineupStore'
import type { ProgrammingStore } from './programming'
import type { ChannelBuildState } from './progress'

export type LineupSettings = Pick<
  Lineup,
  'enabled' | 'count' | 'seriesCount' | 'movieCount' | 'order' | 'breaksInside' | 'commercialLibraries'
>
export type LineupChange = Partial<LineupSettings>

export type MyChannelsRefresh = {
  lineups: Pick<LineupStore, 'load' | 'set'>
  programmings: ProgrammingStore
  catalog: MediaCatalog | null
  nowMs: number
  turns: ReadTurns
  change?: LineupChange
  edit?: LineupEdit
  /** Absent for channels that have none. */
  commercials?: {
    client: Pick<MediaClient, 'connections' | 'libraries' | 'items'>
    cache: CommercialInventoryCache
  }
  onProgress?(state: ChannelBuildState): void
  /** Whether another call waits for this one. It lays out what this one changed, and need not wait for it twice. */
  isFollowed?(): boolean
}

const HOUR_MS = 60 * 60_000
/** Schedules that reach less far are carried on. */
const LEAST_AHEAD_MS = 48 * HOUR_MS
/** And those, even while a media server is away. */
const LEAST_AHEAD_ALONE_MS = 24 * HOUR_MS
const BATCH_CHANNELS = 5

/** Answers the lineup, or null where there is none and no change asked for one. */
export async function refreshMyChannels(refresh: MyChannelsRefresh): Promise<Lineup | null> {
  const { lineups, programmings, catalog, nowMs, onProgress } = refresh
  const slices = createSlices(refresh.turns)
  const date = new Date(nowMs)
  const stored = await lineups.load()
  const changed = await changedLineup(refresh, stored)
  if (!changed.lineup) return null
  let { lineup } = changed
  const outdated = new Set([...(lineup.outdated ?? []), ...changed.outdated])
  const report = (state: Omit<ChannelBuildState, 'count'>) => onProgress?.({ ...state, count: lineup.count })
  const isComplete = catalog !== null && catalog.connections > 0 && episodesLoaded(catalog)
  const away = catalog?.unavailable[0]

  if (lineup.enabled && away) report({ phase: 'unavailable', server: away.name })
  else if (lineup.enabled && catalog && !episodesLoaded(catalog)) report({ phase: 'libraries' })

  const scheduled = lineup.enabled && isComplete ? await programmings.get() : null
  let previous = scheduled
  if (scheduled && catalog) {
    const followed = await inSlices(followLibrariesSteps(lineup, scheduled, catalog, nowMs), slices)
    lineup = followed.lineup
    previous = followed.programming
    for (const id of followed.outdated) outdated.add(id)
  }

  if (lineup.enabled && isComplete && !away) {
    const isDue =
      lineup.unfilled ||
      lineup.channels.length < lineup.count ||
      (await inSlices(kidsChannelsDueSteps(lineup, catalog, date), slices))
    if (isDue) {
      report({ phase: 'channels' })
      const { unfilled: _, ...filled } = await inSlices(automaticLineupSteps(catalog, lineup, date), slices)
      lineup = filled
    }
  }
  if (lineup.enabled && isComplete) {
    const resumed = runsToResume(lineup, catalog)
    lineup = startingAt(resumed.lineup, resumed.starts)
    for (const id of resumed.starts.keys()) outdated.add(id)
  }
  const isSwitched = previous !== null && Boolean(previous.breaksInside) !== breaksInsideOn(lineup)
  if (isSwitched && catalog) {
    const interrupted = await inSlices(interruptedSteps(lineup, previous, catalog), slices)
    lineup = restarted(lineup, interrupted, previous, nowMs)
    for (const id of interrupted) outdated.add(id)
  }

  // What must be laid out anew is stored in the same write as the change that made it so: if the rest fails, or the
  // television is switched off, the next call still knows.
  lineup = withOutdated(lineup, outdated)
  if (JSON.stringify(lineup) !== JSON.stringify(stored)) await lineups.set(lineup)
  if (!lineup.enabled || !isComplete) return lineup
  if (refresh.isFollowed?.()) return lineup

  const live = lineup.channels.filter(isLive)
  const channels = live.map(({ id, name, logo }) => ({ id, name, logo }))
  // While a server is away its titles are still known, but the schedules only go on where they would end.
  const leastMs = away ? LEAST_AHEAD_ALONE_MS : LEAST_AHEAD_MS
  const isNeeded =
    outdated.size > 0 || previous !== scheduled || isSwitched || !reachesAhead(previous, live, nowMs, leastMs)
  if (away && !(previous && isNeeded)) return lineup
  if (isNeeded) {
    if (!away && lineup.commercialLibraries.length > 0) report({ phase: 'commercials', channels })
    const commercials = await commercialsFor(lineup, refresh.commercials, nowMs)
    const starts = new Map<string, number>()
    const extended = await scheduledInBatches(
      { previous, lineup, catalog, commercials, nowMs, outdated, slices, turns: refresh.turns },
      count => !away && report({ phase: 'schedule', channels, scheduled: count }),
      (id, atMs) => starts.set(id, atMs),
    )
    await programmings.set(extended)
    const settled = withOutdated(startingAt(lineup, starts), new Set())
    if (JSON.stringify(settled) !== JSON.stringify(lineup)) await lineups.set(settled)
    lineup = settled
  }
  if (!away) report({ phase: 'done', channels, scheduled: channels.length })
  return lineup
}

type Changed = { lineup: Lineup | null; outdated: string[] }

async function changedLineup(refresh: MyChannelsRefresh, stored: Lineup | null): Promise<Changed> {
  const { change, edit, nowMs, programmings } = refresh
  let lineup = stored
  const outdated: string[] = []
  const restart = async (ids: string[]) => {
    if (!lineup || ids.length === 0) return
    lineup = restarted(lineup, ids, await programmings.get(), nowMs)
    outdated.push(...ids)
  }
  if (change) {
    const base = stored ?? { ...newLineup(randomSeed(), nowMs), enabled: false }
    lineup = { ...withChange(base, change), editedAt: nowMs }
    const asksForOthers =
      (lineup.enabled && !base.enabled) ||
      (['count', 'seriesCount', 'movieCount'] as const).some(field => lineup?.[field] !== base[field])
    if (asksForOthers) lineup = { ...lineup, unfilled: true }
    const live = lineup.channels.filter(isLive)
    if (lineup.order !== base.order) await restart(live.filter(({ order }) => !order).map(({ id }) => id))
    if (JSON.stringify(lineup.commercialLibraries) !== JSON.stringify(base.commercialLibraries)) {
      outdated.push(...live.map(({ id }) => id))
    }
  }
  if (edit && lineup) {
    const before = new Map(lineup.channels.map(channel => [channel.id, channel]))
    lineup = editLineup(lineup, edit, nowMs)
    const isOther = (channel: Channel) => {
      const old = before.get(channel.id)
      return isLive(channel) && old !== undefined && signatureOf(old) !== signatureOf(channel)
    }
    await restart(lineup.channels.filter(isOther).map(({ id }) => id))
  }
  return { lineup, outdated }
}

/** The lineup with the settings changed. A number of channels of one kind brings that of the other along. */
export function withChange<Settings extends LineupSettings>(base: Settings, change: LineupChange): Settings {
  const lineup = { ...base, ...change }
  if (change.seriesCount === undefined && change.movieCount === undefined) return lineup
  const before = channelCounts(base)
  const seriesCount = change.seriesCount ?? before.series
  const movieCount = change.movieCount ?? before.movie
  return { ...lineup, seriesCount, movieCount, count: seriesCount + movieCount }
}

const isLive = ({ deletedAt }: Channel) => deletedAt === undefined

/** Equal for two versions of a channel that play the same. */
function signatureOf({ content, order, blocks }: Channel): string {
  return JSON.stringify([content, order ?? null, blocks])
}

function withOutdated({ outdated: _, ...lineup }: Lineup, ids: ReadonlySet<string>): Lineup {
  const live = lineup.channels.filter(channel => isLive(channel) && ids.has(channel.id)).map(({ id }) => id)
  return live.length > 0 ? { ...lineup, outdated: live } : lineup
}

/** The channels whose schedule changes when breaks inside programmes are switched. Those for kids never have any. */
function* interruptedSteps(lineup: Lineup, previous: Programming | null, catalog: MediaCatalog): Steps<string[]> {
  const ids: string[] = []
  for (const channel of lineup.channels) {
    if (!isLive(channel) || !previous?.channels[channel.id]) continue
    if (!(yield* kidsCanSeeSteps(channel, catalog))) ids.push(channel.id)
  }
  return ids
}

/** From when on a channel that restarts now plays its new schedule. */
export function restartAt(slots: Slot[] | undefined, nowMs: number): number {
  return restartCut(slots ?? [], nowMs)?.atMs ?? onAirSince(nowMs)
}

function restarted(lineup: Lineup, ids: readonly string[], stored: Programming | null, nowMs: number): Lineup {
  return startingAt(lineup, new Map(ids.map(id => [id, restartAt(stored?.channels[id], nowMs)])))
}

function startingAt(lineup: Lineup, starts: ReadonlyMap<string, number>): Lineup {
  if (starts.size === 0) return lineup
  const channels = lineup.channels.map(channel => {
    const createdAt = starts.get(channel.id)
    return createdAt === undefined ? channel : { ...channel, createdAt }
  })
  return { ...lineup, channels }
}

/** Whether the stored schedules are those of the live channels, hold this moment and reach far enough. */
function reachesAhead(stored: Programming | null, live: readonly Channel[], nowMs: number, leastMs: number): boolean {
  return (
    stored !== null &&
    stored.untilMs >= nowMs + leastMs &&
    Object.keys(stored.channels).length === live.length &&
    live.every(({ id }) => stored.channels[id] !== undefined) &&
    schedulesHold(stored, nowMs)
  )
}

/** Clocks jump, and televisions sleep for days: then schedules lie ahead or behind. One without slots never covers anything. */
export function schedulesHold({ channels }: Programming, nowMs: number): boolean {
  return Object.values(channels).every(slots => {
    const [first, last] = [slots[0], slots.at(-1)]
    return !first || !last || (first.startMs <= nowMs && last.endMs > nowMs)
  })
}

async function commercialsFor(
  { commercialLibraries }: Lineup,
  source: MyChannelsRefresh['commercials'],
  nowMs: number,
): Promise<Commercial[]> {
  if (!source || commercialLibraries.length === 0) return []
  const cached = await source.cache.read()
  const inventory = await loadCommercialInventory(source.client, commercialLibraries, cached, nowMs)
  if (JSON.stringify(inventory) !== JSON.stringify(cached)) await source.cache.write(inventory)
  return commercialItems(inventory)
}

type Scheduling = {
  previous: Programming | null
  lineup: Lineup
  catalog: MediaCatalog
  commercials: Commercial[]
  nowMs: number
  outdated: ReadonlySet<string>
  slices: Slices
  turns: ReadTurns
}

async function scheduledInBatches(
  { previous, lineup, catalog, commercials, nowMs, outdated, slices, turns }: Scheduling,
  onScheduled: (count: number) => void,
  onRestart: (channelId: string, atMs: number) => void,
): Promise<Programming> {
  const live = lineup.channels.filter(isLive)
  onScheduled(0)
  const extend = (channels: Channel[]) => {
    const options = { rebuild: outdated, onRestart }
    return inSlices(extensionSteps(previous, { ...lineup, channels }, catalog, commercials, nowMs, options), slices)
  }
  const whole = await extend([])
  for (let at = 0; at < live.length; at += BATCH_CHANNELS) {
    const { channels } = await extend(live.slice(at, at + BATCH_CHANNELS))
    Object.assign(whole.channels, channels)
    onScheduled(Math.min(at + BATCH_CHANNELS, live.length))
    await turns.nextTurn()
  }
  return whole
}
