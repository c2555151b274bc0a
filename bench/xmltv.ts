// A week's guide for 1,200 channels: about 200,000 programmes in 70 MB of XML, which
// all of them find in memory.

import { XMLParser } from 'fast-xml-parser'
import { Parser } from 'htmlparser2'
import { SaxesParser } from 'saxes'
import { guideProgramme } from '../src/live/programmes'
import type { Programme } from '../src/live/records'
import { guideFromXmltv, xmltvTimeMs } from '../src/live/xmltv'
import { HOUR_MS, xmltv } from '../test/servers/providerData'
import type { Comparison, Meter } from './compare'

const CHANNELS = 100
const ROUNDS = 12
const FROM_MS = Date.UTC(2024, 0, 1)
const WEEK = { fromMs: FROM_MS, toMs: FROM_MS + 7 * 24 * HOUR_MS }
const PIECE_CHARS = 1_048_576

/** The same hundred channels under new ids each round: making every programme anew would keep the collector busy. */
function* makePieces(): Generator<string> {
  const [header = '', ...rest] = xmltv({ channels: CHANNELS, films: 0, series: 0, days: 7 }, FROM_MS)
  const end = rest.pop()
  const listed = rest.join('')
  let piece = header
  for (let round = 0; round < ROUNDS; round += 1) {
    // A new id for every channel in every round: 50.example.tv becomes 50-2.example.tv in round 2.
    // The guide ids in channels are built the same way, index 250 giving that very one, and the
    // two have to stay alike or programmes would match no channel.
    piece += listed.split('.example.tv').join(`-${round}.example.tv`)
    // Cuts wherever the count is reached, even inside a tag, so a reader has to carry the
    // unfinished end over to the next piece. What is left here is carried into the next round.
    for (; piece.length >= PIECE_CHARS; piece = piece.slice(PIECE_CHARS)) yield piece.slice(0, PIECE_CHARS)
  }
  yield `${piece}${end}`
}

/** Made before the clock starts, or its garbage would be collected at the cost of whoever reads it. */
let pieces: string[] = []

function prepare(): void {
  // Run before each contender, so the pieces are ready as strings and the generator's work falls
  // on none of them.
  pieces = [...makePieces()]
}

const channels = Array.from({ length: CHANNELS * ROUNDS }, (_, index) => ({
  id: `${index}`,
  guideId: `${index % CHANNELS}-${Math.floor(index / CHANNELS)}.example.tv`,
}))

/** What all of them have to find: every programme, with its own times, title and cut description. */
function createTally() {
  let programmes = 0
  let checksum = 0
  return {
    add({ title, startMs, endMs, description }: Programme): void {
      programmes += 1
      // Sums are taken modulo a fixed number, so the order in which programmes arrive does not
      // change the result. A title of 10 characters without description, lasting 30 minutes, adds
      // 310 + 30 = 340.
      checksum = (checksum + title.length * 31 + (description?.length ?? 0) + (endMs - startMs) / 60_000) % 1_000_007
    },
    answer: () => `${programmes} programmes, checksum ${checksum}`,
  }
}

type Element = { start?: string; stop?: string; title: string; desc: string }

/** Times repeat in every channel; remembering them is worth as much to the others as to us. */
function createProgrammeMaker() {
  const times = new Map<string, number>()
  const timeOf = (text = '') => {
    // Compared with undefined because 0 is a valid entry: it stands for a time that could not be
    // read, which is then not tried again.
    const known = times.get(text)
    if (known !== undefined) return known
    const ms = xmltvTimeMs(text) ?? 0
    times.set(text, ms)
    return ms
  }
  return ({ start, stop, title, desc }: Element) =>
    guideProgramme(title, timeOf(start), timeOf(stop), desc || undefined)
}

/**
 * Times, titles and descriptions are handled inside guideFromXmltv. Only its spilled programmes
 * reach the tally, one by one.
 */
async function ours(meter: Meter): Promise<string> {
  const tally = createTally()
  // As on the TV: twelve hours stay in memory, the rest goes to files.
  const options = {
    keep: { fromMs: FROM_MS, toMs: FROM_MS + 12 * HOUR_MS },
    spill: (_: string, programme: Programme) => tally.add(programme),
  }
  await guideFromXmltv(meter.body(pieces), channels, WEEK, () => {}, options, meter.turns)
  return tally.answer()
}

async function streamed(meter: Meter, parserFor: (handlers: Handlers) => { write(text: string): unknown }) {
  const tally = createTally()
  const programmeOf = createProgrammeMaker()
  let element: Element | undefined
  let child = ''
  const parser = parserFor({
    open(name, attributes) {
      // Title and description start empty and grow as text arrives, as a parser may hand over one
      // text in several parts, for instance where a piece ends.
      if (name === 'programme') element = { start: attributes.start, stop: attributes.stop, title: '', desc: '' }
      child = name
    },
    text(text) {
      if (element && child === 'title') element.title += text
      else if (element && child === 'desc') element.desc += text
    },
    close(name) {
      // Without this, the line breaks between two child elements would be added to the title or
      // description just closed.
      child = ''
      if (name !== 'programme' || !element) return
      tally.add(programmeOf(element))
      // Text outside a programme has no element to go to and is passed over, such as the names of
      // the channels.
      element = undefined
    },
  })
  const body = meter.body(pieces)
  for (let piece = await body.next(); piece !== null; piece = await body.next()) parser.write(piece)
  return tally.answer()
}

type Handlers = {
  open(name: string, attributes: Record<string, string>): void
  text(text: string): void
  close(name: string): void
}

function saxes({ open, text, close }: Handlers) {
  const parser = new SaxesParser()
  // The attribute type also allows for namespace objects. With namespaces left off, as here, the
  // values are plain strings, so the cast holds.
  parser.on('opentag', tag => open(tag.name, tag.attributes as Record<string, string>))
  parser.on('text', text)
  // CDATA comes as an event of its own and would be missing from the titles and descriptions
  // without this line.
  parser.on('cdata', text)
  parser.on('closetag', tag => close(tag.name))
  return parser
}

/**
 * Without xmlMode the text would be read by the rules of HTML, where title is a special element
 * and CDATA is not text.
 */
const htmlparser2 = ({ open, text, close }: Handlers) =>
  new Parser({ onopentag: open, ontext: text, onclosetag: close }, { xmlMode: true })

function wholeDocument(meter: Meter): string {
  const tally = createTally()
  const programmeOf = createProgrammeMaker()
  // This parser takes the document as one string. Joining the pieces goes through aside, to keep
  // it apart from the parsing.
  const file = meter.aside(() => pieces.join(''))
  // An empty prefix lets start and stop be read under their own names. Tag values stay text,
  // because a title such as 1.0 would otherwise become the number 1 and change the length in the
  // checksum.
  const parser = new XMLParser({
    ignoreAttributes: false,
    attributeNamePrefix: '',
    processEntities: true,
    htmlEntities: true,
    parseTagValue: false,
  })
  // An element with attributes, such as a language, arrives as an object with its text under
  // #text, one without them as a plain string. A missing one gives an empty string.
  const textOf = (value: unknown) =>
    typeof value === 'object' && value ? String((value as Record<string, unknown>)['#text'] ?? '') : String(value ?? '')
  for (const { start, stop, title, desc } of parser.parse(file).tv.programme) {
    tally.add(programmeOf({ start, stop, title: textOf(title), desc: textOf(desc) }))
  }
  return tally.answer()
}

export const comparisons: Comparison[] = [
  {
    title: 'XMLTV, 200,000 programmes',
    contenders: [
      { name: 'substring search', prepare, run: ours },
      { name: 'saxes', prepare, run: meter => streamed(meter, saxes) },
      { name: 'htmlparser2', prepare, run: meter => streamed(meter, htmlparser2) },
      { name: 'fast-xml-parser', prepare, run: wholeDocument },
    ],
  },
]
