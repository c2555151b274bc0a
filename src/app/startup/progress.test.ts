/*
 * Checks progress and caption together for sets of done steps, including steps finished out of
 * order.
 */
import { expect, test } from 'vitest'
import { type StartupStep, startupProgress } from './progress'

// Channels and artwork give 0.45 + 0.15 = 0.6, yet the caption stays with the device, the first
// step not done.
test.each<{ done: StartupStep[]; progress: number; caption: string }>([
  { done: [], progress: 0, caption: 'Checking this TV' },
  { done: ['device', 'channels', 'guide'], progress: 0.7, caption: 'Opening your media libraries' },
  { done: ['channels', 'artwork'], progress: 0.6, caption: 'Checking this TV' },
  { done: ['artwork', 'media', 'guide', 'channels', 'device'], progress: 1, caption: 'Ready' },
])('$done is $progress: $caption', ({ done, progress, caption }) => {
  expect(startupProgress(new Set(done))).toEqual({ progress, caption })
})
