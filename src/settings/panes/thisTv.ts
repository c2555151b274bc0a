import { siteLabel } from '../../device/pairTexts'
import { CONTROL_PLANE_URL } from '../../platform/build'

/** Whether the TV's secret belongs to the household's account, and the code that links it. */
export type LinkState = { state: 'linked' | 'failed' | 'unlinked' } | { state: 'code'; code: string }

/** A provider's TV on its way to the household's own account. */
export type ClaimState = { state: 'offer' | 'asking' | 'done' | 'refused' | 'failed' } | { state: 'code'; code: string }

export type ThisTvSection = {
  link: LinkState
  /** Null when there is nothing to move. */
  claim: ClaimState | null
  onMove(): void
  /** Rejects when the TV could not be unlinked. */
  onUnlink(): Promise<unknown>
}

export const SITE = siteLabel(CONTROL_PLANE_URL)

export function thisTvSummary({ link, claim }: Pick<ThisTvSection, 'link' | 'claim'>): string {
  if (claim?.state === 'code') return `Type ${claim.code} at ${SITE}/account`
  if (claim?.state === 'done') return 'On your account'
  if (link.state === 'linked') return 'Linked'
  if (link.state === 'code') return `Enter ${link.code} at ${SITE}`
  return link.state === 'failed' ? "Couldn't get a code" : 'Not linked yet'
}
