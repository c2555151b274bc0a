import { createCipheriv } from 'node:crypto'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { plugIn } from '../../../../test/driver/plug'
import { settled } from '../../../../test/handClock'
import { listen } from '../../../../test/servers/listen'
import { startM3u } from '../../../../test/servers/m3u'
import { PACKET_BYTES } from '../../../transportStream'
import { createGrowingFile, type GrowingFile } from '../growingFile'
import { type Capture, startCapture } from './capture'
import { channelAt } from './channel'
import type { Piece } from './pieces'

const PATIENCE = { startMs: 10_000, silenceMs: 5000, breakMs: 4000 }

let folder: string
let file: GrowingFile
let pieces: Piece[]
const closing: (() => Promise<void>)[] = []

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavri-capture-'))
  file = await createGrowingFile(join(folder, 'film.ts'))
  pieces = []
})
afterEach(async () => {
  for (const close of closing.splice(0)) await close()
  await rm(folder, { recursive: true })
})

const capture = (url: string, patience: Partial<typeof PATIENCE> = {}): Capture =>
  startCapture(
    channelAt(() => url, []),
    file,
    more => void pieces.push(...more),
    { ...PATIENCE, ...patience },
  )

const seconds = () => pieces.reduce((sum, piece) => sum + piece.seconds, 0)
const until = (isDone: () => boolean) => expect.poll(isDone, { interval: 20 }).toBe(true)

async function expectWholePackets() {
  const bytes = await readFile(file.path)
  expect(bytes.length % PACKET_BYTES).toBe(0)
  for (let at = 0; at < bytes.length; at += PACKET_BYTES)
    if (bytes[at] !== 0x47) throw new Error(`Out of step at ${at}`)
  // Together the pieces are the file.
  expect(pieces.map(({ from }) => from)).toEqual([0, ...pieces.slice(0, -1).map(({ to }) => to)])
  expect(pieces.at(-1)?.to).toBe(bytes.length)
}

test('a channel that breaks off for a moment goes on in the same file', async () => {
  const provider = await plugIn(port => startM3u({ port }))
  closing.push(provider.unplug)
  const channel = provider.address.replace('playlist.m3u', 'live/viewer/viewer/1.ts')
  const running = capture(channel, { breakMs: 60_000 })
  await running.started
  await until(() => seconds() >= 4)
  await provider.unplug()
  await new Promise(done => setTimeout(done, 1200))
  await provider.plug()
  const before = file.bytes
  await until(() => file.bytes > before + 80_000)
  running.stop()
  expect(await running.ended).toBeUndefined()
  await expectWholePackets()
  expect(pieces.filter(({ isAfterCut }) => isAfterCut)).toHaveLength(1)
})

test('a channel that stays away ends the recording, which keeps what there is', async () => {
  const provider = await startM3u()
  const running = capture(provider.address.replace('playlist.m3u', 'live/viewer/viewer/1.ts'))
  await running.started
  await provider.close()
  expect((await running.ended)?.message).toBe('Stream disconnected')
  expect(file.bytes).toBeGreaterThan(80_000)
})

test('the pieces of an HLS channel follow each other without a gap', async () => {
  const provider = await startM3u()
  closing.push(provider.close)
  const running = capture(provider.address.replace('playlist.m3u', 'live/viewer/viewer/1.m3u8'))
  // Three pieces of eight seconds are offered at once.
  await until(() => seconds() > 15)
  running.stop()
  await running.ended
  await expectWholePackets()
  expect(pieces.filter(({ isAfterCut }) => isAfterCut)).toEqual([])
})

test('a film that arrives whole is finished, also when its line broke in the middle', async () => {
  const film = Buffer.from('ftyp'.padStart(8).repeat(40_000))
  const server = await listen((request, response) => {
    const from = Number(/\d+/.exec(request.headers.range ?? '0')?.[0])
    response.writeHead(from > 0 ? 206 : 200, { 'content-length': film.length - from })
    if (from > 0) response.end(film.subarray(from))
    else response.write(film.subarray(0, 100_001), () => setTimeout(() => response.destroy(), 50))
  })
  closing.push(server.close)
  const running = capture(server.address)
  expect(await running.ended).toBeUndefined()
  expect((await readFile(file.path)).equals(film)).toBe(true)
})

test('of an encrypted channel in several sizes, the best is recorded in the clear', async () => {
  const film = await readFile(new URL('../../../../test/servers/sample/live.mpegts', import.meta.url))
  const key = Buffer.from('sixteen letters!')
  const sealed = (number: number) => {
    const start = Buffer.alloc(16)
    start.writeUInt8(number, 15)
    const cipher = createCipheriv('aes-128-cbc', key, start)
    return Buffer.concat([cipher.update(film), cipher.final()])
  }
  const both = Buffer.concat([sealed(7), sealed(8)])
  const half = both.length / 2
  const answers: Record<string, string | Buffer> = {
    '/': '#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nsmall.m3u8\n#EXT-X-STREAM-INF:BANDWIDTH=9\nbig/list.m3u8\n',
    '/big/list.m3u8': `#EXTM3U\n#EXT-X-TARGETDURATION:8\n#EXT-X-MEDIA-SEQUENCE:7\n#EXT-X-KEY:METHOD=AES-128,URI="/key"
#EXTINF:8,\n#EXT-X-BYTERANGE:${half}@0\nall\n#EXTINF:8,\n#EXT-X-BYTERANGE:${half}\nall\n#EXT-X-ENDLIST`,
    '/key': key,
    '/big/all': both,
  }
  const server = await listen((request, response, url) => {
    const [, from, to] = /(\d+)-(\d+)/.exec(request.headers.range ?? '') ?? []
    const answer = answers[url.pathname]
    response.end(from ? answer?.slice(Number(from), Number(to) + 1) : answer)
  })
  closing.push(server.close)
  expect(await capture(server.address).ended).toBeUndefined()
  expect((await readFile(file.path)).equals(Buffer.concat([film, film]))).toBe(true)
})

test('an HLS channel goes on after a break with the piece that comes next', async () => {
  const film = await readFile(new URL('../../../../test/servers/sample/live.mpegts', import.meta.url))
  let looks = 0
  const server = await listen((request, response, url) => {
    if (url.pathname !== '/') return void response.end(film)
    looks += 1
    // A line that was used before is tried a second time.
    if (looks === 2 || looks === 3) return void response.destroy()
    const pieces = looks === 1 ? ['1'] : ['1', '2']
    response.writeHead(request.headers.range ? 416 : 200)
    const lines = pieces.map(piece => `#EXTINF:8,\n${piece}.ts\n`).join('')
    response.end(`#EXTM3U\n#EXT-X-TARGETDURATION:1\n${lines}${looks > 3 ? '#EXT-X-ENDLIST\n' : ''}`)
  })
  closing.push(server.close)
  expect(await capture(server.address).ended).toBeUndefined()
  expect((await readFile(file.path)).equals(Buffer.concat([film, film]))).toBe(true)
  expect(pieces.filter(({ isAfterCut }) => isAfterCut)).toHaveLength(1)
})

const MASTER = '#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1,AUDIO="a"\nvideo.m3u8\n'
const SOUND = '#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="a",NAME="English",URI="sound.m3u8"\n'
const MEDIA = '#EXTM3U\n#EXT-X-TARGETDURATION:4\n'

test.each([
  { channel: 'that says nothing', says: 'no stream data' },
  { channel: 'that is off the air', status: 200, says: 'no stream data' },
  { channel: 'that is gone', status: 404, says: 'doesn’t have this channel' },
  { channel: 'whose login is used elsewhere', status: 403, says: 'refused this channel' },
  { channel: 'with sound of its own', status: 200, body: MASTER + SOUND, says: 'sends its sound apart' },
  {
    channel: 'that is protected',
    status: 200,
    body: `${MEDIA}#EXT-X-KEY:METHOD=SAMPLE-AES,URI="k"\n#EXTINF:4,\n1.ts\n`,
    says: 'protected',
  },
])('a channel $channel is told in words', async ({ status, body, says }) => {
  const server = await listen((_request, response) => {
    if (status) response.writeHead(status).end(body)
  })
  closing.push(server.close)
  const running = capture(server.address, status ? {} : { startMs: 500 })
  expect((await running.ended)?.message).toContain(says)
  // Whoever started it may still be busy with the disk. A failure that nobody hears ends the whole service.
  await settled()
  await expect(running.started).rejects.toThrow(says)
})
