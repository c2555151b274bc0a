// Reads what other servers answer. A field of the wrong type counts as absent: servers differ by version and plug-in, and
// one odd title must not cost a whole library.

import { isFilledText, isFiniteNumber, isRecord, isText, listOf, type PlainRecord } from './stores/shapes'

export function recordOf(value: unknown): PlainRecord {
  return isRecord(value) ? value : {}
}

export function recordsOf(value: unknown): PlainRecord[] {
  return listOf(value).map(recordOf)
}

export function textOf(value: unknown): string | undefined {
  return isFilledText(value) ? value : undefined
}

/** Untrimmed; blanks alone count as nothing. */
export function wordsOf(value: unknown): string | undefined {
  return isText(value) && value.trim() !== '' ? value : undefined
}

export function trimmedOf(value: unknown): string | undefined {
  return wordsOf(value)?.trim()
}

export function numberOf(value: unknown): number | undefined {
  return isFiniteNumber(value) ? value : undefined
}

export function positiveOf(value: unknown): number | undefined {
  return isFiniteNumber(value) && value > 0 ? value : undefined
}

/** An id, which some versions of a server write as a number and others as text. */
export function keyOf(value: unknown): string | undefined {
  return isFiniteNumber(value) ? String(value) : textOf(value)
}

export function isPresent<T>(value: T | undefined): value is T {
  return value !== undefined
}

export function filledList<T>(list: T[]): T[] | undefined {
  return list.length > 0 ? list : undefined
}

/** The same fields in the same order, without those that have no value: changes are found by comparing JSON text. */
export function withoutGaps<Fields extends object>(fields: Fields): Fields {
  const kept: Partial<Fields> = {}
  for (const name in fields) if (fields[name] !== undefined) kept[name] = fields[name]
  return kept as Fields
}
