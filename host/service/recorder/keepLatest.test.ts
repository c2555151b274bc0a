/*
 * Gives surplusOf three finished recordings of one series and one timer for each count, to see how
 * differing counts are settled.
 */
import { expect, test } from 'vitest'
import { keepGroupOf } from '../../../src/dvr/series'
import { timerOf } from '../../../test/timer'
import { surplusOf } from './keepLatest'
import type { Entry } from './ledger'

// A null keeps everything, whether it comes before or after a number. Of 2 and 1 the larger holds:
// newest first the ids are 3, 2, 1, and only 1 stands at index 2.
test.each([
  { counts: [2], gone: ['1'] },
  { counts: [null, 2], gone: [] },
  { counts: [2, null], gone: [] },
  { counts: [2, 1], gone: ['1'] },
])('of a series of which $counts should be kept, $gone goes', ({ counts, gone }) => {
  const timers = counts.map(keepCount => timerOf({ repeat: 'all_episodes', keepCount }))
  // Must equal the group of the timers above, or surplusOf finds no count and nothing goes.
  const group = keepGroupOf(timerOf({ repeat: 'all_episodes' })) ?? expect.fail()
  const entries = [1, 2, 3].map((startedAtMs): Entry => {
    const recording = { id: `${startedAtMs}`, scheduleId: 'timer', title: 'Film', channelName: 'One', startedAtMs }
    const file = { status: 'finished', durationMs: 1, bytes: 1, playbackUrl: '' } as const
    const storage = { kind: 'local', path: '/' } as const
    return { recording: { ...recording, ...file }, storage, fileName: '', isUnsent: false, isPlaced: true, group }
  })
  expect(surplusOf(entries, timers).map(({ recording }) => recording.id)).toEqual(gone)
})
