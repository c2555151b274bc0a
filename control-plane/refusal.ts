/*
 * Gives refusals one error type, with a kind and sometimes a wait in milliseconds, and maps each
 * kind to an HTTP status.
 */
import type { ControlPlaneErrorKind } from '../src/device/errors'

export type RefusalKind = Exclude<ControlPlaneErrorKind, 'unavailable'>

/** What a television is told when it may not have its way. */
export class Refusal extends Error {
  override readonly name = 'Refusal'

  constructor(
    readonly kind: RefusalKind,
    readonly retryAfterMs?: number,
  ) {
    super(kind)
  }
}

/**
 * A kind added without a status here fails to compile.
 */
export const REFUSAL_STATUS: Record<RefusalKind, number> = {
  'slow-down': 429,
  'unknown-code': 404,
  expired: 410,
  used: 409,
  'unknown-owner': 404,
  'unknown-device': 404,
  'already-claimed': 409,
  rejected: 403,
  'pin-set': 409,
  stale: 409,
  'no-account': 403,
  'too-large': 413,
}
