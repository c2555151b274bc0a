/*
 * Checks the plain functions behind the player's screens by comparing what they return, without
 * rendering a component. Most of them run through tables of cases, where each row gives an input
 * and the expected answer. The reading of category pages is tested against an in-memory catalog
 * view whose page function is replaced, so that reads can be recorded and one of them made to
 * fail.
 */
import { expect, test } from 'vitest'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Track } from '../adapter'
import { chromeControls } from './chromeControls'
import { pagesWanted, pagesWith, rowsOf } from './drawerPages'
import { drawerPlace, pagedLiveCategory } from './liveCategory'
import { minutesLeft, onAirAt } from './onAir'
import { trackSection } from './trackSection'

const track = (id: string): Track => ({ id, name: `Track ${id}` })
const nothing = () => {}

// Minutes are rounded up: 45 s count as 1 minute, and 59.2 minutes become 60, which has to read as
// "1h left" and not "60m left". At exactly 0 there is nothing left to tell.
test.each([
  { endsIn: 45, left: '1m left' },
  { endsIn: 59.2 * 60, left: '1h left' },
  { endsIn: 61 * 60, left: '1h 1m left' },
  { endsIn: 0, left: null },
])('$endsIn s before its end a programme has $left', ({ endsIn, left }) => {
  expect(minutesLeft(endsIn * 1000, 0)).toBe(left)
})

/**
 * Tuned from category 5 while it was called Sport. The cases below change which name stands at
 * which number.
 */
const origin = { sourceKey: 'demo', category: 5, name: 'Sport' }

test.each([
  { what: 'the one it was tuned from', names: { 2: 'News', 5: 'Sport' }, origin, place: 5 },
  { what: 'the one that moved', names: { 2: 'Sport', 5: 'News' }, origin, place: 2 },
  { what: 'none, when it left that one', names: { 2: 'News' }, origin, place: null },
  { what: 'the first, when nobody knows', names: { 2: 'News', 5: 'Sport' }, origin: undefined, place: 2 },
  { what: 'the first that isn’t locked', names: { 2: 'Late', 5: 'Sport' }, origin: undefined, place: 5 },
  { what: 'a locked one for who has unlocked it', names: { 2: 'Late', 5: 'Sport' }, unlocked: true, place: 2 },
])('a channel’s category is $what', ({ names, origin: from, unlocked = false, place }) => {
  // A category called "Late" is the adult one in these cases, which is what makes it locked.
  const categories = Object.fromEntries(
    Object.entries(names).map(([index, name]) => [index, { name, adult: name === 'Late' }]),
  )
  // Object.keys lists whole-number keys in ascending order, so "the first" means the lowest number
  // here.
  expect(drawerPlace(Object.keys(names).map(Number), categories, { origin: from, unlocked })).toBe(place)
})

test('a large category holds the pages around the focus and empty places elsewhere', () => {
  // 95 channels fill pages 0 to 2, so the page after the focused one doesn't exist and is left
  // out.
  expect(pagesWanted(2, 95)).toEqual([1, 2])
  // An empty category still asks for page 0.
  expect(pagesWanted(0, 0)).toEqual([0])
  const item = { name: 'One', descriptor: { url: 'x' } }
  // With focus on page 5, page 3 is two away and just stays, while page 0 is five away and goes.
  const pages = pagesWith(new Map([[0, [item]], [3, [item]]]), 5, [item], 5) // biome-ignore format: short
  expect([...pages.keys()]).toEqual([3, 5])
  // Read before a fast run through the list, and answered after it.
  expect([...pagesWith(pages, 0, [item], 5).keys()]).toEqual([3, 5])
  // Page 1 begins at place 40, so its second item would land at 41, beyond the last row. Without
  // the bound in rowsOf the array would grow to 42.
  expect(rowsOf(new Map([[1, [item, item]]]), 41)).toHaveLength(41)
})

test('surfing through a large category reads each of its pages once, and one that failed again', async () => {
  const items = Array.from({ length: 100 }, (_, index) => ({ name: `${index}`, descriptor: { url: `${index}` } }))
  const view = memoryCatalogView({ live: [{ name: 'All', items }], vod: [], series: [] })
  // Taken before view.page is replaced, because the replacement still needs it for the reads that
  // succeed.
  const { page } = view
  const read: number[] = []
  view.page = (kind, category, offset, limit) => {
    read.push(offset)
    // Only the very first read fails. The offset is recorded before that, so the failed read shows
    // up in the list as well.
    return read.length === 1 ? Promise.reject(new Error('busy')) : page(kind, category, offset, limit)
  }
  await expect(pagedLiveCategory(view, 0, 38)).rejects.toThrow('busy')
  // Places 38 and 39 lie on page 0, 40 and 41 on page 1, and the last 39 returns to a page that
  // has been read.
  for (const at of [38, 39, 40, 41, 39]) {
    const { first, playingAt } = await pagedLiveCategory(view, 0, at)
    // Turns the place in the category into one within the page: 41 on page 1 is item 1, whose name
    // is "41".
    expect(first.items[playingAt - 40 * first.page]?.name).toBe(`${at}`)
  }
  // Offset 0 appears twice, for the failure and the retry, and offset 40 once for five successful
  // calls in all.
  expect(read).toEqual([0, 0, 40])
})

test.each([
  { at: 5, title: 'News', next: 'Film', why: 'as the provider said' },
  { at: 15, title: 'Film', next: 'Late show', why: 'the viewer stayed' },
  { at: 25, title: 'Late show', next: '', why: 'nothing is known beyond' },
  { at: 35, title: 'News', next: 'Film', why: 'a television whose clock is wrong still has the provider’s word' },
])('at $at it tells “$title” and next “$next”: $why', ({ at, title, next }) => {
  // The programmes run from 0 to 10, 10 to 20 and 20 to 30. At 35 none is on, so the answer falls
  // back to the entry's own now and next.
  const programmes = ['News', 'Film', 'Late show'].map((name, index) => ({
    title: name,
    startMs: index * 10,
    endMs: index * 10 + 10,
  }))
  expect(onAirAt({ now: 'News', next: 'Film', programmes }, at)).toMatchObject({ title, next })
})

test('what comes next is told without its times too', () => {
  const programmes = [{ title: 'News', startMs: 0, endMs: 10 }]
  // No programme follows in the list, but the one on air has the title given as now, so the
  // entry's next still holds.
  expect(onAirAt({ now: 'News', next: 'Film', programmes }, 5).next).toBe('Film')
})

/**
 * A live channel with nothing to choose from. It serves as the base for both trackSection and
 * chromeControls, and each case adds what it needs.
 */
const stream = {
  live: true,
  startInPast: false,
  audioTracks: [],
  subtitleTracks: [],
  audioTrackId: null,
  subtitleTrackId: null,
  programs: [],
}

test('a live channel without captions says so and offers Off', () => {
  const { title, message, rows } = trackSection({ ...stream, startSection: 'subtitles' })
  expect({ title, message }).toEqual({ title: 'Closed captions', message: 'This channel has no closed captions.' })
  expect(rows.map(row => [row.name, row.selected])).toEqual([['Off', true]])
})

test('catch-up without programmes shows the sound', () => {
  const section = trackSection({ ...stream, startSection: 'audio', startInPast: true, audioTracks: [track('1')] })
  expect(section.title).toBe('Audio')
})

// The episode is given onOpenChannels too, to show that the channels control stays away when
// nothing live is playing.
test.each([
  { what: 'a plain channel', input: {}, ids: ['pause'] },
  {
    what: 'a rich channel',
    input: { hasCatchUp: true, onOpenChannels: nothing, audioTracks: [track('1'), track('2')] },
    ids: ['pause', 'channels', 'audio', 'catch-up'],
  },
  {
    what: 'an episode',
    input: { live: false, onNextEpisode: nothing, onOpenChannels: nothing, subtitleTracks: [track('1')] },
    ids: ['pause', 'subtitles', 'next'],
  },
])('$what has the controls $ids', ({ input, ids }) => {
  const base = {
    ...stream,
    paused: false,
    hasCatchUp: false,
    favorite: false,
    onPause: nothing,
    onResume: nothing,
    onOpenTracks: nothing,
    onOpenCatchUp: nothing,
  }
  // input is spread last so that a case can override the base, such as live for the episode. The
  // comparison covers the order of the controls as well.
  expect(chromeControls({ ...base, ...input }).map(control => control.id)).toEqual(ids)
})
