// Writes a source's catalogue as a new generation beside the one on screen, and switches to it at the end. What is
// shown is never touched: an end at any moment leaves it whole.

import type { CatalogKind, Category } from '../../live/records'
import { createSlices } from '../../live/slices'
import type { ReadTurns } from '../../platform/ports/readTurns'
import { categoryGenreBits } from '../genres'
import type { CatalogItem } from '../titles'
import type { Statement } from './database'
import { BATCH_STATEMENTS, type GenerationRef, KIND_CODES, type StoreDatabase, WALK_ROWS } from './schema'
import { type TitleIndex, titleIdsOf } from './titleIndex'
import { type CategoryHeader, titleRows } from './titleRows'

/** A category's items, list by list, until there are no more. */
export type ItemPieces = {
  next(): Promise<readonly CatalogItem[] | undefined>
  /** Called when the rest is not wanted. */
  close?(): void
}

/**
 * Each kind is written at most once, and each step awaited before the next. A failure of any step is followed by
 * `abandon`.
 */
export type CatalogWriter = {
  write(kind: CatalogKind, categories: readonly Category[]): Promise<void>
  writePieces(
    kind: CatalogKind,
    headers: readonly CategoryHeader[],
    pagesOf: (category: number) => ItemPieces,
  ): Promise<void>
  /** Whether the rows differ from those shown. If not, only the time of the load is kept. */
  commit(loadedAtMs: number): Promise<boolean>
  abandon(): Promise<void>
}

/** A step that came too late, which says nothing about the database. */
export class CatalogWriterError extends Error {
  override readonly name = 'CatalogWriterError'
  readonly kind: 'superseded' | 'finished'

  constructor(kind: 'superseded' | 'finished') {
    super(kind === 'superseded' ? 'catalog writer superseded' : 'catalog writer already finished')
    this.kind = kind
  }
}

type OpenWriter = { superseded: boolean; finished: boolean }

/** Rows in a batch while somebody looks around. */
const SHORT_BATCH = 250
/** Asking for the time costs too. Both sizes of batches are multiples of this. */
const ROWS_BETWEEN_LOOKS = 50

/** `isRead` tells whether a screen is reading, and may have to wait for the batch under way. */
export function createWriters(db: StoreDatabase, titleIndex: TitleIndex, turns: ReadTurns, isRead: () => boolean) {
  const open = new Map<string, OpenWriter>()
  // Kept after a source is dropped, so that its numbers go on growing and a late row never meets a new generation.
  const lastBegun = new Map<string, number>()
  const kept = new Set<GenerationRef>()

  function supersede(key: string): void {
    const writer = open.get(key)
    if (writer) writer.superseded = true
    open.delete(key)
  }

  /** Takes out the source's rows but for those of some generations, and of those that a page reads. */
  function clearing(key: string, source: number): ClearExcept {
    return (...spared) => {
      const read = [...kept].flatMap(ref => (ref.key === key ? [ref.generation] : []))
      return deleteOtherGenerations(source, [...spared, ...read])
    }
  }

  return {
    /**
     * Spares a generation until the answered function is called, however many refreshes come. What a television that was
     * switched off kept is cleared by its next refresh.
     */
    keep(ref: GenerationRef): () => void {
      const own = { ...ref }
      kept.add(own)
      return () => void kept.delete(own)
    },

    /** Whose catalogues are being written just now. The first one of a source is in no other list yet. */
    writing: (): string[] => [...open.keys()],

    async begin(key: string): Promise<CatalogWriter> {
      supersede(key)
      const state: OpenWriter = { superseded: false, finished: false }
      open.set(key, state)
      try {
        await db.prepare()
        await db.batch([{ sql: 'INSERT OR IGNORE INTO sources(key) VALUES (?)', params: [key] }])
        const [row] = await db.rows(
          'SELECT sources.source, generation FROM sources LEFT JOIN catalogs USING (source) WHERE key = ?',
          [key],
        )
        // Whoever began meanwhile may be writing already, and clearing up below would take its rows.
        assertOpen(state)
        const source = Number(row?.source)
        const shown = Number(row?.generation ?? 0)
        const generation = Math.max(shown, lastBegun.get(key) ?? 0) + 1
        lastBegun.set(key, generation)
        const clearExcept = clearing(key, source)
        await db.batch(clearExcept(shown))
        return createWriter({
          db,
          titleIndex,
          turns,
          isRead,
          state,
          key,
          source,
          shown,
          generation,
          clearExcept,
          onFinished,
        })
      } catch (error) {
        onFinished()
        throw error
      }

      function onFinished() {
        state.finished = true
        if (open.get(key) === state) open.delete(key)
      }
    },

    async drop(key: string): Promise<void> {
      supersede(key)
      await db.prepare()
      await db.batch([
        ...['catalogs', 'categories', 'titles', 'title_ids'].map(table => ({
          sql: `DELETE FROM ${table} WHERE source = (SELECT source FROM sources WHERE key = ?)`,
          params: [key],
        })),
        { sql: 'DELETE FROM sources WHERE key = ?', params: [key] },
      ])
    },
  }
}

function assertOpen({ superseded, finished }: OpenWriter): void {
  if (finished) throw new CatalogWriterError('finished')
  if (superseded) throw new CatalogWriterError('superseded')
}

type ClearExcept = (...spared: number[]) => Statement[]

type WriterParts = {
  db: StoreDatabase
  titleIndex: TitleIndex
  turns: ReadTurns
  isRead(): boolean
  state: OpenWriter
  key: string
  source: number
  shown: number
  generation: number
  clearExcept: ClearExcept
  onFinished(): void
}

function createWriter(parts: WriterParts): CatalogWriter {
  const { db, titleIndex, turns, isRead, state, key, source, shown, generation, clearExcept, onFinished } = parts
  const written = new Set<CatalogKind>()
  let genresOfCategories = 0
  let inFlight: Promise<void> = Promise.resolve()

  /** Starts a batch once the one before is through, and leaves it running while the next is made ready. */
  async function send(statements: Statement[]): Promise<void> {
    await inFlight
    assertOpen(state)
    inFlight = db.batch(statements)
    // Whoever waits for it next hears of a failure; until then nobody listens.
    inFlight.catch(() => {})
  }

  async function writePieces(
    kind: CatalogKind,
    headers: readonly CategoryHeader[],
    pagesOf: (category: number) => ItemPieces,
  ): Promise<void> {
    assertOpen(state)
    if (written.has(kind)) throw new Error(`catalog writer: ${kind} written twice`)
    written.add(kind)
    let pending = headers.map((header, position) => categoryRow(kind, header, position))
    while (pending.length > BATCH_STATEMENTS) await send(pending.splice(0, BATCH_STATEMENTS))
    if (pending.length > 0) await send(pending)
    pending = []

    const slices = createSlices(turns)
    const row = titleRows(kind, source, generation)
    for (const [category, header] of headers.entries()) {
      const statementOf = row(category, header)
      if (kind !== 'live' && !header.adult) genresOfCategories |= categoryGenreBits(header.name)
      const pieces = pagesOf(category)
      for (let items = await pieces.next(); items; items = await pieces.next()) {
        try {
          for (const item of items) {
            pending.push(statementOf(item))
            if (pending.length % ROWS_BETWEEN_LOOKS > 0) continue
            if (pending.length === BATCH_STATEMENTS || (pending.length >= SHORT_BATCH && isRead())) {
              // Handing a batch over takes a good part of a frame, so it has a turn of its own.
              await slices.next()
              await send(pending)
              pending = []
            } else if (slices.isOver()) await slices.next()
          }
        } catch (error) {
          pieces.close?.()
          throw error
        }
      }
    }
    if (pending.length > 0) await send(pending)
    else assertOpen(state)
  }

  function categoryRow(kind: CatalogKind, header: CategoryHeader, position: number): Statement {
    const { name, adult, holiday, size } = header
    return {
      sql: `INSERT INTO categories(source, generation, kind, position, name, adult, holiday, size)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      params: [source, generation, KIND_CODES[kind], position, name, adult ? 1 : 0, holiday ?? null, size],
    }
  }

  return {
    writePieces,

    write: (kind, categories) =>
      writePieces(
        kind,
        categories.map(({ name, items, adult, holiday }) => ({ name, size: items.length, adult, holiday })),
        category => allAtOnce(categories[category]?.items ?? []),
      ),

    async commit(loadedAtMs) {
      assertOpen(state)
      await inFlight
      assertOpen(state)
      const [row] = await db.rows('SELECT generation FROM catalogs WHERE source = ?', [source])
      assertOpen(state)
      if (row && Number(row.generation) === shown && (await sameRows(db, source, generation, shown))) {
        // The comparison takes long enough for another writer to begin, whose rows would go with these.
        assertOpen(state)
        await db.batch([
          ...clearExcept(shown),
          { sql: 'UPDATE catalogs SET loaded_at = ? WHERE source = ?', params: [loadedAtMs, source] },
        ])
        onFinished()
        return false
      }
      assertOpen(state)
      const index = titleIdsOf(source, generation, genresOfCategories)
      const shownNext = [
        // The generation on screen stays for the views that read it, until the next writer begins.
        ...clearExcept(generation, shown),
        {
          sql: 'INSERT OR REPLACE INTO catalogs(source, generation, loaded_at, digest) VALUES (?, ?, ?, NULL)',
          params: [source, generation, loadedAtMs],
        },
      ]
      if (row) await db.batch([...index, ...shownNext])
      else {
        // With nothing on screen yet, the first categories go up at once and the index follows them.
        const switched = db.batch(shownNext)
        titleIndex.indexed(key, generation, indexFirst(switched, index)).catch(() => {})
        await switched
      }
      onFinished()
      return true
    },

    async abandon() {
      if (state.finished) return
      state.finished = true
      await inFlight.catch(() => {})
      let spared = shown
      try {
        // A commit may have gone through although its answer was lost.
        const [row] = await db.rows('SELECT generation FROM catalogs WHERE source = ?', [source])
        spared = Number(row?.generation ?? shown)
      } finally {
        onFinished()
      }
      // Asked only now: a writer that began during the wait clears up by itself, and its rows must not go with these.
      if (!state.superseded) await db.batch(clearExcept(shown, spared))
    },
  }

  async function indexFirst(switched: Promise<void>, index: Statement[]): Promise<void> {
    await switched
    try {
      await db.batch(index)
    } catch (error) {
      // A catalogue that can't be searched or counted is not shown.
      const sql = 'DELETE FROM catalogs WHERE source = ? AND generation = ?'
      await db.batch([{ sql, params: [source, generation] }]).catch(() => {})
      throw error
    }
  }
}

function allAtOnce(items: readonly CatalogItem[]): ItemPieces {
  let rest: readonly CatalogItem[] | undefined = items
  return {
    async next() {
      const piece = rest
      rest = undefined
      return piece
    },
  }
}

/** Compares a stretch of rows at a time: a screen that reads meanwhile would otherwise wait for all of them. */
async function sameRows(db: StoreDatabase, source: number, made: number, old: number): Promise<boolean> {
  const count = (table: string) => `(SELECT COUNT(*) FROM ${table} WHERE source = ? AND generation = ?)`
  const [all] = await db.rows(
    `SELECT ${count('categories')} = ${count('categories')} AND ${count('titles')} = ${count('titles')}
      AND NOT EXISTS (
        SELECT 1 FROM categories AS new LEFT JOIN categories AS old
          ON old.source = new.source AND old.generation = ? AND old.kind = new.kind AND old.position = new.position
        WHERE new.source = ? AND new.generation = ? AND (old.name IS NOT new.name OR old.adult IS NOT new.adult
          OR old.holiday IS NOT new.holiday OR old.size IS NOT new.size)) AS same,
      (SELECT MIN(rowid) FROM titles INDEXED BY titles_page WHERE source = ? AND generation = ?) AS first,
      (SELECT MAX(rowid) FROM titles INDEXED BY titles_page WHERE source = ? AND generation = ?) AS last`,
    [source, made, source, old, source, made, source, old, old, source, made, source, made, source, made],
  )
  if (all?.same !== 1) return false
  for (let from = Number(all.first); from <= Number(all.last); from += WALK_ROWS) {
    const [changed] = await db.rows(
      `SELECT 1 FROM titles AS new NOT INDEXED LEFT JOIN titles AS old INDEXED BY titles_page
          ON old.source = new.source AND old.generation = ? AND old.kind = new.kind
            AND old.category = new.category AND old.position = new.position
        WHERE new.rowid >= ? AND new.rowid < ? AND new.source = ? AND new.generation = ? AND old.item IS NOT new.item
        LIMIT 1`,
      [old, from, from + WALK_ROWS, source, made],
    )
    if (changed) return false
  }
  return true
}

/** Deletes by ranges between the generations to spare, each of which follows the order of the tables. */
function deleteOtherGenerations(source: number, keep: readonly number[]): Statement[] {
  const spared = [...new Set(keep)].sort((a, b) => a - b)
  const ranges = [
    { sql: 'generation < ?', params: spared.slice(0, 1) },
    ...spared.slice(1).map((next, i) => ({ sql: 'generation > ? AND generation < ?', params: [spared[i] ?? 0, next] })),
    { sql: 'generation > ?', params: spared.slice(-1) },
  ]
  return ['categories', 'titles', 'title_ids'].flatMap(table =>
    ranges.map(({ sql, params }) => ({
      sql: `DELETE FROM ${table} WHERE source = ? AND ${sql}`,
      params: [source, ...params],
    })),
  )
}
