// The main player in a real browser, with streams as providers send them: no server here names our page.

import { execFileSync } from 'node:child_process'
import { createReadStream, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import http from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openTestPage, type TestPage } from '../../host/page/native/testPage'
import type { MainPlayback, PlaybackModule } from '../../src/platform/native'

/** Long, as it only has to tell a player that stands still from a slow one. */
const PATIENCE_MS = 90_000

/**
 * The number in call tells after which batch of calls the event came, which ties a late event to
 * the stream that was asked for then.
 */
type Seen = { event: string; payload: Record<string, unknown>; call: number }

/**
 * Puts the real player and the tiles on one object, so tests reach both through the same calls.
 * Events are collected in seen instead of going to an app, each stamped with the current batch
 * number. The recorder is reached over the link, under the name of its module.
 */
const PAGE = `
  import { installNetwork, link } from '../net'
  import { createMainPlayer } from './player/mainPlayer'
  import { createSlots } from './player/slots'
  installNetwork()
  globalThis.seen = []
  globalThis.calls = 0
  const emit = (event, payload) => seen.push({ event, payload, call: calls })
  globalThis.recorder = (name, ...args) => link.call('NativeDvrModule.' + name, args)
  globalThis.player = createMainPlayer(document.getElementById('video'), emit)
  globalThis.slots = createSlots(document.getElementById('video'), player, emit)
  Object.assign(player, slots.calls)`

const SIZE = 'testsrc2=size=320x180:rate=25'
const SOUND = 'sine=frequency=440'
/**
 * With 25 frames a second, -g 25 puts a key frame at each second, so the streams can be cut every
 * two seconds and sought in closely.
 */
const H264 = ['-c:v', 'libx264', '-preset', 'ultrafast', '-g', '25', '-pix_fmt', 'yuv420p', '-c:a', 'aac']

/**
 * The picture has no sound of its own. Both languages and the subtitles are playlists of their
 * own, so a request for one of them shows what the player has chosen. The names must match the
 * files made in beforeAll.
 */
const TRACKS = `#EXTM3U
#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="a",NAME="English",LANGUAGE="en",DEFAULT=YES,AUTOSELECT=YES,URI="first.m3u8"
#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="a",NAME="Commentary",LANGUAGE="en",URI="second.m3u8"
#EXT-X-MEDIA:TYPE=SUBTITLES,GROUP-ID="s",NAME="English",LANGUAGE="en",DEFAULT=YES,AUTOSELECT=YES,URI="words.m3u8"
#EXT-X-STREAM-INF:BANDWIDTH=800000,RESOLUTION=320x180,CODECS="avc1.42c00d,mp4a.40.2",AUDIO="a",SUBTITLES="s"
silent-film.m3u8
`

let folder: string
let server: http.Server
let address: string
let browser: TestPage
let requests: http.IncomingMessage[] = []

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'kavri-player-'))
  // Runs ffmpeg and waits for it, with a test picture and a tone as the two inputs. A failure
  // throws and stops the whole file before a test can run against half of the streams.
  const make = (seconds: number, ...output: string[]) =>
    execFileSync(
      'ffmpeg',
      [...['-v', 'error', '-f', 'lavfi', '-i', SIZE, '-f', 'lavfi', '-i', SOUND, '-t', `${seconds}`, ...output]],
      { cwd: folder },
    )
  // A list size of 0 keeps all segments in the playlist. By default ffmpeg keeps the last few, and
  // the film would lose its beginning.
  make(12, ...H264, '-hls_time', '2', '-hls_list_size', '0', 'film.m3u8')
  const fragments = ['-hls_segment_type', 'fmp4', '-hls_time', '2', '-hls_list_size', '0']
  make(8, ...H264, ...fragments, 'fragments.m3u8')
  // The source of the endless channel. Its 30 seconds are what sendChannel divides into 150 steps.
  make(30, ...H264, '-f', 'mpegts', 'channel.ts')
  make(60, ...H264, '-b:v', '800k', '-f', 'mpegts', 'recording.ts')
  // The description at the end, as cameras and careless encoders leave it.
  make(20, ...H264, 'film.mp4')
  make(5, ...H264, '-movflags', 'faststart', 'web.mp4')
  make(2, '-c:v', 'libx265', '-preset', 'ultrafast', '-x265-params', 'log-level=none', '-c:a', 'aac', 'new.mp4')
  make(2, '-c:v', 'libx265', '-preset', 'ultrafast', '-x265-params', 'log-level=none', '-f', 'mpegts', 'new.ts')
  make(4, '-c:v', 'mpeg2video', '-c:a', 'mp2', '-hls_time', '2', 'old.m3u8')
  // The picture options without those for sound, which stand at the end from -c:a on, so that
  // another sound can follow.
  const picture = H264.slice(0, H264.indexOf('-c:a'))
  make(20, ...picture, '-c:a', 'ac3', '-f', 'mpegts', 'surround.ts')
  make(6, ...picture, '-c:a', 'ac3', '-hls_time', '2', '-hls_list_size', '0', 'surround.m3u8')
  make(2, '-c:v', 'mpeg4', '-c:a', 'mp3', 'old.avi')

  make(8, ...picture, '-an', '-hls_time', '2', '-hls_list_size', '0', 'silent-film.m3u8')
  for (const name of ['first', 'second'])
    make(8, '-vn', '-c:a', 'aac', '-hls_time', '2', '-hls_list_size', '0', `${name}.m3u8`)
  writeFileSync(join(folder, 'words.vtt'), 'WEBVTT\n\n00:00.000 --> 00:08.000\nGood evening\n')
  writeFileSync(join(folder, 'words.m3u8'), '#EXTM3U\n#EXT-X-TARGETDURATION:8\n#EXTINF:8,\nwords.vtt\n#EXT-X-ENDLIST\n')
  writeFileSync(join(folder, 'tracks.m3u8'), TRACKS)

  server = http.createServer((request, response) => {
    // Noted before the answer, so requests that are refused or left hanging are counted as well.
    requests.push(request)
    const path = (request.url ?? '').split('?')[0] ?? ''
    if (path === '/live') return sendChannel(response)
    if (path === '/stalls') return sendChannel(response, { pauseMs: 5000 })
    if (path === '/breaks') return sendChannel(response, { endsAtMs: 2000 })
    if (path === '/moved') return response.writeHead(302, { Location: '/film.m3u8' }).end()
    // The connection stays open without even a header, which is a different case from /silent:
    // that one answers 200 and ends with no content.
    if (path === '/unanswered') return
    if (path === '/silent') return response.writeHead(200).end()
    const file = join(folder, path)
    let size: number
    try {
      size = statSync(file).size
    } catch {
      return response.writeHead(404).end('Not here')
    }
    // Without a range both parts take their defaults and the whole file is sent. For a file of
    // 1000 bytes, bytes=900- ends at 999 and gives 100 bytes, and bytes=900-5000 is cut to the
    // same end.
    const [, from = '0', to = ''] = /bytes=(\d+)-(\d*)/.exec(request.headers.range ?? '') ?? []
    const end = Math.min(to ? Number(to) : size - 1, size - 1)
    const range = request.headers.range
    response.writeHead(range ? 206 : 200, {
      'Content-Length': end - Number(from) + 1,
      'Accept-Ranges': 'bytes',
      ...(range && { 'Content-Range': `bytes ${from}-${end}/${size}` }),
    })
    createReadStream(file, { start: Number(from), end }).pipe(response)
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  browser = await openTestPage(PAGE)
})

afterAll(async () => {
  await browser?.close()
  // Closing the server alone would leave the open connections, and channels without an end or an
  // answer never finish by themselves.
  server?.closeAllConnections()
  server?.close()
  rmSync(folder, { recursive: true, force: true })
})

// All tests share one page. The stop comes first, so that what it reports is cleared along with
// the events of the test before. The count of calls runs on.
beforeEach(async () => {
  await call('stop')
  await browser.page.evaluate('seen = []')
  requests = []
})

/**
 * Joined in the middle of a packet, and without an end. The first second comes at once, the rest twice as fast as it plays,
 * by the clock: the timers of a busy machine come late, and the picture would run dry.
 */
function sendChannel(response: http.ServerResponse, { pauseMs = 0, endsAtMs = Number.POSITIVE_INFINITY } = {}) {
  const recording = readFileSync(join(folder, 'channel.ts'))
  // A step is 30 s / 150 = 0.2 s of film, and one is due every 100 ms, which makes twice the speed
  // of playing.
  const step = Math.ceil(recording.length / 150)
  const started = Date.now()
  // Transport stream packets are 188 bytes long, so starting at byte 100 lands inside the first
  // one, and the player has to find the next packet itself.
  let at = 100
  // Half a second of credit is five steps, the first second of film. At 2000 ms that makes (2000 +
  // 500) / 100 = 25 steps, so /breaks has sent about five seconds of film when it ends.
  let missedMs = -500
  response.writeHead(200, { 'Content-Type': 'application/octet-stream' })
  const timer = setInterval(() => {
    const ranMs = Date.now() - started
    if (ranMs > endsAtMs) return response.end()
    if (ranMs > 1500 && ranMs < 1500 + pauseMs) return
    // The pause is taken out of the clock, so the channel goes on where it stopped. With 5000 ms,
    // 6500 ms gives (6500 - 4500) / 100 = 20 steps, as many as 1500 ms gave before it. Without
    // this the missed film would come in one burst.
    if (ranMs > 1500) missedMs = pauseMs - 500
    const next = 100 + step * Math.floor((ranMs - missedMs) / 100)
    if (next > at) response.write(recording.subarray(at, next))
    at = Math.max(at, next)
  }, 100)
  // Also reached when the player hangs up, as otherwise the timer would go on for a channel nobody
  // receives.
  response.on('close', () => clearInterval(timer))
}

/** Calls of one list happen in one turn of the page. */
function call<Name extends keyof MainPlayback>(name: Name, ...args: Parameters<MainPlayback[Name]>) {
  return calls([name, ...args])
}

/**
 * The whole list goes over in one evaluate, so nothing the page does later can come between two of
 * its calls. Tests of quick orders depend on that.
 */
function calls(...list: [name: keyof PlaybackModule, ...args: unknown[]][]) {
  return browser.page.evaluate(list => {
    const page = globalThis as unknown as { calls: number; player: Record<string, (...args: unknown[]) => void> }
    // Raised before the calls are made, so events sent during them already carry the new number.
    page.calls++
    for (const [name, ...args] of list) page.player[name]?.(...args)
  }, list)
}

const play = (path: string, positionMs = 0, headers: Record<string, string> | null = null) =>
  call('play', address + path, positionMs, 'stream', headers)

const seen = () => browser.page.evaluate('seen') as Promise<Seen[]>

async function until<T>(what: string, find: (seen: Seen[]) => T | undefined | false): Promise<T> {
  // Looks through all events since the test began, not just new ones. A falsy find means not yet,
  // so a search must not return 0 or false as its result. When time is up, the last six events go
  // into the error.
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; ) {
    const found = find(await seen())
    if (found) return found
    await new Promise(done => setTimeout(done, 50))
  }
  throw new Error(`${what} did not happen. Seen: ${JSON.stringify((await seen()).slice(-6))}`)
}

/**
 * The end of buffering is taken as the sign that there is a picture, and the tests use it to know
 * when a stream runs.
 */
const isRunning = ({ event, payload }: Seen) => event === 'onPlaybackBuffering' && payload.buffering === false
const stopped = (events: Seen[]) => events.find(({ event }) => event === 'onPlaybackStopped')?.payload
const running = () => until('The picture', events => events.find(isRunning))
const timeline = (test: (payload: Record<string, unknown>) => boolean) =>
  until(
    'The timeline',
    events => events.find(({ event, payload }) => event === 'onPlaybackTimeline' && test(payload))?.payload,
  )

test.each([
  { stream: 'a playlist that was moved', path: '/moved', durationMs: 12_000 },
  { stream: 'a channel that never ends', path: '/live', durationMs: null },
  { stream: 'a film', path: '/film.mp4', durationMs: 20_000 },
])('plays $stream and tells where it is', async ({ path, durationMs }) => {
  await play(path, 0, { 'User-Agent': 'Box/1' })
  await running()
  // Events without a position become NaN here, which is never greater, so they need no check of
  // their own.
  const { payload } = await until('Progress', events => events.findLast(it => Number(it.payload.positionMs) > 1000))
  if (durationMs) expect(Math.abs(Number(payload.durationMs) - durationMs)).toBeLessThan(300)
  else expect(payload.durationMs).toBeNull()
  // The frame rate is null until it is known, so this waits for a report that has it.
  const { stream } = await timeline(({ stream }) => (stream as { frameRate: number }).frameRate !== null)
  expect(stream).toMatchObject({ width: 320, height: 180, frameRate: 25 })
  await until('The third report', events => events.filter(({ event }) => event === 'onPlaybackTimeline')[2])
  expect(stopped(await seen())).toBeUndefined()
  // A set of one value means that each request carried the header, also the one made after the
  // redirect.
  expect(new Set(requests.map(request => request.headers['user-agent']))).toEqual(new Set(['Box/1']))
})

test('twenty quick changes leave no late event, and one stream', async () => {
  // The lengths are compared in whole seconds below. The channel's null becomes 0, and for the
  // missing stream no number equals undefined, so any timeline from it fails.
  const streams = [
    { path: '/film.m3u8', durationMs: 12 },
    { path: '/live', durationMs: 0 },
    { path: '/film.mp4', durationMs: 20 },
    { path: '/missing.ts', durationMs: undefined },
  ]
  // Earlier tests have counted too. If 7 calls were made, the first play here is call 8, and (8 -
  // 7 - 1) % 4 leads to the first stream.
  const first = (await browser.page.evaluate('calls')) as number
  for (let at = 0; at < 20; at++) {
    await play(streams[at % 4]?.path ?? '')
    // Four streams and five delays have no common factor, so in twenty rounds each stream is left
    // once after each delay, from none at all to nearly a second.
    await new Promise(done => setTimeout(done, [0, 30, 150, 400, 900][at % 5]))
  }
  // Whatever was heard between two calls came from the stream asked for by the first.
  for (const { event, payload, call } of await seen()) {
    const stream = streams[(call - first - 1) % 4]
    // Gives false for any stop that is not a 404, so the missing stream is the one allowed to stop
    // in this run.
    if (event === 'onPlaybackStopped') expect(payload.code === 404 && stream?.path).toBe('/missing.ts')
    if (event === 'onPlaybackTimeline') expect(Math.round(Number(payload.durationMs) / 1000)).toBe(stream?.durationMs)
  }
  expect(await browser.page.locator('video').count()).toBeLessThanOrEqual(1)

  await play('/film.mp4')
  await running()
  await call('stop')
  const before = (await seen()).length
  // Long enough for a timer or request that outlived the stop to show itself by one more event.
  await new Promise(done => setTimeout(done, 700))
  expect((await seen()).length).toBe(before)
  expect(await browser.page.locator('video').count()).toBe(0)
})

test.each([
  { why: 'a missing film', path: '/missing.mp4', told: { reason: 'failed', domain: 'HTTP', code: 404 } },
  { why: 'a missing channel', path: '/missing.m3u8', told: { reason: 'failed', domain: 'HTTP', code: 404 } },
  { why: 'a channel off the air', path: '/silent', told: { reason: 'failed', domain: 'Media', code: 0 } },
  { why: 'a film in HEVC', path: '/new.mp4', told: { reason: 'unsupported', codec: 'hevc', height: 180 } },
  { why: 'a channel in HEVC', path: '/new.ts', told: { reason: 'unsupported', codec: 'hevc' } },
  { why: 'an old channel', path: '/old.m3u8', told: { reason: 'unsupported', codec: 'mpeg2video' } },
  { why: 'a foreign container', path: '/old.avi', told: { reason: 'unsupported', container: 'avi' } },
])('tells $why as what it is', async ({ path, told }) => {
  await play(path)
  expect(await until('The stop', stopped)).toEqual(told)
  // A stream that is refused must not have reported a picture before.
  expect((await seen()).some(isRunning)).toBe(false)
})

type Recorder = (name: string, ...args: unknown[]) => Promise<unknown>
const recorder = (name: string, ...args: unknown[]) =>
  browser.page.evaluate(([name, args]) => (globalThis as unknown as { recorder: Recorder }).recorder(name, ...args), [
    name,
    args,
  ] as const)

/** Begins to record a channel, and answers where the recording plays. */
async function record(path: string): Promise<string> {
  // For /breaks this is rec-breaks, the id by which the test below stops the recording.
  const recordingId = `rec-${path.slice(1)}`
  const storage = { kind: 'local', path: folder }
  const request = { recordingId, scheduleId: 's', channelId: '1', channelName: 'One', title: 'Film', storage }
  const stream = { streamUrl: address + path, fileName: `${recordingId}.ts`, recordEndMs: Date.now() + 60_000 }
  await recorder('startRecording', JSON.stringify({ ...request, ...stream }))
  // The first entry of the list is taken as the recording that has just begun.
  const [newest] = JSON.parse(`${await recorder('listRecordings', JSON.stringify(storage))}`)
  return newest.playbackUrl
}

test('a running recording plays from its start, over a break, on into what is recorded meanwhile', async () => {
  const playbackUrl = await record('/breaks')
  // Two seconds of the channel bring five of its film.
  await new Promise(done => setTimeout(done, 5000))
  await call('play', playbackUrl, 0, 'native', null)
  await running()
  const early = await timeline(() => true)
  // About five seconds are recorded by now, so a position below three shows that it plays from the
  // beginning and not from the newest part.
  expect(Number(early.positionMs)).toBeLessThan(3000)
  // One connection of /breaks brings about five seconds, so a position past twelve needs the
  // recorder to have connected again and the player to have followed the growing file.
  await timeline(({ positionMs }) => Number(positionMs) > 12_000)
  await recorder('stopRecording', 'rec-breaks')
  const { payload } = await until('The end', events => events.find(({ event }) => event === 'onPlaybackStopped'))
  expect(payload).toEqual({ reason: 'ended' })
})

test('a channel that comes in fragments plays from its recording, and can be sought in', async () => {
  await call('play', await record('/fragments.m3u8'), 5000, 'native', null)
  await running()
  const { positionMs, durationMs } = await timeline(() => true)
  // Asked for at 5000. Half a second of tolerance below that still rules out a start from the
  // beginning.
  expect(Number(positionMs)).toBeGreaterThan(4500)
  expect(Math.abs(Number(durationMs) - 8000)).toBeLessThan(500)
  expect((await until('The end', stopped)).reason).toBe('ended')
})

test('a dead host is a failure with a number', async () => {
  // Nothing is expected to listen there, so the connection fails without any HTTP answer, and the
  // code is negative where a status would be positive.
  await call('play', 'http://127.0.0.1:9/live.ts', 0, 'stream', null)
  const stop = await until('The stop', stopped)
  expect(stop).toMatchObject({ reason: 'failed', domain: 'Network' })
  expect(stop.code).toBeLessThan(0)
})

test.each(['/film.m3u8', '/film.mp4'])('%s ends once, and a title that ended is gone', async path => {
  await play(path, 10_000)
  // The playlist of 12 seconds starts at 10 and is soon over. The film has 20, so once it runs it
  // is taken on to 18.5.
  if (path.endsWith('4')) await running().then(() => call('seek', 18_500))
  expect(await until('The end', stopped)).toEqual({ reason: 'ended' })
})

test.each(['/film.m3u8', '/film.mp4'])('a pause and a seek right after %s was asked for hold', async path => {
  // All three in one turn, before anything of the stream has arrived: the player has to remember
  // the seek and the pause until it can carry them out.
  await calls(['play', address + path, 0, 'native', null], ['seek', 6000], ['pause'])
  await running()
  await new Promise(done => setTimeout(done, 600))
  const still = await browser.page.evaluate(() => document.querySelector('video')?.currentTime)
  // Within 0.05 seconds of 6. A picture that ran on for the 600 ms would stand well beyond that.
  expect(still).toBeCloseTo(6, 1)
  await call('resume')
  await timeline(({ positionMs }) => Number(positionMs) > 6500)
})

test('each seek is followed by waiting and by the picture', async () => {
  await play('/film.m3u8')
  await running()
  for (const place of [8000, 1000]) {
    // Events before this index belong to the start or the previous seek, and their end of
    // buffering would be mistaken for the answer to this one.
    const before = (await seen()).length
    await call('seek', place)
    await until('The picture', all => all.slice(before).some(isRunning))
    const told = (await seen()).slice(before).filter(({ event }) => event === 'onPlaybackBuffering')
    expect(told.map(({ payload }) => payload.buffering)).toEqual([true, false])
  }
})

test('a recording without an index can be sought in', async () => {
  await play('/recording.ts', 0)
  const { durationMs } = await timeline(() => true)
  expect(Math.abs(Number(durationMs) - 60_000)).toBeLessThan(500)
  for (const place of [45_000, 20_000]) {
    const before = (await seen()).length
    await call('seek', place)
    // The first report after the picture: a busy machine brings it late, and the film has gone on by then.
    const { payload } = await until('Progress', all => {
      // Without a picture since the seek the index is -1 and the search goes on. The position is
      // read from a report after the picture, as an earlier one may still show the old place.
      const at = all.findIndex((one, index) => index >= before && isRunning(one))
      return at >= 0 && all.slice(at).find(it => Number(it.payload.positionMs) > 0)
    })
    expect(Math.abs(Number(payload.positionMs) - place)).toBeLessThan(2000)
  }
  expect(stopped(await seen())).toBeUndefined()
})

test('a channel that stalls is waited for, and comes back', async () => {
  await play('/stalls')
  await running()
  const told = () => seen().then(all => all.flatMap(({ payload }) => payload.buffering ?? []))
  // Takes the latest report on buffering and is content when it says true, so the true from the
  // start of the stream does not count once the picture runs.
  await until('The stall', all => all.findLast(({ payload }) => 'buffering' in payload)?.payload.buffering)
  const { length } = await seen()
  await until('The picture', all => all.slice(length).some(isRunning))
  // Exactly one stall: a player that started over or flickered would leave more entries.
  expect(await told()).toEqual([true, false, true, false])
})

test('a channel whose line ends plays what it sent and then ends', async () => {
  await play('/breaks')
  expect(await until('The end', stopped)).toEqual({ reason: 'ended' })
  expect((await seen()).some(isRunning)).toBe(true)
})

test.each(['/surround.ts', '/surround.m3u8'])(
  'sound that cannot be decoded does not cost the picture of %s',
  async path => {
    await play(path)
    // The position has to move on, so a picture that stands still because its sound is missing
    // would fail too.
    await timeline(({ positionMs }) => Number(positionMs) > 1500)
    expect(stopped(await seen())).toBeUndefined()
  },
)

test('sound and subtitles can be chosen, also before the stream is there', async () => {
  const showing = () =>
    browser.page.evaluate(() => [...(document.querySelector('video')?.textTracks ?? [])].map(it => it.mode))
  await play('/tracks.m3u8')
  const { audioTracks, subtitleTracks } = await timeline(it => (it.subtitleTracks as []).length > 0)
  expect(audioTracks).toEqual([
    { id: '0', name: 'English', language: 'en', default: true },
    { id: '1', name: 'Commentary', language: 'en' },
  ])
  expect(subtitleTracks).toEqual([{ id: '0', name: 'English', language: 'en', default: true }])
  // The playlist marks the subtitles as default, and still they are not shown before they are
  // chosen.
  expect(await showing()).not.toContain('showing')

  requests = []
  // The choices come in the same turn as the play, when the player does not know the tracks yet.
  await calls(['play', `${address}/tracks.m3u8`, 0, 'native', null], ['selectAudio', '1'], ['selectSubtitle', '0'])
  // Counts progress of the latest call alone, as the first play of the same playlist has left
  // positions of its own.
  await until('Progress', all => all.some(it => it.call === all.at(-1)?.call && Number(it.payload.positionMs) > 500))
  expect(await showing()).toContain('showing')
  // The first segment of the commentary. The list was emptied before, so the request comes from
  // this choice.
  expect(requests.map(request => request.url)).toContain('/second0.ts')
  await call('selectSubtitle', '')
  expect(await showing()).not.toContain('showing')
})

test('a film tells its codecs', async () => {
  await play('/web.mp4')
  const { stream } = await timeline(() => true)
  expect(stream).toMatchObject({ videoCodec: 'avc1', audioCodec: 'mp4a' })
})

test('leaving the app stops the stream and says so', async () => {
  await play('/film.mp4')
  await running()
  await browser.page.evaluate('player.leave()')
  // Read right after leaving, without waiting: the stop is reported before the call returns.
  expect(stopped(await seen())).toEqual({ reason: 'left' })
  expect(await browser.page.locator('video').count()).toBe(0)
})

test('the picture lies where the app puts it: a window over the interface once there is a picture', async () => {
  const box = () => browser.page.locator('video').boundingBox()
  const look = () =>
    browser.page.evaluate(() => {
      const video = document.querySelector('video') as HTMLElement
      const { zIndex } = getComputedStyle(video)
      const isShown = video.checkVisibility({ visibilityProperty: true })
      return { isShown, isOver: zIndex === '1', pointer: getComputedStyle(video).pointerEvents }
    })
  // Given before there is a stream, and kept for both plays that follow.
  await call('present', 100, 50, 320, 180)
  await play('/unanswered')
  // The place is already over the interface, but the element stays hidden until there is a
  // picture, so no empty box covers the app.
  expect(await look()).toEqual({ isShown: false, isOver: true, pointer: 'none' })
  await play('/film.mp4')
  await running()
  expect(await box()).toEqual({ x: 100, y: 50, width: 320, height: 180 })
  await expect.poll(look).toEqual({ isShown: true, isOver: true, pointer: 'none' })
  // Four zeros stand for the whole page, 960 by 540 here, with the picture behind the interface
  // again.
  await call('present', 0, 0, 0, 0)
  expect(await box()).toEqual({ x: 0, y: 0, width: 960, height: 540 })
  expect(await look()).toMatchObject({ isShown: true, isOver: false })
})

test('a tile takes the running picture over, and tells the end of any stream as one error', async () => {
  const place = [0, 0, 320, 180] as const
  // The states one tile has reported, in order. Events of the main player have no slotId and drop
  // out.
  const told = async (slotId: string) =>
    (await seen()).flatMap(({ payload }) => (payload.slotId === slotId ? [payload.state] : []))
  const channel = `${address}/live`
  await play('/live')
  await running()
  // Emptied once the main picture runs. A later /live therefore belongs to the tile called opened,
  // and the adopted one must not add another.
  requests = []
  // Silence is given up after ten seconds, and the quiet end of a channel is one like any other.
  await calls(
    ['multiAdoptPrimary', 'adopted', channel, 'stream', null, false, ...place],
    ['stop'],
    ['multiPlay', 'silent', `${address}/unanswered`, 'stream', null, true, ...place],
    ['multiPlay', 'ends', `${address}/breaks`, 'stream', null, true, ...place],
    // Nothing of the main player runs any more.
    ['multiAdoptPrimary', 'opened', channel, 'stream', null, true, ...place],
  )
  expect(await told('adopted')).toEqual([])
  // The adopted tile reports nothing until it is placed. It then says playing without buffering,
  // as its picture never stopped, not even for the stop in the same turn.
  await calls(['multiPresent', 'adopted', ...place])
  expect(await told('adopted')).toEqual(['playing'])
  await expect.poll(() => told('silent')).toEqual(['buffering', 'error'])
  await expect.poll(async () => (await told('ends')).at(-1)).toBe('error')
  expect((await told('ends')).filter(state => state === 'error')).toHaveLength(1)
  expect(await told('opened')).toEqual(['buffering', 'playing'])
  // One request for each tile that opened a stream: a failed tile does not try again by itself,
  // and the adopted picture made none.
  expect(requests.map(({ url }) => url).sort()).toEqual(['/breaks', '/live', '/unanswered'])
  const sounds = () => browser.page.evaluate(() => [...document.querySelectorAll('video')].map(({ muted }) => muted))
  // Two videos are left, as the tiles that ended in an error have given theirs up. The adopted one
  // is heard and the opened one is muted, as each was asked for.
  expect(await sounds()).toEqual([false, true])
  // What the app stops once more after the next full screen has begun is not that one.
  await play('/film.mp4')
  await calls(['multiStopAll'])
  // The film is the one video left and still has its sound, so stopping the tiles has not touched
  // the main player.
  expect(await sounds()).toEqual([false])
})
