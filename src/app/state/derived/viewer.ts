// Who watches, and how much of it is for them.

import type { Profile } from '../../../device/client'
import type { Viewing } from '../../../device/controls/record'
import { profilesOf } from './device'
import { type Get, remembered } from './remembered'

/** Nobody, where the one chosen last left the household and every other has a PIN. */
export const currentProfile: Get<Profile | null> = state =>
  profilesOf(state).find(({ id }) => id === state.profileId) ?? null

export const isKids: Get<boolean> = state => currentProfile(state)?.kids === true

/** This viewer gets nothing at all that is for adults or locked. */
export const guarded: Get<boolean> = state => isKids(state) || state.hideAdult !== false

/** This viewer has shown their PIN. */
export const adultUnlocked: Get<boolean> = state => {
  const profile = currentProfile(state)
  return profile !== null && profile.id === state.unlockedProfileId
}

/** A child's own PIN opens nothing that is for adults. */
export const mayAdult: Get<boolean> = state => adultUnlocked(state) && !isKids(state)

export const viewing: Get<Viewing> = remembered(
  state => [currentProfile(state)?.id, guarded(state)],
  state => ({ profileId: currentProfile(state)?.id ?? null, guarded: guarded(state) }),
)
