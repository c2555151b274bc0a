// Questions that every reader of stored text asks.

export type PlainRecord = Record<string, unknown>

export function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

export function isText(value: unknown): value is string {
  return typeof value === 'string'
}

export function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value)
}

export function isOneOf<const Word extends string>(words: readonly Word[], value: unknown): value is Word {
  return (words as readonly unknown[]).includes(value)
}

export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

/** The defaults, with every stored flag that is a boolean in place of its own. Other stored fields are dropped. */
export function flagsOf<Flag extends string>(defaults: Record<Flag, boolean>, stored: unknown): Record<Flag, boolean> {
  const flags = { ...defaults }
  if (!isRecord(stored)) return flags
  for (const flag in flags) {
    const value = stored[flag]
    if (typeof value === 'boolean') flags[flag] = value
  }
  return flags
}
