// The lists of an Xtream panel: 200 MB of films, which only Node's memory holds for the others, and on both engines the
// road from 100,000 channels to a catalogue.

import { Readable } from 'node:stream'
import { streamArray } from 'stream-json/streamers/stream-array.js'
import { readJsonListPieces } from '../src/live/jsonList'
import { loadXtreamCatalog } from '../src/live/xtream/catalog'
import { channelRow, filmRow, jsonList, liveCategories } from '../test/servers/providerData'
import type { Comparison, Meter } from './compare'

/**
 * Makes large JSON lists as generators and times how they are turned into objects: film rows by
 * three readers, and channel rows through the whole Xtream catalogue loader. The film readers each
 * take a new generator from films and sum up their rows through answer, so their results can be
 * compared as text.
 */
const ARTWORK = 'http://provider.example/artwork'
const ROUNDS = 250

/** A thousand films at a time, repeated: making each anew would take longer than reading it. */
function* films(): Generator<string> {
  // The outer brackets are cut off so that the same text can be repeated: the first round puts "["
  // before it, later ones a comma, and the last piece closes the list. 250 rounds of 1,000 rows
  // make 250,000 films.
  const rows = JSON.stringify(Array.from({ length: 1000 }, (_, index) => filmRow(index, ARTWORK))).slice(1, -1)
  for (let round = 0; round < ROUNDS; round += 1) yield `${round === 0 ? '[' : ','}${rows}`
  yield ']'
}

type Film = { name: string }

/**
 * Counting the letters of the names makes a reader show that it got at the values, not just at the
 * number of rows.
 */
function answer(count: number, letters: number): string {
  return `${count} films, ${letters} letters`
}

/**
 * A result of any other kind than a list counts as no rows, and so shows up as "0 films, 0
 * letters".
 */
async function ours(meter: Meter): Promise<string> {
  const list = await readJsonListPieces(meter.body(films()), meter.turns)
  const rows = list.kind === 'list' ? (list.rows as Film[]) : []
  return answer(
    rows.length,
    rows.reduce((sum, { name }) => sum + name.length, 0),
  )
}

async function streamJson(): Promise<string> {
  const rows: Film[] = []
  for await (const { value } of Readable.from(films()).pipe(streamArray.withParserAsStream())) rows.push(value)
  return answer(
    rows.length,
    rows.reduce((sum, { name }) => sum + name.length, 0),
  )
}

function whole(meter: Meter): string {
  // The pieces are joined inside aside; the parse stays outside it.
  const text = meter.aside(() => [...films()].join(''))
  const rows: Film[] = JSON.parse(text)
  return answer(
    rows.length,
    rows.reduce((sum, { name }) => sum + name.length, 0),
  )
}

async function catalogue(meter: Meter): Promise<number> {
  // Stands in for the panel. Each small request gets the live categories, and of the large ones
  // only a URL with "get_live" gets the 100,000 channels. The rest get an empty list, so the work
  // lies in the live channels.
  const requests = {
    request: async () => ({ status: 200, body: JSON.stringify(liveCategories) }),
    requestLarge: <T>(url: string, take: (status: number, reader: ReturnType<Meter['body']>) => Promise<T>) =>
      take(200, meter.body(url.includes('get_live') ? jsonList(100_000, index => channelRow(index, ARTWORK)) : ['[]'])),
  }
  const source = { kind: 'xtream', baseUrl: 'http://provider.example', username: 'a', password: 'b' } as const
  const { live } = await loadXtreamCatalog(requests, source, { liveExtension: 'ts' }, meter.turns)
  return live.reduce((sum, { items }) => sum + items.length, 0)
}

export const comparisons: Comparison[] = [
  {
    title: 'JSON list, 200 MB',
    contenders: [
      { name: 'in pieces', nodeOnly: true, run: ours },
      { name: 'stream-json', nodeOnly: true, run: streamJson },
      { name: 'one JSON.parse', nodeOnly: true, run: whole },
    ],
  },
  { title: 'Xtream catalogue, 100,000 channels', contenders: [{ name: 'ours', run: catalogue }] },
]
