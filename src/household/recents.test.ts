import { expect, test } from 'vitest'
import { memoryCatalogView } from '../catalog/memoryView'
import type { Source } from '../live/records'
import { favoriteSourceKey } from './favorites'
import { besideSource, createInMemoryRecents, followRecents, playableNow, type Recent } from './recents'

const played = (n: number, name = `Channel ${n}`): Recent => ({
  name,
  descriptor: { url: `http://a/${n}` },
  kind: 'live',
  adult: false,
})

test('keeps the twenty played last, each once and under its newest name', async () => {
  const recents = createInMemoryRecents()
  await Promise.all(Array.from({ length: 21 }, (_, n) => recents.record(played(n))))
  const withLogin = { ...played(5, 'Renamed'), descriptor: { url: 'http://a/5', headers: { Authorization: 'x' } } }
  await recents.record(withLogin)
  const list = await recents.list()
  expect(list).toHaveLength(20)
  expect(list.slice(0, 2)).toStrictEqual([played(5, 'Renamed'), played(20)])
  expect(list.at(-1)).toEqual(played(1))
})

const provider: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'ann', password: 'new' }
const playlist: Source = { kind: 'm3u', playlist: 'http://list.example/get.php?username=ann&password=new' }

test.each([
  { what: 'an entry from before sources were noted', url: 'http://tv.example/live/ann/old/1.ts', of: provider },
  {
    what: 'a film',
    url: 'http://tv.example/movie/ann/old/1.mkv',
    of: provider,
    sourceKey: favoriteSourceKey(provider),
  },
])('what was watched plays with the login of now: $what', async ({ url, of, sourceKey }) => {
  const recents = createInMemoryRecents()
  const now = url.replace('old', 'new')
  await recents.record({ ...played(1), descriptor: { url }, ...(sourceKey && { sourceKey }) })
  const expected = [{ ...played(1), descriptor: { url: now }, sourceKey: favoriteSourceKey(of) }]
  expect(playableNow([provider, playlist], await recents.list())).toEqual(expected)
  // Watched again, it is still one entry.
  await recents.record({ ...played(1), descriptor: { url: now } })
  expect(playableNow([provider, playlist], await recents.list())).toEqual(expected)
})

test('what was watched of a playlist plays from the addresses that its catalogue has now', async () => {
  const at = (password: string, n: number) => ({ url: `http://list.example:80/ann/${password}/${n}` })
  const recents = createInMemoryRecents()
  await recents.record({ ...played(1, 'News'), descriptor: at('old', 1) })
  await recents.record({ ...played(2, 'Own password'), descriptor: at('own', 2) })
  const items = [
    { name: 'News', descriptor: at('new', 1) },
    { name: 'News', descriptor: at('new', 7) },
    { name: 'Own password', descriptor: at('own', 2) },
  ]
  const view = memoryCatalogView({ live: [{ name: 'All', items }], vod: [], series: [] })
  await recents.follow(await followRecents(view, playlist, await recents.list()))
  const now = playableNow([playlist], await recents.list())
  expect(now.map(({ descriptor }) => descriptor)).toEqual([at('own', 2), at('new', 1)])
})

test('a channel keeps its id only beside the provider that gave it', () => {
  const one = { ...played(1), sourceKey: favoriteSourceKey(provider), channelId: '1' }
  expect(besideSource(provider, one)).toBe(one)
  expect(besideSource(playlist, one)).not.toHaveProperty('channelId')
})
