/*
 * Checks which state the settings show for the link code and for the claim code. Each row combines
 * what is known about the TV with a held code, and the expected state shows which condition wins
 * when several apply.
 */
import { expect, test } from 'vitest'
import { claimState, type HeldCode, linkState, NO_CODE } from './codeStates'

const LIVE: HeldCode = { code: 'ABC', issued: true, outcome: null }
/**
 * Differs from `NO_CODE` only in `issued`, which is what lets a claimed TV show "done" after its
 * code has gone.
 */
const RAN_OUT: HeldCode = { code: null, issued: true, outcome: null }
/**
 * No code came, and the outcome tells why.
 */
const ended = (outcome: HeldCode['outcome']): HeldCode => ({ ...NO_CODE, outcome })

test.each([
  { linked: true, held: LIVE, state: 'linked' },
  { linked: false, held: LIVE, state: 'code' },
  { linked: false, held: ended('rejected'), state: 'linked' },
  { linked: false, held: ended('failed'), state: 'failed' },
  { linked: false, held: ended('waiting'), state: 'unlinked' },
])('a TV whose link is $linked and code $held is $state', ({ linked, held, state }) => {
  expect(linkState(linked, held).state).toBe(state)
})

/**
 * The two situations of a TV: one that may still be moved, and one already on the household's
 * account. Rows add `asked` to them.
 */
const PROVIDERS = { offered: true, claimed: false }
const OWN = { offered: false, claimed: true }
test.each([
  { when: 'a provider’s TV', claim: { ...PROVIDERS, asked: false }, held: NO_CODE, state: 'offer' },
  { when: 'asked', claim: { ...PROVIDERS, asked: true }, held: NO_CODE, state: 'asking' },
  { when: 'the server is busy', claim: { ...PROVIDERS, asked: true }, held: ended('waiting'), state: 'asking' },
  { when: 'the code is there', claim: { ...PROVIDERS, asked: true }, held: LIVE, state: 'code' },
  { when: 'refused', claim: { ...PROVIDERS, asked: true }, held: ended('rejected'), state: 'refused' },
  { when: 'not reached', claim: { ...PROVIDERS, asked: true }, held: ended('failed'), state: 'failed' },
  { when: 'typed a moment after it ran out', claim: { ...OWN, asked: false }, held: RAN_OUT, state: 'done' },
  { when: 'typed', claim: { ...OWN, asked: true }, held: NO_CODE, state: 'done' },
  { when: 'the household’s own from the start', claim: { ...OWN, asked: false }, held: NO_CODE, state: undefined },
])('$when: $state', ({ claim, held, state }) => {
  expect(claimState(claim, held)?.state).toBe(state)
})
