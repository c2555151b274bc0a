/*
 * Runs the catalogue store against a real test database and checks what it shows, keeps and clears
 * while catalogues are loaded, overtaken or broken off. Most tests load small film lists through a
 * writer (begin, write, commit) and then read pages, counts or the generations left in `titles`.
 * Failures and delays are made by wrapping the native module's calls and building a second store
 * over the wrapped one. Since the database outlives each store object, a new store over the same
 * one plays the part of a restart.
 */
import { describe, expect, test } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import type { Category, Playable } from '../../live/records'
import type { CatalogDatabaseModule } from '../../platform/native'
import type { CatalogItem } from '../titles'
import { sqlDatabaseOver } from './database'
import { openCatalogStore } from './open'
import { createCatalogStore } from './store'
import type { CatalogWriter } from './writer'

/**
 * Name and id are the same, so equal names mean the same title.
 */
const film = (name: string): Playable => ({ name, id: name, descriptor: { url: `http://tv.example/${name}` } })
const films = (...names: string[]): Category<Playable>[] => [{ name: 'Films', items: names.map(film) }]

/**
 * Writes films only and passes on the answer of `commit`: true when the catalogue changed, false
 * when just its time was renewed.
 */
async function load(store: ReturnType<typeof createCatalogStore>, categories: Category[], atMs = 1): Promise<boolean> {
  const writer = await store.begin('a')
  await writer.write('vod', categories)
  return writer.commit(atMs)
}

function open() {
  const opened = openTestDatabase()
  const names = async (store: ReturnType<typeof createCatalogStore>) =>
    (await store.page('a', 'vod', 0, 0, 100)).map(({ name }) => name)
  // Asks the table directly, past the store, so that generations no longer shown are seen too.
  const generations = () => {
    const rows = opened.sqlite.prepare('SELECT DISTINCT generation FROM titles ORDER BY generation').raw().all()
    return (rows as number[][]).flat()
  }
  return { ...opened, store: createCatalogStore(opened.db), names, generations }
}

test('the same rows keep their generation and only renew its time', async () => {
  const { store, generations } = open()
  expect(await load(store, films('One', 'Two'), 1)).toBe(true)
  // This load uses up number 2 although its rows don't stay, which is why the next change is shown
  // as generation 3.
  expect(await load(store, films('One', 'Two'), 2)).toBe(false)
  expect(await store.shown('a')).toEqual({ generation: 1, loadedAtMs: 2 })
  expect(await load(store, films('One', 'Three'), 3)).toBe(true)
  expect(await store.shown('a')).toEqual({ generation: 3, loadedAtMs: 3 })
  // A view may still be reading what was shown before.
  expect(generations()).toEqual([1, 3])
  // Old rows go when the next writer begins, not when a commit replaces them.
  await store.begin('a')
  expect(generations()).toEqual([3])
})

test('a page reads on from its catalogue through any number of refreshes, and a restart clears it', async () => {
  const { store, db, generations } = open()
  await load(store, films('One', 'Two'))
  const page = { key: 'a', generation: 1 }
  // The page is held twice and only one hold is ended below, so generation 1 has to stay.
  const ends = [store.keep(page), store.keep(page)]
  for (const name of ['Three', 'Four', 'Five']) await load(store, films(name))
  ends[0]?.()
  await load(store, films('Six'))
  expect((await store.page(page, 'vod', 0, 1, 40)).map(({ name }) => name)).toEqual(['Two'])
  // Loads of Three to Six made generations 2 to 5. Beginning the last one cleared 3, as 4 was
  // shown by then; 4 itself waits for the next writer, and 1 is still held.
  expect(generations()).toEqual([1, 4, 5])
  // A new store knows of no holds, so only what is shown remains.
  await createCatalogStore(db).begin('a')
  expect(generations()).toEqual([5])
})

// Each case is loaded over One and Two. The empty category changes no title row, so the categories
// themselves must count in the comparison.
test.each<[string, Category<Playable>[]]>([
  ['an item less', films('One')],
  ['another order', films('Two', 'One')],
  ['another category name', [{ name: 'Movies', items: films('One', 'Two')[0]?.items ?? [] }]],
  ['an empty category more', [...films('One', 'Two'), { name: 'More', items: [] }]],
  ['nothing at all', []],
])('%s is a change', async (_, changed) => {
  const { store } = open()
  await load(store, films('One', 'Two'))
  expect(await load(store, changed)).toBe(true)
})

describe('a writer that came too late', () => {
  test.each<[string, (store: ReturnType<typeof createCatalogStore>) => Promise<unknown>]>([
    ['by a newer one', store => store.begin('a')],
    ['by the removal of its source', store => store.drop('a')],
  ])('%s says so, and leaves what is there alone', async (_, overtake) => {
    const { store } = open()
    const old = await store.begin('a')
    await old.write('live', [])
    await overtake(store)
    await expect(old.write('vod', films('Old'))).rejects.toMatchObject({ kind: 'superseded' })
    // Giving up after the refusal must not throw, and the writer is then finished for good.
    await old.abandon()
    await expect(old.commit(1)).rejects.toMatchObject({ kind: 'finished' })
  })

  // Each step of the old writer is held up until a new one has written its rows.
  test.each<[string, (writer: CatalogWriter) => Promise<unknown>, (sql: string) => boolean]>([
    ['finds its rows unchanged', writer => writer.commit(2), sql => sql.includes('AS same')],
    ['is given up', writer => writer.abandon(), sql => sql.startsWith('INSERT INTO titles')],
  ])('%s: the newer rows stay', async (_, end, isHeld) => {
    const { native, names } = open()
    // The promise below runs its function at once, so `release` is the real one before anything
    // can call it.
    let release = () => {}
    let holding = false
    const held = new Promise<void>(resolve => {
      release = resolve
    })
    const slow: CatalogDatabaseModule = {
      ...native,
      async all(sql, ...rest) {
        // The database answers first and only the answer is held back, so the old writer goes on
        // with what was true before the newer one wrote.
        const answer = await native.all(sql, ...rest)
        if (holding && isHeld(sql)) await held
        return answer
      },
      async batch(sqls, ...rest) {
        // Noted before the call, so a batch sent while `holding` was on is held even if the flag
        // changes meanwhile.
        const hold = holding && sqls.some(isHeld)
        await native.batch(sqls, ...rest)
        if (hold) await held
      },
    }
    const store = createCatalogStore(sqlDatabaseOver(slow))
    await load(store, films('One'))
    const old = await store.begin('a')
    holding = true
    // This write has to return while `holding` is on; were it held, the test would never get to
    // `release`.
    await old.write('vod', films('One'))
    // Not awaited here, as it can end only after `release`. Whether the old writer's end fails
    // doesn't matter, only what it does to the newer rows.
    const ended = end(old).catch(() => {})
    // Gives the old writer time to reach the statement that is held.
    await new Promise(resolve => setTimeout(resolve, 5))
    // Lets the newer writer's statements pass. The old one waits for the promise, not for this
    // flag, and stays held.
    holding = false
    const newer = await store.begin('a')
    await newer.write('vod', films('One', 'Two'))
    await newer.write('live', [])
    release()
    await ended
    // The old writer has done all it will do by now, so rows it wrongly removed would be missing
    // from the page and the count below.
    expect(await newer.commit(3)).toBe(true)
    expect(await names(store)).toEqual(['One', 'Two'])
    expect(await store.count('a', 'vod')).toBe(2)
  })
})

test('an end at any moment of writing leaves the old catalogue whole, and the next load clears up', async () => {
  // Every round starts with a fresh database and lets one more native call through than the round
  // before, until a load gets to its end.
  for (let steps = 0; ; steps++) {
    const { native, store, names, generations } = open()
    await load(store, films('One', 'Two'))
    let left = steps
    // The three wrapped calls share one counter. With `steps` at 3, three calls of whatever sort
    // succeed and everything after them fails, as if the app were gone.
    const failing =
      <A extends unknown[], R>(call: (...args: A) => Promise<R>) =>
      (...args: A): Promise<R> =>
        left-- > 0 ? call(...args) : Promise.reject(new Error('the app has ended'))
    const dying = createCatalogStore(
      sqlDatabaseOver({ exec: failing(native.exec), all: failing(native.all), batch: failing(native.batch) }),
    )
    // Two categories with one film each: the first page tells new from old, while the count is 2
    // in either case.
    const finished = await load(dying, [...films('Three'), ...films('Four')]).catch(() => false)
    const next = createCatalogStore(sqlDatabaseOver(native))
    expect(await names(next)).toEqual(finished ? ['Three'] : ['One', 'Two'])
    expect(await next.count('a', 'vod')).toBe(2)
    await next.begin('a')
    expect(generations()).toHaveLength(1)
    // The only way out of the loop. More than 8 steps means that at least nine rounds were cut
    // short before one succeeded.
    if (finished) return expect(steps).toBeGreaterThan(8)
  }
})

test('a commit that went through although its answer was lost keeps its rows', async () => {
  const { native, store, names } = open()
  await load(store, films('One'))
  const deaf = createCatalogStore(
    sqlDatabaseOver({
      ...native,
      // The batch is carried out and only then reported as failed, so the writer can't tell that
      // its catalogue is already shown.
      async batch(sqls, ...rest) {
        await native.batch(sqls, ...rest)
        if (sqls.some(sql => sql.includes('INTO catalogs'))) throw new Error('connection lost')
      },
    }),
  )
  const writer = await deaf.begin('a')
  await writer.write('vod', films('Two'))
  await expect(writer.commit(2)).rejects.toThrow('connection lost')
  // Clearing up after the error must leave these rows alone, since they are what the source now
  // shows.
  await writer.abandon()
  expect(await names(store)).toEqual(['Two'])
})

test.each([
  { when: 'nobody reads', reads: false, sizes: [2000, 2000, 500] },
  { when: 'a screen reads', reads: true, sizes: Array(18).fill(250) },
])('rows go in batches of $sizes.0 while $when', async ({ reads, sizes }) => {
  const { native } = open()
  const sent: number[] = []
  const store = createCatalogStore(
    sqlDatabaseOver({
      ...native,
      async batch(sqls, sqlIndex, ...rest) {
        // The length of `sqlIndex` is what gives the number of rows in a batch.
        if (sqls[0]?.startsWith('INSERT INTO titles')) sent.push(sqlIndex.length)
        return native.batch(sqls, sqlIndex, ...rest)
      },
    }),
  )
  const writer = await store.begin('a')
  // Reading another source, even one that was never loaded, is enough to make the batches small:
  // 18 of 250 are the same 4500 rows.
  if (reads) await store.page('b', 'live', 0, 0, 40)
  await writer.write('vod', films(...Array.from({ length: 4500 }, (_, i) => `${i}`)))
  expect(sent).toEqual(sizes)
})

test('a first catalogue whose titles cannot be indexed is not shown', async () => {
  const { native } = open()
  const store = createCatalogStore(
    sqlDatabaseOver({
      ...native,
      // Only the title index fails. The rows themselves and the commit go through, so the load
      // below still answers true.
      async batch(sqls, ...rest) {
        if (sqls.some(sql => sql.includes('INSERT INTO title_ids'))) throw new Error('disk full')
        return native.batch(sqls, ...rest)
      },
    }),
  )
  expect(await load(store, films('One'))).toBe(true)
  const pinned = { key: 'a', generation: 1 }
  await expect(store.count(pinned, 'vod')).rejects.toThrow('disk full')
  // Once this has settled, the catalogue is gone: the same pinned read now fails for another
  // reason, and the source shows nothing.
  await store.titleIdsBuilt('a')
  await expect(store.count(pinned, 'vod')).rejects.toThrow('this Catalog was taken out')
  expect(await store.shown('a')).toBeNull()
})

test('pieces are written as they come, without gaps, and closed when the writer stops', async () => {
  const { store } = open()
  const writer = await store.begin('a')
  // `shift` gives undefined when no piece is left, which ends the reading.
  const piecesOf = (pieces: CatalogItem[][], onClose = () => {}) => ({
    next: async () => pieces.shift(),
    close: onClose,
  })
  // Four pieces of 1000 and one of 500 add up to the 4500 announced as the category's size.
  const pieces = Array.from({ length: 5 }, (_, p) =>
    Array.from({ length: p < 4 ? 1000 : 500 }, (_, i) => film(`${p} ${i}`)),
  )
  await writer.writePieces('vod', [{ name: 'Films', size: 4500 }], () => piecesOf(pieces))
  await expect(writer.write('vod', [])).rejects.toThrow('vod written twice')
  await writer.commit(1)
  // Position 2998 lies just before the seam between the third and fourth piece, so a gap or a
  // repeated position would show here.
  expect((await store.page('a', 'vod', 0, 2998, 4)).map(({ name }) => name)).toEqual(['2 998', '2 999', '3 0', '3 1'])

  const late = await store.begin('a')
  let closed = false
  // Has no end of its own and drops the source while a piece is being fetched, so the writer is
  // overtaken in the middle of its work. It must still call `close`.
  const endless = {
    async next() {
      await store.drop('a')
      return [film('One')]
    },
    close() {
      closed = true
    },
  }
  const writing = late.writePieces('vod', [{ name: 'Films', size: 1 }], () => endless)
  await expect(writing).rejects.toMatchObject({ kind: 'superseded' })
  expect(closed).toBe(true)
})

test('a title in categories of three genre sets has the genres of all', async () => {
  const { store } = open()
  const both = film('Both')
  await load(
    store,
    ['Action', 'Drama', 'Action Drama', 'Comedy'].map(name => ({ name, items: [both] })),
  )
  // The film stands in four categories but counts once for each genre, and not at all for a bit
  // that none of them brings.
  expect(await store.shelfCounts('a', 'vod', [{ genre: 1 }, { genre: 4 }, { genre: 2 }, { genre: 8 }])).toEqual([
    1, 1, 1, 0,
  ])
})

test('another schema version empties the database, and sources of the media side are no sources', async () => {
  const { store, sqlite, db } = open()
  await load(store, films('One'))
  const rows = await store.begin('media:rows')
  await rows.commit(1)
  expect(await store.keys()).toEqual(['a'])
  // The version differs from the one in the code, so the next preparation drops the tables and
  // makes them anew.
  sqlite.exec("UPDATE meta SET value = '6'")
  // It takes a new store, because one that has prepared its database doesn't look at the version
  // again.
  expect(await createCatalogStore(db).keys()).toEqual([])
})

test('what is stored opens on a full disk, where nothing can be written', async () => {
  const { sqlite, db, store, names } = open()
  await load(store, films('One'))
  // SQLite refuses every write from here on. The new store below still has to prepare itself,
  // which works only if a current version isn't written again.
  sqlite.pragma('query_only = ON')
  expect(await names(createCatalogStore(db))).toEqual(['One'])
})

test('a database that was busy once is asked again, and one that never answers is reported once', async () => {
  const { native } = open()
  let busy = true
  const moody = sqlDatabaseOver({
    ...native,
    // Preparation starts with a call of `all`, so while `busy` is set no store over this database
    // gets any further.
    all: (...args) => (busy ? Promise.reject({ code: 'catalog_database.busy' }) : native.all(...args)),
  })
  const store = createCatalogStore(moody)
  await expect(store.keys()).rejects.toMatchObject({ code: 'catalog_database.busy' })
  const noted: unknown[] = []
  await expect(store.begin('a')).rejects.toMatchObject({ code: 'catalog_database.busy' })
  // A writer that couldn't begin must not stay listed as writing.
  expect(store.writing()).toEqual([])
  expect(await openCatalogStore({ unavailable: error => noted.push(error) }, moody)).toBeNull()
  expect(noted).toHaveLength(1)
  busy = false
  // The same store as before: its failed preparation was forgotten, so this call tries again and
  // succeeds.
  expect(await store.keys()).toEqual([])
})
