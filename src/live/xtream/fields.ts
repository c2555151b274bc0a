// Panels send numbers as texts, texts as null and lists as objects. What a field cannot be read as, it does not hold.

export type Row = Readonly<Record<string, unknown>>

export function asRow(value: unknown): Row | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Row) : undefined
}

/** Trimmed, and undefined when nothing is left. */
export function textField(value: unknown): string | undefined {
  return typeof value === 'string' ? value.trim() || undefined : undefined
}

/** Some panels turn every text of digits into a number, and a film may be called "1917". */
export function nameField(value: unknown): string | undefined {
  return textField(typeof value === 'number' ? String(value) : value)
}

export function numberField(value: unknown): number | undefined {
  if (typeof value === 'number') return value
  return typeof value === 'string' && DECIMAL.test(value) ? Number(value) : undefined
}

const DECIMAL = /^\s*[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?\s*$/i

/** Ids come as numbers from some panels and as texts from others, even within one answer. */
export function idField(value: unknown): string | undefined {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined
}
