import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PlayerError, StopReason } from './adapter'
import { createInMemoryPlaybackAdapter } from './inMemoryAdapter'
import { createRecoveringPlaybackAdapter } from './recovering'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const http = (code: number): PlayerError => ({ domain: 'HTTP', code })

/** A player under the recovering layer. `log` holds what the player was told and, with a ">", what came out above. */
function stream({ live = false, sleeps = false } = {}) {
  const log: string[] = []
  const startedAt = Date.now()
  const write = (line: string) => log.push(`${(Date.now() - startedAt) / 1000}s ${line}`)
  const player = createInMemoryPlaybackAdapter((call, argument) =>
    write(argument === undefined ? call : `${call} ${argument}`),
  )
  const hooks = { wake() {}, sleep() {} }
  const adapter = createRecoveringPlaybackAdapter(player.adapter, {
    onWake(woken) {
      hooks.wake = woken
    },
    ...(sleeps && {
      onSleep(asleep: () => void) {
        hooks.sleep = asleep
      },
    }),
  })
  adapter.setOnBuffering(buffering => write(buffering ? '> wheel' : '> picture'))
  adapter.setOnStop((...told) => {
    const [reason, error] = told
    write(
      `> ${typeof reason === 'object' ? reason.kind : (reason ?? 'failed')}${error ? ` ${error.code}` : ''}/${told.length}`,
    )
  })
  adapter.play({ url: 'http://a/1', positionMs: live ? 0 : 60_000, ...(live && { live }) })
  return {
    adapter,
    wake: () => hooks.wake(),
    sleep: () => hooks.sleep(),
    pass: (seconds: number) => vi.advanceTimersByTime(seconds * 1000),
    buffers: () => player.report.buffering(true),
    fails: (error?: PlayerError, reason?: StopReason) => player.report.stop(reason, error),
    /** The picture runs, and the player tells where it is. */
    runs(positionMs = 60_000) {
      player.report.buffering(false)
      player.report.timeline({ positionMs, durationMs: null, audioTracks: [], subtitleTracks: [] })
    },
    log: () => log.splice(0),
  }
}

type Stream = ReturnType<typeof stream>

test.each<{ why: string; live?: boolean; happens(stream: Stream): void; log: string[] }>([
  {
    why: 'a title that shows nothing in ten seconds stops',
    happens: s => s.pass(60),
    log: ['0s play 60000', '10s stop', '10s > no-frame/1'],
  },
  {
    why: 'a title that is not on the server stops at once',
    happens: s => s.fails({ domain: 'Player', code: 1, under: http(404) }),
    log: ['0s play 60000', '0s > no-frame 1/2'],
  },
  {
    why: 'a title that the server refuses for now is tried again, and then stops with the reason',
    happens(s) {
      s.fails(http(500))
      s.pass(60)
    },
    log: ['0s play 60000', '0s > wheel', '2s play 60000', '6s play 60000', '10s stop', '10s > no-frame 500/2'],
  },
  {
    why: 'a title that stalls goes on where it was, and is given up after ten seconds',
    happens(s) {
      s.runs(90_000)
      s.buffers()
      s.pass(60)
    },
    log: [
      '0s play 60000',
      '0s > picture',
      '0s > wheel',
      '2s play 90000',
      '6s play 90000',
      '10s stop',
      '10s > failed/1',
    ],
  },
  {
    why: 'a short stall reopens nothing, and the next one starts with the short pause again',
    happens(s) {
      s.runs()
      s.buffers()
      s.pass(3)
      s.runs()
      s.buffers()
      s.pass(1.9)
      s.runs()
      s.pass(60)
    },
    log: [
      '0s play 60000',
      '0s > picture',
      '0s > wheel',
      '2s play 60000',
      '3s > picture',
      '3s > wheel',
      '4.9s > picture',
    ],
  },
  {
    why: 'a title that fails while it seeks reopens at the place sought',
    happens(s) {
      s.runs()
      s.adapter.seek(300_000)
      s.buffers()
      s.fails(http(503))
      s.pass(2)
    },
    log: ['0s play 60000', '0s > picture', '0s seek 300000', '0s > wheel', '0s > wheel', '2s play 300000'],
  },
  {
    why: 'a seek on a player that has failed does not leave the wheel turning',
    happens(s) {
      s.runs()
      s.fails(http(503))
      s.pass(1)
      s.adapter.seek(300_000)
      s.pass(60)
    },
    log: [
      '0s play 60000',
      '0s > picture',
      '0s > wheel',
      '1s seek 300000',
      '3s play 300000',
      '7s play 300000',
      '11s stop',
      '11s > failed 503/2',
    ],
  },
  {
    why: 'a paused title waits as long as the viewer likes',
    happens(s) {
      s.runs()
      s.adapter.pause()
      s.fails(http(503))
      s.pass(3600)
      s.adapter.resume()
      s.pass(2)
    },
    log: ['0s play 60000', '0s > picture', '0s pause', '0s > wheel', '3600s resume', '3602s play 60000'],
  },
  {
    why: 'the end of a title is its end',
    happens(s) {
      s.fails(undefined, 'ended')
      s.runs()
      s.fails(undefined, 'ended')
    },
    log: ['0s play 60000', '0s > picture', '0s > ended/1'],
  },
  {
    why: 'a title that the app leaves stops',
    happens(s) {
      s.runs()
      s.fails(undefined, 'left')
      s.wake()
    },
    log: ['0s play 60000', '0s > picture', '0s > left/1'],
  },
  {
    why: 'a live channel that shows nothing gets more time with each opening, up to half a minute',
    live: true,
    happens: s => s.pass(95),
    log: ['0s play 0', '10s play 0', '30s play 0', '60s play 0', '90s play 0'],
  },
  {
    why: 'a live channel that ends without a picture gets no more time',
    live: true,
    happens(s) {
      s.pass(10)
      s.fails(undefined, 'ended')
      s.pass(10)
    },
    log: ['0s play 0', '10s play 0', '20s play 0'],
  },
  {
    why: 'a live channel is not given up for a 404 or an end, with pauses that grow to fifteen seconds',
    live: true,
    happens(s) {
      s.fails(http(404))
      s.pass(30)
      s.runs()
      s.fails(undefined, 'ended')
      s.pass(2)
    },
    log: [
      '0s play 0',
      '0s > wheel',
      '2s play 0',
      '6s play 0',
      '14s play 0',
      '29s play 0',
      '30s > picture',
      '30s > wheel',
      '32s play 0',
    ],
  },
  {
    why: 'a live channel starts again at the live edge when the app comes back',
    live: true,
    happens(s) {
      s.runs()
      s.fails(undefined, 'left')
      s.pass(3600)
      s.wake()
      s.wake()
    },
    log: ['0s play 0', '0s > picture', '0s > wheel', '3600s play 0'],
  },
  {
    why: 'a live channel that cannot be played here says so',
    live: true,
    happens: s => s.fails(http(1), { kind: 'unsupported', codec: 'av1' }),
    log: ['0s play 0', '0s > unsupported/1'],
  },
  {
    why: 'nothing comes from a player that was stopped',
    happens(s) {
      s.adapter.stop()
      s.buffers()
      s.runs()
      s.fails(http(500))
      s.pass(60)
    },
    log: ['0s play 60000', '0s stop'],
  },
])('$why', ({ live, happens, log }) => {
  const s = stream({ live })
  happens(s)
  expect(s.log()).toEqual(log)
})

test('a live channel comes back after hours of outage', () => {
  const s = stream({ live: true })
  s.runs()
  s.buffers()
  s.pass(3 * 3600)
  const log = s.log()
  expect(log.at(-1)).toBe('10799s play 0')
  expect(log.filter(line => line.includes('play'))).toHaveLength(1 + 3 + Math.floor((3 * 3600 - 14) / 15))
  s.runs()
  s.pass(60)
  expect(s.log()).toEqual(['10800s > picture'])
})

test('a deadline that slept with the device opens the title again instead of giving it up', () => {
  const s = stream({ sleeps: true })
  // The clock jumps ahead while timers stand still.
  vi.setSystemTime(Date.now() + 3_600_000)
  s.pass(10)
  expect(s.log()).toEqual(['0s play 60000', '3610s play 60000'])
  s.sleep()
  s.pass(60)
  s.wake()
  expect(s.log()).toEqual(['3670s play 60000'])
})
