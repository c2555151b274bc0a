// The household that this control plane serves, as it is kept on disk.

import { randomBytes, randomUUID } from 'node:crypto'
import type { Branding, Profile } from '../src/device/client'
import type { Source } from '../src/live/records'
import type { StoredPin } from './pins'
import type { SealedFile } from './sealedFile'

export type Television = {
  id: string
  name: string
  /** SHA-256 of the television's secret, in hex. */
  secretHash: string
  standing: 'waiting' | 'active' | 'revoked'
  /** A television that came with a provider's setup code is the provider's until the household claims it. */
  owner: 'household' | 'provider'
  /** The household has confirmed the television's secret. */
  linked: boolean
  sources: Source[]
  addedAt: number
}

export type Viewer = Omit<Profile, 'pinSet'> & { pin?: StoredPin }

/** A code on a television's screen, and what typing it at the site does. */
export type ShownCode = { code: string; purpose: 'pair' | 'link' | 'claim'; televisionId: string; expiresAt: number }

export type HouseholdState = {
  version: 1
  accountId: string
  /** Proves that a form was opened from the site itself. */
  formToken: string
  televisions: Television[]
  codes: ShownCode[]
  viewers: Viewer[]
  branding: Branding
  /** Category controls by lookup id. Only televisions can read what is sealed in them. */
  controls: Record<string, { version: number; ciphertext: string }>
}

export type Household = {
  readonly state: HouseholdState
  /** Every change is followed by this before anyone hears of it. */
  save(): void
  now(): number
}

export function openHousehold(file: SealedFile, now: () => number): Household {
  const state = (file.read() as HouseholdState | undefined) ?? newState()
  return { state, save: () => file.write(state), now }
}

function newState(): HouseholdState {
  return {
    version: 1,
    accountId: randomUUID(),
    formToken: randomBytes(32).toString('hex'),
    televisions: [],
    codes: [],
    viewers: [{ id: randomUUID(), name: 'Home', colour: 'sage', kids: false }],
    branding: { name: 'Kavri', themeMode: 'dark', fontSet: 'cinematic' },
    controls: {},
  }
}
