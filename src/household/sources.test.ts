import { expect, test } from 'vitest'
import type { Source } from '../live/records'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonPersonalSources, offeredSource } from './sources'

const xtream: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'joe', password: 'pw' }
const playlist: Source = { kind: 'm3u', playlist: 'http://a/list' }

test('a source is kept once, under the id it got first', async () => {
  const sources = createJsonPersonalSources(createMemoryPort())
  const [first, again, other] = await Promise.all([
    sources.save(playlist),
    sources.save({ ...playlist }),
    sources.save({ ...playlist, playlist: 'http://a/list/' }),
  ])
  expect(again).toEqual(first)
  expect(await sources.list()).toEqual([first, other])
  await sources.remove(first.id)
  expect(await sources.list()).toEqual([other])
})

test.each([
  { why: 'still assigned', chosen: xtream, assigned: [xtream], offered: xtream },
  { why: 'assigned with a new password', chosen: xtream, assigned: [{ ...xtream, password: 'new' }], offered: null },
  { why: 'a personal source', chosen: playlist, assigned: [xtream], offered: playlist },
  { why: 'media servers only', chosen: { kind: 'media' } as const, assigned: [], offered: { kind: 'media' } },
])('the chosen source is reopened: $why', ({ chosen, assigned, offered }) => {
  expect(offeredSource(chosen, assigned, [{ id: 'a', source: playlist }], [])).toEqual(offered)
})
