// A provider's list of films can be 200 MB of JSON. Its rows are parsed in batches as the text arrives, by the engine's
// own parser; what is done here is only to find where a batch may end.

import type { ReadTurns } from '../platform/ports/readTurns'
import type { BodyReader } from '../platform/ports/sourceHttp'
import { parsedJson } from './parsedJson'
import { createSlices } from './slices'

export type JsonListAnswer = { kind: 'list'; rows: unknown[] } | { kind: 'not-list' } | { kind: 'not-json' }

const SUB_PIECE_CHARS = 1_048_576
/** What the TV's engine parses in a few milliseconds. */
const QUICK_CHARS = 65_536
const PENDING_LIMIT_CHARS = 8_388_608

export async function readJsonListPieces(reader: Pick<BodyReader, 'next'>, turns?: ReadTurns): Promise<JsonListAnswer> {
  const list = createListParser()
  const slices = turns && createSlices(turns)
  for (let piece = await reader.next(); piece !== null; piece = await reader.next()) {
    for (let from = 0; from < piece.length; ) {
      // A row that fills many slices is looked at again with each, so its slices grow with it.
      const chars = Math.min(SUB_PIECE_CHARS, Math.max(QUICK_CHARS, list.pendingChars()))
      if (!list.feed(piece.slice(from, from + chars))) return { kind: 'not-json' }
      from += chars
      if (slices?.isOver()) await slices.next()
    }
  }
  return list.end()
}

type Phase = 'before' | 'inside' | 'after' | 'not-list'

/** Each step answers false once the text can no longer be JSON. */
function createListParser() {
  let phase: Phase = 'before'
  /** Not parsed yet. Inside the list it always starts at a row. */
  let pending = ''
  /** A comma was taken, so a row has to follow. */
  let owed = false
  const rows: unknown[] = []

  function feed(slice: string): boolean {
    if (phase === 'inside') return work(pending + slice)
    if (phase === 'after') return isBlank(slice)
    if (phase === 'not-list') return keep(pending + slice)
    const start = slice.search(NOT_BLANK)
    if (start < 0) return true
    phase = slice.charAt(start) === '[' ? 'inside' : 'not-list'
    return phase === 'inside' ? work(slice.slice(start + 1)) : keep(slice.slice(start))
  }

  function keep(text: string): boolean {
    pending = text
    return text.length <= PENDING_LIMIT_CHARS
  }

  function work(text: string): boolean {
    const rowEnd = parseToLastRowEnd(text)
    return rowEnd === undefined ? scan(text) : keep(text.slice(rowEnd + 1))
  }

  function parseRows(text: string, isLast: boolean): boolean {
    if (isBlank(text)) return isLast && !owed
    const batch = parsedJson(`[${text}]`)
    if (!Array.isArray(batch)) return false
    for (const row of batch) rows.push(row)
    owed = !isLast
    return true
  }

  /**
   * Most slices end inside one of many objects, and the last "}," before that ends a row. Where it stood in a string or
   * deeper in the row, the text up to it does not parse, which proves every cut that does.
   */
  function parseToLastRowEnd(text: string): number | undefined {
    let attempts = 0
    let brace = text.lastIndexOf('}')
    for (let looked = 0; looked < 64 && attempts < 2 && brace >= 0; looked += 1) {
      const comma = brace + 1 + text.slice(brace + 1, brace + 65).search(NOT_BLANK)
      if (comma > brace && text.charAt(comma) === ',') {
        if (parseRows(text.slice(0, comma), false)) return comma
        attempts += 1
      }
      brace = brace > 0 ? text.lastIndexOf('}', brace - 1) : -1
    }
    return undefined
  }

  /** The exact way, mark by mark. */
  function scan(text: string): boolean {
    const marks = /["{}[\],]/g
    let depth = 0
    let lastComma = -1
    for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
      const at = mark.index
      if (mark[0] === '"') {
        const end = stringEnd(text, at + 1)
        if (end < 0) break
        marks.lastIndex = end + 1
      } else if (mark[0] === ',') {
        if (depth === 0) lastComma = at
      } else if (mark[0] === '{' || mark[0] === '[') {
        depth += 1
      } else if (depth > 0) {
        depth -= 1
      } else {
        return mark[0] === ']' && takeLastRows(text, lastComma, at)
      }
    }
    if (lastComma >= 0 && !parseRows(text.slice(0, lastComma), false)) return false
    return keep(text.slice(lastComma + 1))
  }

  function takeLastRows(text: string, lastComma: number, end: number): boolean {
    if (lastComma >= 0 && !parseRows(text.slice(0, lastComma), false)) return false
    if (!parseRows(text.slice(lastComma + 1, end), true)) return false
    phase = 'after'
    pending = ''
    return isBlank(text.slice(end + 1))
  }

  return {
    feed,
    pendingChars: () => pending.length,
    end(): JsonListAnswer {
      // A quick cut may have left the list's end unread.
      if (phase === 'inside' && !scan(pending)) return { kind: 'not-json' }
      if (phase === 'after') return { kind: 'list', rows }
      return { kind: phase === 'not-list' && parsedJson(pending) !== undefined ? 'not-list' : 'not-json' }
    },
  }
}

const NOT_BLANK = /[^ \n\r\t]/

const isBlank = (text: string) => !NOT_BLANK.test(text)

function stringEnd(text: string, from: number): number {
  for (let quote = text.indexOf('"', from); quote >= 0; quote = text.indexOf('"', quote + 1)) {
    let first = quote
    while (first > from && text.charAt(first - 1) === '\\') first -= 1
    if ((quote - first) % 2 === 0) return quote
  }
  return -1
}
