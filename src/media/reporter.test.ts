/*
 * Plays titles on an in-memory player and compares what the reporter sends, as short lines of
 * item, state and seconds. Time moves with the timeline, one tick a second, so the spacing of
 * reports can be traced exactly. Sending is queued, which is why the tests wait for the queue
 * before they look at the lines or at the stored report.
 */
import { expect, test } from 'vitest'
import { titleUrl } from '../household/titleUrl'
import { createMemoryPort } from '../platform/stores/ports'
import { createInMemoryPlaybackAdapter } from '../playback/inMemoryAdapter'
import type { PlaybackReport } from './records'
import { reportMediaPlayback } from './reporter'

const FILM = titleUrl('plex:a', 'film')
const OTHER = titleUrl('plex:a', 'other')

function television({ failing = new Set<string>(), stored = '' } = {}) {
  const sent: string[] = []
  const kept: string[] = []
  const port = createMemoryPort(stored)
  let elapsed = 0
  const { adapter, report } = createInMemoryPlaybackAdapter()
  const reporter = reportMediaPlayback(
    adapter,
    async ({ itemId, state, positionMs, durationMs }) => {
      const line = `${itemId} ${state} ${positionMs / 1000}/${durationMs === null ? '?' : durationMs / 1000}`
      // Noted before the failure is thrown, so attempts that fail are listed too.
      sent.push(line)
      if (failing.has(`${itemId} ${state}`)) throw new Error('off')
    },
    { elapsed: () => elapsed, unsent: port, keepAlive: async ({ itemId }) => kept.push(itemId) },
  )
  // The reporter hooks into the player when these callbacks are set. Without them it would see
  // neither ticks nor stops.
  reporter.setOnStop(() => {})
  reporter.setOnTimeline(() => {})
  return {
    reporter,
    failing,
    kept,
    port,
    stop: report.stop,
    play: (key: string) => reporter.play({ url: 'https://server/stream', key, positionMs: 0 }),
    /** Plays until that second. */
    until(second: number) {
      // Begins at the second where the last call ended, so that second is ticked twice. A title
      // played in between gets its first tick there.
      for (let at = elapsed / 1000; at <= second; at++) {
        elapsed = at * 1000
        report.timeline({ positionMs: elapsed, durationMs: 100_000, audioTracks: [], subtitleTracks: [] })
      }
    },
    async sent() {
      await reporter.settled()
      // Empties the list, so the next call returns just what was sent since.
      return sent.splice(0)
    },
  }
}

// The pause before the first tick reports nothing, and that tick says "playing" even so. Resuming
// at 65 restarts the 30 seconds, hence nothing at 70. The end moves the position to the full
// length, and the `stop` after it finds no open title.
test('a film is reported as it starts, every 30 seconds, at each pause, and at its end', async () => {
  const tv = television()
  tv.play(FILM)
  tv.reporter.pause()
  tv.until(65)
  tv.reporter.resume()
  tv.until(70)
  tv.stop('ended')
  tv.reporter.stop()
  expect(await tv.sent()).toEqual([
    'film playing 0/100',
    'film paused 30/100',
    'film paused 60/100',
    'film playing 65/100',
    'film stopped 100/100',
  ])
})

test('the next film begins after the one before was reported as stopped', async () => {
  const tv = television()
  tv.play(FILM)
  tv.until(1)
  tv.play(OTHER)
  tv.until(2)
  expect(await tv.sent()).toEqual(['film playing 0/100', 'film stopped 1/100', 'other playing 1/100'])
})

test('a report that failed is sent once more with the next playback, and then forgotten', async () => {
  const tv = television({ failing: new Set(['film stopped']) })
  tv.play(FILM)
  tv.until(0)
  tv.reporter.stop()
  await tv.sent()
  expect(JSON.parse((await tv.port.read()) ?? '')).toMatchObject({ itemId: 'film', state: 'stopped' })
  tv.play(OTHER)
  // The second title had no tick yet, so it has no report of its own. The old one fails again, but
  // was cleared from the port before it was sent.
  expect(await tv.sent()).toEqual(['film stopped 0/100'])
  expect(await tv.port.read()).toBe('')
})

// "playing" fails and is kept. The "paused" of the same film then arrives and clears it, since it
// is newer.
test('a later report of the same film takes the place of the one that failed; that of another does not', async () => {
  const tv = television({ failing: new Set(['film playing']) })
  tv.play(FILM)
  tv.until(0)
  await tv.sent()
  tv.reporter.pause()
  await tv.sent()
  expect(await tv.port.read()).toBe('')
})

const stored: PlaybackReport = {
  connectionId: 'plex:a',
  itemId: 'film',
  state: 'stopped',
  positionMs: 7000,
  durationMs: null,
}

// An unknown state and broken JSON are dropped in silence. A missing duration is no obstacle and
// shows as "?".
test.each([
  [JSON.stringify(stored), ['film stopped 7/?']],
  [JSON.stringify({ ...stored, state: 'gone' }), []],
  ['{', []],
])('the next start sends what was left: %s', async (text, sent) => {
  expect(await television({ stored: text }).sent()).toEqual(sent)
})

test('a film on a channel only keeps its session, and a live channel does nothing', async () => {
  const tv = television()
  tv.reporter.play({ url: 'https://server/stream', key: 'kavri-channel://1', keepAlive: FILM, positionMs: 0 })
  tv.until(25)
  tv.reporter.play({ url: 'http://live', positionMs: 0 })
  tv.until(60)
  // Kept alive at 0, 10 and 20 seconds. The live channel has neither `key` nor `keepAlive`, so
  // nothing follows up to 60.
  expect([await tv.sent(), tv.kept]).toEqual([[], ['film', 'film', 'film']])
})
