/**
 * Cuts a list into rows of eight: 20 items give 8, 8 and 4.
 */
const COLUMNS = 8

export function rowsOf<Item>(items: readonly Item[]): Item[][] {
  return Array.from({ length: Math.ceil(items.length / COLUMNS) }, (_, row) =>
    items.slice(row * COLUMNS, (row + 1) * COLUMNS),
  )
}
