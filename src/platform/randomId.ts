/** An id that nothing else on this TV has. It tells things apart and guards nothing: the fallback can be guessed. */
export function randomId(prefix: string): string {
  // Not every script engine has it, and browsers offer it to secure pages only.
  const { crypto } = globalThis as { crypto?: { randomUUID?(): string } }
  const uuid = crypto?.randomUUID?.()
  return uuid ?? `${prefix}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`
}
