// The generations of media lists. Those of one list share their rows: a row says from which generation on it shows and
// until which, so a refresh writes what changed and earlier readers keep what they had.

import type { Row, SqlValue, Statement } from './database'
import { BATCH_STATEMENTS, type Condition, type StoreDatabase, WALK_ROWS } from './schema'

/** A finished generation. Generation 0 stands for no list. */
export type MediaListRef = { generation: number; count: number }

/** One title or episode of a media server, as it is written. */
export type MediaRow = {
  connectionId: string
  id: string
  kind: string
  title: string
  show?: string
  showTitle?: string
  season?: number
  episode?: number
  runtimeMs?: number
  rating?: string
  year?: number
  genres?: string[]
  chapterMs?: number[]
  artworkUrl?: string
  /** The whole item as text. */
  item: string
}

export const LISTS_TABLES = ['media_libraries', 'media_lists', 'media_items', 'media_state']

const ROW_COLUMNS =
  'connection, id, kind, title, show, show_title, season, episode, runtime, rating, year, genres, chapters, artwork, item'
const INSERT_ROW = `INSERT INTO media_items(list, position, born, ${ROW_COLUMNS})
  VALUES (?, ?, ?, ${ROW_COLUMNS.split(',')
    .map(() => '?')
    .join(', ')})`

export type MediaGenerations = ReturnType<typeof createMediaGenerations>

export function createMediaGenerations(db: StoreDatabase) {
  /** Made in this run and not yet part of a shelf: clean-ups leave them alone. */
  const open = new Set<number>()
  const listNumbers = new Map<number, number>()
  let lastMade: Promise<number> | undefined

  async function highestStored(): Promise<number> {
    const [row] = await db.rows('SELECT MAX(generation) AS highest FROM media_lists')
    return Number(row?.highest ?? 0)
  }

  function nextNumber(): Promise<number> {
    const next = (lastMade ?? highestStored()).then(last => last + 1)
    lastMade = next
    next.catch(() => {
      // One busy moment of the database must not end refreshes for the rest of the run.
      if (lastMade === next) lastMade = undefined
    })
    return next
  }

  async function listOf(generation: number): Promise<number | null> {
    const known = listNumbers.get(generation)
    if (known !== undefined) return known
    const [row] = await db.rows('SELECT list FROM media_lists WHERE generation = ?', [generation])
    if (!row) return null
    listNumbers.set(generation, Number(row.list))
    return Number(row.list)
  }

  /** The rows that a generation shows. */
  async function visible(generation: number): Promise<Condition> {
    return {
      sql: 'list = ? AND born <= ? AND (died IS NULL OR died > ?)',
      params: [(await listOf(generation)) ?? -1, generation, generation],
    }
  }

  return {
    open,
    listOf,
    visible,
    forgetLists: () => listNumbers.clear(),

    /** Starts a generation: of a new list, or the next one of `list`. */
    async make(list?: number): Promise<number> {
      const generation = await nextNumber()
      open.add(generation)
      listNumbers.set(generation, list ?? generation)
      await db.batch([
        {
          sql: 'INSERT INTO media_lists(generation, list, count) VALUES (?, ?, NULL)',
          params: [generation, list ?? generation],
        },
      ])
      return generation
    },

    async finish(generation: number, count: number): Promise<MediaListRef> {
      await db.batch([{ sql: 'UPDATE media_lists SET count = ? WHERE generation = ?', params: [count, generation] }])
      return { generation, count }
    },

    async discard(generation: number): Promise<void> {
      open.delete(generation)
      const list = await listOf(generation)
      await db.batch([
        { sql: 'DELETE FROM media_lists WHERE generation = ?', params: [generation] },
        ...(list === null ? [] : cleanList(list)),
      ])
      listNumbers.delete(generation)
    },

    /** Visits a generation's rows in order. */
    async walk(generation: number, columns: string, visit: (row: Row) => void): Promise<void> {
      const rows = await visible(generation)
      let last: SqlValue = null
      for (;;) {
        const page: Row[] = await db.rows(
          `SELECT position, ${columns} FROM media_items WHERE ${rows.sql} ${last === null ? '' : 'AND position > ?'}
            ORDER BY position LIMIT ${WALK_ROWS}`,
          last === null ? rows.params : [...rows.params, last],
        )
        page.forEach(visit)
        if (page.length < WALK_ROWS) return
        last = page.at(-1)?.position ?? null
      }
    },

    /** One batch after another. */
    async write(statements: readonly Statement[]): Promise<void> {
      for (let from = 0; from < statements.length; from += BATCH_STATEMENTS) {
        await db.batch(statements.slice(from, from + BATCH_STATEMENTS))
      }
    },
  }
}

export function insertRow(list: number, position: number, born: number, row: MediaRow): Statement {
  const orNull = <T extends SqlValue>(value: T | undefined) => value ?? null
  return {
    sql: INSERT_ROW,
    params: [
      list,
      position,
      born,
      row.connectionId,
      row.id,
      row.kind,
      row.title,
      orNull(row.show),
      orNull(row.showTitle),
      orNull(row.season),
      orNull(row.episode),
      orNull(row.runtimeMs),
      orNull(row.rating),
      orNull(row.year),
      row.genres ? JSON.stringify(row.genres) : null,
      row.chapterMs ? JSON.stringify(row.chapterMs) : null,
      orNull(row.artworkUrl),
      row.item,
    ],
  }
}

/** Copies the row that stands at a position into another list, without sending its text there and back. */
export function copyRow(from: Condition, position: number, list: number, to: number): Statement {
  return {
    sql: `INSERT INTO media_items(list, position, born, ${ROW_COLUMNS})
      SELECT ?, ?, ?, ${ROW_COLUMNS} FROM media_items WHERE ${from.sql} AND position = ?`,
    params: [list, to, list, ...from.params, position],
  }
}

/** Takes away what only generations that are gone have shown, and undoes what they had removed. */
export function cleanList(list: number): Statement[] {
  const newest = '(SELECT MAX(generation) FROM media_lists WHERE list = ?)'
  const ofDied = 'INDEXED BY media_items_died'
  return [
    {
      sql: 'DELETE FROM media_items WHERE list = ? AND NOT EXISTS (SELECT 1 FROM media_lists WHERE list = ?)',
      params: [list, list],
    },
    {
      sql: `DELETE FROM media_items INDEXED BY media_items_born WHERE list = ? AND born <> list AND born > ${newest}`,
      params: [list, list],
    },
    {
      sql: `UPDATE media_items ${ofDied} SET died = NULL WHERE list = ? AND died IS NOT NULL AND died > ${newest}`,
      params: [list, list],
    },
    {
      sql: `DELETE FROM media_items ${ofDied} WHERE list = ? AND died IS NOT NULL AND NOT EXISTS (
        SELECT 1 FROM media_lists AS g
        WHERE g.list = media_items.list AND g.generation >= media_items.born AND g.generation < media_items.died)`,
      params: [list],
    },
  ]
}
