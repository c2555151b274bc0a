/*
 * These tests put a catalogue together as files in a map, read it back through
 * `legacyCatalogFiles` and look at what reaches the writer. `filesOf` makes the index, time,
 * header and pieces of the key `k`, and `read` collects what is written along with the answered
 * time. Nothing is mocked besides the port, so a test damages a file by replacing its text.
 */
import { expect, test } from 'vitest'
import type { Category } from '../../live/records'
import { legacyCatalogFiles } from './legacyFiles'

const film = (i: number) => ({ name: `${i}`, descriptor: { url: `u:${i}` } })
const list = (count: number, item: (i: number) => unknown = film) => Array.from({ length: count }, (_, i) => item(i))

/**
 * Entries of `more` come last in the map and so win over the ones made here: `{ 'k#0': '' }`
 * empties the first piece.
 */
function filesOf(shelves: unknown[], pieces: unknown[][], more: Record<string, string> = {}) {
  const texts = new Map<string, string>([
    ['catalog-index', '["k", 7]'],
    ['k:at', '1234'],
    ['k:header', JSON.stringify({ version: 2, pieces: pieces.length, shelves })],
    ...pieces.map((piece, n): [string, string] => [`k#${n}`, JSON.stringify(piece)]),
    ...Object.entries(more),
  ])
  const port = {
    read: async (key: string) => texts.get(key) ?? null,
    write: async (key: string, text: string) => void texts.set(key, text),
    remove: async (key: string) => void texts.delete(key),
  }
  return { texts, port }
}

async function read(port: ReturnType<typeof filesOf>['port']) {
  const written: [string, Category[]][] = []
  const atMs = await legacyCatalogFiles(port).readInto('k', {
    write: async (kind, categories) => void written.push([kind, [...categories]]),
  })
  return { atMs, written }
}

test('shelves are read across pieces, with what else they say', async () => {
  const { port } = filesOf(
    [
      { name: 'A', kind: 'live', items: 1999 },
      { name: 'B', kind: 'live', items: 2, adult: true },
      { name: 'C', kind: 'series', items: 1 },
    ],
    [list(2000), [film(2000), { name: 'S', seriesId: 's' }]],
  )
  const { atMs, written } = await read(port)
  expect(atMs).toBe(1234)
  // A kind without shelves is written too, with no categories.
  expect(written.map(([kind, categories]) => [kind, categories.map(({ items }) => items.length)])).toEqual([
    ['live', [1999, 2]],
    ['vod', []],
    ['series', [1]],
  ])
  // B starts at item 1999, the last one of the first piece, and goes on with the first of the
  // second.
  expect(written[0]?.[1][1]).toEqual({ name: 'B', adult: true, items: [film(1999), film(2000)] })
})

test.each<[string, unknown[], unknown[][], Record<string, string>]>([
  ['a header of another version', [], [], { 'k:header': '{"version":1,"pieces":0,"shelves":[]}' }],
  [
    'kinds out of order',
    [
      { name: 'A', kind: 'vod', items: 0 },
      { name: 'B', kind: 'live', items: 0 },
    ],
    [],
    {},
  ],
  ['a piece too long', [{ name: 'A', kind: 'vod', items: 1 }], [list(2)], {}],
  ['a piece that is missing', [{ name: 'A', kind: 'vod', items: 1 }], [list(1)], { 'k#0': '' }],
  ['an item of another kind', [{ name: 'A', kind: 'series', items: 1 }], [list(1)], {}],
  ['no time', [], [], { 'k:at': 'soon' }],
])('%s cannot be used', async (_, shelves, pieces, more) => {
  expect((await read(filesOf(shelves, pieces, more).port)).atMs).toBeNull()
})

test('a key and its files are removed, however damaged its header is', async () => {
  const { port, texts } = filesOf([], [[1], [2]], { 'k:header': '{"pieces":"2"}', other: 'x' })
  const files = legacyCatalogFiles(port)
  await files.remove('not indexed')
  // The index, the time, the header, two pieces and `other`.
  expect(texts.size).toBe(6)
  // The text "2" is no count, so pieces are looked for until `k#2` is not found. `k` was the only
  // key, so the index goes as well.
  await files.remove('k')
  expect([...texts.keys()]).toEqual(['other'])
})
