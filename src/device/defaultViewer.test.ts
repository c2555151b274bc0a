/*
 * Checks who is watching when the television starts, from the profiles and the last viewer's id.
 */
import { expect, test } from 'vitest'
import type { Profile } from './client'
import { defaultViewer } from './defaultViewer'

const viewer = (id: string, pinSet: boolean): Profile => ({ id, name: id, kids: false, pinSet })
/**
 * The first has a PIN, so the fallback must pass over it; of the two without one, the earlier
 * wins.
 */
const household = [viewer('ann', true), viewer('ben', false), viewer('cy', false)]
test.each([
  { when: 'the last viewer, PIN or not', profiles: household, last: 'ann', starts: 'ann' },
  { when: 'the last viewer is gone', profiles: household, last: 'dee', starts: 'ben' },
  { when: 'a new TV', profiles: household, last: null, starts: 'ben' },
  { when: 'everyone has a PIN', profiles: [viewer('ann', true)], last: null, starts: null },
])('$when: $starts', ({ profiles, last, starts }) => {
  expect(defaultViewer(profiles, last)).toBe(starts)
})
