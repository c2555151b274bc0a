/*
 * Covers the parts of the live list that work without a screen: how many channels to read, which
 * row objects survive a new list, where selection and focus go after a catalogue refresh, and when
 * the provider is asked what is on. The first three groups call plain functions with small lists.
 * The loader tests run on a clock moved by hand, so rest times and retries pass without waiting.
 */
import { expect, test, vi } from 'vitest'
import { handClock } from '../../../test/handClock'
import type { CategorySummary } from '../../catalog/view'
import { createNowNextLoader, GUIDE_REST_MS, idsAround } from '../../live/nowNextLoader'
import type { NowNext, Source } from '../../live/records'
import { categoryAfterRefresh, favoriteAfterRefresh } from './afterRefresh'
import { channelRows, placeOf } from './channelRows'
import { channelsWanted, firstPaging, pagingAfterFocus } from './paging'

// With 80 loaded, growth starts 20 before the end: position 59 changes nothing, 60 asks for 80 +
// 40 = 120. At 110 of 120 the category has no more to give, so the first count stays.
test.each([
  { focused: 'item:live-4-59', loaded: 80, upTo: 80 },
  { focused: 'item:live-4-60', loaded: 80, upTo: 120 },
  { focused: 'item:live-4-110', loaded: 120, upTo: 80, why: 'the list ends there' },
  { focused: 'item:live-3-79', loaded: 80, upTo: 80, why: 'another category' },
  { focused: 'rail:live', loaded: 80, upTo: 80 },
])('with $loaded channels and focus on $focused, $upTo are wanted', ({ focused, loaded, upTo }) => {
  const paging = pagingAfterFocus(firstPaging(4), 4, focused, loaded, 120)
  expect(paging.upTo).toBe(upTo)
})

test('a channel that focus returns to is read however deep it lies', () => {
  // Position 900 plus a page of 40 makes 940. In the next case neither key is a channel of
  // category 4, so the first 80 stand.
  expect(channelsWanted(firstPaging(4), 4, 'live-4-900', null)).toBe(940)
  expect(channelsWanted(firstPaging(4), 4, 'live-5-900', 'live-category-4')).toBe(80)
})

const channels = ['One', 'Two', 'Three'].map(name => ({ name, descriptor: { url: name } }))

test('more channels leave the rows on screen as they are, and another catalogue makes new ones', () => {
  const first = channelRows(channels.slice(0, 2), 4, false)
  const more = channelRows(channels, 4, false, first)
  // Compared by identity, not by content: the two known rows must be the very same objects, or
  // they would count as changed when the list grows.
  expect(more.map((row, place) => row === first[place])).toEqual([true, true, false])
  expect(channelRows(channels, 5, false, more)[0]).toMatchObject({ key: 'live-5-0' })
  // Same address, place and category, but a new name: the old row must not be reused here.
  expect(channelRows([{ name: 'Uno', descriptor: { url: 'One' } }], 4, false, more)[0]).toMatchObject({ name: 'Uno' })
})

// The place is the index in the list shown, not the number at the end of the key: `live-2-0` is
// second among the favourites.
test.each([
  { list: 'its category', keys: ['live-4-0', 'live-4-1'], key: 'live-4-1', place: 1 },
  { list: 'the favourites, from everywhere', keys: ['live-4-7', 'live-2-0'], key: 'live-2-0', place: 1 },
  { list: 'another category', keys: ['live-4-0', 'live-4-1'], key: 'live-5-1', place: -1 },
])('$key is at $place in $list', ({ keys, key, place }) => {
  const listed = keys.map(listedKey => ({ key: listedKey }))
  expect(placeOf(listed, key)).toBe(place)
})

/**
 * The name Empty gives a category without channels; all others have five.
 */
const summaries = (...names: string[]): CategorySummary[] =>
  names.map(name => ({ name, size: name === 'Empty' ? 0 : 5 }))
const locked: CategorySummary = { name: 'Late', size: 5, adult: true }

// The list before is News and Sport with Sport selected at 1. A name that is still there is
// followed to its new place. Otherwise the selection looks near its old place and passes over
// empty categories, going back when none follows. The last three cases settle when a locked
// category may take the selection.
test.each([
  { what: 'stays', after: summaries('News', 'Sport', 'Kids'), at: 1 },
  { what: 'moved down', after: summaries('New', 'News', 'Sport'), at: 2 },
  { what: 'left', after: summaries('News', 'Kids', 'Films'), at: 1 },
  { what: 'left, and the next one is empty', after: summaries('News', 'Empty', 'Films'), at: 2 },
  { what: 'left from the end', after: summaries('News', 'Empty'), at: 0 },
  { what: 'left, and a locked one took its place', after: [...summaries('News'), locked], at: 1 },
  {
    what: 'has another name like all, and a locked one its place',
    after: [...summaries('Nachrichten'), locked],
    at: 0,
  },
  { what: 'has another name like all, and all are locked', after: [locked, locked], at: 1 },
])('after a refresh the selected category $what', ({ after, at }) => {
  expect(categoryAfterRefresh(summaries('News', 'Sport'), after, 1)).toBe(at)
})

// Keys hold a place in the category, so after a refresh an old key can belong to another channel.
// In the second case `live-4-5` still exists but is now One, and focus must follow Two to
// `live-4-2`.
test.each([
  { what: 'stays', after: ['One 2', 'Two 5'], key: 'live-4-5' },
  { what: 'moves to where another favourite was', after: ['One 5', 'Two 2'], key: 'live-4-2' },
  { what: 'left', after: ['One 5'], key: undefined },
])('after a refresh a focused favourite $what', ({ after, key }) => {
  const rowsOf = (places: string[]) =>
    places.map(text => {
      // "Two 5" becomes the channel Two at place 5 of category 4, with its name doubling as its
      // address.
      const [name = '', place] = text.split(' ')
      return { key: `live-4-${place}`, name, adult: false, descriptor: { url: name } }
    })
  expect(favoriteAfterRefresh(rowsOf(['One 2', 'Two 5']), rowsOf(after), 'live-4-5')).toBe(key)
})

const A: Source = { kind: 'xtream', baseUrl: 'http://a.example', username: 'u', password: 'p' }
const B: Source = { ...A, baseUrl: 'http://b.example' }
const entry = (now: string): NowNext => ({ now, next: null })
const rows = Array.from({ length: 40 }, (_, index) => ({ id: `${index}` }))

/**
 * Builds a loader whose time moves only through `clock`. `batches` gives each question as its ids
 * joined by spaces, in the order asked, and failed questions count as well.
 */
function loaderWith(load: (source: Source, ids: readonly string[]) => Promise<Record<string, NowNext>>) {
  const clock = handClock()
  const asked = vi.fn(load)
  const loader = createNowNextLoader({ load: asked, after: clock.after, elapsed: clock.elapsed })
  const focus = (at: number, source = A, previewId: string | null = null) =>
    loader.want({ source, previewId, rowIds: idsAround(rows, at, () => true) })
  return { clock, loader, focus, batches: () => asked.mock.calls.map(([, ids]) => ids.join(' ')) }
}

// The move to row 1 starts the rest anew, so nothing is asked one millisecond before its end.
// Wanting the same rows again must not restart it: one more millisecond brings the questions. From
// row 2 only channel 11 is new, and the preview's 30 goes ahead in a question of its own.
test('asks once focus rests, the preview first, the rows around it in fours, and none twice', async () => {
  const { clock, focus, batches } = loaderWith(async (_, ids) => Object.fromEntries(ids.map(id => [id, entry('News')])))
  focus(0)
  await clock.forward(GUIDE_REST_MS - 1)
  focus(1)
  await clock.forward(GUIDE_REST_MS - 1)
  expect(batches()).toEqual([])
  focus(1)
  await clock.forward(1)
  expect(batches()).toEqual(['0 1 2 3', '4 5 6 7', '8 9 10'])
  focus(2, A, '30')
  await clock.forward(GUIDE_REST_MS)
  expect(batches().slice(3)).toEqual(['30', '11'])
})

// Each `rest` lets time pass, wants the same row and waits out the rest. The first question fails
// and is repeated after 30 seconds. Its answer still holds after one hour, so the count stays at
// 2, and after a second hour it is asked again.
test('while focus rests, a failed question is soon asked again, and an answered one after hours', async () => {
  const load = vi.fn(async () => ({ 0: entry('News') })).mockRejectedValueOnce(new Error('busy'))
  const { clock, loader, batches } = loaderWith(load)
  const rest = async (ms: number) => {
    await clock.forward(ms)
    loader.want({ source: A, previewId: null, rowIds: ['0'] })
    await clock.forward(GUIDE_REST_MS)
    return batches().length
  }
  expect(await rest(0)).toBe(1)
  expect(await rest(30_000)).toBe(2)
  expect(await rest(3_600_000)).toBe(2)
  expect(await rest(3_600_000)).toBe(3)
})

// The second question is left open and `answer` settles it by hand, after the source has changed
// to B.
test('a failed question is asked again, and an answer of the last source is dropped', async () => {
  let answer: (entries: Record<string, NowNext>) => void = () => {}
  const load = vi
    .fn<() => Promise<Record<string, NowNext>>>()
    .mockRejectedValueOnce(new Error('busy'))
    .mockImplementation(() => new Promise(resolve => (answer = resolve)))
  const { clock, loader, batches } = loaderWith(load)
  loader.want({ source: A, previewId: null, rowIds: ['1'] })
  await clock.forward(GUIDE_REST_MS)
  loader.want({ source: A, previewId: null, rowIds: ['1', '2'] })
  await clock.forward(GUIDE_REST_MS)
  expect(batches()).toEqual(['1', '1 2'])
  loader.want({ source: B, previewId: null, rowIds: [] })
  answer({ 1: entry('Old news') })
  // Moving by nothing still lets the settled promise run its handlers; without it the empty result
  // would prove nothing.
  await clock.forward(0)
  expect(loader.entries().size).toBe(0)
})
