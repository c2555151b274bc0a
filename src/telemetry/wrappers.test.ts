import { expect, test, vi } from 'vitest'
import { ControlPlaneError } from '../device/errors'
import { SourceError } from '../live/records'
import { MediaServerError } from '../media/errors'
import type { Facts } from './facts'
import { reportingDeviceClient, reportingMediaClient, reportingSourceLoader, wakeWindow } from './wrappers'

/** What was noted and reported, a line each: "note: text {facts}" or "kind {facts}". */
function recorder() {
  const lines: string[] = []
  const line = (text: string, facts: Facts = {}) => lines.push(`${text} ${JSON.stringify(facts)}`)
  return {
    taken: () => lines.splice(0),
    telemetry: {
      note: (message: string, facts?: Facts) => void line(`note: ${message}`, facts),
      failure: (kind: string, _error: unknown, facts?: Facts) => void line(kind, facts),
    },
  }
}

/** A service whose next calls end as told: an error fails the call, anything else is its answer. */
function scripted() {
  let next: unknown
  const end = async () => {
    if (next instanceof Error) throw next
    return next
  }
  const service = {
    bootstrap: end,
    playback: end,
    previewFrames: end,
    validate: end,
    loadCatalog: end,
    loadNowNext: end,
    loadGuide: end,
    name: 'x',
  }
  return {
    service,
    async run(
      wrapped: typeof service,
      operation: Exclude<keyof typeof service, 'name'>,
      result: unknown,
      ...args: unknown[]
    ) {
      next = result
      const call = (wrapped[operation] as (...args: unknown[]) => Promise<unknown>)(...args)
      if (result instanceof Error) await expect(call).rejects.toBe(result)
      else expect(await call).toBe(result)
    },
  }
}

test('a control plane out of reach is reported once, after two minutes', async () => {
  const { taken, telemetry } = recorder()
  const { service, run } = scripted()
  let now = 0
  const client = reportingDeviceClient(service, { telemetry, now: () => now })
  const fails = async (at: number, error: Error = new TypeError('offline')) => {
    now = at * 1000
    await run(client, 'bootstrap', error)
    return taken()
  }
  const begins = ['note: Control plane did not answer {"code":"unreachable","error":"TypeError","step":"bootstrap"}']
  expect(await fails(0)).toEqual(begins)
  expect(await fails(119)).toEqual([])
  expect(await fails(120)).toEqual([
    'control-plane {"code":"unreachable","error":"TypeError","step":"bootstrap","forS":120}',
  ])
  expect(await fails(200)).toEqual([])
  await run(client, 'bootstrap', 'answer')
  expect(await fails(210)).toEqual(begins)

  // An answer that refuses ends the outage, and is reported as soon as its code is new.
  const refused = new ControlPlaneError('rejected', 'no', { status: 400 })
  expect(await fails(220, refused)).toEqual(['control-plane {"code":"rejected","status":400,"step":"bootstrap"}'])
  expect(await fails(221, refused)).toEqual([])
  expect(await fails(222, new ControlPlaneError('too-large'))).toEqual([
    'control-plane {"code":"too-large","step":"bootstrap"}',
  ])
  expect(await fails(223, new ControlPlaneError('pin-set'))).toEqual([])
  expect(await fails(224, Object.assign(new Error('left'), { name: 'AbortError' }))).toEqual([])
  expect(client.name).toBe('x')
})

test('a TV that has just woken has no network yet', async () => {
  const { taken, telemetry } = recorder()
  const { service, run } = scripted()
  let now = 0
  const wake = wakeWindow(() => now)
  wake.change('active')
  expect(wake.justBack()).toBe(false)
  wake.change('background')
  now = 50_000
  wake.change('active')
  const client = reportingDeviceClient(service, { telemetry, justBack: wake.justBack, now: () => now })
  now += 7999
  await run(client, 'bootstrap', new Error('offline'))
  now += 1
  await run(client, 'bootstrap', new Error('offline'))
  expect(taken().map(line => line.split(' {')[0])).toEqual([
    'note: Control plane request failed just after waking',
    'note: Control plane did not answer',
  ])
})

test.each([
  [new MediaServerError('unavailable', 'stopped'), 'playback', []],
  [
    new MediaServerError('unavailable', 'server-unavailable', undefined, { network: 'timeout' }),
    'previewFrames',
    [
      'note: Media server didn’t answer {"code":"server-unavailable","reason":"unavailable","network":"timeout","provider":"plex","step":"previewFrames"}',
    ],
  ],
  [
    new Error('x'),
    'previewFrames',
    ['note: Preview thumbnails didn’t load {"code":"error","error":"Error","provider":"plex","step":"previewFrames"}'],
  ],
  [
    new MediaServerError('gone', 'provider-not-found'),
    'playback',
    ['note: Media server title gone {"code":"provider-not-found","reason":"gone","provider":"plex","step":"playback"}'],
  ],
  [
    new MediaServerError('unavailable', 'server-unavailable', undefined, { status: 500 }),
    'playback',
    [
      'media-server {"code":"server-unavailable","reason":"unavailable","status":500,"provider":"plex","step":"playback"}',
    ],
  ],
] as const)('a media server fails with %s', async (error, operation, lines) => {
  const { taken, telemetry } = recorder()
  const { service, run } = scripted()
  await run(reportingMediaClient(service, { telemetry }), operation, error, 'plex:1', '7')
  expect(taken()).toEqual(lines)
})

test('sources are noted and reported by what failed, never by address', async () => {
  const { taken, telemetry } = recorder()
  const { service, run } = scripted()
  const loader = reportingSourceLoader(service, { telemetry })
  const source = { kind: 'm3u', playlist: 'http://joe:pw@tv.example' }
  await run(loader, 'loadCatalog', new SourceError('network', 'x', 'refused'), source)
  await run(loader, 'validate', new RangeError('x'), source)
  await run(loader, 'loadNowNext', new Error('x'), source)
  expect(taken()).toEqual([
    'note: Source load started {"source":"m3u"}',
    'note: Source did not load {"code":"network","reason":"refused","source":"m3u","step":"loadCatalog"}',
    'source-load {"code":"error","error":"RangeError","source":"m3u","step":"validate"}',
  ])
})

test('a guide load tells its quarters once and passes its progress on', async () => {
  const { taken, telemetry } = recorder()
  const onProgress = vi.fn()
  type OnProgress = (progress: { phase: string; chars?: number; fraction?: number }) => void
  const loader = reportingSourceLoader(
    {
      async loadGuide(_source: unknown, _channels: unknown, _window: unknown, progress: OnProgress, options: string) {
        progress({ phase: 'downloading', chars: 123_456_789 })
        for (const fraction of [0.1, 0.8, 0.9, 1, 1]) progress({ phase: 'reading', fraction, chars: 1 })
        return options
      },
    },
    { telemetry },
  )
  expect(await loader.loadGuide({ kind: 'xtream' }, [], {}, onProgress, 'spill')).toBe('spill')
  expect(onProgress).toHaveBeenCalledTimes(6)
  expect(taken()).toEqual([
    'note: Guide load started {"source":"xtream","load":1}',
    'note: Guide downloaded {"source":"xtream","load":1,"mb":123.5}',
    'note: Guide reading {"load":1,"percent":25}',
    'note: Guide reading {"load":1,"percent":50}',
    'note: Guide reading {"load":1,"percent":75}',
    'note: Guide read {"source":"xtream","load":1}',
  ])
})
