/*
 * Runs the seasonal titles against a fake http function and a clock that the tests set by hand.
 * Counting the requests sent at chosen times shows how long a good list and a failed one are kept.
 * The reading of single entries is tested directly, without any request.
 */
import { expect, test } from 'vitest'
import { createHttpSeasonalTitles, seasonalTitle } from './seasonalTitles'

const DAY = 86_400_000

/**
 * Gives each test its own cache, clock and log of requests, so nothing kept by one test answers
 * another. A null deviceId plays a TV that isn't paired.
 */
function client(answer: () => { status: number; body: unknown }, deviceId: string | null = 'tv') {
  const clock = { nowMs: 0 }
  const sent: unknown[] = []
  const { titles } = createHttpSeasonalTitles({
    baseUrl: 'https://kavri.example/',
    deviceId: async () => deviceId,
    deviceSecret: async () => 's',
    now: () => clock.nowMs,
    http: async (address, { headers }) => {
      sent.push([address, headers])
      const { status, body } = answer()
      return { status, json: async () => body }
    },
  })
  return { titles, clock, sent }
}

test('a season is asked once a day, however many ask', async () => {
  const { titles, clock, sent } = client(() => ({ status: 200, body: { titles: [{ name: 'A', kind: 'movie' }] } }))
  const [first, second] = await Promise.all([titles('christmas'), titles('christmas')])
  // Identity, not equality: both callers share the answer of one request.
  expect(first).toBe(second)
  clock.nowMs = DAY - 1
  await titles('christmas')
  // The base address ends in a slash, and the path still follows with only one.
  expect(sent).toEqual([
    ['https://kavri.example/api/seasonal-titles?season=christmas', { 'X-Device-Id': 'tv', 'X-Device-Secret': 's' }],
  ])
  // The list was kept at 0 and holds until 86,400,000; at that very millisecond it is asked for
  // again.
  clock.nowMs = DAY
  await titles('christmas')
  expect(sent).toHaveLength(2)
})

test.each([
  ['a failing server', 500, {}, 'tv', 2],
  ['a TV that is not paired', 200, {}, null, 0],
])('%s gives an empty list for ten minutes', async (_, status, body, deviceId, requests) => {
  // The unpaired TV expects 0 requests because nothing is sent without a device id, even once the
  // ten minutes are over.
  const { titles, clock, sent } = client(() => ({ status, body }), deviceId)
  expect(await titles('easter')).toEqual([])
  clock.nowMs = 599_999
  await titles('easter')
  // At 599,999 the empty list still answered. From here the failing server is asked a second time.
  clock.nowMs = 600_000
  await titles('easter')
  expect(sent).toHaveLength(requests)
})

// The bounds are exclusive: a year of 1800 is dropped while the title stays. A name may have 200
// characters, so 201 loses the whole entry.
test.each([
  [{ name: ' A ', kind: 'movie', year: '1990' }, [{ name: 'A', kind: 'movie', year: 1990 }]],
  [{ name: 'A', kind: 'series', year: 1800 }, [{ name: 'A', kind: 'series' }]],
  [{ name: 'A', kind: 'series', year: 1990.5 }, [{ name: 'A', kind: 'series' }]],
  [{ name: 'A', kind: 'Movie' }, []],
  [{ name: ' ', kind: 'movie' }, []],
  [{ name: 'x'.repeat(201), kind: 'movie' }, []],
  [null, []],
])('%j is read as %j', (entry, title) => {
  expect(seasonalTitle(entry)).toEqual(title)
})
