/*
 * Checks the database layer against a fake native module: how scripts are split, how parameters
 * are typed and batches packed, and how failures are named and noted. The fake records what would
 * be sent, so a refused or empty call shows as an empty list.
 */
import { expect, test } from 'vitest'
import { catalogErrorKind, sqlDatabaseOver, sqlTypes } from './database'
import { createCatalogDiagnostics } from './diagnostics'
import { sqlStatements } from './statements'

// Semicolons inside comments, quotes, brackets and trigger bodies don't end a statement. Pieces
// holding only blanks or comments are dropped, and an unclosed quote runs to the end.
test.each<[string, string[]]>([
  ['SELECT 1;SELECT 2', ['SELECT 1;', 'SELECT 2']],
  [' /* a; */ -- b;\n ; SELECT \';\', [a;b], `c;`, "d;";;', ['SELECT \';\', [a;b], `c;`, "d;";']],
  ['-- why;\nSELECT 1;', ['-- why;\nSELECT 1;']],
  [
    'CREATE TEMP TRIGGER t AFTER INSERT ON a BEGIN DELETE FROM b; SELECT 1; END; SELECT 2;',
    ['CREATE TEMP TRIGGER t AFTER INSERT ON a BEGIN DELETE FROM b; SELECT 1; END;', 'SELECT 2;'],
  ],
  ['CREATE TABLE trigger_end(a); SELECT 1', ['CREATE TABLE trigger_end(a);', 'SELECT 1']],
  ["SELECT 'open; SELECT 2", ["SELECT 'open; SELECT 2"]],
  [' ; ; -- nothing', []],
])('%j is %j', (script, statements) => {
  expect(sqlStatements(script)).toEqual(statements)
})

test('parameters are typed, and what has no type is refused before anything is sent', async () => {
  // Negative zero counts as a whole number, hence the last "i". 2 ** 53 is the first whole number
  // past the safe range.
  expect(sqlTypes([null, 'a', 3, 2.5, -0])).toBe('ntiri')
  expect(() => sqlTypes([2 ** 53])).toThrow(RangeError)
  const sent: unknown[][] = []
  const db = sqlDatabaseOver({
    exec: async (...args) => void sent.push(args),
    batch: async (...args) => void sent.push(args),
    all: async () => ({ columns: ['a', 'b'], rows: [[1]] }),
  })
  // The bad value sits in the second statement. All types are worked out before the native call,
  // so the valid first one isn't sent either.
  for (const value of [true, undefined, Number.NaN]) {
    await expect(
      db.batch([
        { sql: 'A', params: [1] },
        { sql: 'B', params: [value as never] },
      ]),
    ).rejects.toThrow(TypeError)
  }
  await db.batch([])
  await db.exec('-- nothing;')
  expect(sent).toEqual([])
  await db.batch([{ sql: 'A', params: [1] }, { sql: 'B' }, { sql: 'A', params: ['x'] }])
  // Text A is sent once and used twice, so the indexes read 0, 1, 0. Parameters and types keep one
  // entry per statement, empty for B.
  expect(sent).toEqual([
    [
      ['A', 'B'],
      [0, 1, 0],
      [[1], [], ['x']],
      ['i', '', 't'],
    ],
  ])
  // The row has one value for two columns; the missing one is read as null.
  expect(await db.all('SELECT')).toEqual([{ a: 1, b: null }])
})

test.each<[unknown, string]>([
  [{ code: 'catalog_database' }, 'catalog_database'],
  [{ code: 'catalog_database.full' }, 'catalog_database.full'],
  [{ code: `catalog_database.${'x'.repeat(65)}` }, 'unknown'],
  [Object.assign(new Error('no'), { code: 'other' }), 'Error'],
  [new RangeError('no'), 'RangeError'],
  [undefined, 'unknown'],
])('%j is of the kind %s', (error, kind) => {
  // A suffix of 65 characters is one over the limit, and with no known name to fall back on the
  // kind is "unknown".
  expect(catalogErrorKind(error)).toBe(kind)
})

test('each kind of failed read is noted once', () => {
  const notes: unknown[] = []
  const { readFailed } = createCatalogDiagnostics({ note: (...args) => notes.push(args) })
  for (const error of [new Error('a'), new Error('b'), { code: 'catalog_database' }]) readFailed(error)
  expect(notes).toEqual([
    ['catalog-store: read failed', { kind: 'Error' }],
    ['catalog-store: read failed', { kind: 'catalog_database' }],
  ])
})
