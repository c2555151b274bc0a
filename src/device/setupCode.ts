// A provider's setup code as it is typed: what may be entered, when it may be sent, and what the viewer is told.

import { deviceWords } from '../household/deviceWords'
import { type ControlPlaneErrorKind, SLOW_DOWN_MS } from './errors'
import { timeLeft } from './pairTexts'

/** No look-alikes: I and O, 0 and 1 are left out. */
export const SETUP_CODE_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
export const SETUP_CODE_LENGTH = 8

/** A provider may ask for a shorter wait than a viewer could read. */
const MIN_WAIT_MS = 1000

export type SetupCodeState = {
  code: string
  error: string | null
  /** End of a wait that the server asked for, on the clock of `now`; 0 for none. */
  retryAt: number
  now: number
  /** A code is being sent, or was accepted: then the screen changes by itself. */
  pending: boolean
}

export const initialSetupCode: SetupCodeState = { code: '', error: null, retryAt: 0, now: 0, pending: false }

export type SetupCodeAction =
  | { type: 'input'; value: string }
  | { type: 'submit' }
  | { type: 'failure'; kind?: ControlPlaneErrorKind; retryAfterMs?: number; now: number }
  | { type: 'tick'; now: number }

export function setupCodeReducer(state: SetupCodeState, action: SetupCodeAction): SetupCodeState {
  switch (action.type) {
    case 'input':
      return isLocked(state) ? state : { ...state, code: readCode(action.value), error: null }
    case 'submit':
      return canSubmit(state) ? { ...state, pending: true, error: null } : state
    case 'failure': {
      const { kind, now, retryAfterMs = SLOW_DOWN_MS } = action
      const failed = { ...state, pending: false, now }
      // The countdown says it all; a line of its own would outlive it.
      if (kind === 'slow-down') return { ...failed, retryAt: now + Math.max(MIN_WAIT_MS, retryAfterMs), error: null }
      return { ...failed, retryAt: 0, error: setupCodeError(kind) }
    }
    case 'tick':
      return { ...state, now: action.now }
  }
}

export function isLocked({ pending, retryAt, now }: SetupCodeState): boolean {
  return pending || retryAt > now
}

export function canSubmit(state: SetupCodeState): boolean {
  return state.code.length === SETUP_CODE_LENGTH && !isLocked(state)
}

export function setupCodeMessage({ retryAt, now, error }: SetupCodeState): string | null {
  const left = timeLeft(retryAt, now)
  return left === null ? error : `Too many tries. Try again in ${left}.`
}

export function setupCodeError(kind: ControlPlaneErrorKind | undefined): string {
  switch (kind) {
    case 'unknown-code':
      return "That code isn't right. Check it and try again."
    case 'used':
      return 'That code was already used.'
    case 'expired':
      return 'That code has expired. Ask your provider for a new one.'
    case 'unknown-device':
      return `${deviceWords.ThisDevice} needs a new pairing code. Go back and try again.`
    default:
      return `Can't reach the service. Check ${deviceWords.thisDevice}'s network and try again.`
  }
}

/** Keeps what can be part of a code, however it was typed or pasted. */
function readCode(text: string): string {
  return Array.from(text.toUpperCase())
    .filter(character => SETUP_CODE_ALPHABET.includes(character))
    .slice(0, SETUP_CODE_LENGTH)
    .join('')
}
