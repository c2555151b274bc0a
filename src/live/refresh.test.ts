/*
 * Drives the refresh runner by hand and checks the rules that decide whether a refresh is due and
 * whether it changed anything. The runner gets a fake refresh whose promises stay open until a
 * test ends them, and a fake timer that fires only on request. So a test can place a call before,
 * during or after an attempt and then read which parts were asked for and which retries wait. The
 * due rules and the comparison take their times and clock as arguments, so no test waits for real
 * hours.
 */
import { expect, test, vi } from 'vitest'
import type { Catalog, Guide } from './records'
import {
  catalogNeedsRefresh,
  createSourceRefresh,
  guideNeedsRefresh,
  isUnchanged,
  type RefreshOptions,
  type RefreshPart,
  type RefreshResult,
  sameCatalog,
} from './refresh'

const HOUR_MS = 3_600_000
/**
 * A timer comes after all promise callbacks already queued, so by then the runner has gone on to
 * its next wait.
 */
const settled = () => new Promise(resolve => setTimeout(resolve, 0))

/** A runner whose refreshes end, and whose retries come, when the test says so. */
function createRun(options: Partial<RefreshOptions> = {}) {
  // Ended attempts stay in the list, so its length counts every refresh ever started.
  const running: { what: RefreshPart; end(result: RefreshResult): void; fail(error: Error): void }[] = []
  const timers: { callback(): void; ms: number }[] = []
  // The given options are spread last, so even an explicit `retryMs: undefined` replaces the
  // minute set here.
  const runner = createSourceRefresh({
    due: () => ({ catalog: true, guide: false }),
    refresh: what => new Promise((end, fail) => running.push({ what, end, fail })),
    retryMs: 60_000,
    later(callback, ms) {
      const timer = { callback, ms }
      timers.push(timer)
      return () => void timers.splice(timers.indexOf(timer), 1)
    },
    ...options,
  })
  return {
    runner,
    running,
    timers,
    // Ends the newest attempt. The first wait lets the runner start it, as `run` yields once
    // before its loop; the second lets the outcome reach callers, timers and the next round.
    async end(result: RefreshResult | Error) {
      await settled()
      const attempt = running.at(-1)
      if (result instanceof Error) attempt?.fail(result)
      else attempt?.end(result)
      await settled()
    },
    async retry() {
      // Takes the timer off the list before running it, so a fired retry no longer counts as
      // waiting.
      timers.shift()?.callback()
      await settled()
    },
  }
}

test('callers share a full refresh, and later ones get the next', async () => {
  const { runner, running, end } = createRun()
  const first = [runner.now(), runner.now(), runner.now()]
  await settled()
  // The first three callers have been taken off the waiting list by now, so this one starts a new
  // list for the next round.
  const late = runner.now()
  runner.check()
  await end('updated')
  expect(await Promise.all(first)).toEqual(['updated', 'updated', 'updated'])
  // The late caller's refresh took the place of the check.
  await end('unchanged')
  expect(await late).toBe('unchanged')
  expect(running.map(({ what }) => what)).toEqual([
    { catalog: true, guide: true },
    { catalog: true, guide: true },
  ])
})

test('checks during an attempt lead to one more', async () => {
  const { runner, running, end } = createRun()
  runner.check()
  await settled()
  // The first check cleared its flag when its attempt began. These two set the same flag again,
  // which makes one more round, not two.
  runner.check()
  runner.check()
  await end('updated')
  await end('updated')
  expect(running.map(({ what }) => what)).toEqual([
    { catalog: true, guide: false },
    { catalog: true, guide: false },
  ])
})

test('a failed check is retried once', async () => {
  const { runner, running, timers, end, retry } = createRun()
  runner.check()
  await end(new Error('offline'))
  expect(timers.map(({ ms }) => ms)).toEqual([60_000])
  await retry()
  await end(new Error('offline'))
  // Two attempts and no timer: the retry's own failure schedules nothing further.
  expect([running.length, timers.length]).toEqual([2, 0])

  runner.check()
  await end(new Error('offline'))
  expect(timers).toHaveLength(1)
  // A new check drops the waiting retry at once, before its own refresh has begun.
  runner.check()
  expect(timers).toHaveLength(0)
})

// A returned "failed" carries no cause, so the retry rule is not even asked. A rule that throws
// counts as a no.
test.each([
  { what: 'a refresh that ends in "failed"', result: 'failed' as const },
  { what: 'a failure not worth it', result: new Error('login'), options: { retries: () => false } },
  {
    what: 'a rule that throws',
    result: new Error('x'),
    options: {
      retries: () => {
        throw new Error('bug')
      },
    },
  },
  { what: 'an owner without retries', result: new Error('x'), options: { retryMs: undefined } },
])('no retry after $what', async ({ result, options }) => {
  const { runner, timers, end } = createRun(options)
  runner.check()
  await end(result)
  expect(timers).toHaveLength(0)
})

test('a full refresh fails for its callers and is not retried', async () => {
  const { runner, timers, end } = createRun()
  const answer = runner.now()
  await end(new Error('offline'))
  // The promise resolves with "failed" instead of rejecting, so callers need no catch.
  expect(await answer).toBe('failed')
  expect(timers).toHaveLength(0)
})

test('nothing runs while held, also not a retry', async () => {
  let isHeld = false
  const { runner, running, end, retry } = createRun({ held: () => isHeld })
  runner.check()
  await end(new Error('offline'))
  // The hold is read when a round starts, not when the retry is scheduled, so the timer still
  // fires but finds nothing to do.
  isHeld = true
  await retry()
  runner.check()
  expect(running).toHaveLength(1)
})

test('stopping fails who waits and ends the loop', async () => {
  const { runner, running, end } = createRun()
  const first = runner.now()
  await settled()
  const second = runner.now()
  runner.stop()
  expect(await second).toBe('failed')
  // The first caller's refresh was under way when the runner stopped. Its answer comes only when
  // that ends, and is "failed" although the refresh itself succeeded.
  await end('updated')
  expect([await first, await runner.now()]).toEqual(['failed', 'failed'])
  runner.check()
  expect(running).toHaveLength(1)
})

test('what is due', () => {
  // Loaded at 0, the catalogue is exactly four hours old and still good; at -1 it is a millisecond
  // too old.
  expect([null, 0, -1].map(loadedAtMs => catalogNeedsRefresh(loadedAtMs, 4 * HOUR_MS))).toEqual([true, false, true])
  const now = 100 * HOUR_MS
  const guide = (ageMs: number, leftMs: number, lengthMs: number): Guide => ({
    fetchedAtMs: now - ageMs,
    window: { fromMs: now + leftMs - lengthMs, toMs: now + leftMs },
    channels: new Map(),
  })
  // The second guide sits on both limits, six hours old with two hours left, and its 60 hours
  // round up to the three days wanted. The third is one millisecond older.
  const cases = [
    null,
    guide(6 * HOUR_MS, 2 * HOUR_MS, 60 * HOUR_MS),
    guide(6 * HOUR_MS + 1, 50 * HOUR_MS, 60 * HOUR_MS),
  ]
  expect(cases.map(held => guideNeedsRefresh(held, now, 3))).toEqual([true, false, true])
  expect(guideNeedsRefresh(guide(0, 2 * HOUR_MS - 1, 60 * HOUR_MS), now, 3)).toBe(true)
  // 48 hours are two days, so this fresh guide is due for its length alone.
  expect(guideNeedsRefresh(guide(0, 40 * HOUR_MS, 48 * HOUR_MS), now, 3)).toBe(true)
})

// In the missing key case both sides have one key and read as undefined, so only the test for the
// key itself tells them apart.
test.each([
  { what: 'key order', a: { x: 1, y: [{ z: 'a' }] }, b: { y: [{ z: 'a' }], x: 1 }, same: true },
  { what: 'item order', a: [1, 2], b: [2, 1], same: false },
  { what: 'a missing key', a: { x: undefined }, b: { y: undefined }, same: false },
  { what: 'a list and an object', a: [], b: {}, same: false },
  { what: 'not a number', a: [Number.NaN], b: [Number.NaN], same: false },
  { what: 'null', a: null, b: {}, same: false },
])('same catalogue: $what', ({ a, b, same }) => {
  expect(sameCatalog(a, b)).toBe(same)
})

test.each([
  { what: 'nothing', edit: () => {}, same: true },
  { what: 'the last title', edit: ({ live }: Catalog) => Object.assign(live[1]?.items[99] ?? {}, { name: 'New' }) },
  { what: 'one title less', edit: ({ live }: Catalog) => live[1]?.items.pop() },
  { what: "a category's name", edit: ({ live }: Catalog) => Object.assign(live[1] ?? {}, { name: 'New' }) },
  { what: 'a category less', edit: ({ live }: Catalog) => live.pop() },
])('tells, turn by turn, that a refresh changed $what', async ({ edit, same = false }) => {
  // Builds new objects on each call, so equality can't be settled by identity.
  const make = (): Catalog => {
    const items = () => Array.from({ length: 100 }, (_, n) => ({ name: `${n}`, descriptor: { url: 'http://a.b' } }))
    return { live: ['News', 'Sports'].map(name => ({ name, items: items() })), vod: [], series: [] }
  }
  const loaded = make()
  edit(loaded)
  let now = 0
  const nextTurn = vi.fn(async () => {})
  // The clock jumps 10 ms at each reading, so the 200 equal titles use up a slice and must yield.
  // A difference may end the comparison before that.
  expect(await isUnchanged(make(), loaded, { now: () => (now += 10), nextTurn })).toBe(same)
  if (same) expect(nextTurn).toHaveBeenCalled()
})
