import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

/** Four digits are soon guessed from a plain hash, so the stored form is salted and slow. */
export type StoredPin = { salt: string; hash: string }

export function isPin(value: unknown): value is string {
  return typeof value === 'string' && /^\d{4}$/.test(value)
}

export function storedPin(pin: string): StoredPin {
  const salt = randomBytes(16).toString('hex')
  return { salt, hash: hashed(pin, salt).toString('hex') }
}

export function pinMatches(pin: string, stored: StoredPin): boolean {
  return timingSafeEqual(hashed(pin, stored.salt), Buffer.from(stored.hash, 'hex'))
}

// Done in one go: a check that let others in between would let many guesses through before the first one counts.
function hashed(pin: string, salt: string): Buffer {
  return scryptSync(pin, salt, 32)
}
