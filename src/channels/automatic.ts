// Fills a lineup with channels by itself. What the viewer changed or deleted stays as it is.

import { random } from '../live/random'
import { atOnce, type Steps } from '../live/steps'
import type { MediaCatalog } from '../media/records'
import { type ChannelCandidate, candidateSteps } from './candidates'
import { channelCategory } from './counts'
import { onAirSince } from './grid'
import { knowledgeOf } from './knowledge'
import type { Channel, Lineup } from './lineup'
import { channelNames, logoFor } from './logos'

const NEW_CHANNEL_COUNT = 50
const MIN_KIDS_CHANNELS = 3
const KIDS_SHARE = 0.2

/** Without a lineup it makes a new one. */
export function automaticLineup(
  catalog: MediaCatalog,
  lineup: Lineup | null,
  date: Date,
  seedMaker: () => string = randomSeed,
): Lineup {
  return atOnce(automaticLineupSteps(catalog, lineup, date, seedMaker))
}

export function* automaticLineupSteps(
  catalog: MediaCatalog,
  lineup: Lineup | null,
  date: Date,
  seedMaker: () => string = randomSeed,
): Steps<Lineup> {
  // The seed is made only for a new lineup. An existing one must keep its seed, since channel ids
  // are derived from it.
  const base = lineup ?? newLineup(seedMaker(), date.getTime())
  const candidates = yield* candidateSteps(catalog, date)
  const filled = fill(base, candidates, date.getTime())
  // Only the channels are replaced; the lineup's own settings and edit time pass through.
  return { ...base, channels: filled }
}

export function newLineup(seed: string, nowMs: number): Lineup {
  return {
    seed,
    enabled: true,
    count: NEW_CHANNEL_COUNT,
    order: 'random',
    commercialLibraries: [],
    breaksInside: false,
    channels: [],
    editedAt: nowMs,
  }
}

export function randomSeed(): string {
  // Cuts off the leading "0." of the fraction.
  return Math.random().toString(36).slice(2)
}

/**
 * Goes through the candidates once, matches them by id to channels the lineup already has, and
 * sorts them into kept and added ones. Automatic channels that no candidate reached are dropped.
 */
function fill(lineup: Lineup, candidates: readonly ChannelCandidate[], nowMs: number): Channel[] {
  const byId = new Map(lineup.channels.map(channel => [channel.id, channel]))
  const fixed = lineup.channels.filter(isFixed)
  // Deleted channels give their names free. Automatic ones hold theirs for the whole run, even if
  // they turn out to be dropped.
  const names = new Set(lineup.channels.filter(isLive).map(({ name }) => name.toLowerCase()))
  const quotas = quotasOf(lineup, fixed)
  const used = new Set<string>()
  const kept = new Map<string, Channel>()
  const added = new Map<ChannelCandidate, Channel>()

  const isKids = ({ content }: ChannelCandidate) => content.kids === true
  // Kids candidates go first, so that the others can't use up the count before them.
  for (const candidate of [...candidates.filter(isKids), ...candidates.filter(each => !isKids(each))]) {
    // Deleted channels are among the fixed ones and still take a place: a count of 50 with one
    // deleted leaves 49.
    if (fixed.length + kept.size + added.size >= lineup.count) break
    const { content, titles } = candidate
    if (quotas.isFull(content) || used.has(titles)) continue
    const id = idFor(lineup.seed, candidate.identity)
    const known = byId.get(id)
    if (known) {
      // Titles are claimed even for a deleted or custom channel, so a later candidate with the
      // same titles can't bring them back under another name.
      used.add(titles)
      if (isFixed(known)) continue
      // An unchanged channel stays the same object with its old edit time, so a repeated run
      // yields an equal lineup.
      const isSame = JSON.stringify(known.content) === JSON.stringify(content)
      kept.set(id, isSame ? known : { ...known, content, editedAt: nowMs })
    } else {
      // A candidate with a name of its own has just that one to try; the others take the first
      // free name of their kind.
      const name = (candidate.name ? [candidate.name] : channelNames(candidate.kind)).find(
        name => !names.has(name.toLowerCase()),
      )
      // The titles aren't claimed yet, so a later candidate with the same set may still get a
      // channel.
      if (name === undefined) continue
      used.add(titles)
      names.add(name.toLowerCase())
      added.set(candidate, newChannel(id, name, candidate, lineup.seed, nowMs))
    }
    quotas.count(content)
  }
  // Existing channels keep their order. New ones follow in the order of the candidates, not in the
  // kids-first order in which they were chosen.
  return [
    ...lineup.channels.flatMap(channel => (isFixed(channel) ? channel : (kept.get(channel.id) ?? []))),
    ...candidates.flatMap(candidate => added.get(candidate) ?? []),
  ]
}

const isLive = ({ deletedAt }: Channel) => deletedAt === undefined
const isFixed = (channel: Channel) => !isLive(channel) || channel.origin === 'custom'

function newChannel(id: string, name: string, candidate: ChannelCandidate, seed: string, nowMs: number): Channel {
  // The order is left out entirely, not set to undefined, when the candidate has none.
  const { order, content, pool } = candidate
  return {
    id,
    origin: 'auto',
    name,
    logo: logoFor(name, pool, `${seed}|${id}`),
    ...(order ? { order } : {}),
    content,
    blocks: [],
    createdAt: onAirSince(nowMs),
    editedAt: nowMs,
  }
}

/** How many more kids channels there may be, and of each category where the viewer asked for so many. */
function quotasOf({ count, seriesCount, movieCount }: Lineup, fixed: readonly Channel[]) {
  const ofCategory = (category: string) => fixed.filter(({ content }) => channelCategory(content) === category).length
  const taken = { kids: 0, series: ofCategory('series'), movie: ofCategory('movie') }
  // Both wishes must be set; with just one of them no category is limited.
  const hasCounts = seriesCount !== undefined && movieCount !== undefined
  const most = hasCounts ? { series: seriesCount, movie: movieCount } : { series: count, movie: count }
  return {
    isFull(content: Channel['content']): boolean {
      // The kids limit holds with or without wishes for each category.
      if (content.kids && taken.kids >= kidsQuota(count)) return true
      const category = channelCategory(content)
      return hasCounts && taken[category] >= most[category]
    },
    count(content: Channel['content']): void {
      if (content.kids) taken.kids += 1
      taken[channelCategory(content)] += 1
    },
  }
}

function kidsQuota(count: number): number {
  // A count of 50 allows 10 kids channels; a count of 10 would give 2, so the minimum of 3
  // applies.
  return Math.max(MIN_KIDS_CHANNELS, Math.floor(count * KIDS_SHARE))
}

export function idFor(seed: string, identity: string): string {
  const next = random(`${seed}|${identity}`)
  // A 32-bit number has at most seven digits in base 36. Padding shorter ones keeps two draws at
  // fourteen characters.
  const draw = () => (next() * 2 ** 32).toString(36).padStart(7, '0')
  return `auto-${draw()}${draw()}`
}

/** Whether an automatic run would now add a kids channel. Asked again about the same lineup, it says no at once. */
export function* kidsChannelsDueSteps(lineup: Lineup, catalog: MediaCatalog, date: Date): Steps<boolean> {
  const kids = lineup.channels.filter(channel => isLive(channel) && channel.content.kids)
  if (kids.length >= kidsQuota(lineup.count)) return false
  // Deleted ids are included, so a kids channel the viewer deleted doesn't count as new.
  const ids = new Set(lineup.channels.map(({ id }) => id))
  // A changed count or set of ids gives another shape, and the question is then worked out afresh.
  const shape = `${lineup.count}|${[...ids].join()}`
  const known = knowledgeOf(catalog)
  if (known.triedLineup === shape) return false
  // Noted before the steps run, so asking again while they are still under way also gets a no.
  known.triedLineup = shape
  const { channels } = yield* automaticLineupSteps(catalog, lineup, date)
  return channels.some(({ id, content }) => content.kids && !ids.has(id))
}
