import { describe, expect, test } from 'vitest'
import type { Source } from '../live/records'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonPersonalSources, offeredSource, sourcesOfNow } from './sources'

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

describe('of two logins for one provider', () => {
  const login = (password: string): Source => ({ ...xtream, password })
  const says = (...passwords: string[]) => ({ site: passwords.map(login) })
  const opens = (password: string) => ({ opened: login(password) })
  const typed = [says('old'), opens('typed')]

  test.each<{ when: string; happens: Partial<{ site: Source[]; opened: Source }>[]; counts: string }>([
    { when: 'the one typed here is newer', happens: typed, counts: 'typed' },
    { when: 'the site names another', happens: [...typed, says('new')], counts: 'new' },
    { when: 'the site named none at first', happens: [says(), opens('typed'), says('new')], counts: 'new' },
    { when: 'the site follows, and goes on', happens: [...typed, says('typed'), says('new')], counts: 'new' },
    { when: 'the site follows, and goes back', happens: [...typed, says('typed'), says('old')], counts: 'old' },
    { when: 'the site goes on, and back', happens: [...typed, says('new'), says('old')], counts: 'old' },
    { when: 'the site is without it for a while', happens: [...typed, says(), says('old')], counts: 'typed' },
    { when: 'the site knows both', happens: [...typed, says('old', 'typed')], counts: 'typed' },
    { when: 'the site names one more', happens: [...typed, says('old', 'more')], counts: 'more' },
    { when: 'the television went on with the site’s', happens: [...typed, says('new'), opens('new')], counts: 'new' },
    { when: 'the site’s is chosen again', happens: [...typed, opens('old')], counts: 'old' },
    { when: 'the typed one is chosen again', happens: [...typed, opens('old'), opens('typed')], counts: 'typed' },
  ])('$counts counts where $when', async ({ happens, counts }) => {
    const sources = createJsonPersonalSources(createMemoryPort())
    await sources.save(login('typed'))
    let assigned: Source[] = []
    for (const { site = assigned, opened = null } of happens) {
      assigned = site
      await sources.hear(assigned, opened)
    }
    const personal = await sources.list()
    expect(sourcesOfNow(assigned, personal)[0]).toEqual(login(counts))
    // Whatever was open before goes on with it.
    const offered = ['typed', 'gone'].map(open => offeredSource(login(open), assigned, personal, []))
    expect(offered).toEqual([login(counts), login(counts)])
  })

  test('that an older version kept, the one that is watched goes on, and else the site’s', async () => {
    const sources = createJsonPersonalSources(createMemoryPort())
    await sources.save(login('typed'))
    const personal = await sources.hear([login('site')], null)
    const offered = ['typed', 'site', 'gone'].map(chosen => offeredSource(login(chosen), [login('site')], personal, []))
    expect(offered).toEqual([login('typed'), login('site'), login('site')])
  })
})
