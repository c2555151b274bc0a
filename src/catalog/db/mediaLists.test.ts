/*
 * These tests run the media shelves of a real store over a test database. Most build a list, merge
 * changes into it and compare what the resulting generation shows with what a plain array would
 * hold. Others put or commit shelves and then count the rows left in the tables, since that is
 * where a wrong clean-up shows. Where timing or failure matters, the native database is wrapped so
 * that one call is slow or rejects.
 */
import { expect, test } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { random } from '../../live/random'
import { sqlDatabaseOver } from './database'
import type { MediaListRef, MediaRow } from './mediaGenerations'
import type { MediaShelfStore, StoredShelf } from './mediaLists'
import type { MediaChange } from './mediaMerge'
import { createCatalogStore } from './store'

/**
 * The id is the first word of the title, so 'b' and 'b 3' are the same film under two titles.
 * `version` changes nothing but the item text.
 */
const film = (title: string, version = 1): MediaRow => ({
  connectionId: 'plex',
  id: title.split(' ')[0] ?? '',
  kind: 'movie',
  title,
  item: JSON.stringify([title, version]),
})
const episode = (show: string, season?: number, number?: number, version = 1): MediaRow => ({
  connectionId: 'plex',
  id: `${show} ${season} ${number}`,
  kind: 'episode',
  title: 'Pilot',
  show,
  showTitle: show,
  ...(season !== undefined && { season }),
  ...(number !== undefined && { episode: number }),
  item: JSON.stringify([show, season, number, version]),
})

/**
 * Answers the index of the first title that is greater, or the end: 'b' goes to 1 in ['a', 'c'].
 */
const byTitle = (titles: readonly string[], title: string) => {
  const index = titles.findIndex(other => other > title)
  return index < 0 ? titles.length : index
}
const change = (changes: MediaRow[], more: Partial<MediaChange> = {}): MediaChange => ({
  changes,
  insertAt: byTitle,
  ...more,
})
const shelf = (items: MediaListRef, libraryId = 'films', connectionId = 'plex'): StoredShelf => ({
  connectionId,
  libraryId,
  info: '{}',
  items,
  episodes: null,
})

function open() {
  const opened = openTestDatabase()
  // Counts in the table itself, past the store, so rows that no generation shows are counted too.
  const count = (table: string) => (opened.sqlite.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get() as number) ?? 0
  return { ...opened, media: createCatalogStore(opened.db).media, count }
}

/**
 * Rows are stored in the order given, nothing sorts them here.
 */
async function build(media: MediaShelfStore, rows: MediaRow[]): Promise<MediaListRef> {
  const list = await media.beginList()
  await list.add(rows)
  return list.finish()
}

const ids = async (media: MediaShelfStore, { generation }: MediaListRef) =>
  (await media.lean(generation, Number.NEGATIVE_INFINITY, 10_000)).map(({ id }) => id)

test('any run of changes leaves the list that a plain sort would, and earlier generations as they were', async () => {
  const { media, count, db } = open()
  const chance = random('media lists')
  const letters = 'abcdefghijklmnopqrstuvwxyz'.split('')
  const pick = () => letters.filter(() => chance() < 0.2)
  // The model to compare with: what the list should hold, by id.
  let held = new Map<string, MediaRow>()
  let list = await build(media, [])
  const earlier: { list: MediaListRef; items: string[] }[] = []
  for (let round = 0; round < 60; round++) {
    // About a fifth of the letters change in a round. Some get a number after the letter, which
    // gives the same id a new title and so a new place.
    const changes = pick().map(id =>
      film(`${id}${chance() < 0.3 ? ` ${Math.floor(chance() * 9)}` : ''}`, Math.floor(chance() * 3)),
    )
    const removed = pick()
    const next = new Map([...held].filter(([id]) => !removed.includes(id)))
    // Set after the removed ones are left out, so a title that is both removed and changed stays.
    for (const row of changes) next.set(row.id, row)
    // Now and then from a generation that is no longer the newest.
    const usesOld = chance() < 0.1 && earlier.length > 0
    // Odd rounds name what is gone, even rounds name all that is there. Both must lead to the same
    // list.
    list = await media.merge(list, change(changes, round % 2 ? { removed } : { present: [...next.keys()] }))
    held = next
    const items = await media.items(list.generation, 0, 100)
    const sorted = [...held.values()].sort((a, b) => (a.title < b.title ? -1 : 1)).map(({ item }) => item)
    expect(items).toEqual(sorted)
    expect(list.count).toBe(held.size)
    if (usesOld) {
      // The current list is pushed further down, so the last entry is the one this round started
      // from. The copy must start from its rows, and 'zz' sorts behind all other titles.
      const old = earlier.at(-1) as (typeof earlier)[number]
      const copy = await media.merge(old.list, change([film('zz')]))
      expect(await media.items(copy.generation, 0, 100)).toEqual([...old.items, film('zz').item])
    }
    earlier.push({ list, items })
  }
  // Checked after all rounds, as a later merge could have spoiled what an early generation shows.
  for (const old of earlier) expect(await media.items(old.list.generation, 0, 100)).toEqual(old.items)
  // The next run has none of them in the making.
  await createCatalogStore(db).media.commit([shelf(list)], { keepConnections: [] })
  // A second store over the same database has no open generations to spare, so only the committed
  // one is left, with no row more than it shows.
  expect(count('media_lists')).toBe(1)
  expect(count('media_items')).toBe(list.count)
})

test('nothing new makes no generation, and a change without a new title stays in its place', async () => {
  const { media } = open()
  const list = await build(
    media,
    ['b', 'a', 'c'].map(title => film(title)),
  )
  // `toBe` asks for the very same reference. The change is all old news: 'a' is as it was, 'x' was
  // never there, and nothing is missing from `present`.
  expect(await media.merge(list, change([film('a')], { removed: ['x'], present: ['a', 'b', 'c'] }))).toBe(list)
  // Both ids come twice, but each may stand in the list only once: 3 rows and the new 'd' make 4.
  const repeated = [film('a', 2), film('d'), film('a', 3), film('d')]
  const merged = await media.merge(list, change(repeated))
  expect([merged.count, await ids(media, merged)]).toEqual([4, ['b', 'a', 'c', 'd']])
})

test('a list is cut from its end', async () => {
  const { media } = open()
  const list = await build(
    media,
    ['a', 'c', 'e'].map(title => film(title)),
  )
  // The five titles would be a to e, and the cap of 3 drops 'd' and 'e', one new and one old.
  const cut = await media.merge(list, change([film('b'), film('d')], { cap: 3 }))
  expect([cut.count, await ids(media, cut)]).toEqual([3, ['a', 'b', 'c']])
})

test('episodes stand by show, season and number, unnumbered ones last', async () => {
  const { media } = open()
  const list = await build(media, [episode('Harbor', 1, 1), episode('Harbor', 2, 1), episode('Ledger', 1, 1)])
  const added = [
    episode('Harbor', 1, 2),
    episode('Harbor', 3),
    episode('Kepler', 1, 1),
    episode('Harbor', 0, 1),
    episode('Zoo', 1, 1),
  ]
  const merged = await media.merge(list, change(added, { episodes: true }))
  expect(await ids(media, merged)).toEqual([
    'Harbor 0 1',
    'Harbor 1 1',
    'Harbor 1 2',
    'Harbor 2 1',
    'Harbor 3 undefined',
    'Kepler 1 1',
    'Ledger 1 1',
    'Zoo 1 1',
  ])
  // The same id with other numbers has to move: it now stands behind season 2, episode 1.
  const renumbered = { ...episode('Harbor', 2, 5), id: 'Harbor 1 1' }
  expect((await ids(media, await media.merge(merged, change([renumbered], { episodes: true })))).slice(0, 4)).toEqual([
    'Harbor 0 1',
    'Harbor 1 2',
    'Harbor 2 1',
    'Harbor 1 1',
  ])
})

test('where no number is left between two rows, all are given fresh ones', async () => {
  const { media } = open()
  let list = await build(media, [film('a'), film('z')])
  // Puts every new title right behind the first one, so the room between the same two places gets
  // used up.
  const second = (titles: readonly string[]) => Math.min(1, titles.length)
  for (let i = 0; i < 80; i++) list = await media.merge(list, { changes: [film(`m${i}`)], insertAt: second })
  const all = await ids(media, list)
  expect(all.slice(0, 3)).toEqual(['a', 'm79', 'm78'])
  expect(all).toHaveLength(82)
})

test('what no shelf refers to goes, once nobody holds it', async () => {
  const { media, count } = open()
  const old = await build(media, [film('a')])
  await media.put(shelf(old))
  // Generation 0 stands for no list and must not make the hold fail.
  const release = await media.hold([old.generation, 0])
  const next = await media.merge(old, change([film('b')], { removed: ['a'] }))
  await media.put(shelf(next))
  // The put has run its clean-up by now, and only the hold has kept the old list.
  expect(await ids(media, old)).toEqual(['a'])
  release?.()
  // A second call must change nothing, or it would end a hold of somebody else.
  release?.()
  // The release starts a clean-up without anyone waiting for it. This read gives it time to
  // finish.
  await media.state('a turn later')
  expect([count('media_lists'), count('media_items')]).toEqual([1, 1])
  expect(await ids(media, next)).toEqual(['b'])
  expect(await media.hold([old.generation])).toBeNull()
  const unfinished = await media.beginList()
  // A list without a count is not finished and can't be held, even though its row is stored.
  expect(await media.hold([unfinished.generation])).toBeNull()
})

test('what is being removed just now can no longer be held', async () => {
  const { native } = open()
  const slow = sqlDatabaseOver({
    ...native,
    async batch(sqls, ...rest) {
      // Only the batch that removes unused generations is slowed down, which leaves a gap to ask
      // for a hold in.
      if (sqls.some(sql => sql.startsWith('DELETE FROM media_lists WHERE generation NOT IN'))) {
        await new Promise(resolve => setTimeout(resolve, 5))
      }
      return native.batch(sqls, ...rest)
    },
  })
  const { media } = createCatalogStore(slow)
  const old = await build(media, [film('a')])
  await media.put(shelf(old))
  // Not awaited: the hold below has to come while this put is still cleaning up.
  const putting = media.put(shelf(await build(media, [film('b')])))
  await new Promise(resolve => setTimeout(resolve, 1))
  expect(await media.hold([old.generation])).toBeNull()
  await putting
})

test('a shelf put while all are replaced is not lost', async () => {
  const { media } = open()
  const list = await build(media, [])
  const shelves = ['films', 'series', 'music'].map(library => shelf(list, library))
  // The commit has read the stored shelves before the others are put. Without turns its
  // replacement would wipe them out.
  await Promise.all([
    media.commit(shelves.slice(0, 1), { keepConnections: ['plex'] }),
    ...shelves.slice(1).map(media.put),
  ])
  expect((await media.shelves()).map(({ libraryId }) => libraryId)).toEqual(['films', 'series', 'music'])
})

test('shelves follow the order of their connections, and some stay where none is given', async () => {
  const { media } = open()
  const list = await build(media, [])
  const of = (connection: string, library: string) => shelf(list, library, connection)
  await media.commit([of('a', '1'), of('c', '1'), of('b', '1')], { keepConnections: [], state: { seen: 'yes' } })
  // 'a1' goes, since its connection is neither kept nor is that library given again. 'c1' is kept
  // but has no place in `connections`, so it stands last.
  await media.commit([of('a', '2'), of('b', '1')], { keepConnections: ['c', 'b'], connections: ['b', 'a'] })
  expect((await media.shelves()).map(s => s.connectionId + s.libraryId)).toEqual(['b1', 'a2', 'c1'])
  expect(await media.state('seen')).toBe('yes')
})

test('one busy moment does not end the making of lists', async () => {
  const { native } = open()
  let busy = false
  const moody = sqlDatabaseOver({
    ...native,
    all: (...args) => (busy ? Promise.reject(new Error('busy')) : native.all(...args)),
  })
  const { media } = createCatalogStore(moody)
  await media.shelves()
  busy = true
  // The second number builds on the first, so one failed read rejects both.
  await expect(Promise.all([media.beginList(), media.beginList()])).rejects.toThrow('busy')
  busy = false
  const lists = await Promise.all([media.beginList(), media.beginList()])
  // The failed attempts used up no numbers.
  expect(lists.map(({ generation }) => generation)).toEqual([1, 2])
})
