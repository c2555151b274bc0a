// How fast a catalogue's rows get from the app into the database, against SQLite in one process: the floor that no
// bridge can pass.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'

/**
 * ROWS has to stay a whole multiple of BATCH: both loops fill each batch without checking ROWS
 * again, so 200,000 rows go as exactly 100 batches of 2000, and the rate divides by what was
 * really written.
 */
const ROWS = 200_000
const BATCH = 2000

/**
 * Without a rowid the rows lie in the order of the key. `row` counts category and position
 * upwards, so every insert lands at the end.
 */
const TABLE = `CREATE TABLE titles(source INTEGER, generation INTEGER, kind INTEGER, category INTEGER, position INTEGER,
  id TEXT, tid TEXT, words TEXT, adult INTEGER, ref TEXT, item TEXT, genres INTEGER, year INTEGER,
  PRIMARY KEY(source, generation, kind, category, position)) WITHOUT ROWID`
/**
 * No columns are named here, so the order of the values in `row` has to be that of the table.
 */
const INSERT = `INSERT INTO titles VALUES (${Array(13).fill('?').join(', ')})`
/**
 * One letter for each of the 13 columns, in the table's order. A changed column means changing
 * this, TABLE, INSERT and `row` together.
 */
const TYPES = 'iiiiitttittii'

/**
 * The page gets this function as source text, so it may use nothing of this module, only its
 * argument and globals. Row 805 becomes category 2, position 5.
 */
function row(at: number): (string | number)[] {
  const name = `The Long Journey Home ${at} (2019) 4K`
  const item = JSON.stringify({ name, artworkUrl: `http://provider.example:8080/images/${at}/poster.jpg`, rating: 7.1 })
  return [
    1,
    1,
    1,
    Math.floor(at / 400),
    at % 400,
    `${at}`,
    `tid-${at}`,
    name.toLowerCase(),
    0,
    `${at}.mkv`,
    item,
    5,
    2019,
  ]
}

/**
 * The two runs follow each other, so neither takes processor time from the other. A result of
 * 0.25x means that a quarter as many rows per second came over the bridge.
 */
export async function run(): Promise<string[]> {
  const floor = inOneProcess()
  const bridge = await fromTheBrowser()
  return [`bridge chromium ${(bridge / floor).toFixed(2)}x in-process (${Math.round(bridge)} rows/s)`]
}

/**
 * The clock leaves out opening, creating and preparing, but counts the making of the rows, as the
 * page's clock does too.
 */
function inOneProcess(): number {
  const folder = mkdtempSync(join(tmpdir(), 'kavri-bench-'))
  const database = new Database(join(folder, 'floor.db'))
  database.pragma('journal_mode = WAL')
  database.pragma('synchronous = NORMAL')
  database.exec(TABLE)
  const insert = database.prepare(INSERT)
  const started = performance.now()
  for (let at = 0; at < ROWS; at += BATCH) {
    // One commit for 2000 rows; with a commit for each row, the commits would be most of what is
    // measured.
    database.transaction(() => {
      for (let next = at; next < at + BATCH; next++) insert.run(row(next))
    })()
  }
  const seconds = (performance.now() - started) / 1000
  database.close()
  rmSync(folder, { recursive: true })
  return ROWS / seconds
}

async function fromTheBrowser(): Promise<number> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  // Counted from the working directory, so the bench has to be started in the project's folder.
  const file = join(process.cwd(), 'host/page/native/testPage.ts')
  const { openTestPage }: typeof import('../host/page/native/testPage') = await tsImport(file, import.meta.url)
  const { page, close } = await openTestPage(`
    import { createCatalogDatabase } from './catalogDatabase'
    import { serviceSocketAddress, serviceToken } from '../net'
    globalThis.database = createCatalogDatabase(serviceSocketAddress, serviceToken, WebSocket)
    ${row}
    globalThis.load = async () => {
      const started = performance.now()
      // As the catalogue's writer does: the next batch is made ready while the last is on its way.
      let inFlight
      for (let at = 0; at < ${ROWS}; at += ${BATCH}) {
        const lists = Array.from({ length: ${BATCH} }, (_, next) => row(at + next))
        await inFlight
        inFlight = database.batch(['${INSERT}'], lists.map(() => 0), lists, lists.map(() => '${TYPES}'))
      }
      await inFlight
      return ${ROWS} / ((performance.now() - started) / 1000)
    }`)
  try {
    // The table has to be there before `load` sends its first insert, and creating it stays
    // outside the time that `load` takes.
    await page.evaluate(
      table => (globalThis as never as { database: { exec(s: string[]): unknown } }).database.exec([table]),
      TABLE,
    )
    return await page.evaluate(() => (globalThis as never as { load(): Promise<number> }).load())
  } finally {
    await close()
  }
}
