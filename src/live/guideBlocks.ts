// A provider's whole guide is too large for the TV's memory. Its programmes lie in files of twelve hours each, and the
// screens read back the hours that they show.

import type { NativeFileStore } from '../platform/ports/fileStore'
import { type ReadTurns, TIMER_TURNS } from '../platform/ports/readTurns'
import {
  asGuideTimes,
  blockKey,
  GUIDE_BLOCK_MS,
  type GuideBlockHeader,
  type GuideTimes,
  guideSourceKey,
  headerKey,
  isTime,
  readHeader,
  removeFile,
} from './guideHeader'
import { createGuideLeftovers } from './guideLeftovers'
import { parsedJson } from './parsedJson'
import { orderedProgrammes } from './programmes'
import type { Guide, Programme, Source, TimeRange } from './records'
import { createSlices, type Slices } from './slices'
import type { GuideChannel } from './xmltv'

const FLUSH_CHARS = 262_144
const DRAIN_CHARS = 4_194_304
/** How many lines are cheap enough not to look at the clock. */
const CLOCK_EVERY = 64

export type GuideWriter = {
  add(guideId: string, programme: Programme): void
  /** Waits while much is on its way to the files. */
  drain(): Promise<void>
  /** Makes the guide current; until then the one before it is read. After a failure, `abandon`. */
  finish(times: GuideTimes): Promise<void>
  abandon(): Promise<void>
}

/** Only Xtream sources have one; for all others every answer is null. */
export type GuideStore = {
  begin(source: Source): GuideWriter | null
  header(source: Source): Promise<GuideBlockHeader | null>
  read(source: Source, channels: readonly GuideChannel[], window: TimeRange): Promise<Guide | null>
  /** Frees the room of a guide that nobody will read any more. Never fails. */
  drop(source: Source): Promise<void>
}

export function createBlockGuideStore(
  files: NativeFileStore,
  { turns = TIMER_TURNS, random = Math.random }: { turns?: ReadTurns; random?: () => number } = {},
): GuideStore {
  const leftovers = createGuideLeftovers(files)
  const swaps = new Map<string, Promise<void>>()

  const headerOf = (sourceKey: string) => readHeader(files, sourceKey).catch(() => null)

  /** One at a time, or two downloads that end together would each remove files that the other made current. */
  function swapHeader(sourceKey: string, header: GuideBlockHeader | null): Promise<void> {
    const swap = async () => {
      const old = await headerOf(sourceKey)
      if (header) await files.write(headerKey(sourceKey), JSON.stringify(header))
      else await removeFile(files, headerKey(sourceKey))
      if (old && old.generation !== header?.generation) {
        for (const block of old.blocks) await removeFile(files, blockKey(sourceKey, old.generation, block))
        await leftovers.removed(sourceKey, old.generation)
      }
      await removeFile(files, legacyKey(sourceKey))
    }
    const next = (swaps.get(sourceKey) ?? Promise.resolve()).then(swap, swap)
    swaps.set(sourceKey, next)
    return next
  }

  function createWriter(sourceKey: string): GuideWriter {
    const generation = `${turns.now()}-${random().toString(36).slice(2, 8)}`
    leftovers.begin(generation)
    const pending = new Map<number, { lines: string[]; chars: number }>()
    let queue: Promise<void> | undefined
    let charsInFlight = 0
    let failure: unknown

    const inQueue = (step: () => Promise<void>) => {
      queue = (queue ?? leftovers.opened(sourceKey, generation)).then(step)
      return queue
    }

    function flush(block: number, append: NonNullable<NativeFileStore['append']>): void {
      const waiting = pending.get(block)
      if (!waiting || waiting.chars === 0) return
      const text = waiting.lines.join('')
      pending.set(block, { lines: [], chars: 0 })
      if (failure) return
      charsInFlight += text.length
      inQueue(async () => {
        try {
          if (!failure) await append(blockKey(sourceKey, generation, block), text)
        } catch (cause) {
          failure ??= cause
        }
        charsInFlight -= text.length
      })
    }

    async function writePending(): Promise<void> {
      for (const [block, { lines, chars }] of pending) {
        if (files.append) flush(block, files.append)
        else if (chars > 0) await files.write(blockKey(sourceKey, generation, block), lines.join(''))
      }
    }

    return {
      add(guideId, { title, startMs, endMs, description }) {
        const fields = [guideId, title, startMs, endMs]
        const line = `${JSON.stringify(description === undefined ? fields : [...fields, description])}\n`
        for (let block = blockAt(startMs); block <= blockAt(Math.max(startMs, endMs - 1)); block += 1) {
          const waiting = pending.get(block) ?? { lines: [], chars: 0 }
          pending.set(block, waiting)
          waiting.lines.push(line)
          waiting.chars += line.length
          if (files.append && waiting.chars >= FLUSH_CHARS) flush(block, files.append)
        }
      },

      async drain() {
        if (charsInFlight > DRAIN_CHARS) await queue
      },

      async finish({ fetchedAtMs, window }) {
        // Even an empty guide removes what an interrupted download left.
        await inQueue(async () => {})
        await writePending()
        await queue
        if (failure) throw failure
        const blocks = [...pending.keys()].sort((a, b) => a - b)
        await swapHeader(sourceKey, { fetchedAtMs, window, generation, blocks })
      },

      async abandon() {
        const blocks = [...pending.keys()]
        pending.clear()
        failure ??= new Error('abandoned')
        await queue
        for (const block of blocks) await removeFile(files, blockKey(sourceKey, generation, block))
        if (queue) await leftovers.removed(sourceKey, generation)
      },
    }
  }

  return {
    begin(source) {
      const sourceKey = guideSourceKey(source)
      return sourceKey === null ? null : createWriter(sourceKey)
    },

    async header(source) {
      const sourceKey = guideSourceKey(source)
      return sourceKey === null ? null : headerOf(sourceKey)
    },

    async read(source, channels, window) {
      const sourceKey = guideSourceKey(source)
      if (sourceKey === null) return null
      const header = await headerOf(sourceKey)
      if (!header) return readLegacyGuide(files, sourceKey, channels, window, turns)
      const slices = createSlices(turns, CLOCK_EVERY)
      const last = blockAt(Math.max(window.fromMs, window.toMs - 1))
      const blocks = header.blocks.filter(block => block >= blockAt(window.fromMs) && block <= last)
      const reader = createBlockReader(await spelledIds(channels, slices), slices)
      for (const block of blocks) {
        const text = await files.read(blockKey(sourceKey, header.generation, block)).catch(() => null)
        // A newer download may just have removed it. Half a guide would look like channels without programmes.
        if (!text) return null
        await reader.take(text)
      }
      return guideOf(header, reader.programmes, channels, window, slices)
    },

    async drop(source) {
      const sourceKey = guideSourceKey(source)
      if (sourceKey !== null) await swapHeader(sourceKey, null)
    },
  }
}

const blockAt = (ms: number) => Math.floor(ms / GUIDE_BLOCK_MS)

/** The channels' guide ids as the files spell them, so that the lines of other channels need no parsing. */
async function spelledIds(channels: readonly GuideChannel[], slices: Slices): Promise<ReadonlySet<string>> {
  const spelled = new Set<string>()
  for (const { id, guideId } of channels) {
    if (id && guideId) spelled.add(JSON.stringify(guideId))
    if (slices.isOver()) await slices.next()
  }
  return spelled
}

/** Picks those channels' programmes out of block files. */
function createBlockReader(spelled: ReadonlySet<string>, slices: Slices) {
  const programmes = new Map<string, Programme[]>()

  function takeLine(text: string, from: number, to: number): void {
    const guideId = text.slice(from + 1, text.indexOf('",', from) + 1)
    // The mark may also have ended early, at an escaped quote.
    if (!spelled.has(guideId) && !guideId.includes('\\')) return
    const fields = parsedJson(text.slice(from, to))
    if (!Array.isArray(fields)) return
    const [id, title, startMs, endMs, description] = fields as unknown[]
    if (typeof id !== 'string' || !spelled.has(JSON.stringify(id))) return
    if (typeof title !== 'string' || !isTime(startMs) || !isTime(endMs)) return
    const programme: Programme = { title, startMs, endMs }
    if (typeof description === 'string') programme.description = description
    const list = programmes.get(id)
    if (list) list.push(programme)
    else programmes.set(id, [programme])
  }

  return {
    programmes,
    async take(text: string): Promise<void> {
      for (let from = 0; from < text.length; ) {
        const end = text.indexOf('\n', from)
        const to = end < 0 ? text.length : end
        takeLine(text, from, to)
        from = to + 1
        if (slices.isOver()) await slices.next()
      }
    },
  }
}

async function guideOf(
  { fetchedAtMs, window }: GuideTimes,
  programmes: ReadonlyMap<string, readonly Programme[]>,
  channels: readonly GuideChannel[],
  loaded: TimeRange,
  slices: Slices,
): Promise<Guide> {
  const guide: Guide = { fetchedAtMs, window, loaded, channels: new Map() }
  const ordered = new Map<string, Programme[]>()
  for (const { id, guideId } of channels) {
    if (slices.isOver()) await slices.next()
    const list = guideId ? programmes.get(guideId) : undefined
    if (!id || !guideId || !list) continue
    // A programme over the edge of two blocks stands in both; ordering drops the copy.
    const shown = ordered.get(guideId) ?? within(orderedProgrammes(list), loaded)
    ordered.set(guideId, shown)
    if (shown.length > 0) guide.channels.set(id, shown)
  }
  return guide
}

const within = (programmes: readonly Programme[], { fromMs, toMs }: TimeRange) =>
  programmes.filter(({ startMs, endMs }) => endMs > fromMs && startMs < toMs)

const legacyKey = (sourceKey: string) => `xtream:${sourceKey}`

/** Earlier versions kept the whole guide in one file, by catalogue channel. It serves until the first new download. */
async function readLegacyGuide(
  files: NativeFileStore,
  sourceKey: string,
  channels: readonly GuideChannel[],
  window: TimeRange,
  turns: ReadTurns,
): Promise<Guide | null> {
  const text = await files.read(legacyKey(sourceKey)).catch(() => null)
  const [head = '', ...lines] = (text ?? '').split('\n')
  const times = asGuideTimes(parsedJson(head))
  if (!times) return null
  const stored = new Map<string, Programme[]>()
  // A line holds all programmes of a channel.
  const slices = createSlices(turns)
  for (const line of lines) {
    if (slices.isOver()) await slices.next()
    const fields = parsedJson(line)
    if (!Array.isArray(fields) || fields.length !== 2) return null
    const [id, programmes] = fields as unknown[]
    if (typeof id !== 'string' || !Array.isArray(programmes) || !programmes.every(isProgramme)) return null
    stored.set(id, programmes)
  }
  const guide: Guide = { ...times, loaded: window, channels: new Map() }
  for (const { id } of channels) {
    const shown = id ? within(stored.get(id) ?? [], window) : []
    if (id && shown.length > 0) guide.channels.set(id, shown)
  }
  return guide
}

function isProgramme(value: unknown): value is Programme {
  const { title, startMs, endMs, description } = (value ?? {}) as Partial<Programme>
  const isDescribed = description === undefined || typeof description === 'string'
  return typeof title === 'string' && isTime(startMs) && isTime(endMs) && isDescribed
}

/** Keeps the last finished guide of each source for as long as the app runs. */
export function createInMemoryGuideStore(): GuideStore {
  type Held = GuideTimes & { programmes: Map<string, Programme[]> }
  const guides = new Map<string, Held>()
  const heldOf = (source: Source) => guides.get(guideSourceKey(source) ?? '')
  return {
    begin(source) {
      const sourceKey = guideSourceKey(source)
      if (sourceKey === null) return null
      const programmes = new Map<string, Programme[]>()
      return {
        add(guideId, programme) {
          const list = programmes.get(guideId)
          if (list) list.push(programme)
          else programmes.set(guideId, [programme])
        },
        async drain() {},
        async finish(times) {
          guides.set(sourceKey, { ...times, programmes })
        },
        async abandon() {},
      }
    },
    async header(source) {
      const held = heldOf(source)
      return held ? { fetchedAtMs: held.fetchedAtMs, window: held.window, generation: 'memory', blocks: [] } : null
    },
    async read(source, channels, window) {
      const held = heldOf(source)
      return held ? guideOf(held, held.programmes, channels, window, createSlices(TIMER_TURNS, CLOCK_EVERY)) : null
    },
    async drop(source) {
      guides.delete(guideSourceKey(source) ?? '')
    },
  }
}
