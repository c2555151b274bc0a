// A batch as one block of bytes: numbers side by side, texts end to end. As JSON, the rows of a large catalogue would
// keep the page and the database's thread busy longer than SQLite is with them.
//
//   number of rows, numbers, texts, and length of the head (4 bytes each) · the numbers (8 bytes each) · of each row its
//   statement, of each row its types, the length of each text (4 bytes each) · all texts and the head as JSON, as UTF-8

import type { SqlValue } from './databaseFrames'

export type Batch = { sqls: string[]; sqlIndex: number[]; paramLists: SqlValue[][]; typeStrings: string[] }

/** Types repeat from row to row, so each sort is sent once and named by its place. */
type Head = { sqls: string[]; types: string[] }

const COUNTS_BYTES = 16
const encoder = new TextEncoder()
const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/** Writes behind the first `start` bytes of the room that `roomFor` gives, and answers where the block ends.
 *  `start` must be a multiple of 8. */
export function writeBatch(batch: Batch, start: number, roomFor: (bytes: number) => Uint8Array): number {
  const { sqls, sqlIndex, paramLists, typeStrings } = batch
  const rows = sqlIndex.length
  const sorts = new Map<string, number>()
  const sortOf = new Uint32Array(rows)
  const lengths: number[] = []
  const numbers: number[] = []
  // Grown bit by bit, it is laid out once, when it is written; joined from a list, it would be twice.
  let text = ''
  for (let row = 0; row < rows; row++) {
    const params = paramLists[row] ?? []
    const letters = typeStrings[row] ?? ''
    if (params.length !== letters.length) throw new RangeError('Each parameter needs its type.')
    if (!sorts.has(letters)) sorts.set(letters, sorts.size)
    sortOf[row] = sorts.get(letters) ?? 0
    for (let at = 0; at < params.length; at++) {
      const letter = letters[at]
      if (letter === 't') {
        const value = String(params[at])
        text += value
        lengths.push(value.length)
      } else if (letter !== 'n') numbers.push(Number(params[at]))
    }
  }
  const head = JSON.stringify({ sqls, types: [...sorts.keys()] } satisfies Head)
  text += head
  const numbersAt = start + COUNTS_BYTES
  const wholesAt = numbersAt + numbers.length * 8
  const textAt = wholesAt + (2 * rows + lengths.length) * 4
  const room = roomFor(textAt + text.length * 3)
  new Uint32Array(room.buffer, start, 4).set([rows, numbers.length, lengths.length, head.length])
  new Float64Array(room.buffer, numbersAt, numbers.length).set(numbers)
  const wholes = new Uint32Array(room.buffer, wholesAt, 2 * rows + lengths.length)
  wholes.set(sqlIndex)
  wholes.set(sortOf, rows)
  wholes.set(lengths, 2 * rows)
  return textAt + encoder.encodeInto(text, room.subarray(textAt)).written
}

/** Hands each row's statement and values to `run`, whole numbers as BigInt: SQLite would store others as doubles. */
export function readBatch(given: Uint8Array, start: (sqls: string[]) => (sql: number, values: unknown[]) => void) {
  // Arrays of numbers must begin at a round address.
  const { buffer, byteOffset, byteLength } = given.byteOffset % 8 === 0 ? given : given.slice()
  const [rows = 0, numberCount = 0, textCount = 0, headLength = 0] = new Uint32Array(buffer, byteOffset, 4)
  const numbers = new Float64Array(buffer, byteOffset + COUNTS_BYTES, numberCount)
  const wholesAt = COUNTS_BYTES + numberCount * 8
  const wholes = new Uint32Array(buffer, byteOffset + wholesAt, 2 * rows + textCount)
  const textAt = wholesAt + wholes.byteLength
  const text = decoder.decode(new Uint8Array(buffer, byteOffset + textAt, byteLength - textAt))
  const { sqls, types } = JSON.parse(text.slice(-headLength)) as Head

  const run = start(sqls)
  let textStart = 0
  let nextText = 2 * rows
  let nextNumber = 0
  for (let row = 0; row < rows; row++) {
    const letters = types[wholes[rows + row] ?? 0] ?? ''
    const values: unknown[] = new Array(letters.length).fill(null)
    for (let at = 0; at < letters.length; at++) {
      const letter = letters[at]
      if (letter === 't') {
        const textEnd = textStart + (wholes[nextText++] ?? 0)
        values[at] = text.slice(textStart, textEnd)
        textStart = textEnd
      } else if (letter === 'i') values[at] = BigInt(numbers[nextNumber++] ?? 0)
      else if (letter === 'r') values[at] = numbers[nextNumber++]
    }
    run(wholes[row] ?? 0, values)
  }
}
