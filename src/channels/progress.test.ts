/*
 * Pins the fraction and the caption that buildProgress gives for a build state, one row per case,
 * compared as a whole object.
 */
import { expect, test } from 'vitest'
import { buildProgress, type ChannelBuildState } from './progress'

const channels = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `${index}`, name: '', logo: '' }))

// The fractions follow from the phase's share of the bar: 0.3 * 3 / 4 is 0.225, and 0.5 + 0.5 * 5
// / 20 is 0.625. No channels must not divide by zero.
test.each<[ChannelBuildState, number, string]>([
  [{ phase: 'libraries', count: 0 }, 0, 'Reading your libraries'],
  [
    { phase: 'libraries', count: 0, libraries: { loaded: 3, total: 4, titles: 1234567 } },
    0.225,
    'Reading 1,234,567 titles',
  ],
  [{ phase: 'schedule', count: 50, channels: channels(20), scheduled: 5 }, 0.625, 'Scheduling three days · 5 of 20'],
  [{ phase: 'schedule', count: 50, channels: [], scheduled: 0 }, 0.5, 'Scheduling three days'],
  [{ phase: 'done', count: 50, channels: channels(37) }, 1, 'Your libraries fill 37 channels'],
  [{ phase: 'done', count: 1, channels: channels(1) }, 1, '1 channel ready'],
  [{ phase: 'done', count: 8, channels: [] }, 1, 'Your libraries fill no channels yet'],
])('%o', (state, progress, caption) => {
  expect(buildProgress(state)).toEqual({ progress, caption })
})
