// A week's guide for 1,200 channels written away, and the twelve hours of 500 channels that a screen asks for read back,
// against the same in an indexed SQLite table. On the TV's engine alone, the files lie in memory.

import { appendFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { createBlockGuideStore } from '../src/live/guideBlocks'
import type { Programme } from '../src/live/records'
import { createSlices } from '../src/live/slices'
import type { NativeFileStore } from '../src/platform/ports/fileStore'
import { broadcasts, HOUR_MS } from '../test/servers/providerData'
import type { Comparison, Meter } from './compare'

/**
 * Writes a week of programmes to block files or to a SQLite table, and reads a twelve-hour window
 * of 500 channels back from each. The programme list, the file store and the database are module
 * variables that each prepare step sets anew, so a run depends on the prepare before it. For the
 * reading comparison, prepare also writes the week and reads it once. Both readers give a count of
 * channels and programmes as their answer.
 */
const CHANNELS = 1200
const FROM_MS = Date.UTC(2024, 0, 1)
const WEEK = { fromMs: FROM_MS, toMs: FROM_MS + 7 * 24 * HOUR_MS }
/**
 * Hours 30 to 42 of the week: 06:00 to 18:00 UTC on its second day.
 */
const SHOWN = { fromMs: FROM_MS + 30 * HOUR_MS, toMs: FROM_MS + 42 * HOUR_MS }
/**
 * The guideId has to be spelt as makeProgrammes spells it, or the reads would find nothing.
 */
const shownChannels = Array.from({ length: 500 }, (_, index) => ({ id: `${index}`, guideId: `${index}.example.tv` }))
const source = { kind: 'xtream', baseUrl: 'http://provider.example', username: 'a', password: 'b' } as const

let programmes: [string, Programme][] = []
let files: NativeFileStore

/**
 * Replaces the list instead of adding to it, so a second prepare doesn't double the programmes.
 */
function makeProgrammes(): void {
  // As a guide file lists them: one channel after the other.
  const ofChannel = (index: number) => broadcasts(index, FROM_MS, 7)
  programmes = Array.from({ length: CHANNELS }, (_, index) => index).flatMap(index =>
    ofChannel(index).map((programme): [string, Programme] => [`${index}.example.tv`, programme]),
  )
}

/**
 * The typeof test comes first because merely naming process throws on an engine that has no such
 * global.
 */
const isNode = typeof process !== 'undefined' && process.versions?.node !== undefined

/**
 * Each call makes a new folder, so no store starts with the files of an earlier contender.
 */
async function openFiles(): Promise<NativeFileStore> {
  if (!isNode) return filesInMemory()
  const folder = await mkdtemp(join(tmpdir(), 'kavri-bench-'))
  process.on('exit', () => void rm(folder, { recursive: true }))
  // Encoding turns a slash in a key into %2F, so each key stays one file directly in the folder.
  const path = (key: string) => join(folder, encodeURIComponent(key))
  return {
    // Any failed read gives null, a missing file among them.
    read: key => readFile(path(key), 'utf8').catch(() => null),
    write: (key, text) => writeFile(path(key), text),
    append: (key, text) => appendFile(path(key), text),
    // With force, removing a key that was never written is no error.
    remove: key => rm(path(key), { force: true }),
  }
}

function filesInMemory(): NativeFileStore {
  const files = new Map<string, string[]>()
  return {
    async read(key) {
      // Joined in the first read, which is not measured: on a device this costs the script thread nothing.
      const pieces = files.get(key) ?? []
      // Appended pieces are joined once and the joined text is put back as the only piece, so the
      // next read returns it as it is. A key without an entry leaves text undefined and reads as
      // null.
      const text = pieces.length > 1 ? pieces.join('') : pieces[0]
      if (text !== undefined) files.set(key, [text])
      return text ?? null
    },
    async write(key, text) {
      files.set(key, [text])
    },
    async append(key, text) {
      const pieces = files.get(key)
      if (pieces) pieces.push(text)
      else files.set(key, [text])
    },
  }
}

/**
 * Called with a meter when measured and without one from prepare. Without it there are no slices,
 * so the loop neither pauses nor drains, and finish is the only wait.
 */
async function writeBlocks(meter?: Meter): Promise<number> {
  const writer = createBlockGuideStore(files).begin(source)
  if (!writer) return 0
  const slices = meter && createSlices(meter.turns, 16)
  for (const [guideId, programme] of programmes) {
    writer.add(guideId, programme)
    // A missing slices object counts as "not over", which is what lets the unmeasured call run
    // straight through.
    if (!slices?.isOver()) continue
    await slices.next()
    await writer.drain()
  }
  await writer.finish({ fetchedAtMs: FROM_MS, window: WEEK })
  return programmes.length
}

/**
 * Makes a new store over the same files, so it shares no store object with the writer. A null
 * guide is reported as 0 channels and 0 programmes.
 */
async function readBlocks(meter?: Meter): Promise<string> {
  const guide = await createBlockGuideStore(files, { turns: meter?.turns }).read(source, shownChannels, SHOWN)
  const lists = [...(guide?.channels.values() ?? [])]
  return `${lists.length} channels, ${lists.reduce((sum, list) => sum + list.length, 0)} programmes`
}

let database: Database.Database

async function openDatabase(): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'kavri-bench-'))
  process.on('exit', () => void rm(folder, { recursive: true }))
  database = new Database(join(folder, 'guide.db'))
  database.pragma('journal_mode = WAL')
  // In WAL mode this setting spares a sync to disk at each commit; syncs are left to the
  // checkpoints.
  database.pragma('synchronous = NORMAL')
  // WITHOUT ROWID keeps the rows themselves in the order of the primary key, so one channel's
  // programmes lie together, sorted by start. The key also means that a second programme with the
  // same channel and start makes the insert throw.
  database.exec(`CREATE TABLE programmes(guideId TEXT, startMs INTEGER, endMs INTEGER, title TEXT, description TEXT,
    PRIMARY KEY(guideId, startMs)) WITHOUT ROWID`)
}

function writeTable(): number {
  const insert = database.prepare('INSERT INTO programmes VALUES (?, ?, ?, ?, ?)')
  // One transaction for all rows: on its own, each insert would be a commit. If one throws, none
  // of the rows stay.
  database.transaction(() => {
    for (const [guideId, { title, startMs, endMs, description }] of programmes) {
      insert.run(guideId, startMs, endMs, title, description)
    }
  })()
  return programmes.length
}

function readTable(): string {
  // Finds whatever overlaps the window, not just what starts in it. For a window from 06:00, a
  // programme from 05:30 to 06:30 is included, and one that ends at 06:00 sharp is not.
  const select = database.prepare('SELECT * FROM programmes WHERE guideId = ? AND startMs < ? AND endMs > ?')
  const lists = shownChannels.map(({ guideId }) => select.all(guideId, SHOWN.toMs, SHOWN.fromMs))
  return `${lists.length} channels, ${lists.reduce((sum, list) => sum + list.length, 0)} programmes`
}

export const comparisons: Comparison[] = [
  {
    title: 'Guide, a week written',
    contenders: [
      {
        name: 'block files',
        async prepare() {
          makeProgrammes()
          files = await openFiles()
        },
        run: writeBlocks,
      },
      {
        name: 'SQLite',
        nodeOnly: true,
        async prepare() {
          makeProgrammes()
          await openDatabase()
        },
        run: writeTable,
      },
    ],
  },
  {
    title: 'Guide, 12 hours of 500 channels read',
    contenders: [
      {
        name: 'block files',
        async prepare() {
          makeProgrammes()
          files = await openFiles()
          await writeBlocks()
          // Nobody's first read: the files are in the system's cache, and the code has run before.
          await readBlocks()
        },
        run: readBlocks,
      },
      {
        name: 'SQLite',
        nodeOnly: true,
        async prepare() {
          makeProgrammes()
          await openDatabase()
          writeTable()
          // Warms the caches and the code here too, as the block files' prepare does.
          readTable()
        },
        run: readTable,
      },
    ],
  },
]
