/** How many streams an account may play at once, or undefined where its provider names no usable number. */
export function parseMaxConnections(value: unknown): number | undefined {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  const count = isNumber ? Math.floor(Number(value)) : 0
  return Number.isFinite(count) && count >= 1 ? count : undefined
}
