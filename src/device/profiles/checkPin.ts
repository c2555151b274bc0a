import { ControlPlaneError, SLOW_DOWN_MS } from '../errors'

export const TOO_MANY_TRIES = 'Too many tries. Wait a minute and try again.'

/** `until` is on the clock that `nowMs` came from. */
export type PinCheck = { kind: 'match' } | { kind: 'notice'; notice: string } | { kind: 'locked'; until: number }

/** Asks the server, which alone counts the tries, and answers what the prompt shows. */
export async function checkPin(check: () => Promise<boolean>, nowMs: number): Promise<PinCheck> {
  try {
    return (await check()) ? { kind: 'match' } : { kind: 'notice', notice: 'PIN does not match.' }
  } catch (error) {
    if (error instanceof ControlPlaneError && error.kind === 'slow-down') {
      return { kind: 'locked', until: nowMs + (error.retryAfterMs ?? SLOW_DOWN_MS) }
    }
    return { kind: 'notice', notice: "Couldn't check the PIN. Try again." }
  }
}
