// The catalogue database: what its tables hold, and how it is made ready before the first statement.

import type { CatalogKind } from '../../live/records'
import type { Row, SqlDatabase, SqlValue } from './database'

/** Another version in the file empties it: everything in it can be loaded again. */
const SCHEMA_VERSION = '7'

/** Statements sent in one batch. */
export const BATCH_STATEMENTS = 2000
/** Rows read at a time by what goes through a whole table. */
export const WALK_ROWS = 4000
const IN_LIST_VALUES = 500

export const KIND_CODES: Record<CatalogKind, number> = { live: 0, vod: 1, series: 2 }

/** A store key reads whatever its source shows as each statement runs; with a generation, that one and no other. */
export type CatalogRef = string | GenerationRef
export type GenerationRef = { key: string; generation: number }

const SCHEMA = `
CREATE TABLE IF NOT EXISTS meta(name TEXT PRIMARY KEY, value TEXT);

-- A number is never given twice: rows that a dropped source left behind can't turn up in a new one.
CREATE TABLE IF NOT EXISTS sources(source INTEGER PRIMARY KEY AUTOINCREMENT, key TEXT NOT NULL UNIQUE);

-- What each source shows.
CREATE TABLE IF NOT EXISTS catalogs(
  source INTEGER PRIMARY KEY, generation INTEGER NOT NULL, loaded_at INTEGER NOT NULL, digest TEXT
);

CREATE TABLE IF NOT EXISTS categories(
  source INTEGER NOT NULL, generation INTEGER NOT NULL, kind INTEGER NOT NULL, position INTEGER NOT NULL,
  name TEXT NOT NULL, adult INTEGER NOT NULL, holiday TEXT, size INTEGER NOT NULL,
  PRIMARY KEY(source, generation, kind, position)
) WITHOUT ROWID;

-- One row for each place where an item stands. "genres" holds the item's genres (14 bits), those of its category's
-- name (14) and its season word (12).
CREATE TABLE IF NOT EXISTS titles(
  rowid INTEGER PRIMARY KEY, source INTEGER NOT NULL, generation INTEGER NOT NULL, kind INTEGER NOT NULL,
  category INTEGER NOT NULL, position INTEGER NOT NULL, id TEXT NOT NULL, tid INTEGER NOT NULL, words TEXT NOT NULL,
  adult INTEGER NOT NULL, ref TEXT, guide TEXT, item TEXT NOT NULL,
  genres INTEGER NOT NULL DEFAULT 0, year REAL, minutes REAL, identity TEXT
);
CREATE INDEX IF NOT EXISTS titles_page ON titles(source, generation, kind, category, position);
CREATE INDEX IF NOT EXISTS titles_id ON titles(source, generation, kind, id);
CREATE INDEX IF NOT EXISTS titles_ref ON titles(source, generation, kind, ref) WHERE ref IS NOT NULL;

-- One row for each title, however many places it has.
CREATE TABLE IF NOT EXISTS title_ids(
  source INTEGER NOT NULL, generation INTEGER NOT NULL, kind INTEGER NOT NULL, tid INTEGER NOT NULL,
  first INTEGER NOT NULL, adult INTEGER NOT NULL, plain INTEGER NOT NULL, words TEXT NOT NULL, ref TEXT,
  first_plain INTEGER, genres INTEGER NOT NULL, year REAL, minutes REAL,
  PRIMARY KEY(source, generation, kind, tid)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS title_ids_ref ON title_ids(source, generation, kind, ref);
CREATE INDEX IF NOT EXISTS title_ids_plain ON title_ids(source, generation, kind, first_plain);

CREATE TABLE IF NOT EXISTS media_libraries(
  connection TEXT NOT NULL, library TEXT NOT NULL, position INTEGER NOT NULL, info TEXT NOT NULL,
  items INTEGER NOT NULL, items_count INTEGER NOT NULL, episodes INTEGER, episodes_count INTEGER,
  PRIMARY KEY(connection, library)
) WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS media_lists(
  generation INTEGER PRIMARY KEY AUTOINCREMENT, list INTEGER NOT NULL, count INTEGER
);
CREATE INDEX IF NOT EXISTS media_lists_list ON media_lists(list, generation);

-- Generations of one list share their rows: each row says from which generation on it shows, and until which.
CREATE TABLE IF NOT EXISTS media_items(
  list INTEGER NOT NULL, position REAL NOT NULL, born INTEGER NOT NULL, died INTEGER,
  connection TEXT NOT NULL, id TEXT NOT NULL, kind TEXT NOT NULL, title TEXT NOT NULL,
  show TEXT, show_title TEXT, season INTEGER, episode INTEGER, runtime INTEGER, rating TEXT, year INTEGER,
  genres TEXT, chapters TEXT, artwork TEXT, item TEXT NOT NULL,
  PRIMARY KEY(list, position, born)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS media_items_id ON media_items(list, id);
CREATE INDEX IF NOT EXISTS media_items_show ON media_items(list, show) WHERE show IS NOT NULL;
CREATE INDEX IF NOT EXISTS media_items_born ON media_items(list, born) WHERE born <> list;
CREATE INDEX IF NOT EXISTS media_items_died ON media_items(list, died) WHERE died IS NOT NULL;

CREATE TABLE IF NOT EXISTS media_state(name TEXT PRIMARY KEY, value TEXT NOT NULL);
`

const TABLES = [
  'sources',
  'catalogs',
  'categories',
  'titles',
  'title_ids',
  'media_libraries',
  'media_lists',
  'media_items',
  'media_state',
  'meta',
]

export type StoreDatabase = ReturnType<typeof prepared>

/** A database whose tables are made, or emptied of an older version, before anything else is asked of it. */
export function prepared(db: SqlDatabase) {
  let preparation: Promise<void> | undefined

  function prepare(): Promise<void> {
    preparation ??= makeTables(db).catch(error => {
      // A database that was busy for a moment must not stay closed for the rest of the run.
      preparation = undefined
      throw error
    })
    return preparation
  }

  return {
    prepare,
    batch: db.batch,
    async rows(sql: string, params: readonly SqlValue[] = []): Promise<Row[]> {
      await prepare()
      return db.all(sql, params)
    },
  }
}

async function makeTables(db: SqlDatabase): Promise<void> {
  const [meta] = await db.all("SELECT name FROM sqlite_master WHERE type = 'table' AND name = 'meta'")
  const [version] = meta ? await db.all("SELECT value FROM meta WHERE name = 'version'") : []
  const isCurrent = version?.value === SCHEMA_VERSION
  if (meta && !isCurrent) await db.batch(TABLES.map(table => ({ sql: `DROP TABLE IF EXISTS ${table}` })))
  await db.exec(SCHEMA)
  // On a full disk nothing can be written, and the stored channels are all that the household has to watch.
  if (isCurrent) return
  await db.batch([{ sql: "INSERT OR REPLACE INTO meta(name, value) VALUES ('version', ?)", params: [SCHEMA_VERSION] }])
}

export type Condition = { sql: string; params: SqlValue[] }

/** The condition that keeps a statement within a catalogue. `table` names the one of several whose columns are meant. */
export function scopeOf(ref: CatalogRef, { table = '', byRowid = false } = {}): Condition {
  const column = (name: string) => (table ? `${table}.${name}` : name)
  // The plus sign keeps SQLite from an index here, where rows are found by their numbers.
  const source = `${byRowid ? '+' : ''}${column('source')} = (SELECT source FROM sources WHERE key = ?)`
  if (typeof ref !== 'string') {
    return { sql: `${source} AND ${column('generation')} = ?`, params: [ref.key, ref.generation] }
  }
  const shown = '(SELECT catalogs.generation FROM catalogs JOIN sources USING (source) WHERE key = ?)'
  return { sql: `${source} AND ${column('generation')} = ${shown}`, params: [ref, ref] }
}

/** The distinct values in slices short enough for one statement, each with its placeholders. */
export function inLists<T extends SqlValue>(values: readonly T[]): { marks: string; values: T[] }[] {
  const distinct = [...new Set(values)]
  const slices: { marks: string; values: T[] }[] = []
  for (let from = 0; from < distinct.length; from += IN_LIST_VALUES) {
    const slice = distinct.slice(from, from + IN_LIST_VALUES)
    slices.push({ marks: slice.map(() => '?').join(', '), values: slice })
  }
  return slices
}
