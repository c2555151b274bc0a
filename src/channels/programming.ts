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
  const around = JSON.stringify({ version: VERSION, programming: { ...rest, channels: {} } })
  const end = around.length - '}}}'.length
  const parts = [around.slice(0, end)]
  for (const [id, slots] of Object.entries(channels)) {
    parts.push(parts.length === 1 ? '\n' : ',\n', JSON.stringify(id), ':', JSON.stringify(slots))
    if (slices.isOver()) await slices.next()
  }
  parts.push('\n', around.slice(end))
  // Each copy of a text this long takes most of a frame, so that there is only this one, in a turn of its own.
  await slices.next()
  return parts.join('')
}

async function decoded(text: string, turns: ReadTurns): Promise<Programming | null> {
  const firstEnd = text.indexOf('\n')
  const lastStart = text.lastIndexOf('\n') + 1
  const around = parsedJson(text.slice(0, Math.max(0, firstEnd)) + text.slice(lastStart))
  // Another version of the app may have written the text in other lines.
  const isInLines = isRecord(around) && isRecord(around.programming)
  const stored = isInLines ? around : parsedJson(text)
  if (!isRecord(stored) || !READABLE_VERSIONS.includes(stored.version) || !isRecord(stored.programming)) return null
  const { untilMs, breaksInside, channels: whole } = stored.programming
  if (!isFiniteNumber(untilMs) || !isAbsentOr(breaksInside, breaksInside === true) || !isRecord(whole)) return null

  const channels: Record<string, Slot[]> = {}
  const keep = (lists: unknown): boolean => {
    if (!isRecord(lists)) return false
    return Object.entries(lists).every(([id, slots]) => {
      if (!Array.isArray(slots) || !slots.every(isSlot)) return false
      channels[id] = slots
      return true
    })
  }
  if (!keep(whole)) return null
  const slices = createSlices(turns)
  for (let start = firstEnd + 1; isInLines && start < lastStart; ) {
    const end = text.indexOf('\n', start)
    const isFollowed = text[end - 1] === ','
    if (!keep(parsedJson(`{${text.slice(start, isFollowed ? end - 1 : end)}}`))) return null
    start = end + 1
    if (slices.isOver()) await slices.next()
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
