/*
 * Checks, around the time limits, when a profile switch may end and which caption shows meanwhile.
 * Each row starts from facts where everything is loaded and takes away only what it tests.
 */
import { expect, test } from 'vitest'
import { profileSwitchReady } from './profileSwitchReady'

const there = { needsMedia: true, mediaLoaded: true, lineupRead: true }

// With media and lineup both outstanding, the caption names media. At 10,000 ms the wait ends even
// with the lineup unread.
test.each([
  { elapsedMs: 599, facts: there, ready: false, caption: 'Getting Home ready' },
  { elapsedMs: 600, facts: there, ready: true, caption: 'Getting Home ready' },
  { elapsedMs: 7999, facts: { ...there, lineupRead: false }, ready: false, caption: 'Getting Home ready' },
  { elapsedMs: 8000, facts: { ...there, lineupRead: false }, ready: false, caption: 'Still reading your channels' },
  {
    elapsedMs: 8000,
    facts: { ...there, lineupRead: false, mediaLoaded: false },
    ready: false,
    caption: 'Still opening your media libraries',
  },
  {
    elapsedMs: 600,
    facts: { ...there, needsMedia: false, mediaLoaded: false },
    ready: true,
    caption: 'Getting Home ready',
  },
  { elapsedMs: 10_000, facts: { ...there, lineupRead: false }, ready: true, caption: 'Still reading your channels' },
])('after $elapsedMs ms with $facts', ({ elapsedMs, facts, ready, caption }) => {
  expect(profileSwitchReady({ ...facts, elapsedMs })).toEqual({ ready, caption })
})
