/*
 * Words for the two codes that a TV can show: the one that links it, and the one that moves it to
 * the viewer's own account. `thisTvSummary` boils both states down to one line, while `linkWords`
 * and `claimWords` each turn one state into a title, an optional line below it and a text to be
 * spoken.
 */
import type { ClaimState, LinkState } from '../../device/codeStates'
import { siteLabel } from '../../device/pairTexts'
import { deviceWords } from '../../household/deviceWords'
import { CONTROL_PLANE_URL } from '../../platform/build'

export type ThisTvSection = {
  link: LinkState
  /** Null when there is nothing to move. */
  claim: ClaimState | null
  onMove(): void
  /** Rejects when the TV could not be unlinked. */
  onUnlink(): Promise<unknown>
}

const SITE = siteLabel(CONTROL_PLANE_URL)

export function thisTvSummary({ link, claim }: Pick<ThisTvSection, 'link' | 'claim'>): string {
  // The claim goes first, as a linked TV may be showing an account code. Its other states, such as
  // "offer" or "refused", say nothing here and leave the line to the link.
  if (claim?.state === 'code') return `Type ${claim.code} at ${SITE}/account`
  if (claim?.state === 'done') return 'On your account'
  if (link.state === 'linked') return 'Linked'
  if (link.state === 'code') return `Enter ${link.code} at ${SITE}`
  return link.state === 'failed' ? "Couldn't get a code" : 'Not linked yet'
}

export type CodeWords = {
  title: string
  /** The title is a code, and drawn large: it is read from the other end of the room. */
  isCode?: boolean
  line?: string
  spoken: string
}

const { thisDevice, ThisDevice, deviceKind } = deviceWords

export function linkWords(link: LinkState): CodeWords {
  switch (link.state) {
    case 'linked':
      return plain('Linked to your account.')
    case 'code':
      return codeWords('Link code', link.code, `Enter this code on your ${deviceKind}'s page at ${SITE}`)
    case 'failed':
      return plain(`Couldn't get a code. Check ${thisDevice}'s network, then open Settings again.`)
    case 'unlinked':
      return plain('Getting a code…')
  }
}

export function claimWords(claim: ClaimState): CodeWords {
  switch (claim.state) {
    case 'offer':
      // The line is added after `plain`, so `spoken` stays the title alone.
      return { ...plain('Move to your own account'), line: `Get a code to type at ${SITE}/account` }
    case 'asking':
      return plain('Getting a code…')
    case 'code': {
      const line = `On your phone or computer, go to ${SITE}/account and type this code`
      return codeWords('Account code', claim.code, line)
    }
    case 'done':
      return plain(`Done. ${ThisDevice} is on your account now.`)
    case 'refused':
      return plain(`${ThisDevice} can't be moved to your account.`)
    case 'failed':
      return plain(`Couldn't get a code. Check ${thisDevice}'s network, then try again.`)
  }
}

function plain(title: string): CodeWords {
  return { title, spoken: title }
}

/** Spoken letter by letter, as a word it would be lost. */
function codeWords(name: string, code: string, line: string): CodeWords {
  // The code "A1B2" under the name "Link code" is spoken as "Link code A 1 B 2"; the title keeps
  // it unspaced.
  return { title: code, isCode: true, line, spoken: `${name} ${Array.from(code).join(' ')}` }
}
