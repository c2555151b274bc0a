import { expect, test } from 'vitest'
import { answered, answerNow } from '../catalog/answer'
import type { CatalogView } from '../catalog/view'
import type { CatalogKind, Playable, Source } from '../live/records'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonFavorites, type Favorite, favoriteSourceKey, makeFavorite } from './favorites'
import { viewFavoriteChannels, viewFavorites } from './viewFavorites'

const xtream: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'joe', password: 'pw' }
const playlist: Source = { kind: 'm3u', playlist: 'http://a/list' }
const link = 'http://a/get.php?username=joe&password='
const film = 'kavri-media://plex%3A1/7'

test.each([
  [{ kind: 'm3u', playlist: 'abc' } as const, 'm3u:1a47e90b'],
  [{ kind: 'm3u', playlist: '' } as const, 'm3u:811c9dc5'],
  [{ kind: 'm3u', playlist: 'HTTP://a' } as const, expect.stringMatching(/^m3u:[0-9a-f]{8}$/)],
  [playlist, 'm3u:http://a/list'],
  [{ ...xtream, password: 'new' }, 'xtream:http://tv.example|joe'],
  [{ kind: 'm3u', playlist: 'http://a/get.php?username=joe&password=new' } as const, `m3u:${link}`],
])('the key of %j', (source, key) => expect(favoriteSourceKey(source)).toEqual(key))

test.each([
  { why: 'a playlist channel goes by its address', source: playlist, id: '1', url: 'http://a/1', itemId: 'http://a/1' },
  { why: 'a provider channel by its id', source: xtream, id: '1', url: 'http://a/1', itemId: '1' },
  { why: 'a media title by itself', source: xtream, id: film, url: 'http://a/1', itemId: film, sourceKey: 'media' },
])('$why', ({ source, id, url, itemId, sourceKey = favoriteSourceKey(source) }) => {
  const favorite = makeFavorite(source, { kind: 'vod', name: 'One', id, url, artworkUrl: '' })
  expect(favorite).toStrictEqual({ sourceKey, itemId, name: 'One', kind: 'vod', descriptor: { url } })
})

test('an item without an id cannot be saved', () => {
  expect(makeFavorite(xtream, { kind: 'series', name: 'One' })).toBeNull()
})

test('the heart adds first and takes away again, and a refresh keeps what identifies an entry', async () => {
  const favorites = createJsonFavorites(createMemoryPort())
  const one: Favorite = {
    sourceKey: 'demo',
    itemId: '1',
    name: 'One',
    kind: 'live',
    artworkUrl: 'http://a/1.png',
    adult: true,
  }
  const movie: Favorite = { sourceKey: 'media', itemId: film, name: 'Film', kind: 'vod' }
  await favorites.toggle(one)
  expect(await favorites.toggle(movie)).toEqual([movie, one])

  const { artworkUrl: _, adult: _unlocked, ...renamed } = { ...one, name: 'One HD' }
  // The same title under an older entry that named it by its address.
  const fresh = { ...movie, itemId: 'x', descriptor: { url: film }, name: 'Film (1999)' }
  expect(await favorites.refresh([renamed, fresh])).toStrictEqual([
    { ...movie, name: 'Film (1999)', descriptor: { url: film } },
    renamed,
  ])
  expect(await favorites.toggle(one)).toHaveLength(1)
})

test('hearts go with a provider that moved, and those of a playlist outlive its password', async () => {
  const one: Favorite = { sourceKey: 'demo', itemId: '1', name: 'One', kind: 'live' }
  const stored = [{ ...one, sourceKey: `m3u:${link}old` }, { ...one, itemId: '2' }, one]
  const favorites = createJsonFavorites(createMemoryPort(JSON.stringify(stored)))
  const sourceKey = `m3u:${link}`
  expect(await favorites.moveSource('demo', sourceKey)).toEqual([
    { ...one, sourceKey },
    { ...one, itemId: '2', sourceKey },
  ])
})

test('a refresh that brings nothing new leaves what is stored alone, damaged or not', async () => {
  const one: Favorite = { sourceKey: 'demo', itemId: '1', name: 'One', kind: 'live' }
  for (const text of [JSON.stringify([one]), '[{"sourceKey":"demo"']) {
    const port = createMemoryPort(text)
    await createJsonFavorites(port).refresh([one])
    expect(await port.read()).toBe(text)
  }
})

const channel = (name: string): Playable => ({ id: name, name, descriptor: { url: `http://a/${name}` } })
const lists = [
  { name: 'News', items: ['one', 'two'] },
  { name: 'XXX', adult: true as const, items: ['late', 'one'] },
]

/** The few readings that favourites make, over two lists of channels. */
function viewOfLists(): CatalogView {
  const places = lists.flatMap(({ items }, category) =>
    items.map((name, position) => ({ category, position, item: channel(name), adult: category === 1 })),
  )
  const view = {
    categories: () => lists.map(({ name, items, adult }) => ({ name, size: items.length, adult })),
    listings: (_: CatalogKind, url: string) => answered(places.filter(({ item }) => item.descriptor.url === url)),
    titlesByRef: (_: CatalogKind, refs: string[]) =>
      answered(refs.map(ref => ({ ref, item: channel(ref), plain: ref !== 'late' }))),
    firstListings: (_: CatalogKind, by: 'ref' | 'id', keys: string[], options: { plainOnly: boolean }) =>
      answered(
        [...keys].reverse().flatMap(key => {
          const place = places.find(
            ({ item, adult }) =>
              (by === 'ref' ? item.id : item.descriptor.url) === key && !(adult && options.plainOnly),
          )
          return place ? [{ key, category: place.category, position: place.position, item: place.item }] : []
        }),
      ),
  }
  return view as unknown as CatalogView
}

test.each([{ source: xtream }, { source: playlist }])('finds the favourites of $source.kind', ({ source }) => {
  const saved = (name: string) => makeFavorite(source, { ...channel(name), kind: 'live', url: `http://a/${name}` })
  const favorites = [saved('late'), saved('two'), saved('one')].filter(favorite => favorite !== null)
  const other: Favorite = { sourceKey: 'demo', itemId: 'one', name: 'One', kind: 'live' }

  const found = answerNow(viewFavorites(viewOfLists(), source, [other, ...favorites]))
  const [late, ...others] = favorites
  expect(found?.value.snapshots).toEqual([{ ...late, adult: true }, ...others])
  expect(found?.value.plain.map(({ name }) => name)).toEqual(['two', 'one'])

  const places = (unlocked: boolean) =>
    answerNow(viewFavoriteChannels(viewOfLists(), source, favorites, unlocked))?.value.map(({ item }) => item.name)
  expect(places(false)).toEqual(['two', 'one'])
  expect(places(true)).toEqual(['late', 'two', 'one'])
})
