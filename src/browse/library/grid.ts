// The page behind "Show more": a whole category as a grid, of which only what comes near is read and drawn.

import type { CatalogItem } from '../../catalog/titles'
import { POSTER_PITCH, SCREEN_MARGIN } from '../sizes'

const ROWS_STEP = 6

export function columnsFor(width: number): number {
  return Math.max(1, Math.floor((width - SCREEN_MARGIN) / POSTER_PITCH))
}

/** How many titles are wanted once focus is at `index`. Never fewer than before. */
export function titlesWanted(before: number, index: number | null, columns: number): number {
  const first = Math.max(before, ROWS_STEP * columns)
  if (index === null || index < first - 2 * columns) return first
  return Math.max(first + ROWS_STEP * columns, (Math.floor(index / columns) + 1 + 2) * columns)
}

export type GridRow = { start: number; items: readonly CatalogItem[] }

/** Rows that hold the same titles as before stay the same objects, and so stay drawn. */
export function gridRows(items: readonly CatalogItem[], columns: number, before: readonly GridRow[]): GridRow[] {
  const rows: GridRow[] = []
  for (let start = 0; start < items.length; start += columns) {
    const known = before[start / columns]
    const length = Math.min(columns, items.length - start)
    const isSame =
      known?.start === start &&
      known.items.length === length &&
      known.items.every((item, column) => item === items[start + column])
    rows.push(isSame ? known : { start, items: items.slice(start, start + length) })
  }
  return rows
}
