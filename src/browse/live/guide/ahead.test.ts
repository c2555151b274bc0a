/*
 * Tests the reading of programmes for hours beyond those held for all channels. First comes the
 * choice of the next span alone, as a pure function, then the whole loop against a guide store in
 * memory. The loop reads in the background, so the tests wait for what it shows instead of for a
 * call to return.
 */
import { expect, test, vi } from 'vitest'
import { createInMemoryGuideStore } from '../../../live/guideBlocks'
import type { Guide, Source, TimeRange } from '../../../live/records'
import { channelRows } from '../channelRows'
import { createGuideAhead, spanToRead } from './ahead'

const HOUR_MS = 3_600_000
const WEEK = 168
/**
 * Takes whole hours, despite the names of its parameters, and counts them from time zero.
 */
const hours = (fromMs: number, toMs: number): TimeRange => ({ fromMs: fromMs * HOUR_MS, toMs: toMs * HOUR_MS })
const held = (fetchedAtMs = 1): Guide => ({
  fetchedAtMs,
  window: hours(0, WEEK),
  loaded: hours(1, 13),
  channels: new Map(),
})

// The expected spans follow from six hours of room and files of twelve. In the first case, 8 to 10
// becomes 2 to 16 with room, and 0 to 24 in whole files. In the last, reading goes on at 24
// although the viewer is at 50, since what is known must have no gap.
test.each([
  { when: 'the guide leaves the held hours', shown: hours(8, 10), known: undefined, span: hours(0, 24) },
  { when: 'it moves on', shown: hours(20, 22), known: hours(0, 24), span: hours(24, 36) },
  { when: 'there is room to either side', shown: hours(20, 22), known: hours(0, 36), span: null },
  { when: 'another list opens far ahead', shown: hours(80, 82), known: undefined, span: hours(72, 96) },
  { when: 'it goes back from there', shown: hours(77, 79), known: hours(72, 96), span: hours(60, 72) },
  { when: 'it has jumped over what is being read', shown: hours(50, 52), known: hours(0, 24), span: hours(24, 60) },
])('read when $when', ({ shown, known, span }) => {
  expect(spanToRead(held(), shown, known)).toEqual(span)
})

const SOURCE: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'u', password: 'p' }
const rowsOf = (...ids: string[]) =>
  channelRows(
    ids.map(id => ({ id, guideId: `${id}.tv`, name: id, descriptor: { url: id, live: true } })),
    0,
    false,
  )

/** A week of 90-minute programmes on each channel, some of them over midnight. */
async function storedGuide(fetchedAtMs = 1) {
  const guides = createInMemoryGuideStore()
  const writer = guides.begin(SOURCE)
  for (const id of ['one', 'two', 'three']) {
    for (let hour = 0; hour < WEEK; hour += 1.5) {
      writer?.add(`${id}.tv`, { title: `${id} ${hour}`, startMs: hour * HOUR_MS, endMs: (hour + 1.5) * HOUR_MS })
    }
  }
  await writer?.finish({ fetchedAtMs, window: hours(0, WEEK) })
  return guides
}

test('only the listed channels are read, without a gap from now on, and let go at now', async () => {
  const ahead = createGuideAhead((await storedGuide()).read)
  const guide = held()
  const rows = rowsOf('one', 'two')
  // The first two steps read nothing: 5 to 7 with six hours of room just fits the held hours,
  // which end at 13. The step to 10 starts the reading, at hour 0.
  for (let hour = 0; hour < WEEK; hour += 5) {
    ahead.moveTo({ source: SOURCE, guide, rows, shown: hours(hour, hour + 2) })
    // A quick thumb gets further while a file is read.
    if (hour % 3 === 0) await new Promise(resolve => setTimeout(resolve, 5))
  }
  const week = Array.from({ length: WEEK / 1.5 }, (_, index) => index * 1.5 * HOUR_MS)
  await vi.waitFor(() =>
    expect(
      ahead
        .channels()
        ?.get('one')
        ?.map(({ startMs }) => startMs),
    ).toEqual(week),
  )
  // "three" is in the store too, but not in the list.
  expect([...(ahead.channels()?.keys() ?? [])]).toEqual(['one', 'two'])

  ahead.moveTo({ source: SOURCE, guide, rows: rowsOf('three'), shown: hours(100, 102) })
  await vi.waitFor(() => expect([...(ahead.channels()?.keys() ?? [])]).toEqual(['three']))
  ahead.moveTo(null)
  expect(ahead.channels()).toBeUndefined()
})

test('a move during a read that found an older download is not forgotten', async () => {
  const [older, newer] = [await storedGuide(1), await storedGuide(2)]
  const stores = [older, newer]
  // The first read meets the older download and is turned down. The second move came while it ran,
  // so the loop has to go round again by itself, now with the newer store.
  const ahead = createGuideAhead((...asked) => (stores.shift() ?? newer).read(...asked))
  const rows = rowsOf('one')
  ahead.moveTo({ source: SOURCE, guide: held(2), rows, shown: hours(50, 52) })
  ahead.moveTo({ source: SOURCE, guide: held(2), rows, shown: hours(51, 53) })
  await vi.waitFor(() => expect(ahead.channels()?.has('one')).toBe(true))
})
