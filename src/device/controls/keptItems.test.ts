/*
 * Runs kept items through keptItems against one small catalogue and a second view of it that hides
 * and locks categories by name. Each case of the table hands over a single item and looks at the
 * adult flag that comes back. The last test passes the same view twice, so that only the
 * catalogue's own adult flags count.
 */
import { expect, test } from 'vitest'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Playable } from '../../live/records'
import { withCategoryControls } from './controlledView'
import { type KeptItem, keptItems } from './keptItems'

const channel = (name: string): Playable => ({ name, descriptor: { url: name } })
/**
 * The overlaps matter: 'both' stands in a plain and an adult category, and of two series named
 * Gone one is in a hidden category.
 */
const base = memoryCatalogView({
  live: [
    { name: 'Plain', items: ['plain', 'both'].map(channel) },
    { name: 'Adult', adult: true, items: ['adult', 'both'].map(channel) },
    { name: 'Hidden', items: ['hidden'].map(channel) },
    { name: 'Locked', items: ['locked'].map(channel) },
  ],
  vod: [],
  series: [
    { name: 'Hidden', items: [{ name: 'Gone', seriesId: '1' }] },
    { name: 'Locked', items: [{ name: 'Show', seriesId: '2' }] },
    { name: 'Plain', items: [{ name: 'Gone', seriesId: '3' }] },
  ],
})
const controlled = withCategoryControls(base, (_, { name, adult }) => ({
  hidden: name === 'Hidden',
  locked: name === 'Locked' || adult === true,
}))
const live = (url: string, adult = false): KeptItem => ({ kind: 'live', descriptor: { url }, adult })
/**
 * Without a seriesId the series is found by name alone. With '2' and the show Elsewhere, the id
 * leads to Show, the names differ, and the lookup falls back to the name.
 */
const episode = (show: string, { url = 'e', ...place } = {} as { url?: string; seriesId?: string }): KeptItem => ({
  kind: 'series',
  descriptor: { url },
  adult: false,
  episode: { show, ...place },
})

test.each([
  { what: 'a plain channel that was locked once', item: live('plain', true), adult: false },
  { what: 'one that is listed in a plain category too', item: live('both'), adult: false },
  { what: 'one that was locked since', item: live('locked'), adult: true },
  { what: 'one that was hidden since', item: live('hidden'), adult: undefined },
  { what: 'one of another source', item: live('elsewhere', true), adult: true },
  { what: 'an episode of a series that was locked since', item: episode('Show'), adult: true },
  { what: 'an episode of a hidden series', item: episode('Gone'), adult: undefined },
  {
    what: 'an episode of a media server, with a hidden namesake',
    item: episode('Gone', { url: 'kavri-media://a/1' }),
    adult: false,
  },
  { what: 'an episode of a series with a hidden namesake', item: episode('Gone', { seriesId: '3' }), adult: false },
  { what: 'an episode from a provider that counts alike', item: episode('Elsewhere', { seriesId: '2' }), adult: false },
  { what: 'an episode of an unknown series', item: episode('Elsewhere'), adult: false },
])('$what', async ({ item, adult }) => {
  // A dropped item leaves an empty list, so undefined here means hidden, not unlocked.
  expect((await keptItems(base, controlled, [item]))[0]?.adult).toBe(adult)
})

// The item was kept with adult false, and its only category is flagged adult, so a changed copy
// comes back. The plain one needs no change and must stay the very same object.
test('an adult channel watched while it was unlocked asks again, though nothing is controlled any more', async () => {
  const items = [live('plain'), live('adult')]
  const checked = await keptItems(base, base, items)
  expect(checked).toEqual([live('plain'), live('adult', true)])
  expect(checked[0]).toBe(items[0])
})
