import { expect, test } from 'vitest'
import { createInMemoryRecents, type Recent } from './recents'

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
