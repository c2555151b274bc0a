/*
 * Checks how titles are gathered into genre, fun and seasonal shelves, and that each shelf can be
 * paged and searched for a title's position. Most tests build a small catalogue in memory from
 * numbered films, so that a name shows where a title stood before sorting. The last ones cover
 * catalogues joined from two sources, shelves whose titles are at hand, and shelves made from
 * plain category lists.
 */
import { describe, expect, test } from 'vitest'
import type { Playable } from '../live/records'
import { answerNow } from './answer'
import { withCategoriesFirst } from './layers'
import { genreSeriesShelves, seasonalShelves } from './listShelves'
import { memoryCatalogView } from './memoryView'
import { heldShelves, viewFunShelves, viewGenreShelves, viewSeasonalShelves } from './shelves'
import type { CatalogView } from './view'

/**
 * A missing year leaves the key out altogether, so the film counts as undated.
 */
const film = (name: string, genre = 'Other', year?: number): Playable => ({
  name,
  descriptor: { url: `u:${name}` },
  metadata: { genres: [genre], ...(year && { year }) },
})
const films = (count: number, name: string, genre?: string, year?: (i: number) => number | undefined) =>
  Array.from({ length: count }, (_, i) => film(`${name} ${i}`, genre, year?.(i)))
const viewOf = (...items: Playable[]) => memoryCatalogView({ live: [], vod: [{ name: 'Films', items }], series: [] })
const day = new Date(2026, 4, 3)

/**
 * Reads the whole shelf as one page; a shelf that is missing gives an empty list.
 */
async function titles(shelf: { size: number; pages: { page: CatalogView['page'] } } | undefined): Promise<string[]> {
  return ((await shelf?.pages.page('vod', 0, 0, shelf.size)) ?? []).map(({ name }) => name)
}

test('genre shelves are the largest ones, newest titles first', async () => {
  // Only the first four comedies look up a year, and index 1 finds none. The 2020 film therefore
  // leads, the two of 2001 keep their catalogue order, and the undated 1, 4 and 5 come last.
  const view = viewOf(
    ...films(6, 'Comic', 'Comedy', i => [2001, undefined, 2020, 2001][i]),
    ...films(6, 'Act', 'Action'),
    ...films(5, 'War', 'War'),
    ...films(40, 'Sad', 'Drama'),
  )
  const shelves = await viewGenreShelves(view, 'vod')
  // War, with five titles, gets no shelf, while six are enough for Action and Comedy.
  expect(shelves.map(({ name, size }) => `${name} ${size}`)).toEqual(['Drama 40', 'Action 6', 'Comedy 6'])
  expect(await titles(shelves[2])).toEqual(['Comic 2', 'Comic 0', 'Comic 3', 'Comic 1', 'Comic 4', 'Comic 5'])
  expect(await shelves[2]?.pages.find('u:Comic 3')).toBe(2)
  expect(await shelves[2]?.pages.find('u:Act 3')).toBeNull()
  // Asking the same view again must give the same pages object, not merely an equal one.
  expect((await viewGenreShelves(view, 'vod'))[2]?.pages).toBe(shelves[2]?.pages)
  // The size of the catalogue counts too: 49 titles give no shelf although all share a genre,
  // while the 57 above were enough.
  expect(await viewGenreShelves(viewOf(...films(49, 'Act', 'Action')), 'vod')).toEqual([])
})

test('two fun shelves hold for the day and the viewer, and change with either', async () => {
  const view = viewOf(...films(80, 'F', 'Drama', i => 1980 + (i % 30)))
  // Puts each shelf's name before its titles, so a change in either the choice of shelf or its
  // contents shows.
  const picked = async (date: Date, viewer: string) => {
    const shelves = await viewFunShelves(view, 'vod', date, viewer)
    return Promise.all(shelves.map(async shelf => [shelf.name, ...(await titles(shelf))]))
  }
  const today = await picked(day, 'Ann')
  expect(today).toHaveLength(2)
  expect(await picked(day, 'Ann')).toEqual(today)
  expect(await picked(new Date(2026, 4, 4), 'Ann')).not.toEqual(today)
  expect(await picked(day, 'Ben')).not.toEqual(today)
})

describe('at Halloween', () => {
  // 'Pumpkin' is a Halloween keyword; 'Cellar' films are horror by genre alone. Each shelf needs
  // six titles, and the Horror shelf leaves out the seasonal ones: with 5 and 8 it holds 8, not
  // 13.
  test.each([
    [10, 4, ['Halloween 10']],
    [5, 8, ['Horror 8']],
    [6, 6, ['Halloween 6', 'Horror 6']],
  ])('%i seasonal and %i other horror titles make %j', async (seasonal, horror, names) => {
    const view = viewOf(...films(seasonal, 'Pumpkin', 'Horror'), ...films(horror, 'Cellar', 'Horror'))
    const shelves = await viewSeasonalShelves(view, 'vod', 'halloween')
    expect(shelves.map(({ name, size }) => `${name} ${size}`)).toEqual(names)
  })
})

test('media libraries held ahead of a catalogue are on its shelves too', async () => {
  const library = { name: 'Library', items: films(30, 'Mine', 'Action') }
  // Without heldCategories the view in memory stands in for a catalogue whose titles are not at
  // hand.
  const stored: CatalogView = { ...viewOf(...films(30, 'Theirs', 'Action')), heldCategories: undefined }
  const [shelf] = await viewGenreShelves(withCategoriesFirst(stored, { vod: [library] }), 'vod')
  const all = await titles(shelf)
  expect([shelf?.size, all[0], all[30]]).toEqual([60, 'Mine 0', 'Theirs 0'])
  // Positions run on across the join: the library fills 0 to 29, so the second title of the
  // catalogue is at 31.
  expect(await shelf?.pages.find('u:Theirs 1')).toBe(31)
})

test('shelves over a catalogue in memory have their titles at hand', () => {
  const held = viewOf(...films(60, 'Act', 'Action'))
  // If the shelves had to be waited for, the empty fallback would make the next expectation fail.
  const shelves = answerNow(viewGenreShelves(held, 'vod'))?.value ?? []
  expect(heldShelves('vod', shelves)[0]).toMatchObject({ name: 'Action', items: { length: 60 } })
})

test('plain lists of categories have shelves too', () => {
  const items = Array.from({ length: 60 }, (_, i) => ({ name: `S ${i}`, seriesId: `${i}` }))
  // These series carry no genres, so the category's name alone puts them on the Drama shelf.
  expect(genreSeriesShelves([{ name: 'Drama', items }])).toMatchObject([{ name: 'Drama', items }])
  expect(seasonalShelves([{ name: 'Films', items: films(6, 'Easter') }], 'easter')).toMatchObject([
    { name: 'Easter', holiday: 'easter' },
  ])
})
