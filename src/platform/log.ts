import { scrubText } from './scrub'

/** Writes to the device's log. Whatever the text holds, addresses with a login included, it is scrubbed first. */
export function log(level: 'info' | 'warn' | 'error', ...parts: unknown[]): void {
  console[level](scrubText(parts.map(String).join(' ')))
}
