// Over the database and over memory a viewer must get the same.

import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { createCatalogStore } from '../../catalog/db/store'
import { withoutAdultCategories } from '../../catalog/layers'
import { memoryCatalogView } from '../../catalog/memoryView'
import { viewGenreShelves } from '../../catalog/shelves'
import { storeCatalogView } from '../../catalog/storeView'
import type { CatalogView, Listing } from '../../catalog/view'
import { random } from '../../live/random'
import type { Catalog, Playable } from '../../live/records'
import { withCategoryControls } from './controlledView'
import type { CategoryDecision } from './record'

const url = (name: string) => `http://tv.example/${name}`
const channel = (name: string): Playable => ({ id: `id ${name}`, name, descriptor: { url: url(name), live: true } })
const [one, two, three, four] = ['One', 'Two', 'Three', 'Four'].map(channel) as [Playable, Playable, Playable, Playable]

const films = (genre: string, length = 30) =>
  Array.from({ length }, (_, i) => ({ ...channel(`${genre} ${i}`), metadata: { genres: [genre] } }))

const catalog: Catalog = {
  live: [
    { name: 'News', items: [one, two] },
    { name: 'Hidden', items: [two] },
    { name: 'Locked', items: [two, four] },
    { name: 'Unlocked', adult: true, items: [four, three] },
    { name: 'Only hidden', items: [channel('Five')] },
    { name: 'Only locked', items: [channel('Six')] },
  ],
  vod: [
    { name: 'Hidden', items: [...films('Action'), ...films('Drama', 2)] },
    { name: 'Films', items: [...films('Comedy', 60), ...films('Drama', 2)] },
    { name: 'Locked', items: films('War') },
  ],
  series: [
    { name: 'Hidden', items: [{ name: 'Gone', seriesId: '1' }] },
    { name: 'Series', items: [{ name: 'Here', seriesId: '2' }] },
  ],
}

const state = (hidden: boolean, locked: boolean): CategoryDecision => ({ hidden, locked })
const DECISIONS: Record<string, CategoryDecision> = {
  Hidden: state(true, false),
  Locked: state(false, true),
  'Only hidden': state(true, true),
  'Only locked': state(false, true),
}
const decide = (_: unknown, { name }: { name: string }) => DECISIONS[name] ?? state(false, false)
const places = (listings: readonly Listing<unknown>[]) => listings.map(({ category, position }) => [category, position])

const views: Record<string, CatalogView> = {}
const database = openTestDatabase()
beforeAll(async () => {
  const writer = await createCatalogStore(database.db).begin('test')
  for (const kind of ['live', 'vod', 'series'] as const) await writer.write(kind, catalog[kind])
  await writer.commit(1)
  const stored = await storeCatalogView(createCatalogStore(database.db), 'test')
  if (!stored) throw new Error('Nothing was written.')
  views.stored = stored
  views.held = memoryCatalogView(catalog)
})
afterAll(database.close)

const plain = { plainOnly: true }
const SEEN: [string, (view: CatalogView) => unknown, unknown][] = [
  [
    'categories, without what was unlocked being adult',
    view => view.categories('live'),
    [
      { name: 'News', size: 2 },
      { name: 'Locked', size: 2, adult: true },
      { name: 'Unlocked', size: 2 },
      { name: 'Only locked', size: 1, adult: true },
    ],
  ],
  ['a page behind a hidden category', view => view.page('live', 1, 0, 9), [two, four]],
  ['a page past the last category', view => view.page('live', 4, 0, 9), []],
  [
    'places',
    async view => places(await view.listings('live', url('Two'))),
    [
      [0, 1],
      [1, 0],
    ],
  ],
  ['a channel of hidden categories alone', view => view.title('live', url('Five')), null],
  ['its category', view => view.findCategory('live', url('Five')), null],
  ['a step past a hidden channel', async view => (await view.neighbours('live', url('Three'), 1))?.name, 'Six'],
  [
    'a step without the PIN',
    async view => (await view.neighbours('live', url('Three'), 1, undefined, plain))?.name,
    'One',
  ],
  ['a step from a hidden channel', view => view.neighbours('live', url('Five'), 1), null],
  ['a step past the last category', view => view.neighbours('live', url('One'), 1, 9), null],
  ['a hidden series by its name', view => view.seriesByName('Gone'), null],
  ['a series by its name', async view => (await view.seriesByName('Here'))?.seriesId, '2'],
  [
    'favourite channels, in two places',
    async view => {
      const refs = [one, two, four].map(({ id = '' }) => id)
      const found = await view.firstListings('live', 'ref', [...refs, 'id Five', 'id Six'], plain)
      return found.map(({ key, category }) => [key, category]).sort()
    },
    [
      ['id Four', 2],
      ['id One', 0],
      ['id Two', 0],
    ],
  ],
  [
    'titles by reference',
    async view =>
      (await view.titlesByRef('live', ['id Two', 'id Five', 'id Six'])).map(({ ref, plain }) => [ref, plain]),
    [
      ['id Two', true],
      ['id Six', false],
    ],
  ],
  [
    'a search without the PIN',
    async view => (await view.search('live', 'i', { adultUnlocked: false, limit: 9 })).map(({ item }) => item.name),
    [],
  ],
  [
    'a search with the PIN',
    async view =>
      (await view.search('live', 'i', { adultUnlocked: true, limit: 9 })).map(hit => [hit.item.name, hit.adult]),
    [['Six', true]],
  ],
  [
    'what a search finds behind more hidden films than it was asked for',
    async view => (await view.search('vod', 'o', { adultUnlocked: false, limit: 2 })).map(({ item }) => item.name),
    ['Comedy 0', 'Comedy 1'],
  ],
  [
    'shelves that count what is left',
    async view => {
      const shelves = await viewGenreShelves(view, 'vod')
      const titles = await Promise.all(shelves.map(({ size, pages }) => pages.page('vod', 0, 0, size)))
      return shelves.map(({ name, size }, index) => [name, size, titles[index]?.length])
    },
    [['Comedy', 60, 60]],
  ],
  ['a film that stands in a hidden and in another category', view => view.shelfCounts('vod', [{ all: true }]), [62]],
]

describe.each(['stored', 'held'])('a %s catalogue', name => {
  const controlled = () => withCategoryControls(views[name] as CatalogView, decide)

  test.each(SEEN)('shows %s', async (_, see, expected) => {
    expect(await see(controlled())).toEqual(expected)
  })

  test('guarded, loses what is locked', async () => {
    const guarded = withoutAdultCategories(controlled())
    expect(guarded.categories('live').map(category => category.name)).toEqual(['News', 'Unlocked'])
    expect(await guarded.title('live', url('Six'))).toBeNull()
    expect((await guarded.neighbours('live', url('Three'), 1))?.name).toBe('One')
  })

  test('stays itself when nothing is decided otherwise', () => {
    const view = views[name] as CatalogView
    expect(withCategoryControls(view, (_, { adult }) => state(false, adult === true))).toBe(view)
  })

  test('has another version for every other decision', () => {
    const view = views[name] as CatalogView
    const versions = [state(true, false), state(false, true), state(true, true)].flatMap(decision =>
      ['News', 'Series'].map(
        only =>
          withCategoryControls(view, (_, category) => (category.name === only ? decision : state(false, false)))
            .version,
      ),
    )
    expect(new Set(versions).size).toBe(6)
  })
})

test('a walk around one visible channel ends', async () => {
  const view = withCategoryControls(views.stored as CatalogView, (_, { name }) => state(name !== 'Only locked', false))
  expect(await view.neighbours('live', url('Six'), 1)).toBeNull()
})

test('whatever is hidden and locked, shelves and searches of the database leave out the same as those of memory', async () => {
  const chance = random('controls')
  const below = (limit: number) => Math.floor(chance() * limit)
  const store = createCatalogStore(database.db)
  for (let round = 0; round < 20; round++) {
    const all = Array.from({ length: 40 }, (_, i) => ({ ...channel(`Film ${i}`), metadata: { year: 1990 + (i % 20) } }))
    const made: Catalog = {
      live: [],
      vod: Array.from({ length: 9 }, (_, i) => ({
        name: `${i}`,
        items: Array.from({ length: below(12) }, () => all[below(all.length)] as Playable),
      })),
      series: [],
    }
    const writer = await store.begin(`round ${round}`)
    await writer.write('vod', made.vod)
    await writer.commit(1)
    const decisions = made.vod.map(() => state(chance() < 0.4, chance() < 0.3))
    const seen = [await storeCatalogView(store, `round ${round}`), memoryCatalogView(made)].map(async base => {
      const view = withCategoryControls(base as CatalogView, (_, __, index) => decisions[index] ?? state(false, false))
      const { refs } = await view.shelfTitles('vod', { all: true })
      const namesOf = (items: readonly ({ name: string } | null)[]) => items.map(item => item?.name).sort()
      const find = async (adultUnlocked: boolean) =>
        (await view.search('vod', 'film', { adultUnlocked, limit: 99 })).map(hit => `${hit.item.name} ${hit.adult}`)
      return {
        shelf: namesOf(await view.shelfItems('vod', refs)),
        counts: await view.shelfCounts('vod', [{ all: true }, { years: [1990, 1999] }]),
        found: (await find(false)).sort(),
        foundWithPin: (await find(true)).sort(),
      }
    })
    expect(await seen[0]).toEqual(await seen[1])
  }
})
