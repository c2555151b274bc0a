// A week's guide is one XML file of up to some hundred megabytes. An XML parser would keep the TV busy for minutes, so
// this looks for the few tags and attributes that count and never reads the rest.

import type { ReadTurns } from '../platform/ports/readTurns'
import type { BodyReader } from '../platform/ports/sourceHttp'
import { guideProgramme, orderedProgrammes } from './programmes'
import { type Guide, type Programme, SourceError, type TimeRange } from './records'
import { createSlices } from './slices'

export type GuideChannel = { id?: string; guideId?: string }

export type GuideProgress =
  /** `chars` is the length of the whole file, where it is known. */
  { phase: 'downloading'; chars?: number } | { phase: 'reading'; fraction: number; chars?: number }

export type GuideOptions = {
  /** What to hold in memory; everything where absent. */
  keep?: TimeRange
  /** Takes every programme of the window. */
  spill?(guideId: string, programme: Programme): void
  /** Awaited at every pause, so that what was spilled cannot pile up. */
  drain?(): Promise<void>
}

const GUIDE_HEAD_CHARS = 65_536
const GUIDE_CLOCK_EVERY = 16
const GUIDE_PROGRESS_MS = 500
const GUIDE_CARRY_CHARS = 1_048_576

const OPENING = '<programme'
const CLOSING = '</programme>'

export async function guideFromXmltv(
  reader: Pick<BodyReader, 'next' | 'read' | 'size' | 'inCharacters'>,
  channels: readonly GuideChannel[],
  window: TimeRange,
  progress: (event: GuideProgress) => void,
  { keep, spill, drain }: GuideOptions,
  turns: ReadTurns,
): Promise<Guide> {
  const { size } = reader
  const timesOf = createTimesReader()
  let latestEndMs = window.fromMs

  const slices = createSlices(
    {
      now: turns.now,
      async nextTurn() {
        await turns.nextTurn()
        await drain?.()
      },
    },
    GUIDE_CLOCK_EVERY,
  )
  const lists = new Map<string, Programme[]>()
  for (const { id, guideId } of channels) {
    if (id && guideId) lists.set(guideId, [])
    if (slices.isOver()) await slices.next()
  }
  let reportedMs = turns.now()
  const report = (fraction: number) =>
    progress(size === undefined ? { phase: 'reading', fraction } : { phase: 'reading', fraction, chars: size })

  function take(element: string): void {
    const tagEnd = element.indexOf('>')
    const tag = tagEnd < 0 ? element : element.slice(0, tagEnd)
    const times = timesOf(tag)
    if (!times) return
    const { startMs, endMs } = times
    if (endMs > latestEndMs) latestEndMs = endMs
    if (endMs <= window.fromMs || startMs >= window.toMs) return
    const written = xmltvAttribute(tag, 'channel')
    if (written === undefined) return
    // The catalogue says "A&E.us" where the file has to say "A&amp;E.us".
    const guideId = written.includes('&') && !lists.has(written) ? xmlText(written) : written
    const list = lists.get(guideId)
    const title = list && xmltvChild(element, 'title')
    if (!list || !title) return
    const programme = guideProgramme(
      title,
      Math.max(startMs, window.fromMs),
      Math.min(endMs, window.toMs),
      xmltvChild(element, 'desc'),
    )
    spill?.(guideId, programme)
    if (!keep || overlaps(programme, keep)) list.push(programme)
  }

  /** Answers what the next piece has to be put behind. */
  async function readProgrammes(text: string): Promise<string> {
    let at = 0
    let start = text.indexOf(OPENING)
    while (start >= 0) {
      const end = text.indexOf(CLOSING, start)
      if (end < 0) break
      if (end - start <= GUIDE_CARRY_CHARS) take(text.slice(start, end))
      at = end + CLOSING.length
      if (slices.isOver()) {
        if (turns.now() - reportedMs >= GUIDE_PROGRESS_MS) {
          const position = reader.read - (reader.inCharacters ? text.length - at : 0)
          report(size ? Math.min(1, Math.max(0, position / size)) : 0)
          reportedMs = turns.now()
        }
        await slices.next()
      }
      start = text.indexOf(OPENING, at)
    }
    // The next opening tag may have begun in the last characters.
    const carry = text.slice(start >= 0 ? start : Math.max(at, text.length - OPENING.length + 1))
    return carry.length > GUIDE_CARRY_CHARS + CLOSING.length ? '' : carry
  }

  report(0)
  let carry = await headOf(reader)
  for (let piece: string | null = ''; piece !== null; piece = await reader.next()) {
    carry = await readProgrammes(carry + piece)
  }
  report(1)

  const guide: Guide = {
    fetchedAtMs: turns.now(),
    window: { fromMs: window.fromMs, toMs: Math.min(window.toMs, latestEndMs) },
    channels: new Map(),
  }
  if (keep) guide.loaded = keep
  const ordered = new Map<string, Programme[]>()
  for (const { id, guideId } of channels) {
    if (slices.isOver()) await slices.next()
    const list = id && guideId ? lists.get(guideId) : undefined
    if (!id || !guideId || !list?.length) continue
    const programmes = ordered.get(guideId) ?? orderedProgrammes(list)
    ordered.set(guideId, programmes)
    guide.channels.set(id, programmes)
  }
  return guide
}

/** The text up to the piece with the root tag in it. */
async function headOf(reader: Pick<BodyReader, 'next'>): Promise<string> {
  let head = ''
  while (!/<tv[\s>/]/.test(head.slice(0, GUIDE_HEAD_CHARS))) {
    const piece = head.length < GUIDE_HEAD_CHARS ? await reader.next() : null
    if (piece === null) throw new SourceError('parse', 'Guide was not XMLTV.')
    head += piece
  }
  return head
}

const overlaps = ({ startMs, endMs }: Programme, range: TimeRange) => endMs > range.fromMs && startMs < range.toMs

type Times = { startMs: number; endMs: number }

/** All channels change programme at the same few hundred times, so most times have been read before. */
function createTimesReader(): (tag: string) => Times | undefined {
  const stamps = remembering(xmltvStampMs)
  const times = remembering(xmltvTimeMs)
  return tag => xmltvTimes(tag, stamps, times)
}

const REMEMBERED_TIMES = 20_000

function remembering(read: (text: string) => number | undefined): (text: string) => number | undefined {
  const known = new Map<string, number | undefined>()
  return text => {
    const time = known.get(text)
    if (time !== undefined) return time
    if (known.size >= REMEMBERED_TIMES) known.clear()
    const value = read(text)
    known.set(text, value)
    return value
  }
}

/** A programme's times, or undefined where one is missing or the end does not come after the start. */
export function xmltvTimes(tag: string, stampMs = xmltvStampMs, timeMs = xmltvTimeMs): Times | undefined {
  const startMs =
    timeIn(xmltvAttribute(tag, 'start_timestamp'), stampMs) ?? timeIn(xmltvAttribute(tag, 'start'), timeMs)
  const endMs = timeIn(xmltvAttribute(tag, 'stop_timestamp'), stampMs) ?? timeIn(xmltvAttribute(tag, 'stop'), timeMs)
  return startMs !== undefined && endMs !== undefined && endMs > startMs ? { startMs, endMs } : undefined
}

const timeIn = (text: string | undefined, asMs: (text: string) => number | undefined) =>
  text === undefined ? undefined : asMs(text)

function xmltvStampMs(text: string): number | undefined {
  return /^\s*-?\d+(?:\.\d*)?\s*$/.test(text) ? Number(text) * 1000 : undefined
}

/** "20240131200000 +0100", with or without the offset. */
export function xmltvTimeMs(text: string): number | undefined {
  const parts = /^\s*(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(?:\s*([+-])(\d\d)(\d\d))?/.exec(text)
  if (!parts) return undefined
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = parts.slice(1, 7).map(Number)
  const date = new Date(0)
  // Date.UTC takes the years 0 to 99 for those of the last century.
  date.setUTCFullYear(year, month - 1, day)
  date.setUTCHours(hour, minute, second)
  const offsetMinutes = Number(parts[8] ?? 0) * 60 + Number(parts[9] ?? 0)
  return date.getTime() - (parts[7] === '-' ? -offsetMinutes : offsetMinutes) * 60_000
}

// Written out, because building these texts anew for every element took longer than finding them.
const ATTRIBUTES = {
  start: ' start="',
  stop: ' stop="',
  start_timestamp: ' start_timestamp="',
  stop_timestamp: ' stop_timestamp="',
  channel: ' channel="',
}
const CHILDREN = { title: { opening: '<title', closing: '</title>' }, desc: { opening: '<desc', closing: '</desc>' } }

/** As it was written: guide ids are compared character for character. */
export function xmltvAttribute(tag: string, name: keyof typeof ATTRIBUTES): string | undefined {
  const opening = ATTRIBUTES[name]
  const at = tag.indexOf(opening)
  if (at < 0) return undefined
  const from = at + opening.length
  const end = tag.indexOf('"', from)
  return end < 0 ? undefined : tag.slice(from, end)
}

export function xmltvChild(element: string, name: keyof typeof CHILDREN): string | undefined {
  const { opening, closing } = CHILDREN[name]
  const at = element.indexOf(opening)
  const from = at < 0 ? 0 : element.indexOf('>', at) + 1
  const end = from > 0 ? element.indexOf(closing, from) : -1
  return end < 0 ? undefined : xmlText(element.slice(from, end)) || undefined
}

export function xmlText(text: string): string {
  const trimmed = text.trim()
  if (trimmed.startsWith('<![CDATA[') && trimmed.indexOf(']]>') === trimmed.length - 3)
    return trimmed.slice(9, -3).trim()
  return trimmed.includes('&') ? withCharacters(trimmed).trim() : trimmed
}

const NAMED_CHARACTERS = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
])
const REFERENCE_CHARS = 32

function withCharacters(text: string): string {
  let read = ''
  let at = 0
  let end = -1
  for (let start = text.indexOf('&'); start >= 0; start = text.indexOf('&', start + 1)) {
    if (end < start) end = text.indexOf(';', start)
    if (end < 0) break
    const character = end - start <= REFERENCE_CHARS ? characterOf(text.slice(start + 1, end)) : undefined
    if (character === undefined) continue
    read += text.slice(at, start) + character
    at = end + 1
  }
  return read + text.slice(at)
}

function characterOf(reference: string): string | undefined {
  if (!reference.startsWith('#')) return NAMED_CHARACTERS.get(reference)
  const isHex = /^#x[\da-f]+$/i.test(reference)
  if (!isHex && !/^#\d+$/.test(reference)) return undefined
  const code = isHex ? Number.parseInt(reference.slice(2), 16) : Number(reference.slice(1))
  return code >= 1 && code <= 0x10ffff ? String.fromCodePoint(code) : undefined
}
