// Writing 200,000 titles as a new generation, against the same ready-made rows put in by prepared statements.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { sqlDatabaseOver } from '../src/catalog/db/database'
import { createCatalogStore } from '../src/catalog/db/store'
import type { CatalogDatabaseModule, SqlValue } from '../src/platform/native'
import { openTestDatabase } from '../test/catalogDatabase'
import { filmCategories } from './catalog/titles'

const FILMS = 200_000

type Batch = Parameters<CatalogDatabaseModule['batch']>

export async function run(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kavri-bench-'))
  try {
    const films = filmCategories(FILMS)
    const file = join(folder, 'ours.db')
    const { native, sqlite } = openTestDatabase(file)
    const batches: Batch[] = []
    // Passes everything on to the real database and keeps the arguments of each batch, so `replay`
    // can put in the very same rows.
    const kept: CatalogDatabaseModule = {
      ...native,
      batch(...batch) {
        batches.push(batch)
        return native.batch(...batch)
      },
    }
    const store = createCatalogStore(sqlDatabaseOver(kept))
    // With something on screen before, the index is a part of the commit.
    await (await store.begin('bench')).commit(0)
    const writer = await store.begin('bench')
    // Forgets what the first commit and `begin` sent, so that only the batches of the titles are
    // replayed.
    batches.length = 0
    const written = await seconds(() => writer.write('vod', films))
    // Has to come before the commit, whose own batches would otherwise be among those replayed.
    const raw = replay(join(folder, 'raw.db'), sqlite, batches)
    batches.length = 0
    const committed = await seconds(() => writer.commit(1))
    // The yardstick for the commit: one grouping of all titles by tid. INDEXED BY makes SQLite
    // refuse the query rather than choose another way through the table.
    const grouping = await seconds(async () => {
      sqlite
        .prepare(
          'SELECT tid, MIN(rowid), MAX(adult), MIN(adult) FROM titles INDEXED BY titles_page GROUP BY source, generation, kind, tid',
        )
        .raw()
        .all()
    })
    // The same films a second time. Writing them is left out of the time; only the commit that
    // compares them is measured.
    const again = await store.begin('bench')
    await again.write('vod', films)
    const compared = await seconds(() => again.commit(2))
    const rate = (time: number) => `${(FILMS / time / 1000).toFixed(1)} thousand rows/s`
    // The two ratios run in opposite directions. Raw inserts in 2 s against our 4 s print as 0.50x
    // the speed, while a commit of 3 s against a grouping of 1 s prints as 3.0x the time.
    return [
      `write ${FILMS} titles: ${rate(written)}, ${(raw / written).toFixed(2)}x the speed of raw inserts (${rate(raw)})`,
      `index and switch ${committed.toFixed(2)} s, ${(committed / grouping).toFixed(1)}x a plain GROUP BY (${grouping.toFixed(2)} s)`,
      `finding them unchanged and removing them ${compared.toFixed(2)} s`,
    ]
  } finally {
    rmSync(folder, { recursive: true })
  }
}

/** The same rows into the same tables, with nothing to make ready. */
function replay(file: string, like: Database.Database, batches: readonly Batch[]): number {
  const raw = new Database(file)
  raw.pragma('journal_mode = WAL')
  raw.pragma('synchronous = NORMAL')
  // Tables and indexes are copied as they were declared, so both sides keep up the same ones.
  // Indexes that SQLite makes by itself have no SQL, and come with their tables.
  const schema = like
    .prepare("SELECT sql FROM sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%'")
    .pluck()
  for (const sql of schema.all()) raw.exec(String(sql))
  const startedMs = performance.now()
  for (const [sqls, sqlIndex, paramLists] of batches) {
    const statements = sqls.map(sql => raw.prepare<[SqlValue[]]>(sql))
    // One transaction for each batch, as the batches were cut by the writer, so both sides group
    // the rows alike.
    raw.transaction(() => {
      // Each list of values names its statement by number: with indexes 0, 0, 1 the third list
      // goes to the second statement.
      sqlIndex.forEach((index, i) => {
        statements[index]?.run(paramLists[i] ?? [])
      })
    })()
  }
  const taken = (performance.now() - startedMs) / 1000
  raw.close()
  return taken
}

async function seconds(work: () => Promise<unknown>): Promise<number> {
  const startedMs = performance.now()
  await work()
  return (performance.now() - startedMs) / 1000
}
