/*
 * Holds the list reader to one rule: where the text is cut must not change the answer. Each text
 * is read as a single piece, or built from known rows, and then read again in other cuts. The last
 * two tests cover the limit on unparsed text and the pauses between slices, for which a fake clock
 * is handed in.
 */
import { expect, test } from 'vitest'
import { piecesOf, randomPieces } from '../../test/servers/pieces'
import { readJsonListPieces } from './jsonList'

const read = (...pieces: string[]) => readJsonListPieces(piecesOf(pieces))

test.each([
  { what: 'an empty list', text: ' [ \n ] ', kind: 'list' },
  { what: 'rows that are no objects', text: '[1,"a",[2],null]', kind: 'list' },
  { what: 'a comma too many at the end', text: '[{},]', kind: 'not-json' },
  { what: 'two commas', text: '[{},,{}]', kind: 'not-json' },
  { what: 'a comma first', text: '[,{}]', kind: 'not-json' },
  { what: 'text after the list', text: '[{}]x', kind: 'not-json' },
  { what: 'two lists', text: '[1],[2]', kind: 'not-json' },
  { what: 'an object', text: ' {"a":[]}', kind: 'not-list' },
  { what: 'false', text: 'false', kind: 'not-list' },
  { what: 'an object cut off', text: '{"a":[', kind: 'not-json' },
  { what: 'a list cut off', text: '[{"a":1},{"b":', kind: 'not-json' },
  { what: 'a list cut off after a row', text: '[{"a":1},', kind: 'not-json' },
  { what: 'the wrong bracket', text: '[{"a":1}}', kind: 'not-json' },
  { what: 'nothing', text: ' ', kind: 'not-json' },
  { what: 'a page', text: '<html>', kind: 'not-json' },
])('$what: $kind, however it is split', async ({ text, kind }) => {
  const whole = await read(text)
  expect(whole.kind).toBe(kind)
  if (whole.kind === 'list') expect(whole.rows).toEqual(JSON.parse(text))
  // Both ends count, so the first and last cuts hand over an empty piece, which must change
  // nothing.
  for (let at = 0; at <= text.length; at += 1) expect(await read(text.slice(0, at), text.slice(at))).toEqual(whole)
  expect(await read(...text)).toEqual(whole)
})

test('a list gives the same rows wherever its pieces end', async () => {
  // The strings hold "}," and lone brackets, so the last "}," of a slice may end no row. Every
  // seventh pair has a plain number, which puts a comma where no brace comes before it.
  const rows = Array.from({ length: 40 }, (_, n) => [
    { id: n, text: 'ends a row: "}, {" \\', deep: { list: [{ a: '},' }, '[', ']'] } },
    n % 7 === 0 ? n : { quote: `\\"${'\\'.repeat(n % 4)}`, é: '\u2028"' },
  ]).flat()
  const text = JSON.stringify(rows, null, 1)
  for (let seed = 1; seed <= 60; seed += 1) {
    expect(await read(...randomPieces(text, seed, seed % 2 ? 30 : 900))).toEqual({ kind: 'list', rows })
  }
})

test('a row longer than may wait is given up', async () => {
  // The open row reaches 8,400,006 characters, over the 8,388,608 that may wait, so the reader
  // stops before the piece that would have closed it.
  expect(await read(`[{"a":"${'x'.repeat(8_400_000)}`, '"}]')).toEqual({ kind: 'not-json' })
})

test('lets the remote through between slices', async () => {
  let now = 0
  let turns = 0
  const row = { text: 'x'.repeat(1000) }
  const text = JSON.stringify(Array.from({ length: 500 }, () => row))
  await readJsonListPieces(piecesOf([text]), {
    now: () => (now += 5),
    nextTurn: async () => {
      turns += 1
    },
  })
  // About 506,000 characters make 8 slices of at most 65,536, and a pause can follow each.
  expect(turns).toBeGreaterThan(2)
})
