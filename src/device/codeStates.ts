// What the settings say about the two codes that tie this TV to an account.

/** A code that was asked for, as far as it has come. */
export type HeldCode = {
  /** Null before it comes and once it has run out. */
  code: string | null
  /** One has come since the page was opened, run out or not. */
  issued: boolean
  /** Why none is asked for; "waiting" when the server wants to be left alone for a while. */
  outcome: 'rejected' | 'failed' | 'waiting' | null
}

export const NO_CODE: HeldCode = { code: null, issued: false, outcome: null }

/** Whether the TV's secret belongs to the household's account, and the code that links it. */
export type LinkState = { state: 'linked' | 'failed' | 'unlinked' } | { state: 'code'; code: string }

/** A provider's TV on its way to the household's own account. */
export type ClaimState = { state: 'offer' | 'asking' | 'done' | 'refused' | 'failed' } | { state: 'code'; code: string }

export function linkState(linked: boolean, { code, outcome }: HeldCode): LinkState {
  // The server refuses a code only where there is nothing left to link.
  if (linked || outcome === 'rejected') return { state: 'linked' }
  if (code !== null) return { state: 'code', code }
  return { state: outcome === 'failed' ? 'failed' : 'unlinked' }
}

export type Claim = {
  /** A provider's TV that may be moved. */
  offered: boolean
  /** It is on the household's account. */
  claimed: boolean
  /** The viewer asked for it since the settings were opened. */
  asked: boolean
}

/** Null when there is nothing to move. */
export function claimState({ offered, claimed, asked }: Claim, { code, issued, outcome }: HeldCode): ClaimState | null {
  if (claimed) return asked || issued ? { state: 'done' } : null
  if (!offered) return null
  if (!asked) return { state: 'offer' }
  if (code !== null) return { state: 'code', code }
  if (outcome === 'rejected') return { state: 'refused' }
  return { state: outcome === 'failed' ? 'failed' : 'asking' }
}
