import { expect, test } from 'vitest'
import { askResumeAt, resumeTime } from './resumeQuestion'

test.each([
  { resumeMs: 60_000, watch: undefined, at: null },
  { resumeMs: 60_001, watch: undefined, at: 60_001 },
  { resumeMs: 300_000, watch: { progress: 0.89 }, at: 300_000 },
  { resumeMs: 300_000, watch: { progress: 0.9 }, at: null },
  { resumeMs: 3_600_000, watch: { watched: true }, at: null },
  { resumeMs: null, watch: { progress: 0.5 }, at: null },
])('a title left at $resumeMs ms, watched $watch, is offered at $at', ({ resumeMs, watch, at }) => {
  expect(askResumeAt(resumeMs, watch)).toBe(at)
})

test('places are told as viewers say them', () => {
  expect([3_723_000, 300_000, 7_400, 60_001].map(resumeTime)).toEqual(['1:02:03', '5:00', '0:07', '1:00'])
})
