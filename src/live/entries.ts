import type { NowNext, Programme } from './records'

const HORIZON_MS = 10_800_000

/** As much of a guide as tells what is on a channel. */
export type GuideLists = { channels: Pick<ReadonlyMap<string, Programme[]>, 'get'> }

type Cached = { first: number; end: number; isOn: boolean; entry: NowNext }

/** By a channel's programmes, so that it lets go of them with the guide. Each screen keeps its own. */
export type EntryCache = WeakMap<Programme[], Cached>

/**
 * What is on a channel now, next and in the coming hours; undefined where the guide does not know. The same object comes
 * back until a programme ends or the guide changes, so that rows which compare what they show are not drawn again.
 */
export function cachedEntryFor(
  cache: EntryCache,
  guide: GuideLists | null,
  channelId: string,
  nowMs: number,
  /** Where the guide that shows begins: its programmes reach some hours beyond, wherever it was moved. */
  shownFromMs = nowMs,
): NowNext | undefined {
  const list = guide?.channels.get(channelId)
  const first = list?.findIndex(({ endMs }) => endMs > nowMs) ?? -1
  if (!list || first < 0) return undefined
  const beyond = list.findIndex(
    ({ startMs }, index) => index > first && startMs >= Math.max(nowMs, shownFromMs) + HORIZON_MS,
  )
  const end = beyond < 0 ? list.length : beyond
  // After a gap the same programme turns from the next into the current one.
  const isOn = (list[first]?.startMs ?? 0) <= nowMs
  const cached = cache.get(list)
  if (cached?.first === first && cached.end === end && cached.isOn === isOn) return cached.entry
  const entry: NowNext = {
    now: (isOn && list[first]?.title) || null,
    next: list[isOn ? first + 1 : first]?.title ?? null,
    programmes: list.slice(first, end),
  }
  cache.set(list, { first, end, isOn, entry })
  return entry
}
