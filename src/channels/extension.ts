// Carries stored schedules on. What is on air, and what the guide has announced, stays as it is: new slots are joined to
// the end of the stored ones, where the two fit together.

import { atOnce, type Steps } from '../live/steps'
import { titleKey } from '../media/itemRef'
import type { MediaCatalog } from '../media/records'
import { nextOnGrid, onAirSince } from './grid'
import type { Commercial } from './inventory'
import { breaksInsideOn, programmingSteps } from './layout'
import type { Channel, Lineup, Programming, Slot } from './lineup'
import { itemsByKeySteps } from './pool'
import { isWholeProgramme } from './slots'

const HOUR_MS = 60 * 60_000
const HORIZON_MS = 72 * HOUR_MS
const LONGEST_PROGRAMME_MS = 12 * HOUR_MS

export type ExtensionOptions = {
  /** Channels that play something else now: their stored schedule ends with the programme on air. */
  rebuild?: ReadonlySet<string>
  /** Told of each channel whose new schedule didn't fit and therefore starts anew then. */
  onRestart?(channelId: string, atMs: number): void
}

export function extendProgramming(...parameters: Parameters<typeof extensionSteps>): Programming {
  return atOnce(extensionSteps(...parameters))
}

export function* extensionSteps(
  previous: Programming | null,
  lineup: Lineup,
  catalog: MediaCatalog,
  commercials: readonly Commercial[],
  nowMs: number,
  { rebuild, onRestart }: ExtensionOptions = {},
): Steps<Programming> {
  const untilMs = nowMs + HORIZON_MS
  const extended: Programming = { untilMs, ...(breaksInsideOn(lineup) ? { breaksInside: true } : {}), channels: {} }
  const open: Opening[] = []
  for (const channel of lineup.channels) {
    if (channel.deletedAt !== undefined) continue
    const kept = fromProgrammeOn(previous?.channels[channel.id] ?? [], nowMs)
    const isRebuilt = rebuild?.has(channel.id) ?? false
    const cut = isRebuilt ? restartCut(kept, nowMs) : null
    const opening = { channel, kept: cut?.kept ?? kept, atMs: cut?.atMs ?? kept.at(-1)?.endMs, isRebuilt }
    extended.channels[channel.id] = opening.kept
    if (opening.atMs === undefined || opening.atMs < untilMs) open.push(opening)
  }
  if (open.length === 0) return extended

  const lay = (channels: Channel[], fromMs: number) =>
    programmingSteps({ ...lineup, channels }, catalog, commercials, fromMs, untilMs)
  const onAirMs = onAirSince(nowMs)
  const items = yield* itemsByKeySteps(catalog)
  const runtimeOf = ({ item }: Slot) => (item && items.get(titleKey(item))?.runtimeMs) ?? 0
  const fresh = yield* lay(
    open.map(({ channel }) => channel),
    // Where nothing is kept, the film under way is needed from its beginning: the guide's entries begin there.
    Math.min(onAirMs, ...open.map(({ atMs = onAirMs - LONGEST_PROGRAMME_MS }) => atMs)),
  )
  const restarts: Restart[] = []
  const begun: Restart[] = []
  for (const opening of open) {
    const { channel, kept, atMs } = opening
    const slots = fresh.get(channel.id) ?? []
    // The clock ran ahead when the channel was made, or it was to begin behind slots that are no longer there.
    const isLate = channel.createdAt > (atMs ?? onAirMs)
    if (slots.length === 0 && !isLate) continue
    const joined = isLate ? undefined : joinedTo(opening, slots, nowMs, onAirMs, runtimeOf)
    if (joined) {
      extended.channels[channel.id] = joined
      if (channel.createdAt === atMs) begun.push({ channel, kept, atMs })
    } else restarts.push({ channel, ...restartOf(kept, atMs ?? onAirMs, opening.isRebuilt, nowMs, runtimeOf) })
  }
  const layFrom = (starts: (Restart & { createdAt: number })[]) =>
    lay(
      starts.map(({ channel, createdAt }) => ({ ...channel, createdAt })),
      Math.min(...starts.map(({ atMs }) => atMs)),
    )
  if (restarts.length > 0) {
    const anew = yield* layFrom(restarts.map(restart => ({ ...restart, createdAt: restart.atMs })))
    for (const { channel, kept, atMs } of restarts) {
      extended.channels[channel.id] = [...kept, ...(anew.get(channel.id) ?? [])]
      onRestart?.(channel.id, atMs)
    }
  }

  // A run that starts over may begin with the film that was just on. It then starts earlier by that film's length.
  const repeats = [...begun, ...restarts].flatMap(start => {
    const lengthMs = repeatedMs(start, extended.channels[start.channel.id] ?? [])
    return lengthMs === undefined ? [] : [{ ...start, createdAt: start.atMs - lengthMs }]
  })
  if (repeats.length === 0) return extended
  const earlier = yield* layFrom(repeats)
  for (const { channel, kept, atMs, createdAt } of repeats) {
    const slots = earlier.get(channel.id) ?? []
    const next = slots.findIndex(slot => slot.startMs === atMs && isWholeProgramme(slot))
    if (next < 0) continue
    extended.channels[channel.id] = [...kept, ...slots.slice(next)]
    onRestart?.(channel.id, createdAt)
  }
  return extended
}

/** A channel whose run starts over at that time, behind what is kept. */
type Restart = { channel: Channel; kept: Slot[]; atMs: number }

/** How long the first new programme takes, if it is the last kept one over again and another would follow. */
function repeatedMs({ kept, atMs }: Restart, slots: Slot[]): number | undefined {
  const last = lastWhole(kept)
  const [first, second] = slots.slice(kept.length).filter(isWholeProgramme)
  if (!last || !first || !second || first.startMs !== atMs) return undefined
  return isSameTitle(last, first) && !isSameTitle(first, second) ? second.startMs - atMs : undefined
}

type Opening = { channel: Channel; kept: Slot[]; atMs: number | undefined; isRebuilt: boolean }
type RuntimeOf = (slot: Slot) => number

/** The kept slots with the new ones behind them, or undefined where they don't fit together. */
function joinedTo(
  { kept, atMs, isRebuilt }: Opening,
  slots: Slot[],
  nowMs: number,
  onAirMs: number,
  runtimeOf: RuntimeOf,
): Slot[] | undefined {
  if (atMs === undefined) return fromProgrammeOn(slots, onAirMs)
  const last = lastWhole(kept)
  const isLast = (slot: Slot | undefined) => slot !== undefined && last !== undefined && isSameProgramme(slot, last)
  // New commercials move the breaks, and with them the end of the kept slots; the films themselves stay where they were.
  if (last && last.startMs > nowMs && !isRebuilt) {
    const same = slots.findIndex(isLast)
    if (same >= 0) return [...kept.slice(0, kept.indexOf(last)), ...slots.slice(same)]
  }
  const next = slots.findIndex(({ endMs }) => endMs > atMs)
  const slot = slots[next]
  if (!slot || slot.startMs > atMs) return undefined
  const underWay = programmeUnderWay(slots, next)
  const fits = underWay ? isLast(underWay) : !breaksOff(kept, runtimeOf)
  if (!fits) return undefined
  if (slot.startMs === atMs) return [...kept, ...slots.slice(next)]
  // Waiting can begin at any time.
  return slot.kind === 'up-next' ? [...kept, { ...slot, startMs: atMs }, ...slots.slice(next + 1)] : undefined
}

function restartOf(kept: Slot[], atMs: number, isRebuilt: boolean, nowMs: number, runtimeOf: RuntimeOf) {
  const last = lastWhole(kept)
  if (!last || isRebuilt || last.startMs <= nowMs || !breaksOff(kept, runtimeOf)) return { kept, atMs }
  return { kept: kept.slice(0, kept.indexOf(last)), atMs: last.startMs }
}

function lastWhole(slots: readonly Slot[]): Slot | undefined {
  return [...slots].reverse().find(isWholeProgramme)
}

function isSameProgramme(a: Slot, b: Slot): boolean {
  return isWholeProgramme(a) && a.startMs === b.startMs && a.fromMs === b.fromMs && isSameTitle(a, b)
}

function isSameTitle(a: Slot, b: Slot): boolean {
  return a.item?.itemId === b.item?.itemId && a.item?.serverId === b.item?.serverId
}

/** The programme that goes on in or behind the slot at `index`, but began before it. */
function programmeUnderWay(slots: readonly Slot[], index: number): Slot | undefined {
  const next = slots.slice(index).find(({ kind }) => kind !== 'commercial')
  return next?.part ? (lastWhole(slots.slice(0, index)) ?? next) : undefined
}

/** Whether the slots end before their last programme does. */
function breaksOff(slots: readonly Slot[], runtimeOf: RuntimeOf): boolean {
  const last = [...slots].reverse().find(({ kind }) => kind === 'programme')
  return last !== undefined && (last.fromMs ?? 0) + last.endMs - last.startMs < runtimeOf(last)
}

/** The slots from the beginning of the programme on air, so that the guide can show when it began. */
export function fromProgrammeOn(slots: Slot[], atMs: number): Slot[] {
  const onAir = slots.findIndex(({ endMs }) => endMs > atMs)
  // A schedule that begins later was made while the clock ran ahead.
  if (onAir < 0 || (onAir === 0 && (slots[0]?.startMs ?? 0) > atMs)) return []
  for (let at = onAir; at >= 0; at--) {
    if (isWholeProgramme(slots[at] as Slot)) return slots.slice(at)
  }
  return slots.slice(onAir)
}

/** Where a kept schedule ends when its channel restarts, and what is kept of it: the programme on air runs to its end. */
export function restartCut(slots: Slot[], atMs: number): { atMs: number; kept: Slot[] } | null {
  const kept = fromProgrammeOn(slots, atMs)
  const last = kept.at(-1)
  if (!last) return null
  const onAir = kept.find(({ startMs, endMs }) => startMs <= atMs && endMs > atMs)
  const cutMs = nextOnGrid(atMs)
  if (onAir?.kind === 'up-next' && cutMs < onAir.endMs) {
    const before = kept.filter(({ startMs }) => startMs < cutMs)
    return { atMs: cutMs, kept: before.map(slot => (slot.endMs > cutMs ? { ...slot, endMs: cutMs } : slot)) }
  }
  const next = kept.findIndex(slot => isWholeProgramme(slot) && slot.startMs > atMs)
  return next < 0 ? { atMs: last.endMs, kept } : { atMs: kept[next]?.startMs ?? last.endMs, kept: kept.slice(0, next) }
}
