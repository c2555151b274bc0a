import { expect, test } from 'vitest'
import type { Source } from '../live/records'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonPersonalSources, offeredSource } from './sources'

const xtream: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'joe', password: 'pw' }
const renewed: Source = { ...xtream, password: 'new' }
const playlist: Source = { kind: 'm3u', playlist: 'http://a/list' }
const link = (password: string): Source => ({
  kind: 'm3u',
  playlist: `http://a/get.php?username=joe&password=${password}`,
})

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
  const { id } = await sources.save(xtream)
  await sources.save(renewed)
  expect(await sources.list()).toEqual([other, { id, source: renewed }])
})

test.each([
  { why: 'still assigned', chosen: xtream, assigned: [xtream], offered: xtream },
  { why: 'assigned with a new password', chosen: xtream, assigned: [renewed], offered: renewed },
  { why: 'assigned with both passwords', chosen: xtream, assigned: [renewed, xtream], offered: xtream },
  { why: 'a link with a new password', chosen: link('old'), assigned: [link('new')], offered: link('new') },
  { why: 'a link with another token', chosen: link('a&token=1'), assigned: [link('a&token=2')], offered: null },
  { why: 'another user', chosen: xtream, assigned: [{ ...xtream, username: 'ann' }], offered: null },
  { why: 'a personal source', chosen: playlist, assigned: [xtream], offered: playlist },
  { why: 'media servers only', chosen: { kind: 'media' } as const, assigned: [], offered: { kind: 'media' } },
])('the chosen source is reopened: $why', ({ chosen, assigned, offered }) => {
  expect(offeredSource(chosen, assigned, [{ id: 'a', source: playlist }], [])).toEqual(offered)
})
