import { expect, test } from 'vitest'
import type { Lineup } from '../../channels/lineup'
import { createJsonLineupStore } from '../../channels/lineupStore'
import { createJsonFavorites } from '../../household/favorites'
import { createJsonLibraryChoice } from '../../household/libraryChoice'
import { createJsonPersonalSources } from '../../household/sources'
import { createJsonSportsSettings } from '../../sports/settings'
import { createJsonStore } from './jsonStore'
import { createMemoryPort } from './ports'

/** A port whose next readings fail, as a key store does right after the TV starts. */
function flakyPort(stored: unknown, failures: number) {
  const port = createMemoryPort(JSON.stringify(stored))
  let left = failures
  return {
    write: port.write,
    read: () => (left-- > 0 ? Promise.reject(new Error('key store locked')) : port.read()),
    stored: async () => JSON.parse((await port.read()) ?? 'null'),
  }
}

test('two quick changes never lose one another', async () => {
  const choice = createJsonLibraryChoice(createMemoryPort())
  await Promise.all([
    choice.set('plex:1', ['a', 'b', 'a']),
    choice.set('jellyfin:1', ['c']),
    choice.set('plex:2', null),
  ])
  expect(await choice.get()).toEqual({ 'plex:1': ['a', 'b'], 'jellyfin:1': ['c'] })
})

test('a change that fails reaches its caller and does not hold up the next', async () => {
  const port = flakyPort([], 1)
  const sources = createJsonPersonalSources(port)
  const [first, second] = await Promise.allSettled([
    sources.save({ kind: 'm3u', playlist: 'http://a' }),
    sources.save({ kind: 'm3u', playlist: 'http://b' }),
  ])
  expect([first?.status, second?.status]).toEqual(['rejected', 'fulfilled'])
  expect(await sources.list()).toMatchObject([{ source: { playlist: 'http://b' } }])
})

test('a heart pressed while the store cannot be read costs no other favourite', async () => {
  const old = { sourceKey: 'demo', itemId: '1', name: 'One', kind: 'live' as const }
  const port = flakyPort([old], 2)
  const favorites = createJsonFavorites(port)
  await expect(favorites.list()).rejects.toThrow()
  await expect(favorites.toggle({ ...old, itemId: '2' })).rejects.toThrow()
  expect(await favorites.toggle({ ...old, itemId: '2' })).toHaveLength(2)
})

test('settings that were not read keep all that the viewer did not change', async () => {
  const port = flakyPort({ hideScores: true, leagues: { epl: true, nfl: false } }, 1)
  const store = createJsonSportsSettings(port)
  const shown = await store.get()
  expect(shown.hideScores).toBe(false)

  // The screen goes on from what it was answered, one change after the other.
  const laLiga = { ...shown, leagues: { ...shown.leagues, laliga: true } }
  await store.set(laLiga)
  await store.set({ ...laLiga, enabled: false })
  await store.set({ ...laLiga, enabled: true })
  const kept = { enabled: true, hideScores: true, leagues: { epl: true, nfl: false, laliga: true } }
  expect(await port.stored()).toMatchObject(kept)

  // Once read, a whole value counts again.
  await store.set({ ...(await store.get()), hideScores: false })
  expect(await port.stored()).toMatchObject({ hideScores: false })
})

test('nothing is written while the stored value stays unreadable', async () => {
  const port = flakyPort({ hideScores: true }, 2)
  const store = createJsonSportsSettings(port)
  await expect(store.set({ ...(await store.get()), enabled: false })).rejects.toThrow('key store locked')
  expect(await port.stored()).toEqual({ hideScores: true })
})

test('a whole list that was not read keeps its stored entries', async () => {
  type Timer = { id: string; title: string }
  const port = flakyPort([{ id: 'a', title: 'News' }], 1)
  const timers = createJsonStore<Timer[]>(port, stored => (Array.isArray(stored) ? stored : []))
  expect(await timers.get()).toEqual([])
  await timers.set([{ id: 'b', title: 'Film' }])
  await timers.set([
    { id: 'b', title: 'Long film' },
    { id: 'c', title: 'Match' },
  ])
  await timers.set([{ id: 'c', title: 'Match' }])
  expect(await port.stored()).toEqual([
    { id: 'a', title: 'News' },
    { id: 'c', title: 'Match' },
  ])
})

test('what was made because nothing could be read does not replace what is stored', async () => {
  const lineup: Lineup = {
    seed: 'old',
    enabled: true,
    count: 1,
    order: 'binge',
    commercialLibraries: [],
    breaksInside: false,
    channels: [],
    editedAt: 1,
  }
  const port = flakyPort({ version: 1, lineup }, 1)
  const store = createJsonLineupStore({ read: port.read, write: (_, text) => port.write(text) })
  expect(await store.get()).toBeNull()
  const made: Lineup = { ...lineup, seed: 'new', count: 50 }
  await store.set(made)
  await store.set({ ...made, enabled: false })
  expect(await store.get()).toEqual({ ...lineup, enabled: false })
})
