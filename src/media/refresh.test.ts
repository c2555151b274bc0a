/*
 * Scripts how successive refreshes end and moves a clock by hand, so that the number and content
 * of runs can be checked without real waiting. The helper notes a run before it awaits that run's
 * outcome, so a refresh still under way already counts. Reports pass through the gathering window,
 * while checks go straight to the runner.
 */
import { expect, test } from 'vitest'
import { handClock, settled } from '../../test/handClock'
import { createMediaRefresh, type MediaRefreshOptions } from './refresh'

/** `outcomes` say how the refreshes end, one after the other; the rest go well. */
function runner(
  outcomes: ('retry' | Error | Promise<unknown>)[] = [],
  options: Partial<MediaRefreshOptions<string>> = {},
) {
  const clock = handClock()
  const runs: string[] = []
  const refresh = createMediaRefresh<string>({
    async refresh(changes) {
      runs.push(changes.join(''))
      const outcome = await outcomes.shift()
      if (outcome instanceof Error) throw outcome
      return outcome
    },
    later: (run, ms) => clock.after(ms, run),
    retryMs: 10_000,
    ...options,
  })
  return { clock, runs, ...refresh }
}

// The window opens with the first report and isn't extended by later ones: "a" at 0 and "b" at
// 2000 leave at 3000. "c" at 4000 opens a new window, which ends at 7000.
test('reports within three seconds make one refresh, in their order', async () => {
  const { changed, clock, runs } = runner()
  changed('a')
  await clock.forward(2000)
  changed('b')
  await clock.forward(2000)
  changed('c')
  await clock.forward(3000)
  expect(runs).toEqual(['ab', 'c'])
})

test('what is asked for during a refresh makes one more', async () => {
  let end = () => {}
  const { check, runs } = runner([new Promise<void>(resolve => (end = resolve))])
  // The first check starts its refresh synchronously. The other three merge into one pending
  // request, which the loop takes up after `end()`.
  for (let i = 0; i < 4; i++) check()
  expect(runs).toHaveLength(1)
  end()
  await settled()
  expect(runs).toHaveLength(2)
})

test.each([
  { when: 'it asks for it once', outcomes: ['retry' as const], runs: 2 },
  { when: 'it asks for it again and again', outcomes: ['retry' as const, 'retry' as const], runs: 2 },
  { when: 'it fails in a way that may pass', outcomes: [new Error('off')], runs: 2, retries: () => true },
  { when: 'it fails for good', outcomes: [new Error('gone')], runs: 1 },
  { when: 'the app is in the background then', outcomes: ['retry' as const], runs: 1, held: () => true },
])('a refresh is tried again when $when: $runs runs', async ({ outcomes, runs: expected, when: _, ...options }) => {
  const { check, clock, runs } = runner(outcomes, options)
  check()
  // Far beyond the 10 seconds of a retry, so that a wrongly scheduled further one would show in
  // the count.
  await clock.forward(60_000)
  expect(runs).toHaveLength(expected)
})

test('a check takes the place of the retry, and earns another', async () => {
  const { check, clock, runs } = runner(['retry', 'retry'])
  check()
  await clock.forward(5000)
  check()
  // The check at 5000 cancels the retry due at 10,000, and its own "retry" is due at 15,000. At
  // 14,000 there are thus still two runs.
  await clock.forward(9000)
  expect(runs).toHaveLength(2)
  await clock.forward(60_000)
  expect(runs).toHaveLength(3)
})

test('nothing runs once it is stopped', async () => {
  const { check, changed, stop, clock, runs } = runner(['retry'])
  check()
  changed('a')
  // Lets the first refresh end and schedule its retry, so that `stop` meets both a waiting retry
  // and an open gathering window.
  await settled()
  stop()
  check()
  changed('b')
  await clock.forward(60_000)
  expect(runs).toHaveLength(1)
})
