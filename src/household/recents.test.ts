import { expect, test } from 'vitest'
import { besideSource, createInMemoryRecents, type Recent } from './recents'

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

test('a channel keeps its id only beside the provider that gave it', () => {
  const one = { ...played(1), descriptor: { url: 'http://tv.example:80/live/ann/old-password/1.ts' }, channelId: '1' }
  const login = { kind: 'xtream', username: 'ann', password: 'new-password' } as const
  expect(besideSource({ ...login, baseUrl: 'http://tv.example:80' }, one)).toBe(one)
  for (const source of [{ ...login, baseUrl: 'http://tv.example:8080' }, { kind: 'demo' } as const]) {
    expect(besideSource(source, one)).not.toHaveProperty('channelId')
  }
})
