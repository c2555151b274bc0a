/*
 * Builds the two old files as text, moves them into a test database and reads the result back
 * through cachedMedia. The files are made so that their counts and stamps fit in some places and
 * not in others, which decides what arrives. In either case the old files end up emptied.
 */
import { expect, test } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { mediaItem } from '../../../test/mediaAtHand'
import { createCatalogStore } from '../../catalog/db/store'
import { migrateMediaCache } from './legacyCache'
import { cachedMedia } from './load'

const film = mediaItem('plex:a', 'film')
const episode = (id: string) => mediaItem('plex:a', id, 'episode')
/**
 * Only films has entries: one item and one recent title. The other libraries announce none, so
 * they take no lines from the catalog file.
 */
const library = (id: string, stamp: string) => ({
  connectionId: 'plex:a',
  library: { id, name: id, kind: id === 'films' ? 'movie' : 'series', stamp },
  items: id === 'films' ? 1 : 0,
  recent: id === 'films' ? 1 : 0,
  loadedAt: 5,
  checkedAt: 6,
})
const header = {
  version: 4,
  servers: [{ id: 'plex:a', provider: 'plex', name: 'Den' }],
  libraries: [library('films', '1'), library('shows', '2'), library('old shows', '3')],
  continue: 1,
}
/**
 * Carries a token, to show that it doesn't reach the database.
 */
const going = { name: 'film', artworkUrl: 'http://a?X-Plex-Token=t' }
/**
 * Three lines follow the header: the item and the recent title of films, then the one to continue.
 * That is the sum of all counts, 1 + 1 + 1.
 */
const catalogFile = [header, film, film, going].map(line => JSON.stringify(line)).join('\n')
/**
 * Each library announces one episode. That of old shows has stamp 2 where the catalog says 3,
 * shows fits, and the line of films is broken.
 */
const episodesFile = [
  ...[
    {
      version: 1,
      libraries: [
        ['old shows', '2'],
        ['shows', '2'],
        ['films', '1'],
      ].map(([libraryId, stamp]) => ({ connectionId: 'plex:a', libraryId, stamp, episodes: 1, loadedAt: 7 })),
    },
    episode('stale'),
    episode('current'),
  ].map(line => JSON.stringify(line)),
  '{broken',
].join('\n')

/**
 * Has no remove, so the migration has to overwrite the files instead.
 */
function cache(files: Record<string, string>) {
  const held = new Map(Object.entries(files))
  return {
    held,
    read: async (key: string) => held.get(key) ?? null,
    write: async (key: string, text: string) => void held.set(key, text),
  }
}

test('the old files move into the database, episodes as far as they fit and can be read', async () => {
  const store = createCatalogStore(openTestDatabase().db)
  const files = cache({ 'media-catalog': catalogFile, 'media-episodes': episodesFile })
  expect(await migrateMediaCache(store, files)).toBe(true)
  expect([...files.held.values()]).toEqual(['', ''])
  const media = await cachedMedia(store, { sign: url => url, withTitles: true })
  // The stale episode is read but not kept, so shows still gets the right line after it. The
  // broken last line costs neither the episodes before it nor the catalog.
  expect(media?.catalog.libraries.map(({ items, episodes }) => [items.length, episodes?.map(({ id }) => id)])).toEqual([
    [1, undefined],
    [0, ['current']],
    [0, undefined],
  ])
  // The sign function changes nothing here, so this is the address as it was stored.
  expect(media?.catalog.continue).toEqual([{ name: 'film', artworkUrl: 'http://a' }])
})

// Each change breaks one condition of the reader. A final newline, for instance, leaves 4 lines
// where the counts add up to 3.
test.each([
  ['another version', catalogFile.replace('"version":4', '"version":3')],
  ['a line too many', `${catalogFile}\n`],
  ['a broken line', catalogFile.replace(JSON.stringify(film), '{')],
  ['a library without an id', catalogFile.replace('"id":"films"', '"id":4')],
])('files of %s are removed', async (_, text) => {
  const store = createCatalogStore(openTestDatabase().db)
  const files = cache({ 'media-catalog': text })
  expect(await migrateMediaCache(store, files)).toBe(false)
  // There was no episodes file, and none is created by the clearing.
  expect([...files.held]).toEqual([['media-catalog', '']])
  expect(await cachedMedia(store, { sign: url => url })).toBeNull()
})
