// Downloads the current source's guide, keeps the next hours of it in memory and reads a few channels' further days.

import { type Answer, answered, answerNow } from '../../catalog/answer'
import type { CatalogView, GuideChannel } from '../../catalog/view'
import type { GuideStore } from '../../live/guideBlocks'
import { type GuideDayCount, type GuideDays, guideWindow } from '../../live/guideDays'
import type { SourceLoader } from '../../live/loader'
import type { Guide, Programme, Source, TimeRange } from '../../live/records'
import type { GuideStatus } from '../../settings/onboarding/readyRows'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import { currentGuide } from '../state/derived/shown'
import { NOTHING, step } from '../step'

/**
 * Numbers the runs that fetch a guide, so that one overtaken by a newer start or by a cancel ends
 * without touching the store. A download goes through the loader, which hands programmes to a
 * block writer where there is one, and the guide it returns becomes the held guide in the store.
 * Once the held hours run low, a check reads the next ones back from the blocks. Queries about
 * channels join the blocks with what is held.
 */
const HOUR_MS = 3_600_000
const GUIDE_HELD_MS = 12 * HOUR_MS
const GUIDE_TOP_UP_BELOW_MS = 4 * HOUR_MS
const GUIDE_TOP_UP_CHECK_MS = HOUR_MS / 4
const DAY_MS = 24 * HOUR_MS
/**
 * Shown until the stored choice is read, and used when reading it fails.
 */
const DEFAULT_DAYS = 7

export type GuidePorts = {
  store: AppStore
  loader: Pick<SourceLoader, 'loadGuide' | 'loadNowNext'>
  guideBlocks: GuideStore
  guideDays: Pick<GuideDays, 'get' | 'set'>
  clock: Clock
}

export function hasGuide(source: Source): boolean {
  return source.kind === 'xtream' || source.kind === 'demo'
}

/** What is kept in memory at `now`: from the half hour under way on. */
export function heldRange(now: number): TimeRange {
  const { fromMs } = guideWindow(now, 1)
  return { fromMs, toMs: fromMs + GUIDE_HELD_MS }
}

export function createGuide({ store, loader, guideBlocks, guideDays, clock }: GuidePorts) {
  // A run keeps the value it began with and compares it after waiting; a difference means it was
  // overtaken.
  let generation = 0
  // Minus infinity makes the time since the last attempt infinite before the first start, so it
  // exceeds whatever finite interval it is compared with.
  let lastAttempt = Number.NEGATIVE_INFINITY

  function readDays(): Promise<number> {
    return guideDays.get().catch(() => DEFAULT_DAYS)
  }

  function showStatus(of: number, guideStatus: GuideStatus): void {
    if (of === generation) store.setState({ guideStatus })
  }

  const heldNow = () => currentGuide(store.getState())

  async function readBlocks(source: Source, view: CatalogView | null, range: TimeRange): Promise<Guide | null> {
    try {
      // Awaited inside the try, so that a failed read ends as null here and doesn't reject in the
      // caller.
      return await guideBlocks.read(source, await guideChannelsOf(view), range)
    } catch {
      return null
    }
  }

  async function download(of: number, source: Source, channels: readonly GuideChannel[]): Promise<boolean> {
    if (channels.length === 0) {
      showStatus(of, { status: 'none' })
      return true
    }
    showStatus(of, { status: 'downloading', days: DEFAULT_DAYS })
    const wanted = await readDays()
    if (of !== generation) return true
    showStatus(of, { status: 'downloading', days: wanted })
    const writer = guideBlocks.begin(source)
    try {
      const now = clock.now()
      const spilled = new Set<string>()
      const guide = await loader.loadGuide(
        source,
        channels,
        guideWindow(now, wanted),
        progress =>
          showStatus(
            of,
            progress.phase === 'downloading'
              ? { status: 'downloading', days: wanted }
              : { status: 'reading', days: wanted, fraction: progress.fraction },
          ),
        writer
          ? {
              keep: heldRange(now),
              spill: (guideId: string, programme: Programme) => {
                spilled.add(guideId)
                writer.add(guideId, programme)
              },
              drain: () => writer.drain(),
            }
          : undefined,
      )
      // An overtaken run gives up its unfinished blocks and still answers true, since it did not
      // fail.
      if (of !== generation) {
        await writer?.abandon().catch(ignored)
        return true
      }
      // The blocks are finished before the guide is shown, so a failure here leads to the catch
      // and not to a ready status. They get the guide's own fetch time, by which reloadHeld tells
      // one download from another.
      await writer?.finish({ fetchedAtMs: guide.fetchedAtMs, window: guide.window })
      if (of !== generation) return true
      store.setState({ heldGuide: { source, guide } })
      // Channels may share a guide id: with three channels, two of them on the one spilled id, the
      // count is 2.
      const filled = writer
        ? channels.filter(channel => channel.guideId && spilled.has(channel.guideId)).length
        : guide.channels.size
      showStatus(
        of,
        filled === 0 ? { status: 'none' } : { status: 'ready', channels: filled, days: daysOf(guide, wanted) },
      )
      return true
    } catch {
      await writer?.abandon().catch(ignored)
      showStatus(of, { status: 'none' })
      return false
    }
  }

  /** Answers false only when the download failed. A newer start makes an older one end without effect. */
  async function start(source: Source, view: CatalogView): Promise<boolean> {
    // Raised before the kind is looked at, so a source without a guide also ends the run before
    // it.
    generation += 1
    const of = generation
    lastAttempt = clock.elapsed()
    if (!hasGuide(source)) {
      showStatus(of, { status: 'none' })
      return true
    }
    let channels: GuideChannel[]
    try {
      const answer = view.guideChannels()
      // A list already at hand is used without waiting, so the download status shows within the
      // same turn.
      channels = answerNow(answer)?.value ?? (await answer)
    } catch {
      showStatus(of, { status: 'none' })
      return false
    }
    return of === generation ? download(of, source, channels) : true
  }

  async function reloadHeld(source: Source, range: TimeRange): Promise<void> {
    const guide = await readBlocks(source, store.getState().view, range)
    const { source: current, heldGuide } = store.getState()
    // Compared by identity: a source opened meanwhile, even an equal one, makes the blocks read
    // here out of place. Null leaves the held guide as it is.
    if (!guide || source !== current) return
    // A download that finished meanwhile is newer than what was read.
    if (heldGuide?.source === source && heldGuide.guide.fetchedAtMs !== guide.fetchedAtMs) return
    store.setState({ heldGuide: { source, guide } })
  }

  return {
    start,
    currentGuide: heldNow,

    /** What the block files hold for the next hours, or null. */
    readHeld: (source: Source, view: CatalogView) => readBlocks(source, view, heldRange(clock.now())),

    /** Makes whatever runs end without effect. */
    cancel(): void {
      // The loader is not interrupted; its run notices the new number when it returns and abandons
      // its blocks.
      generation += 1
    },

    drop: (source: Source) => guideBlocks.drop(source),

    elapsedSinceAttempt: () => clock.elapsed() - lastAttempt,

    readDays,

    /** Shows at once; the guide follows once it was downloaded for as many days. */
    async chooseDays(days: GuideDayCount): Promise<void> {
      const { source, view } = store.getState()
      store.setState({ guideDays: days })
      // Saved before the start below, because the download reads the count back from there.
      await guideDays.set(days).catch(ignored)
      if (source && view && hasGuide(source) && store.getState().source === source) void start(source, view)
    },

    /** Reads on before the held hours run out. */
    topUp(): void {
      const { source } = store.getState()
      const guide = heldNow()
      if (!source || !guide?.loaded) return
      const now = clock.now()
      const runsOut = guide.loaded.toMs < now + GUIDE_TOP_UP_BELOW_MS
      // Held until 08:00, at 04:15 the limit is 08:15, so it reads on, unless the downloaded
      // window itself ends at 08:00 and has no more to give.
      if (runsOut && guide.loaded.toMs < guide.window.toMs) void reloadHeld(source, heldRange(now))
    },

    /** All days that are stored of a few channels. A channel without a guide has no entry. */
    async storedProgrammes(channelIds: readonly string[]): Promise<ReadonlyMap<string, Programme[]>> {
      const { source, view } = store.getState()
      const guide = heldNow()
      if (!source || !guide) return new Map()
      const wanted = new Set(channelIds)
      const channels = (await guideChannelsOf(view)).filter(({ id }) => wanted.has(id))
      const stored = await guideBlocks.read(source, channels, guide.window).catch(() => null)
      // Later entries win in a Map, so stored days replace the held hours of the same channel; if
      // the read failed, the held hours remain.
      return new Map([...guide.channels, ...(stored?.channels ?? [])].filter(([id]) => wanted.has(id)))
    },

    // Tries the blocks, then the held guide, then the loader's short answer, and goes on when one
    // has nothing. If the last fails too, the empty held list is returned.
    async channelProgrammes(channelId: string): Promise<Programme[]> {
      const { source, view } = store.getState()
      const guide = heldNow()
      const held = guide?.channels.get(channelId) ?? []
      if (!source) return held
      const now = clock.now()
      const channels = (await guideChannelsOf(view)).filter(channel => channel.id === channelId)
      if (channels.length > 0) {
        const range = { fromMs: now - HOUR_MS / 2, toMs: Math.max(guide?.window.toMs ?? 0, now + 7 * DAY_MS) }
        const stored = await guideBlocks.read(source, channels, range).catch(() => null)
        const programmes = stored?.channels.get(channelId)
        if (programmes && programmes.length > 0) return programmes
      }
      if (held.length > 0) return held
      return shortGuide(source, channelId, now).catch(() => held)
    },
  }

  // Takes real programmes when the answer has them. With bare titles the times are assumed: asked
  // at 20:00, the current one runs to 21:00 and the next from 21:00 to 22:00.
  async function shortGuide(source: Source, channelId: string, now: number): Promise<Programme[]> {
    const entry = (await loader.loadNowNext(source, [channelId]))[channelId]
    if (entry?.programmes && entry.programmes.length > 0) return entry.programmes
    if (!entry?.now) return []
    const first = { title: entry.now, startMs: now, endMs: now + HOUR_MS }
    const second = entry.next && { title: entry.next, startMs: first.endMs, endMs: first.endMs + HOUR_MS }
    return second ? [first, second] : [first]
  }
}

export type GuideConcern = ReturnType<typeof createGuide>

function guideChannelsOf(view: CatalogView | null): Answer<GuideChannel[]> {
  if (!view) return answered([])
  const answer = view.guideChannels()
  return answerNow(answer) ? answer : answer.catch(() => [])
}

/** The days wanted, as far as the provider has them. */
export function daysOf(guide: Guide, wanted: number): number {
  // A window of 60 hours covers 3 begun days: 7 wanted gives 3, 2 wanted gives 2. An empty window
  // still gives 1.
  const covered = Math.ceil((guide.window.toMs - guide.window.fromMs) / DAY_MS)
  return Math.max(1, Math.min(wanted, covered))
}

export const TOP_UP_GUIDE = step('top up the guide', NOTHING, ({ services: { clock, life }, guide }) => {
  const stopChecks = clock.every(GUIDE_TOP_UP_CHECK_MS, guide.topUp)
  // Becoming active tops up at once, without waiting up to a quarter of an hour for the next
  // check.
  const stopListening = life.onChange(state => state === 'active' && guide.topUp())
  return () => {
    stopChecks()
    stopListening()
  }
})

export const READ_GUIDE_DAYS = step('read the guide days', NOTHING, ({ guide, store }) => {
  guide.readDays().then(guideDays => store.setState({ guideDays }))
})

function ignored(): void {}
