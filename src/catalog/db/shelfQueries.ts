// Which titles of a stored catalogue a shelf holds. A title stands on a shelf as the number of one of its rows, always
// one outside adult categories.

import type { CatalogKind } from '../../live/records'
import { GENRES, HORROR_BIT } from '../genres'
import {
  IDENTITY_LESS_YEAR,
  knownMatcher,
  NAME_IN_WORDS,
  type Season,
  type SeasonalTitle,
  seasonBit,
  seasonPhrases,
  writtenIdentityYear,
} from '../seasons'
import type { ItemOf, ShelfQuery, ShelfSelection } from '../view'
import { anyOf, holdsPhrase } from './conditions'
import type { Row, SqlValue } from './database'
import { ALL_LEFT, type Left } from './left'
import { itemOf } from './reads'
import { type CatalogRef, type Condition, inLists, KIND_CODES, type StoreDatabase, scopeOf, WALK_ROWS } from './schema'
import type { TitleIndex } from './titleIndex'

/** Titles counted by one statement. */
const COUNTED_TITLES = 20_000

/**
 * `at` is a rowid of `titles`. A year that is unknown stands as null, so it can't be mistaken for
 * a number.
 */
type ShelfRow = { at: number; year: number | null }
/** By title id: the first row that put it on the shelf, and that row's year. */
type Chosen = Map<string, ShelfRow>

/**
 * Genre, year and length shelves are read from `title_ids`, one row for each title. Season and
 * horror shelves go through `titles` instead, since they look at the words and the item of every
 * row. Both ways end in rowids, which `shelfItems` turns into items later.
 */
export function createShelfQueries(db: StoreDatabase, { withIds }: TitleIndex) {
  /** The rows of one kind outside adult categories. */
  const plainRows = (ref: CatalogRef, kind: CatalogKind, left = ALL_LEFT): Condition => {
    const scope = scopeOf(ref)
    return {
      sql: `${scope.sql} AND kind = ? AND adult = 0 AND ${left.rows}`,
      params: [...scope.params, KIND_CODES[kind]],
    }
  }

  /**
   * Goes through the table itself, whose rows lie in the order of writing, a stretch at a time: other reads get their
   * turn between two, and each row is looked at once.
   */
  async function scan(
    ref: CatalogRef,
    kind: CatalogKind,
    left: Left,
    columns: string,
    conditions: readonly Condition[],
    visit: (row: Row) => void,
  ): Promise<void> {
    // The range is taken over all rows of the kind, adult ones included. That only makes it wider,
    // as `plainRows` still filters each stretch.
    const ofKind = scopeOf(ref)
    // The index starts with source, generation and kind, so either end is a single step into it.
    // The first and last places give the lowest and highest rowid only because rows are written in
    // the order of category and position.
    const end = (order: 'ASC' | 'DESC') =>
      `(SELECT rowid FROM titles INDEXED BY titles_page WHERE ${ofKind.sql} AND kind = ?
        ORDER BY category ${order}, position ${order} LIMIT 1)`
    const kindParams = [...ofKind.params, KIND_CODES[kind]]
    const [range] = await db.rows(`SELECT ${end('ASC')} AS first, ${end('DESC')} AS last`, [
      ...kindParams,
      ...kindParams,
    ])
    const rows = plainRows(ref, kind, left)
    // An empty kind gives null for both ends, and `from` then starts at 0 and the loop doesn't
    // run. With rows 5001 to 12000 the stretches start at 5001 and 9001. The second reaches past
    // the last row, where the scope keeps out what belongs to others.
    for (let from = Number(range?.first ?? 0); from > 0 && from <= Number(range?.last); from += WALK_ROWS) {
      // With several conditions the rows of a stretch come one condition after another, so `visit`
      // can't count on ascending rowids.
      for (const condition of conditions) {
        const found = await db.rows(
          `SELECT rowid AS r, id, year, ${columns} FROM titles NOT INDEXED
            WHERE rowid >= ? AND rowid < ? AND ${rows.sql} AND ${condition.sql}`,
          [from, from + WALK_ROWS, ...rows.params, ...condition.params],
        )
        found.forEach(visit)
      }
    }
  }

  /** Goes through the titles outside adult categories. The first rows of a page are read meanwhile, between stretches. */
  async function walkTitles(
    ref: CatalogRef,
    kind: CatalogKind,
    left: Left,
    stretch: number,
    columns: Condition,
    condition: Condition,
    visit: (row: Row) => void,
  ): Promise<void> {
    // The statements below are scoped by what `withIds` gives back, not by the `ref` passed in.
    const scope = scopeOf(await withIds(ref))
    const titles = `FROM title_ids WHERE ${scope.sql} AND kind = ?`
    const titleParams = [...scope.params, KIND_CODES[kind]]
    const [last] = await db.rows(`SELECT MAX(tid) AS tid ${titles}`, titleParams)
    // Stretches are open below and closed above: with a highest tid of 45000 and a stretch of
    // 20000 they are 1 to 20000, 20001 to 40000 and 40001 to 60000. Without titles MAX is null and
    // nothing is read.
    for (let from = 0; from < Number(last?.tid ?? 0); from += stretch) {
      // The parameters follow the order of the placeholders in the text: columns, scope and kind,
      // the two bounds, then the condition.
      const rows = await db.rows(
        `SELECT ${columns.sql} ${titles} AND tid > ? AND tid <= ? AND plain = 1 AND ${condition.sql} AND ${left.titles}`,
        [...columns.params, ...titleParams, from, from + stretch, ...condition.params],
      )
      rows.forEach(visit)
    }
  }

  async function firstRowsWhere(ref: CatalogRef, kind: CatalogKind, left: Left, condition: Condition): Promise<Chosen> {
    const chosen: Chosen = new Map()
    // `scan` needs at least one more column to select. `kind` merely fills that place, as `choose`
    // reads only the row number, id and year.
    await scan(ref, kind, left, 'kind', [condition], row => choose(chosen, row))
    return chosen
  }

  async function seasonListings(
    ref: CatalogRef,
    kind: CatalogKind,
    left: Left,
    season: Season,
    known: readonly SeasonalTitle[],
  ): Promise<Chosen> {
    // Rows that the season's own bit or phrases put on the shelf come first; known titles are
    // added to the same map by a second scan.
    const chosen = await firstRowsWhere(ref, kind, left, seasonCondition(season))
    const titleKind = kind === 'vod' ? 'movie' : 'series'
    const { names, matches } = knownMatcher(known, titleKind)
    if (names.length === 0) return chosen
    // Names are compared whole here, so they lose their outer spaces. `matches` below gets them
    // back around the name.
    const named = inLists(names.map(name => name.trim())).map(({ marks, values }) => ({
      sql: `${IDENTITY} IN (${marks})`,
      params: values,
    }))
    // The statement only narrows the rows down by name. `matches` decides, with a year taken from
    // the item and not from the `year` column.
    await scan(ref, kind, left, `item, ${IDENTITY} AS name`, named, row => {
      const year = writtenIdentityYear(itemOf<'vod' | 'series'>(row), titleKind)
      if (matches(` ${row.name} `, year)) choose(chosen, row)
    })
    return chosen
  }

  async function horrorListings(ref: CatalogRef, kind: CatalogKind, left: Left, seasonal: Chosen): Promise<Chosen> {
    // The factor moves the bit up by one whole set of genres, so a title counts if either its own
    // genres or those of its category's name include it.
    const horror = `(genres & ${HORROR_BIT + HORROR_BIT * 2 ** GENRES.length}) <> 0`
    const chosen = await firstRowsWhere(ref, kind, left, { sql: horror, params: [] })
    // Titles are taken out by id and not by row, because the two scans may have picked different
    // rows of the same title.
    for (const id of seasonal.keys()) chosen.delete(id)
    return chosen
  }

  return {
    async shelfCounts(
      ref: CatalogRef,
      kind: CatalogKind,
      queries: readonly ShelfQuery[],
      left = ALL_LEFT,
    ): Promise<number[]> {
      // Without queries the SELECT would have no columns and fail.
      if (queries.length === 0) return []
      const conditions = queries.map(simpleFilter)
      // One column for each query, numbered by its place: a genre and a span of years become `c0`
      // and `c1`, with the parameters in the same order. TOTAL skips null, so a title without a
      // year adds nothing to `c1`, and it gives 0 for a stretch without titles.
      const totals = {
        sql: conditions.map(({ sql }, i) => `TOTAL(${sql}) AS c${i}`).join(', '),
        params: conditions.flatMap(({ params }) => params),
      }
      const counts = queries.map(() => 0)
      // Each stretch answers with a single row of totals, which is added to the counts so far.
      await walkTitles(ref, kind, left, COUNTED_TITLES, totals, EVERY_TITLE, row => {
        counts.forEach((count, i) => {
          counts[i] = count + Number(row[`c${i}`] ?? 0)
        })
      })
      return counts
    },

    async shelfTitles(ref: CatalogRef, kind: CatalogKind, query: ShelfQuery, left = ALL_LEFT): Promise<ShelfSelection> {
      if ('season' in query) {
        const seasonal = await seasonListings(ref, kind, left, query.season, query.known)
        const chosen = query.horror ? await horrorListings(ref, kind, left, seasonal) : seasonal
        return selectionOf([...chosen.values()])
      }
      const found: ShelfRow[] = []
      await walkTitles(ref, kind, left, WALK_ROWS, SHELF_ROW, simpleFilter(query), ({ first_plain, year }) => {
        found.push({ at: Number(first_plain), year: yearOf(year) })
      })
      return selectionOf(found)
    },

    async shelfItems<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      refs: readonly number[],
    ): Promise<(ItemOf<K> | null)[]> {
      // The rows are found by rowid, yet source, generation and kind are still checked: a number
      // from another catalogue must not bring up its item.
      const scope = scopeOf(ref, { byRowid: true })
      const items = new Map<number, ItemOf<K>>()
      for (const { marks, values } of inLists(refs)) {
        const rows = await db.rows(
          `SELECT rowid, item FROM titles WHERE rowid IN (${marks}) AND ${scope.sql} AND kind = ?`,
          [...values, ...scope.params, KIND_CODES[kind]],
        )
        for (const row of rows) items.set(Number(row.rowid), itemOf<K>(row))
      }
      // The answer has the length and order of `refs`, repeated ones included, with null where a
      // number has no row in this catalogue.
      return refs.map(at => items.get(at) ?? null)
    },

    async shelfRefs(ref: CatalogRef, kind: CatalogKind, id: string): Promise<number[]> {
      const scope = plainRows(ref, kind)
      const rows = await db.rows(
        `SELECT rowid FROM titles INDEXED BY titles_id WHERE ${scope.sql} AND id = ? ORDER BY rowid`,
        [...scope.params, id],
      )
      return rows.map(({ rowid }) => Number(rowid))
    },
  }
}

const SHELF_ROW: Condition = { sql: 'first_plain, year', params: [] }
/**
 * Serves as a WHERE that lets everything through and, inside TOTAL, as a 1 for each title.
 */
const EVERY_TITLE: Condition = { sql: '1', params: [] }

/**
 * The lowest rowid wins whatever order rows arrive in. If a title comes with row 90 and then row
 * 40, its entry becomes 40 but keeps its old place in the map, which is why `selectionOf` may have
 * to sort.
 */
function choose(chosen: Chosen, { r, id, year }: Row): void {
  const at = Number(r)
  const known = chosen.get(String(id))
  if (!known || at < known.at) chosen.set(String(id), { at, year: yearOf(year) })
}

/** In the catalogue's order. Most are in it already, and sorting tens of thousands takes a television long. */
function selectionOf(rows: ShelfRow[]): ShelfSelection {
  // A single step back, such as 5, 9, 7, is enough to sort the whole array, in place.
  if (rows.some(({ at }, index) => at < (rows[index - 1]?.at ?? 0))) rows.sort((a, b) => a.at - b.at)
  return { refs: rows.map(({ at }) => at), years: rows.map(({ year }) => year) }
}

function yearOf(value: SqlValue | undefined): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null
}

/** A condition on the title index. */
function simpleFilter(query: ShelfQuery): Condition {
  // A mask of several bits matches a title that has one of them. Both years are included in the
  // span, and so is the longest length. A null year or length matches nothing, and a length of 0
  // counts as unknown.
  if ('genre' in query) return { sql: '((genres & ?) <> 0)', params: [query.genre] }
  if ('years' in query) return { sql: '(year >= ? AND year <= ?)', params: [...query.years] }
  if ('maxMinutes' in query) return { sql: '(minutes > 0 AND minutes <= ?)', params: [query.maxMinutes] }
  return EVERY_TITLE
}

/**
 * The two genre sets of 14 bits each lie below, so shifting by 28 leaves the season word alone.
 */
const SEASON_WORD = '(genres >> 28)'

/** A row's identity name, which most rows only hold as a part of their search words. */
const IDENTITY = `COALESCE(identity, CASE WHEN ${SEASON_WORD} & ${IDENTITY_LESS_YEAR}
  THEN substr(words, 1, length(words) - 5) ELSE words END)`

/**
 * Where the row's words hold its name, the phrases are tested too, and a denied phrase overrules
 * even the season's bit. For other rows the bit alone decides. Named phrases stand before denied
 * ones in the text, so their parameters do as well.
 */
function seasonCondition(season: Season): Condition {
  const bit = seasonBit(season)
  const phrases = seasonPhrases(season)
  const named = anyOf(phrases.names.map(phrase => holdsPhrase(phrase.trim())))
  const denied = anyOf(phrases.deny.map(phrase => holdsPhrase(phrase.trim())))
  return {
    sql: `CASE WHEN ${SEASON_WORD} & ${NAME_IN_WORDS}
      THEN (${SEASON_WORD} & ${bit} OR ${named.sql}) AND NOT ${denied.sql} ELSE ${SEASON_WORD} & ${bit} END`,
    params: [...named.params, ...denied.params],
  }
}
