import type { DeviceCode } from './client'

const CODE_LIFETIME_MS = 600_000

/**
 * When a code that arrived at local time `now` runs out, on the TV's own clock. Televisions run minutes or years off, so
 * the remaining lifetime is measured on the server's clock where the answer told it.
 */
export function localDeadline(answer: Pick<DeviceCode, 'expiresAt' | 'serverTime'>, now: number): number {
  if (answer.serverTime !== undefined) {
    // The server tells its time in whole seconds. What that leaves over would show as one second too many.
    return now + Math.floor((answer.expiresAt - answer.serverTime) / 1000) * 1000
  }
  const remainingMs = answer.expiresAt - now
  return now + (remainingMs > 0 ? Math.min(remainingMs, CODE_LIFETIME_MS) : CODE_LIFETIME_MS)
}
