/*
 * Pins down programme search, the joined search over all kinds, the limit of one search at a time,
 * and the labels for airing times. The search tests share one catalogue in memory and one guide,
 * with times counted in hours from zero so that a small number serves as now. Answers that must be
 * there without waiting are read through answerNow, while the tests of overlapping searches use
 * promises that they settle themselves.
 */
import { expect, test } from 'vitest'
import type { Catalog, Guide, Playable, Programme } from '../live/records'
import { type Answer, answered, answerNow } from './answer'
import { memoryCatalogView } from './memoryView'
import { programmeSearchChangesAt, viewProgrammeSearch } from './programmeSearch'
import { airingLabel, NO_SEARCH_RESULTS, oneSearchAtATime, sameSearch, viewSearch } from './searchView'

const HOUR = 3_600_000
const channel = (id: string): Playable => ({ id, name: `Channel ${id}`, descriptor: { url: `u:${id}`, live: true } })
const show = (title: string, startHour: number, hours = 1): Programme => ({
  title,
  startMs: startHour * HOUR,
  endMs: (startHour + hours) * HOUR,
})
const guideOf = (channels: Record<string, Programme[]>): Guide => ({
  fetchedAtMs: 0,
  window: { fromMs: 0, toMs: 99 * HOUR },
  channels: new Map(Object.entries(channels)),
})
/**
 * The order matters: the adult category stands first and b before a, so the expected results can
 * tell catalogue order from the order of names or of the guide.
 */
const catalog: Catalog = {
  live: [
    { name: 'Late', items: [channel('late')], adult: true },
    { name: 'All', items: [channel('b'), channel('a')] },
  ],
  vod: [{ name: 'Films', items: [{ name: 'Harbor News', id: '1', descriptor: { url: 'f:1' } }] }],
  series: [],
}
const view = memoryCatalogView(catalog)
/**
 * The unlisted channel is in the guide but not in the catalogue, so its News at One must never be
 * found. Channel a airs Morning News twice, to show that a title counts once, by its next airing.
 */
const guide = guideOf({
  unlisted: [show('News at One', 1)],
  a: [show('Morning News', 0), show('Morning News', 5), show('Newsnight', 5)],
  b: [show('The News', 5)],
  late: [show('Late News', 2)],
})

// At hour 1 the first Morning News, from 0 to 1, has just ended, so its airing at 5 counts. That
// ties with The News and Newsnight, and b goes before a. Late News starts at 2 and so leads once
// unlocked. At hour 6 the programmes that began at 5 are over too.
test.each([
  [
    'the next airing of each title, then catalogue order',
    'news',
    false,
    1,
    ['b The News', 'a Morning News', 'a Newsnight'],
  ],
  ['adult channels once unlocked', 'news', true, 1, ['late Late News', 'b The News', 'a Morning News', 'a Newsnight']],
  ['words in any order', 'new morn', false, 0, ['a Morning News']],
  ['nothing that has ended', 'news', true, 6, []],
])('finds %s', (_, text, unlocked, hour, found) => {
  const hits = answerNow(viewProgrammeSearch(view, guide)(text, unlocked, hour * HOUR))?.value
  expect(hits?.map(({ channel, programme }) => `${channel.id} ${programme.title}`)).toEqual(found)
})

test('only channels that can be among the first hits are looked up', async () => {
  // All 700 channels match, a hundred to each starting hour: c0 to c99 start at hour 1, c600 to
  // c699 at hour 7.
  const many = Object.fromEntries(
    Array.from({ length: 700 }, (_, i) => [`c${i}`, [show('News', 1 + Math.floor(i / 100))]]),
  )
  const asked: number[] = []
  const counting = {
    ...view,
    channelsByRef: (refs: readonly string[]) => {
      asked.push(refs.length)
      return answered(refs.map((ref, order) => ({ ref, item: channel(ref), adult: false, plain: true, order })))
    },
  }
  const search = viewProgrammeSearch(counting, guideOf(many))
  expect(await search('news', false, 0)).toHaveLength(40)
  await search('new', false, 0)
  // The single entry proves two things: 500 of the 700 channels were looked up, and the second
  // search, for other text, looked up none.
  expect(asked).toEqual([500])
})

test('a search joins all kinds, and marks alone ask nothing', () => {
  const search = viewSearch(view, guide)
  // The marks normalize to an empty query, and toBe asks for the shared constant itself, which is
  // returned before any search begins.
  expect(answerNow(search(' -!', true, 0))?.value).toBe(NO_SEARCH_RESULTS)
  const found = answerNow(search('News', false, 0))?.value
  expect([found?.movies.length, found?.programmes.length, found?.live.length]).toEqual([1, 3, 0])
})

test('fast typing searches for the first text and the last', async () => {
  const started: string[] = []
  // Each search hangs until its own resolver here is called; they are kept in the order in which
  // the searches started.
  const finish: (() => void)[] = []
  const search = oneSearchAtATime((text: string): Answer<string> => {
    started.push(text)
    return new Promise(resolve => finish.push(() => resolve(`${text}!`)))
  })
  const first = search('h')
  // While 'h' runs, 'ha' is queued. 'har' then replaces its arguments and gets the same promise,
  // so 'ha' is never searched.
  const [second, third] = [search('ha'), search('har')]
  expect(third).toBe(second)
  finish[0]?.()
  expect(await first).toBe('h!')
  // The queued search starts a few promise steps after the first one settles. Without this turn of
  // the event loop, finish[1] might not exist yet, the optional call would do nothing, and the
  // wait for the second answer would hang.
  await new Promise(resolve => setTimeout(resolve))
  finish[1]?.()
  expect([await second, started]).toEqual(['har!', ['h', 'har']])
  expect(answerNow(search('har'))).toEqual({ value: 'har!' })
})

test('a search that failed makes way for the next', async () => {
  // Each caller gets the error of its own search, but the queue waits on a promise that swallows
  // it, so 'b' still starts.
  const search = oneSearchAtATime((text: string): Answer<string> => Promise.reject(new Error(text)))
  const failed = search('a')
  const next = search('b')
  await expect(failed).rejects.toThrow('a')
  await expect(next).rejects.toThrow('b')
})

test('a search holds until a programme it found has ended', () => {
  expect(programmeSearchChangesAt(guide, 'newsnight', 0)).toBe(6 * HOUR)
  expect(programmeSearchChangesAt(guide, 'weather', 0)).toBe(Number.POSITIVE_INFINITY)
  const same = sameSearch(guide)
  // The first Morning News ends at hour 1. A millisecond earlier the results still hold; at the
  // hour itself they don't.
  expect(same(['News', false, 0], ['News', false, HOUR - 1])).toBe(true)
  expect(same(['News', false, 0], ['News', false, HOUR])).toBe(false)
  expect(same(['News', false, 0], ['News', true, 0])).toBe(false)
})

test.each([
  ['on now', 22, 0, 'On now'],
  ['today', 23, 30, '11:30 PM'],
  ['past midnight', 24, 15, 'Tomorrow 12:15 AM'],
  ['in three days', 22 + 72, 0, 'Wed 10:00 PM'],
])('a programme %s is labelled', (_, hour, minute, label) => {
  // A Sunday evening.
  const at = (h: number, m: number) => new Date(2026, 4, 3, h, m).getTime()
  // Now is always 22:00, and hours past 23 roll over into later days: 24:15 is a quarter past
  // midnight on Monday, and hour 94 is 22:00 on Wednesday.
  expect(airingLabel(at(hour, minute), at(hour + 1, minute), at(22, 0))).toBe(label)
})
