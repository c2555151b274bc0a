import { expect, test } from 'vitest'
import type { Catalog, Category, Playable } from '../live/records'
import { answered, answerNow } from './answer'
import { categorySource, ownView, type ShelfPages, shelfParts } from './categorySource'
import { withCategoriesFirst, withoutAdultCategories, withViewFirst } from './layers'
import { memoryCatalogView } from './memoryView'
import type { CatalogView } from './view'

const film = (name: string): Playable => ({ name, id: name, descriptor: { url: `u:${name}` } })
const category = (name: string, titles: string, adult?: true): Category<Playable> => ({
  name,
  items: titles.split(' ').map(film),
  ...(adult && { adult }),
})
const catalog = (...vod: Category<Playable>[]): Catalog => ({ live: [], vod, series: [] })
const names = (items: readonly ({ name: string } | null)[]) => items.map(item => item?.name).join(' ')

/** As a stored catalogue's view: its categories are not at hand. */
const paged = (view: CatalogView): CatalogView => ({ ...view, heldCategories: undefined })

const base = memoryCatalogView(catalog(category('A', 'a b'), category('Late', 'x b', true), category('C', 'c a y')))

function pagesOf(titles: string): ShelfPages {
  const items = titles.split(' ').map(film)
  return {
    version: 'v',
    owner: base,
    page: (_kind, _category, offset, limit) => answered(items.slice(offset, offset + limit) as never),
    find: id => answered(items.findIndex(item => item.descriptor.url === id)).then(at => (at < 0 ? null : at)),
  }
}

test('categories put first come before those of the view, and so do their titles', async () => {
  expect(withCategoriesFirst(base, { vod: [], series: [] })).toBe(base)
  const view = withCategoriesFirst(base, {
    vod: [category('Held', 'c b'), { name: 'Paged', size: 2, pages: pagesOf('b y') }],
  })
  expect(view.categories('vod').map(({ name, size }) => `${name} ${size}`)).toEqual([
    'Held 2',
    'Paged 2',
    'A 2',
    'Late 2',
    'C 3',
  ])
  expect(view.categories('vod')).toBe(view.categories('vod'))
  expect([names(await view.page('vod', 1, 1, 5)), names(await view.page('vod', 2, 0, 5))]).toEqual(['y', 'a b'])
  const places = async (id: string) =>
    (await view.listings('vod', id)).map(l => `${l.category}:${l.position}`).join(' ')
  expect([await places('u:b'), await places('u:a')]).toEqual(['0:1 1:0 2:1 3:1', '2:0 4:1'])
  expect([await view.findCategory('vod', 'u:y'), await view.findCategory('vod', 'u:a')]).toEqual([1, 2])
  const first = await view.firstListings('vod', 'id', ['u:y', 'u:c', 'u:a'], {})
  expect(first.map(l => `${l.key} ${l.category}`)).toEqual(['u:c 0', 'u:a 2', 'u:y 4'])
})

test('two views read as one, with their shelf references kept apart', async () => {
  const media = memoryCatalogView(catalog(category('Library', 'a m star')))
  const view = withViewFirst(paged(base), media)
  expect(view.categories('vod').map(({ name }) => name)).toEqual(['Library', 'A', 'Late', 'C'])
  expect(await view.findCategory('vod', 'u:c')).toBe(3)
  const { refs } = await view.shelfTitles('vod', { all: true })
  expect(refs.slice(0, 3)).toEqual([0, 2, 4])
  expect(names(await view.shelfItems('vod', [...refs].reverse()))).toBe('y c b a star m a')
  expect(await view.shelfCounts('vod', [{ all: true }])).toEqual([7])
  expect(view.heldCategories).toBeUndefined()
  expect(withViewFirst(base, media).heldCategories?.('vod')).toHaveLength(4)
})

test('hits of two views are ranked together and cut to the limit', async () => {
  const [first, second] = ['xstar star', 'starship lone-star'].map(titles =>
    memoryCatalogView(catalog(category('A', titles))),
  )
  const view = withViewFirst(second as CatalogView, first as CatalogView)
  const hits = await view.search('vod', 'Star', { adultUnlocked: false, limit: 3 })
  expect(names(hits.map(({ item }) => item))).toBe('star starship lone-star')
})

test.each([
  ['held', base],
  ['paged', paged(base)],
])('over a %s view, nothing leads to an adult category', async (_, inner) => {
  const view = withoutAdultCategories(inner)
  expect(withoutAdultCategories(inner)).toBe(view)
  expect(view.categories('vod').map(({ name }) => name)).toEqual(['A', 'C'])
  expect(names(await view.page('vod', 1, 0, 9))).toBe('c a y')
  expect([await view.page('vod', 2, 0, 9), await view.title('vod', 'u:x'), await view.count('vod')]).toEqual([
    [],
    null,
    4,
  ])
  expect((await view.listings('vod', 'u:b')).map(l => l.category)).toEqual([0])
  expect(await view.findCategory('vod', 'u:c')).toBe(1)
  expect(await view.search('vod', 'x', { adultUnlocked: true, limit: 9 })).toEqual([])
  expect(await view.titlesByRef('vod', ['x'])).toEqual([])
})

test('the page cache and the shelves see through the layers', () => {
  const store = paged(base)
  const pages = pagesOf('b y')
  const shelves = withCategoriesFirst(store, {
    vod: [category('Held', 'c'), category('Held late', 'x', true), { name: 'Paged', size: 2, pages }],
  })
  expect(categorySource(shelves, 'vod', 2)).toEqual({ view: pages, category: 0, owner: base })
  expect(categorySource(shelves, 'vod', 4)).toEqual({ view: store, category: 1 })
  const outside = [-1, 6].map(index => categorySource(shelves, 'vod', index))
  expect(outside[0]).toEqual({ held: [] })
  expect(Object.values(outside[0] ?? {})[0]).toBe(Object.values(outside[1] ?? {})[0])
  expect(ownView(shelves)).toBe(store)
  const parts = shelfParts(shelves)
  expect([parts.own, parts.held.vod.map(({ name }) => name)]).toEqual([store, ['Held', 'Held late']])
  const hidden = withoutAdultCategories(shelves)
  const hiddenParts = shelfParts(hidden)
  expect(hiddenParts.own).toBe(hidden)
  expect(hiddenParts.held.vod.map(({ name }) => name)).toEqual(['Held'])
})

test('over a catalogue in memory, every layer still answers at once', () => {
  const view = withCategoriesFirst(withViewFirst(base, memoryCatalogView(catalog(category('M', 'm')))), {
    vod: [category('Held', 'c')],
  })
  expect(answerNow(view.listings('vod', 'u:c'))).not.toBeNull()
  expect(answerNow(view.findCategory('vod', 'u:a'))).toEqual({ value: 2 })
})
