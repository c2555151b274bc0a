// Whose television this is, and what the control plane offers it.

import type { AppUpdate, Profile } from '../../../device/client'
import { type Claim, type ClaimState, claimState, type LinkState, linkState } from '../../../device/codeStates'
import { offeredUpdate } from '../../../settings/updates/offer'
import type { AppState } from '../appState'
import { type Get, remembered } from './remembered'

export const isActive: Get<boolean> = state => state.bootstrap?.status === 'active'

export const branding = (state: AppState) => (state.bootstrap?.status === 'active' ? state.bootstrap.branding : null)

/** The household's viewers. */
export const profilesOf: Get<readonly Profile[]> = ({ bootstrap }) =>
  bootstrap?.status === 'active' ? bootstrap.profiles : NOBODY

export const updateOffer: Get<AppUpdate | null> = state =>
  state.updatesItself ? offeredUpdate(state.bootstrap, state.declinedUpdate) : null

/** Whether this TV's secret belongs to an account. */
export const secretLinked: Get<boolean> = ({ bootstrap }) =>
  bootstrap?.status === 'active' && bootstrap.secretLinked === true

export const claimFacts: Get<Claim> = state => {
  const { bootstrap, claimAskedFor, knownDeviceId } = state
  const asked = claimAskedFor !== null && claimAskedFor === knownDeviceId
  if (bootstrap?.status !== 'active') return { offered: false, claimed: false, asked }
  const claimed = !!bootstrap.account
  return { offered: bootstrap.owner?.kind === 'organization' && !claimed && secretLinked(state), claimed, asked }
}

/** Null before the server knows this TV. */
export const tvLink: Get<LinkState | null> = remembered(
  state => [state.knownDeviceId, secretLinked(state), state.linkCode],
  state => (state.knownDeviceId === null ? null : linkState(secretLinked(state), state.linkCode)),
)

export const tvClaim: Get<ClaimState | null> = remembered(
  state => [state.knownDeviceId, state.bootstrap, state.claimAskedFor, state.claimCode],
  state => (state.knownDeviceId === null ? null : claimState(claimFacts(state), state.claimCode)),
)

/** Somebody may be typing a code at the site: the answer should show within seconds. */
export const codePending: Get<boolean> = state => tvLink(state)?.state === 'code' || tvClaim(state)?.state === 'code'

const NOBODY: readonly Profile[] = []

/** The account that this TV belongs to. A provider's has none. */
export const accountId: Get<string | null> = ({ bootstrap }) => {
  if (bootstrap?.status !== 'active') return null
  const { account, owner } = bootstrap
  return account?.id ?? (owner?.kind === 'account' ? owner.id : null)
}
