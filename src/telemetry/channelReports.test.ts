/*
 * Tests which reports a channel's troubles leave behind: failed opens, skipped items and stopped
 * streams. A recorder stands in for telemetry and keeps notes and failures in one list, in the
 * order they arrive.
 */
import { expect, test } from 'vitest'
import { titleUrl } from '../household/titleUrl'
import { MediaServerError } from '../media/errors'
import { type ChannelTimeline, channelOpens, nextChannelTimeline, reportChannelSkip } from './channelReports'
import type { Facts } from './facts'
import { stopFacts } from './playbackFacts'
import { reportingMediaClient } from './wrappers'

function recorder() {
  const reports: [string, Facts | undefined][] = []
  return {
    reports,
    note: (message: string, facts?: Facts) => void reports.push([message, facts]),
    failure: (kind: string, _: unknown, facts?: Facts) => void reports.push([kind, facts]),
  }
}

test('a title that a channel is opening is not reported twice', async () => {
  const telemetry = recorder()
  const opens = channelOpens()
  const playback = async (_connection: string, _item: string) => {
    throw new MediaServerError('unavailable', 'server-unavailable')
  }
  const client = reportingMediaClient({ playback }, { telemetry, callerReports: opens.claims })
  const open = () => opens.track(titleUrl('plex:1', '7'), () => client.playback('plex:1', '7'))
  // Both opens share one address, which is counted twice. When the first fails the count drops to
  // 1, so the second is still claimed and stays out of the client's reports.
  await Promise.allSettled([open(), open()])
  expect(telemetry.reports).toEqual([])
  // With both opens done the address is no longer claimed, so the same failure is now reported.
  await client.playback('plex:1', '7').catch(() => {})
  expect(telemetry.reports).toMatchObject([['media-server', { step: 'playback', provider: 'plex' }]])
})

const skip = {
  cause: 'ended',
  slotKind: 'programme',
  ending: false,
  part: true,
  slotMs: 60_000,
  toMs: 60_000,
  playedMs: 55_000,
} as const

// The limit itself counts as early: at 5000 ms a failure follows the note, at 4999 ms the note
// stands alone.
test.each([
  { shortMs: 4999, reports: ['Channel item skipped'] },
  { shortMs: 5000, reports: ['Channel item skipped', 'channel-item'] },
])('an item that ends $shortMs ms early', ({ shortMs, reports }) => {
  const telemetry = recorder()
  reportChannelSkip({ ...skip, shortMs }, null, 0, telemetry)
  expect(telemetry.reports.map(([what]) => what)).toEqual(reports)
})

test('a skip tells how far the player stood ahead of the clock', () => {
  const stream = { startSeek: 'bytes', startJumps: 2 } as const
  let timeline: ChannelTimeline | null = null
  // The player jumps at first, keeps step from the second sample on, and then runs ahead.
  for (const [atMs, positionMs] of [
    [0, 0],
    [1000, 9000],
    [2000, 10_000],
    [3000, 30_000],
  ] as const) {
    // The second sample drifts by 9000 - 0 - 1000 = 8000 ms, too much to be steady. The third
    // drifts by 0, so the anchors are set to the sample before it, and the later jump leaves them
    // there.
    timeline = nextChannelTimeline(timeline, positionMs, 90_000, atMs, true, stream)
  }
  expect(timeline).toMatchObject({ firstPositionMs: 9000, firstAtMs: 1000, atMs: 3000 })
  const telemetry = recorder()
  reportChannelSkip({ ...skip, cause: 'failed', shortMs: 50_000 }, timeline, 3000, telemetry)
  // The slot needed position 60,000 - 50,000 = 10,000 at the skip. The anchor should have stood at
  // 8000 two seconds earlier and stood at 9000, 1 s ahead; the last sample stood at 30,000, 20 s
  // ahead.
  expect(telemetry.reports).toEqual([
    [
      'Channel item skipped',
      {
        slot: 'programme',
        ending: false,
        part: true,
        slotS: 60,
        toS: 60,
        playedS: 55,
        shortS: 50,
        atS: 30,
        fileS: 90,
        startAheadS: 1,
        aheadS: 20,
        startSeek: 'bytes',
        startJumps: 2,
        cause: 'failed',
      },
    ],
  ])
})

const error = { domain: 'Player', code: 7, under: { domain: 'Http', code: 503 } }
// Leaving on purpose gives no facts. An unsupported format names what was unsupported and leaves
// the player's error codes out.
test.each([
  ['left', null],
  [undefined, { code: 'stopped', playerError: 'Player 7', underlyingError: 'Http 503' }],
  ['no-frame', { code: 'no-frame', playerError: 'Player 7', underlyingError: 'Http 503' }],
  [
    { kind: 'unsupported', codec: 'av1', height: 2160 },
    { code: 'unsupported-codec', codec: 'av1', unsupportedHeight: 2160 },
  ],
  [
    { kind: 'unsupported', container: 'wmv' },
    { code: 'unsupported-container', unsupportedContainer: 'wmv' },
  ],
] as const)('a stream that stops with %j', (reason, facts) => expect(stopFacts(reason, error)).toEqual(facts))
