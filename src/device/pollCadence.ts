// How often the TV asks for its configuration: fast while someone is typing its code, rarely once all is settled.

export const CONFIGURATION_POLL_FAST_MS = 2_000
export const CONFIGURATION_POLL_WAITING_MS = 5_000
export const CONFIGURATION_POLL_IDLE_MS = 15_000
export const CONFIGURATION_POLL_SLOW_MS = 60_000
export const CONFIGURATION_POLL_RETRY_MS = 10_000

const WAITING_AFTER_MS = 2 * 60_000
const IDLE_AFTER_MS = 10 * 60_000

export type PollFacts = {
  foreground: boolean
  /** A setup code is being redeemed, or a link or claim code is on screen. */
  codePending: boolean
  paired: boolean
  /** The last bootstrap said so. */
  active: boolean
  /** The last bootstrap got no answer at all. */
  failed: boolean
  /** Since the waiting clock last started. */
  waitingMs: number
}

/** The gap wanted between two polls, or null for none. */
export function configurationPollMs(facts: PollFacts): number | null {
  if (!facts.foreground) return null
  if (facts.codePending) return CONFIGURATION_POLL_FAST_MS
  if (facts.paired && facts.active) return facts.failed ? CONFIGURATION_POLL_RETRY_MS : CONFIGURATION_POLL_SLOW_MS
  if (facts.waitingMs >= IDLE_AFTER_MS) return CONFIGURATION_POLL_IDLE_MS
  if (facts.waitingMs >= WAITING_AFTER_MS) return CONFIGURATION_POLL_WAITING_MS
  return CONFIGURATION_POLL_FAST_MS
}
