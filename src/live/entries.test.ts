/*
 * Checks what cachedEntryFor says is on a channel, and when it hands back the same object. One
 * small guide serves throughout, with gaps between its programmes, and times are in minutes from
 * 0. Cases about content start with an empty cache; the last test shares one across calls.
 */
import { expect, test } from 'vitest'
import { cachedEntryFor, type EntryCache } from './entries'
import type { Guide } from './records'

const MINUTE_MS = 60_000
const programme = (title: string, from: number, to: number) => ({
  title,
  startMs: from * MINUTE_MS,
  endMs: to * MINUTE_MS,
})
/**
 * Builds new arrays on each call. The cache goes by the programme array, so an equal guide still
 * counts as a changed one.
 */
const guideOf = (): Guide => ({
  fetchedAtMs: 0,
  window: { fromMs: 0, toMs: 1 },
  channels: new Map([['1', [programme('News', 0, 30), programme('Film', 40, 160), programme('Late', 215, 250)]]]),
})
const guide = guideOf()

// The horizon is 180 minutes, and "Late" starts at 215: at minute 30 it reaches 210 and misses it,
// at 36 it reaches 216. Minute 30 also shows that a programme is over at its end time.
test.each([
  { when: 'within a programme', minute: 10, now: 'News', next: 'Film', titles: 'News,Film' },
  { when: 'in a gap', minute: 30, now: null, next: 'Film', titles: 'Film' },
  { when: 'once the horizon reaches the last one', minute: 36, now: null, next: 'Film', titles: 'Film,Late' },
  { when: 'in the last one', minute: 220, now: 'Late', next: null, titles: 'Late' },
])('$when', ({ minute, now, next, titles }) => {
  const entry = cachedEntryFor(new WeakMap(), guide, '1', minute * MINUTE_MS)
  expect(entry).toMatchObject({ now, next })
  expect(entry?.programmes?.map(({ title }) => title).join()).toBe(titles)
})

test('nothing after the last programme, for other channels and without a guide', () => {
  expect(cachedEntryFor(new WeakMap(), guide, '1', 250 * MINUTE_MS)).toBeUndefined()
  expect(cachedEntryFor(new WeakMap(), guide, '2', 0)).toBeUndefined()
  expect(cachedEntryFor(new WeakMap(), null, '1', 0)).toBeUndefined()
})

test('the same object comes back until something changes', () => {
  const cache: EntryCache = new WeakMap()
  const at = (minute: number, shown = guide) => cachedEntryFor(cache, shown, '1', minute * MINUTE_MS)
  const entry = at(10)
  // At both minutes "News" is on and "Late" lies beyond the horizon, so nothing that the cache
  // compares has moved.
  expect(at(11)).toBe(entry)
  expect(at(11, guideOf())).not.toBe(entry)
  // The programme after a gap begins without any index moving.
  expect([at(39)?.now, at(40)?.now]).toEqual([null, 'Film'])
})
