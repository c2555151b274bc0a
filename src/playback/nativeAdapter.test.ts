/*
 * Tests the adapter between the app and the host's player with both ends replaced: commands to the
 * player are recorded, and its events are sent by hand. One half feeds in payloads, many of them
 * malformed, and looks at what the callbacks get. The other half calls the adapter and looks at
 * the exact arguments the host would receive.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { PlaybackModule } from '../platform/native'
import { BUFFERING, createModulePlaybackAdapter, STOPPED, TIMELINE } from './nativeAdapter'
import { ANDROID_TV, type DeviceProfile } from './plan'

// One test switches to fake timers; this gives the next one real ones even if that test failed
// halfway.
afterEach(() => void vi.useRealTimers())

function setUp(profile: DeviceProfile = ANDROID_TV) {
  const calls: unknown[][] = []
  const handlers = new Map<string, (payload: unknown) => void>()
  // Whatever method is asked for exists and notes its name and arguments, so no list of the
  // player's methods has to be kept here.
  const player = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...args: unknown[]) =>
          void calls.push([name, ...args]),
    },
  )
  const told = { stop: vi.fn(), timeline: vi.fn(), buffering: vi.fn(), reconnect: vi.fn() }
  const listen = (event: string, handler: (payload: unknown) => void) => void handlers.set(event, handler)
  const adapter = createModulePlaybackAdapter(player as PlaybackModule, listen, profile, told.reconnect)
  adapter.setOnStop(told.stop)
  adapter.setOnTimeline(told.timeline)
  adapter.setOnBuffering(told.buffering)
  return { adapter, calls, told, send: (event: string, payload: unknown) => handlers.get(event)?.(payload) }
}

const failed = { reason: 'failed', domain: 'HTTP', code: 404 }
// Each row pairs a payload with the arguments the stop callback gets. A code given as text leaves
// no error at all, a domain that looks like an address becomes 'unknown', and a cause underneath
// counts only with a code of its own. When codec and container are both given, the codec is
// reported.
test.each<[unknown, unknown[]]>([
  [failed, [undefined, { domain: 'HTTP', code: 404 }]],
  [{ ...failed, code: '404' }, [undefined]],
  [
    { ...failed, domain: 'http://joe:pw@a', underDomain: 'Os', underCode: 5 },
    [undefined, { domain: 'unknown', code: 404, under: { domain: 'Os', code: 5 } }],
  ],
  [{ ...failed, underDomain: 'Os' }, [undefined, { domain: 'HTTP', code: 404 }]],
  [{ reason: 'unsupported', codec: 'av1', container: 'mkv', height: 0 }, [{ kind: 'unsupported', codec: 'av1' }]],
  [{ reason: 'unsupported', container: 'wmv' }, [{ kind: 'unsupported', container: 'wmv' }]],
  [{ reason: 'ended', code: 1 }, ['ended']],
  [{ reason: 'no-frame' }, [undefined]],
  ['ended', [undefined]],
])('the player stops with %j', (payload, args) => {
  const { told, send } = setUp()
  send(STOPPED, payload)
  expect(told.stop.mock.calls).toEqual([args])
})

test('a timeline is taken field by field, and dropped without a position', () => {
  const { told, send } = setUp()
  send(TIMELINE, null)
  // The position is a text here, and without a number for it the whole report is dropped.
  send(TIMELINE, { positionMs: '5' })
  expect(told.timeline).not.toHaveBeenCalled()
  send(TIMELINE, {
    positionMs: 5,
    durationMs: '9',
    audioTracks: [{ id: '1' }, { id: '2', name: 'Two', language: '', default: false, role: 'karaoke' }, null],
    subtitleTracks: 'none',
    stream: {
      width: 0,
      frameRate: Number.NaN,
      dynamicRange: 'hdr10',
      droppedFrames: 0,
      videoCodec: 'hevc',
      decoder: 'hw',
    },
  })
  const [timeline] = told.timeline.mock.calls[0] ?? []
  expect(timeline).toMatchObject({ positionMs: 5, durationMs: null, subtitleTracks: [] })
  // The first track has no name and the third is null, so one remains. The strict comparison also
  // proves that its empty language, its false default and its unknown role are left out rather
  // than set to undefined.
  expect(timeline.audioTracks).toStrictEqual([{ id: '2', name: 'Two' }])
  // Zero means unknown for a width but is a real count for dropped frames. The dynamic range is
  // matched by exact spelling, so lower case does not count.
  expect(timeline.stream).toMatchObject({
    width: null,
    frameRate: null,
    dynamicRange: null,
    droppedFrames: 0,
    decoder: 'hw',
  })
})

test('a retry of the player is told, and is no buffering by itself', () => {
  const { told, send } = setUp()
  send(BUFFERING, { failure: { domain: 'HTTP', code: 503 } })
  expect(told.reconnect).toHaveBeenCalledWith({ domain: 'HTTP', code: 503 })
  expect(told.buffering).not.toHaveBeenCalled()
  // The other way round: a failure that is no record is ignored, while the buffering flag beside
  // it still counts.
  send(BUFFERING, { buffering: true, failure: 'x' })
  expect(told.buffering.mock.calls).toEqual([[true]])
})

test('the host hears full screen as four zeros and no subtitles as an empty text', () => {
  const { adapter, calls } = setUp()
  adapter.present({ kind: 'full' })
  adapter.selectSubtitle(null)
  adapter.play({ url: 'http://a/1.ts', positionMs: 7, headers: { Referer: 'x' } })
  adapter.play({ url: 'http://a/1.mp4', positionMs: 0 })
  // The mode follows the address here: the .ts goes out as 'stream', the .mp4 as 'native'. Headers
  // that were not given are sent as null.
  expect(calls).toEqual([
    ['present', 0, 0, 0, 0],
    ['selectSubtitle', ''],
    ['play', 'http://a/1.ts', 7, 'stream', { Referer: 'x' }],
    ['play', 'http://a/1.mp4', 0, 'native', null],
  ])
})

test('a stream that the device cannot play is refused on a later turn, unless it was stopped by then', () => {
  vi.useFakeTimers()
  // The profile rules out the very codec that the request names, so the plan is a refusal.
  const { adapter, calls, told } = setUp({ ...ANDROID_TV, streamCannot: ['av1'] })
  const request = { url: 'http://a/1', positionMs: 0, format: { videoCodec: 'av1' } }
  adapter.play(request)
  adapter.stop()
  // The refusal was waiting on a timer, which stop() has cleared, so running the timers brings
  // nothing.
  vi.runAllTimers()
  expect(told.stop).not.toHaveBeenCalled()
  adapter.play(request)
  vi.runAllTimers()
  expect(told.stop.mock.calls).toEqual([[{ kind: 'unsupported', codec: 'av1' }]])
  // The host is told to stop when a stream is refused, but it never gets the address.
  expect(calls.map(([name]) => name)).not.toContain('play')
})
