/** Rows of one height are placed without being measured. */
export function fixedRows(length: number) {
  return (_: unknown, index: number) => ({ index, length, offset: length * index })
}
