// Why the control plane refused. Callers decide by `kind`; the message says nothing a viewer should read.

/** The kinds a server names itself, in the `error` field of its answer. */
const NAMED_KINDS = [
  'slow-down',
  'unknown-code',
  'expired',
  'used',
  'unknown-owner',
  'unknown-device',
  'already-claimed',
  'rejected',
  'pin-set',
  'stale',
  'no-account',
  'too-large',
] as const

type NamedKind = (typeof NAMED_KINDS)[number]

/** "unavailable" stands for every answer that says nothing usable: a proxy's page, a server that is starting. */
export type ControlPlaneErrorKind = NamedKind | 'unavailable'

/** How long to hold back after a "slow-down" that names no time of its own. */
export const SLOW_DOWN_MS = 60_000

/** The server answered, and it was a refusal. Any other failure of a request means that no answer came. */
export class ControlPlaneError extends Error {
  override readonly name = 'ControlPlaneError'
  readonly kind: ControlPlaneErrorKind
  /** Only with "slow-down", and only when the server gave one. */
  readonly retryAfterMs?: number
  /** Absent when the client refused before asking. */
  readonly status?: number

  constructor(
    kind: ControlPlaneErrorKind,
    message = 'Control plane request failed.',
    facts: { retryAfterMs?: number; status?: number } = {},
  ) {
    super(message)
    this.kind = kind
    Object.assign(this, facts)
  }
}

export function isNamedKind(value: unknown): value is NamedKind {
  return (NAMED_KINDS as readonly unknown[]).includes(value)
}
