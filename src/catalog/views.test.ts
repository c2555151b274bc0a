// Screens never ask which view they have, so the one in memory and the one over the database must answer alike.

import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase } from '../../test/catalogDatabase'
import { random } from '../live/random'
import type { Catalog, CatalogKind, Category, Playable, SeriesItem } from '../live/records'
import { createCatalogStore } from './db/store'
import { memoryCatalogView } from './memoryView'
import { normalizeSearchText } from './search'
import { storeCatalogView } from './storeView'
import { titleId } from './titles'
import type { CatalogView, GameQuery, ShelfQuery } from './view'

type Facts = NonNullable<Playable['metadata']>

const channel = (name: string, more: Partial<Playable> = {}): Playable => ({
  name,
  descriptor: { url: `http://tv.example/${name}`, live: true },
  ...more,
})
const film = (name: string, metadata?: Facts, id = name): Playable => ({
  id,
  name,
  descriptor: { url: `http://tv.example/film/${id}` },
  ...(metadata && { metadata }),
})
const series = (name: string, seriesId = name, metadata?: Facts): SeriesItem => ({
  name,
  seriesId,
  ...(metadata && { metadata }),
})

const news = channel('USA: FOX 5 News HD', { id: '1', guideId: 'fox.us' })
const twice = channel('Lions TV', { id: '2', guideId: 'lions' })
const late = channel('Late Show', { id: '3', guideId: 'late' })
const sport = channel('Lions at Bears', { id: '4' })
const noRef = channel('No Reference', { guideId: 'none' })
// Two addresses of one stream.
const mirror = channel('Lions TV mirror', { id: '2', guideId: 'lions' })

const action = { genres: ['Action'], year: 1985, runtimeMinutes: 80 }
const santa = film('Santa Paws (2012)', { genres: ['Family'], year: 2012 })
const santaFe = film('Santa Fe Trail', { genres: ['Western'], year: 1940 })
const amelie = film('Amélie (2001)', { genres: ['Romantic Comedy'] })
const rockstar = film('Rockstar', action)
const hidden = film('Hidden Star', { genres: ['Horror'], year: 1999 })
const both = film('Both Sides', { genres: ['Drama'], year: 2026, runtimeMinutes: 0 })
const pumpkin = film('Pumpkin Hill', { genres: ['Horror'], year: 2020 })
const cellar = film('The Cellar', { genres: ['Horror'], runtimeMinutes: 91 })

const catalog: Catalog = {
  live: [
    { name: 'After dark', adult: true, items: [late, twice] },
    { name: 'All', items: [news, twice, sport, noRef, mirror] },
    { name: 'One', items: [sport] },
    { name: 'More', items: [twice, news, twice] },
  ],
  vod: [
    { name: 'Adults', adult: true, items: [hidden, both] },
    { name: 'Xmas Specials', holiday: 'christmas', items: [santaFe, rockstar, amelie] },
    { name: 'Action & Comedy', items: [santa, both, film('Lone Star', action), film('Star Trek'), film('Starship')] },
    { name: 'Horror', items: [pumpkin, cellar, both, rockstar] },
  ],
  series: [
    { name: 'Drama', items: [series('The Ledger'), series('the ledger', '7'), series('Friends S01', '8', action)] },
    { name: 'Kids', items: [series('', 'nameless'), series('The Ledger')] },
  ],
}

const views = new Map<string, CatalogView>()
const opened = openTestDatabase()

async function stored(source: Catalog, key: string): Promise<CatalogView> {
  const store = createCatalogStore(opened.db)
  const writer = await store.begin(key)
  for (const kind of ['series', 'live', 'vod'] as const) await writer.write(kind, source[kind])
  await writer.commit(1000)
  const view = await storeCatalogView(store, key)
  if (!view) throw new Error('nothing shown')
  return view
}

beforeAll(async () => {
  views.set('memory', memoryCatalogView(catalog))
  views.set('database', await stored(catalog, 'table'))
})
afterAll(opened.close)

const names = (items: readonly ({ name: string } | null)[]) => items.map(item => item?.name)
const places = (listings: readonly { category: number; position: number }[]) =>
  listings.map(({ category, position }) => [category, position])
const shelf = async (view: CatalogView, kind: CatalogKind, query: ShelfQuery) => {
  const { refs, years } = await view.shelfTitles(kind, query)
  return [names(await view.shelfItems(kind, refs)), years]
}
const plain = { plainOnly: true }
const url = (item: Playable) => item.descriptor.url
const noGame: GameQuery = { refs: [], names: [[], []], networks: [] }

describe.each(['memory', 'database'])('over the %s', kind => {
  test.each<[string, (view: CatalogView) => unknown, unknown]>([
    [
      'categories carry their marks',
      view => view.categories('vod').slice(0, 2),
      [
        { name: 'Adults', size: 2, adult: true },
        { name: 'Xmas Specials', size: 3, holiday: 'christmas' },
      ],
    ],
    ['titles count once', view => view.count('live'), 6],
    ['a title listed for adults first still counts as plain', view => view.count('live', plain), 5],
    ['a page within a category', async view => names(await view.page('live', 1, 1, 2)), ['Lions TV', 'Lions at Bears']],
    ['a page past the end', view => view.page('live', 1, 9, 2), []],
    ['a category that is none', view => view.page('live', 9, 0, 2), []],
    ['a title by its id', view => view.title('live', url(twice)), twice],
    ['a title of another kind', view => view.title('vod', url(twice)), null],
    ['the first place of a title', view => view.findCategory('live', url(twice)), 0],
    ['a title without a place', view => view.findCategory('live', 'http://tv.example/none'), null],
    [
      'every place of a title',
      async view => places(await view.listings('live', url(twice))),
      [
        [0, 1],
        [1, 1],
        [3, 0],
        [3, 2],
      ],
    ],
    [
      'search ranks whole beginnings before words before parts',
      async view => names((await view.search('vod', 'STAR', { adultUnlocked: false, limit: 40 })).map(hit => hit.item)),
      ['Star Trek', 'Starship', 'Lone Star', 'Rockstar'],
    ],
    [
      'search is cut to its limit, and marks what adults unlocked',
      async view =>
        (await view.search('vod', 'star', { adultUnlocked: true, limit: 3 })).map(hit => [hit.item.name, hit.adult]),
      [
        ['Star Trek', false],
        ['Starship', false],
        ['Hidden Star', true],
      ],
    ],
    ['a search for nothing but marks', view => view.search('vod', ' -!', { adultUnlocked: true, limit: 3 }), []],
    ['the next channel of a category', view => view.neighbours('live', url(mirror), 1, 1), news],
    ['the channel before the first', view => view.neighbours('live', url(news), -1, 1), mirror],
    ['a category of one channel', view => view.neighbours('live', url(sport), 1, 2), null],
    ['the next channel of all, which is listed for adults too', view => view.neighbours('live', url(late), 1), twice],
    ['around the end of all channels', view => view.neighbours('live', url(mirror), 1), late],
    ['around the end of plain channels', view => view.neighbours('live', url(mirror), 1, undefined, plain), twice],
    ['from an adult channel among plain ones', view => view.neighbours('live', url(late), 1, undefined, plain), null],
    ['guide ids', view => view.guideIds(), ['late', 'lions', 'fox.us', 'none']],
    ['plain guide ids', view => view.guideIds(plain), ['fox.us', 'lions', 'none']],
    [
      'guide channels, once for each address',
      async view => (await view.guideChannels()).map(({ id, guideId }) => `${id} ${guideId}`),
      ['3 late', '2 lions', '1 fox.us', '2 lions'],
    ],
    [
      'titles by reference, in catalogue order',
      async view => (await view.titlesByRef('live', ['4', '2', '3', '2', 'x'])).map(title => [title.ref, title.plain]),
      [
        ['3', false],
        ['2', true],
        ['4', true],
      ],
    ],
    [
      'channels by reference',
      async view =>
        (await view.channelsByRef(['1', '2', '3'])).map(({ ref, item, adult, plain }) => [
          ref,
          item.name,
          adult,
          plain,
        ]),
      [
        ['3', 'Late Show', true, false],
        ['2', 'Lions TV', true, true],
        ['1', 'USA: FOX 5 News HD', false, true],
      ],
    ],
    [
      'plain channels by reference',
      async view => (await view.channelsByRef(['2', '3', '1'], plain)).map(({ ref, adult }) => [ref, adult]),
      [
        ['1', false],
        ['2', false],
      ],
    ],
    [
      'first listings by id',
      async view =>
        (await view.firstListings('vod', 'id', [url(both), url(hidden)], plain)).map(l => [l.key, l.category]),
      [[url(both), 2]],
    ],
    [
      'first listings by reference',
      async view => (await view.firstListings('live', 'ref', ['2', '1', ''], {})).map(l => [l.key, l.category]),
      [
        ['2', 0],
        ['1', 1],
      ],
    ],
    [
      'listings by reference, whatever their address',
      async view => places(await view.listingsByRef('live', '2')),
      [
        [0, 1],
        [1, 1],
        [1, 4],
        [3, 0],
        [3, 2],
      ],
    ],
    [
      'every place of many titles',
      async view => {
        const byId = await view.allListings('live', 'id', [url(twice), url(late), 'unknown'])
        const byRef = await view.allListings('live', 'ref', ['1', '3', ''])
        return [byId, byRef].map(found => found.map(l => `${l.key} ${l.category}.${l.position}`).sort())
      },
      [
        [`${url(late)} 0.0`, `${url(twice)} 0.1`, `${url(twice)} 1.1`, `${url(twice)} 3.0`, `${url(twice)} 3.2`],
        ['1 1.0', '1 3.1', '3 0.0'],
      ],
    ],
    ['a series by its very name', view => view.seriesByName('the ledger'), series('the ledger', '7')],
    ['a series in another case', view => view.seriesByName('The LEDGER'), null],
    ['no game', view => view.gameListings(noGame), []],
    [
      'a game by its teams',
      async view => places(await view.gameListings({ ...noGame, names: [['lions'], ['bears', 'chicago']] })),
      [
        [1, 2],
        [2, 0],
      ],
    ],
    [
      'a game by its network and by its guide',
      async view => places(await view.gameListings({ ...noGame, networks: ['fox'], refs: ['4', '3'] })),
      [
        [1, 0],
        [1, 2],
        [2, 0],
        [3, 1],
      ],
    ],
    [
      'shelf counts leave out adult titles, and take the genres of categories',
      view =>
        view.shelfCounts('vod', [
          { all: true },
          { genre: 1 },
          { genre: 2 },
          { years: [1980, 1989] },
          { maxMinutes: 90 },
        ]),
      [10, 6, 6, 2, 2],
    ],
    ['no counts', view => view.shelfCounts('vod', []), []],
    [
      'a shelf of a decade',
      view => shelf(view, 'vod', { years: [1980, 1989] }),
      [
        ['Rockstar', 'Lone Star'],
        [1985, 1985],
      ],
    ],
    [
      'a shelf of a season: by category, name and known list, without what is denied',
      view =>
        shelf(view, 'vod', {
          season: 'christmas',
          known: [
            { name: 'Star Trek', kind: 'movie' },
            { name: 'Lone Star', kind: 'movie', year: 1986 },
            { name: 'Starship', kind: 'series' },
          ],
        }),
      [
        ['Rockstar', 'Amélie (2001)', 'Santa Paws (2012)', 'Star Trek'],
        [1985, null, 2012, null],
      ],
    ],
    [
      'a known title that a denied phrase does not keep out',
      view => shelf(view, 'vod', { season: 'easter', known: [{ name: 'Amelie', kind: 'movie', year: 2001 }] }),
      [['Amélie (2001)'], [null]],
    ],
    [
      'horror without the titles of the season',
      view => shelf(view, 'vod', { season: 'halloween', known: [], horror: true }),
      [
        ['The Cellar', 'Both Sides', 'Rockstar'],
        [null, 2026, 1985],
      ],
    ],
    [
      'a known series, whatever season it is listed as',
      view => shelf(view, 'series', { season: 'thanksgiving', known: [{ name: 'Friends', kind: 'series' }] }),
      [['Friends S01'], [1985]],
    ],
    ['a shelf reference that is none', view => view.shelfItems('vod', [987654]), [null]],
    [
      'the places of a title on shelves are outside adult categories',
      async view => names(await view.shelfItems('vod', await view.shelfRefs('vod', url(both)))),
      ['Both Sides', 'Both Sides'],
    ],
  ])('%s', async (_, ask, answer) => {
    const view = views.get(kind) as CatalogView
    expect(await ask(view)).toEqual(answer)
  })
})

test('any catalogue reads the same from memory, from the database and from a plain list', async () => {
  const chance = random('views')
  const pick = <T>(from: readonly T[]) => from[Math.floor(chance() * from.length)] as T
  const words = ['Star', 'Ship', 'Éclair', 'Night', "Don't", 'Easter', 'Island', '2', '(1999)', 'Harbor', 'ハ']
  const genres = ['Drama', 'Action', 'Horror', 'Comedy', 'War', 'Kids']
  const name = () => Array.from({ length: 1 + Math.floor(chance() * 3) }, () => pick(words)).join(pick([' ', '-']))
  for (let round = 0; round < 12; round++) {
    const films = Array.from({ length: 60 }, (_, i) =>
      film(
        name(),
        { genres: [pick(genres)], ...(chance() < 0.7 && { year: 1975 + Math.floor(chance() * 50) }) },
        `${i}`,
      ),
    )
    const made: Catalog = {
      live: [],
      series: [],
      vod: Array.from({ length: 8 }, (): Category<Playable> => {
        const items = Array.from({ length: Math.floor(chance() * 20) }, () => pick(films))
        const category = { name: `${pick(genres)} ${name()}`, items }
        return chance() < 0.25 ? { ...category, adult: true } : category
      }),
    }
    const rows = made.vod.flatMap(({ items, adult }) => items.map(item => ({ item, adult: adult === true })))
    const distinct = (chosen: typeof rows) => [...new Set(chosen.map(({ item }) => titleId('vod', item)))]
    const query = normalizeSearchText(pick(words)).slice(0, 4)
    const found = distinct(rows.filter(({ item, adult }) => !adult && normalizeSearchText(item.name).includes(query)))
    const nineties = distinct(
      rows.filter(({ item, adult }) => !adult && Math.floor((item.metadata?.year ?? 0) / 10) === 199),
    )
    const answers = []
    for (const view of [memoryCatalogView(made), await stored(made, `random ${round}`)]) {
      expect(await view.count('vod')).toBe(distinct(rows).length)
      const hits = await view.search('vod', query, { adultUnlocked: false, limit: 1000 })
      expect(hits.map(({ item }) => titleId('vod', item)).sort()).toEqual([...found].sort())
      expect(await view.shelfCounts('vod', [{ years: [1990, 1999] }])).toEqual([nineties.length])
      answers.push({
        hits,
        shelves: await Promise.all(
          [{ genre: 9 }, { genre: 1 << 13 }, { season: 'easter', known: [] } as const].map(q => shelf(view, 'vod', q)),
        ),
        listings: await Promise.all(films.map(item => view.listings('vod', url(item)))),
      })
    }
    expect(answers[1]).toEqual(answers[0])
  }
})
