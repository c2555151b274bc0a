// What happened on the focus test page, in order.

let lines: readonly string[] = []
const listeners = new Set<() => void>()

declare global {
  /** For tests: the whole log. */
  var focusTestLog: { lines(): readonly string[]; clear(): void } | undefined
}

export function tell(line: string): void {
  set([...lines, line])
}

export function clearLog(): void {
  set([])
}

export const logLines = () => lines

export function onLog(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function set(next: readonly string[]) {
  lines = next
  for (const listener of listeners) listener()
}

globalThis.focusTestLog = { lines: logLines, clear: clearLog }
