/*
 * Checks the guide reader from its smallest rules up to whole files: times and text first, then
 * which programmes are kept, clipped, spilled or dropped. Most files are built from `element` and
 * go through `read`, which fixes the channels and the day. Later tests cut one file at many places
 * and expect the same guide, or put in a clock that moves at each reading, so that pauses and
 * progress do not depend on the machine.
 */
import { expect, test } from 'vitest'
import { piecesOf, randomPieces } from '../../test/servers/pieces'
import { xmltv } from '../../test/servers/providerData'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import type { Programme, TimeRange } from './records'
import { type GuideOptions, type GuideProgress, guideFromXmltv, xmlText, xmltvTimeMs, xmltvTimes } from './xmltv'

const at = (hour: number) => Date.UTC(2024, 0, 1, hour)
/**
 * Hour 24 rolls over to the next midnight, which is itself outside the range.
 */
const DAY: TimeRange = { fromMs: at(0), toMs: at(24) }

/**
 * Channels 1 and 2 share a guide id and so get the same programmes, while 4 has none and can get
 * nothing.
 */
const read = (pieces: string[], { window = DAY, ...options }: GuideOptions & { window?: TimeRange } = {}) =>
  guideFromXmltv(
    piecesOf(pieces),
    [
      { id: '1', guideId: 'a' },
      { id: '2', guideId: 'a' },
      { id: '3', guideId: 'b' },
      { id: '4' },
      { id: '5', guideId: 'A&E.us' },
    ],
    window,
    () => {},
    options,
    TIMER_TURNS,
  )

const element = (from: number, to: number, { channel = 'a', inside = '<title>News</title>' } = {}) => {
  const time = (hour: number) => `20240101${String(hour).padStart(2, '0')}0000`
  return `<programme start="${time(from)}" stop="${time(to)}" channel="${channel}">${inside}</programme>`
}

// The offset is subtracted: 20:00 at +0100 is 19:00 UTC, and at -0230 it is 22:30. A zone name is
// passed over and the time taken as UTC. Month 13 of 2023 rolls over to January 2024, but a time
// without seconds is refused.
test.each([
  { text: '20240101200000 +0100', ms: at(19) },
  { text: ' 20240101200000-0230', ms: Date.UTC(2024, 0, 1, 22, 30) },
  { text: '20240101200000', ms: at(20) },
  { text: '20240101200000 BST', ms: at(20) },
  { text: '20231301200000', ms: at(20) },
  { text: '202401012000', ms: undefined },
  { text: 'soon', ms: undefined },
])('the time $text', ({ text, ms }) => {
  expect(xmltvTimeMs(text)).toBe(ms)
})

// Stamps count seconds, so 60 becomes 60,000 ms. An empty stamp must not be read as 0, which would
// put the programme in 1970.
test.each([
  {
    what: 'a time stamp goes first',
    tag: '<p start_timestamp="60" start="20240101000000" stop_timestamp="120">',
    ms: 60_000,
  },
  {
    what: 'one that is no number does not',
    tag: '<p start_timestamp="" start="20240101000000" stop="20240101010000">',
    ms: at(0),
  },
  { what: 'an end before the start', tag: '<p start="20240101010000" stop="20240101010000">', ms: undefined },
  { what: 'no end', tag: '<p start="20240101010000">', ms: undefined },
])('times: $what', ({ tag, ms }) => {
  expect(xmltvTimes(tag)?.startMs).toBe(ms)
})

// References are decoded once, so `&amp;lt;` ends as `&lt;` and not as `<`. Unknown names and
// codes outside 1 to 0x10FFFF stay as written. CDATA is unwrapped only where one section encloses
// the whole text, and nothing inside it is decoded.
test.each([
  ['Tom &amp; Jerry&#39;s &#x41;&#X42;', "Tom & Jerry's AB"],
  ['&amp;lt; &AMP; &nbsp; &#0; &#x110000; & ;', '&lt; &AMP; &nbsp; &#0; &#x110000; & ;'],
  [' <![CDATA[ A <b> &amp; C ]]>\n', 'A <b> &amp; C'],
  ['<![CDATA[A]]> and <![CDATA[B]]>', '<![CDATA[A]]> and <![CDATA[B]]>'],
])('the text %s', (text, plain) => {
  expect(xmlText(text)).toBe(plain)
})

test('takes the programmes of the channels and hours that were asked for', async () => {
  const file = [
    '<tv>',
    element(2, 4),
    element(8, 10, { inside: '<title lang="en"> </title><desc>Without a title</desc>' }),
    element(9, 9),
    element(10, 13, { inside: '<title>Film</title><desc>About &lt;it&gt;</desc>' }),
    element(11, 15, { channel: 'unknown' }),
    '<programme start="soon" channel="a"><title>Never</title></programme>',
  ].join('\n')
  // The window opens at 3, so News from 2 to 4 is cut to 3 to 4. The blank title, the programme
  // without length and the unreadable start are dropped.
  const guide = await read([file], { window: { fromMs: at(3), toMs: at(20) } })
  const programmes = [
    { title: 'News', startMs: at(3), endMs: at(4) },
    { title: 'Film', startMs: at(10), endMs: at(13), description: 'About <it>' },
  ]
  // A channel that nobody asked for still shows how far the file reaches.
  expect(guide.window).toEqual({ fromMs: at(3), toMs: at(15) })
  expect(guide.channels).toEqual(
    new Map([
      ['1', programmes],
      ['2', programmes],
    ]),
  )
  expect(guide).not.toHaveProperty('loaded')
  // Without programmes the window's end stays at its start.
  expect((await read(['<tv/>'])).window).toEqual({ fromMs: at(0), toMs: at(0) })
})

test('holds the hours to keep and spills them all', async () => {
  const spilled: string[] = []
  const keep = { fromMs: at(0), toMs: at(12) }
  const guide = await read(
    [`<tv>${element(2, 4)}${element(11, 13)}${element(12, 14)}${element(13, 14, { channel: 'b' })}`],
    {
      keep,
      spill: (guideId, { startMs }) => spilled.push(`${guideId} ${new Date(startMs).getUTCHours()}`),
    },
  )
  expect(spilled).toEqual(['a 2', 'a 11', 'a 12', 'b 13'])
  expect(guide.loaded).toEqual(keep)
  // The end of `keep` is exclusive: 11 to 13 overlaps it, 12 to 14 does not. Channel 3 had only
  // the programme at 13, and a channel with an empty list is left out of the map.
  expect(guide.channels.get('1')).toHaveLength(2)
  expect(guide.channels.has('3')).toBe(false)
})

// The root tag needs a space, `>` or `/` after its name, so `<tvs>` does not count. In the last
// case 65,536 spaces fill the whole head that is searched.
test.each([
  { what: 'a page', file: '<html><tvs></html>' },
  { what: 'nothing', file: '' },
  { what: 'a root too far in', file: `${' '.repeat(65_536)}<tv>` },
])('is no guide: $what', async ({ file }) => {
  for (const pieces of [[file], randomPieces(file, 5, 9000)]) {
    await expect(read(pieces)).rejects.toMatchObject({ kind: 'parse', message: 'Guide was not XMLTV.' })
  }
})

test('a file gives the same guide wherever its pieces end', async () => {
  const generated = [...xmltv({ channels: 8, films: 0, series: 0, days: 1 }, at(0))].join('')
  // The description alone is as long as the limit, so its tags push the element over it.
  const tooLong = element(5, 6, { inside: `<title>Lost</title><desc>${'x'.repeat(1_048_576)}</desc>` })
  const file = `${generated.replace('</tv>', '')}${element(3, 4)}${tooLong}${element(6, 7, { channel: 'b' })}</tv>`
  const asked = {
    window: DAY,
    channels: [
      { id: '1', guideId: '0.example.tv' },
      { id: '2', guideId: '7.example.tv' },
      { id: '3', guideId: 'a' },
      { id: '4', guideId: 'b' },
    ],
  }
  const guideOf = async (pieces: string[]) => {
    const spilled: [string, Programme][] = []
    const options = { spill: (guideId: string, programme: Programme) => spilled.push([guideId, programme]) }
    const { window, channels } = await guideFromXmltv(
      piecesOf(pieces),
      asked.channels,
      DAY,
      () => {},
      options,
      TIMER_TURNS,
    )
    return { window, channels, spilled }
  }
  const short = await guideOf([generated])
  // The last argument runs through 100, 1,000, 10,000 and 10, so that cuts also fall inside tags,
  // which the carried text has to join again.
  for (let seed = 1; seed <= 16; seed += 1) {
    expect(await guideOf(randomPieces(generated, seed, 10 ** (1 + (seed % 4))))).toEqual(short)
  }
  // Only an element that is too long to hold is given up.
  const expected = await guideOf([file])
  // Two empty guides would be equal as well, so the expected one must be shown to hold something.
  expect(expected.channels.get('1')?.length).toBeGreaterThan(10)
  expect(expected.channels.get('3')?.map(({ title }) => title)).toEqual(['News'])
  expect(expected.channels.get('4')).toHaveLength(1)
  for (let seed = 1; seed <= 6; seed += 1) {
    expect(await guideOf(randomPieces(file, seed, 400_000))).toEqual(expected)
  }
})

test('gives the thread back, drains what was spilled and says how far it is', async () => {
  let now = 0
  const steps: string[] = []
  const events: GuideProgress[] = []
  const file = `<tv>${element(1, 2).repeat(200)}`
  // Each reading moves the clock 100 ms, more than a slice, so every 16th element brings a pause:
  // 12 for the 200 elements. Reports need 500 ms between them and come at every second pause.
  await guideFromXmltv(
    piecesOf([file]),
    [],
    DAY,
    event => events.push(event),
    { drain: async () => void steps.push('drain') },
    { now: () => (now += 100), nextTurn: async () => void steps.push('turn') },
  )
  expect(steps.length).toBeGreaterThan(8)
  // Each pause gives the turn first and drains after it, so the two must alternate strictly.
  expect(new Set(steps.filter((_, index) => index % 2 === 0))).toEqual(new Set(['turn']))
  expect(new Set(steps.filter((_, index) => index % 2 === 1))).toEqual(new Set(['drain']))
  // Any event of another phase becomes -1, which fails the check that the sorted list begins with
  // 0.
  const fractions = events.map(event => (event.phase === 'reading' ? event.fraction : -1))
  expect(fractions.length).toBeGreaterThan(3)
  expect(fractions).toEqual([...fractions].sort((a, b) => a - b))
  expect([fractions[0], fractions.at(-1)]).toEqual([0, 1])
  expect(fractions[1]).toBeLessThan(1)
})

test('gives the thread back while it looks up thousands of channels, before and after reading', async () => {
  const steps: string[] = []
  let now = 0
  // The clock is read at every 16th step and gains 1 ms each time, so a slice of 8 ms lasts 128
  // channels. A thousand channels make 7 pauses on either side of the reading.
  const turns = { now: () => (now += 1), nextTurn: async () => void steps.push('turn') }
  const channels = Array.from({ length: 1000 }, (_, id) => ({ id: `${id}`, guideId: `${id}` }))
  await guideFromXmltv(piecesOf(['<tv/>']), channels, DAY, event => steps.push(event.phase), {}, turns)
  const begun = steps.indexOf('reading')
  expect(begun).toBeGreaterThan(4)
  expect(steps.length - steps.lastIndexOf('reading')).toBeGreaterThan(4)
})

test('finds a channel whose id has to be escaped in the file, and keeps its programmes under the catalogue’s id', async () => {
  const spilled: string[] = []
  const guide = await read([`<tv>${element(2, 4, { channel: 'A&amp;E.us' })}</tv>`], {
    spill: id => spilled.push(id),
  })
  // The escaped id is not among the channels as written, so it is decoded before the lookup, and
  // `spill` gets the decoded one too.
  expect([guide.channels.get('5')?.[0]?.title, spilled]).toEqual(['News', ['A&E.us']])
})
