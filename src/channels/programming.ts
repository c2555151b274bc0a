// Keeps the schedules of all channels in one file, which grows to several megabytes. So it is written and read a channel
// at a time: each has a line of its own in the JSON text, and the remote gets through between two lines.

import { parsedJson } from '../live/parsedJson'
import { createSlices } from '../live/slices'
import type { ReadTurns } from '../platform/ports/readTurns'
import type { KeyedTextPort } from '../platform/stores/ports'
import { isFiniteNumber, isOneOf, isRecord, isText } from '../platform/stores/shapes'
import type { Programming, Slot } from './lineup'

export type ProgrammingStore = {
  get(): Promise<Programming | null>
  set(programming: Programming): Promise<void>
}

const KEY = 'my-channels-programming'
const VERSION = 2
const READABLE_VERSIONS: readonly unknown[] = [1, VERSION]

export function createJsonProgrammingStore(files: KeyedTextPort, turns: ReadTurns): ProgrammingStore {
  let held: Programming | null = null
  let reading: Promise<Programming | null> | undefined

  async function read(): Promise<Programming | null> {
    const text = await files.read(KEY).catch(() => null)
    const stored = text ? await decoded(text, turns) : null
    reading = undefined
    // What was stored meanwhile is newer.
    held ??= stored
    return held
  }

  return {
    async get() {
      if (held) return held
      reading ??= read()
      return reading
    },
    async set(programming) {
      await files.write(KEY, await encoded(programming, turns))
      held = programming
    },
  }
}

/** For schedules that are made anew at every start. */
export function createInMemoryProgrammingStore(): ProgrammingStore {
  let held: Programming | null = null
  return {
    get: async () => held,
    async set(programming) {
      held = programming
    },
  }
}

async function encoded({ channels, ...rest }: Programming, turns: ReadTurns): Promise<string> {
  const slices = createSlices(turns)
  const lines: string[] = []
  for (const [id, slots] of Object.entries(channels)) {
    lines.push(`${JSON.stringify(id)}:${JSON.stringify(slots)}`)
    if (slices.isOver()) await slices.next()
  }
  const around = JSON.stringify({ version: VERSION, programming: { ...rest, channels: {} } })
  const end = around.length - '}}}'.length
  return `${around.slice(0, end)}\n${lines.join(',\n')}\n${around.slice(end)}`
}

async function decoded(text: string, turns: ReadTurns): Promise<Programming | null> {
  const lines = text.split('\n')
  const around = parsedJson(`${lines[0]}${lines.at(-1)}`)
  // Another version of the app may have written the text in other lines.
  const isInLines = isRecord(around) && isRecord(around.programming)
  const stored = isInLines ? around : parsedJson(text)
  if (!isRecord(stored) || !READABLE_VERSIONS.includes(stored.version) || !isRecord(stored.programming)) return null
  const { untilMs, breaksInside, channels: whole } = stored.programming
  if (!isFiniteNumber(untilMs) || !isAbsentOr(breaksInside, breaksInside === true) || !isRecord(whole)) return null
  const channels: Record<string, Slot[]> = {}
  const slices = createSlices(turns)
  const pieces = isInLines ? lines.slice(1, -1).map(line => () => parsedJson(`{${line.replace(/,$/, '')}}`)) : []
  for (const piece of [() => whole, ...pieces]) {
    const lists = piece()
    if (!isRecord(lists)) return null
    for (const [id, slots] of Object.entries(lists)) {
      if (!Array.isArray(slots) || !slots.every(isSlot)) return null
      channels[id] = slots
      if (slices.isOver()) await slices.next()
    }
  }
  return breaksInside ? { untilMs, breaksInside: true, channels } : { untilMs, channels }
}

const KINDS = ['programme', 'bonus', 'commercial', 'up-next'] as const

function isSlot(value: unknown): value is Slot {
  return (
    isRecord(value) &&
    isText(value.channelId) &&
    isFiniteNumber(value.startMs) &&
    isFiniteNumber(value.endMs) &&
    isOneOf(KINDS, value.kind) &&
    isAbsentOr(value.item, isRecord(value.item) && isText(value.item.serverId) && isText(value.item.itemId)) &&
    isAbsentOr(value.fromMs, isFiniteNumber(value.fromMs)) &&
    isAbsentOr(value.part, value.part === true)
  )
}

function isAbsentOr(value: unknown, isRight: boolean): boolean {
  return value === undefined || value === null || isRight
}
