// What is left of a stored catalogue for a viewer who doesn't get some of its categories. It is a condition of the
// statements themselves: counts and searches then tell what there is, however few titles of a provider are left.

import type { CatalogKind } from '../../live/records'
import { type GenerationRef, KIND_CODES, type StoreDatabase, scopeOf } from './schema'

/**
 * Conditions on rows of `title_ids` and of `titles`. The numbers in them are the database's own, and too many to be
 * bound.
 */
export type Left = { titles: string; rows: string }

export const ALL_LEFT: Left = { titles: '1', rows: '1' }

export async function leftWithout(
  db: StoreDatabase,
  ref: GenerationRef,
  kind: CatalogKind,
  without: readonly number[],
): Promise<Left> {
  if (without.length === 0) return ALL_LEFT
  const scope = scopeOf(ref)
  const params = [...scope.params, KIND_CODES[kind]]
  const categories = await db.rows(
    `SELECT source, position, size, (
        SELECT rowid FROM titles INDEXED BY titles_page
        WHERE titles.source = categories.source AND titles.generation = categories.generation
          AND titles.kind = categories.kind AND category = categories.position AND titles.position = 0
      ) AS first
      FROM categories WHERE ${scope.sql} AND kind = ? ORDER BY position`,
    params,
  )
  const isGone = new Set(without)
  // Rows lie in the order of the categories, so a few of their numbers part those that are left from the others.
  const borders: number[] = []
  const left: number[] = []
  let leftPlaces = 0
  let places = 0
  for (const { position, size, first } of categories) {
    if (first === null) continue
    const gone = isGone.has(Number(position))
    if (gone !== (borders.length % 2 === 1)) borders.push(Number(first))
    places += Number(size)
    if (gone) continue
    left.push(Number(position))
    leftPlaces += Number(size)
  }
  const rows = isOutside('rowid', borders)
  const titles = isOutside('title_ids.first', borders)

  const [last] = await db.rows(`SELECT MAX(tid) AS tid FROM title_ids WHERE ${scope.sql} AND kind = ?`, params)
  // Many providers list each title once. The others' may be left in another place than their first: it is looked for
  // where there are fewer, among what is left or for what is gone.
  if (Number(last?.tid) === places) return { titles, rows }
  if (leftPlaces < places / 2) {
    const ofKind = `source = ${categories[0]?.source} AND generation = ${ref.generation} AND kind = ${KIND_CODES[kind]}`
    const tids = `SELECT tid FROM titles INDEXED BY titles_page WHERE ${ofKind} AND category IN (${left.join(', ')})`
    return { titles: `title_ids.tid IN (${tids})`, rows }
  }
  const elsewhere = `SELECT 1 FROM titles AS other INDEXED BY titles_id
    WHERE other.source = title_ids.source AND other.generation = title_ids.generation AND other.kind = title_ids.kind
      AND other.id = (SELECT own.id FROM titles AS own WHERE own.rowid = title_ids.first)
      AND ${isOutside('other.rowid', borders)}`
  return { titles: `(${titles} OR EXISTS (${elsewhere}))`, rows }
}

/**
 * Before the first border, between the second and the third, and so on. Halved again and again: some households leave
 * out every other one of hundreds of categories.
 */
function isOutside(column: string, borders: readonly number[], from = 0, to = borders.length): string {
  if (from === to) return from % 2 === 0 ? '1' : '0'
  const middle = (from + to) >> 1
  const [before, after] = [isOutside(column, borders, from, middle), isOutside(column, borders, middle + 1, to)]
  return `CASE WHEN ${column} < ${borders[middle]} THEN ${before} ELSE ${after} END`
}
