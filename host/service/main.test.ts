import { randomBytes } from 'node:crypto'
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import http, { type IncomingHttpHeaders, type RequestListener } from 'node:http'
import net, { type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { startM3u } from '../../test/servers/m3u'
import { createFetch } from '../page/net/fetch'
import { createHttpRequestClass } from '../page/net/httpRequest'
import { createLink, type Link } from '../page/net/link'
import { createSocketClass } from '../page/net/socket'
import { serveCalls } from './calls'
import { type RunningHost, startHost } from './main'
import { openOutgoing } from './outgoing'
import { openSecretStore } from './secretStore'

const NativeSocket = WebSocket as unknown as typeof globalThis.WebSocket
let folder: string
let host: RunningHost
let token: string
let link: Link
const closing: (() => unknown)[] = []

beforeAll(async () => {
  // Node has none.
  globalThis.ProgressEvent ??= class extends Event {} as unknown as typeof ProgressEvent
  folder = await mkdtemp(join(tmpdir(), 'kavri-host-'))
  await writeFile(join(folder, 'index.html'), '<!doctype html><html><head><title>Kavri</title></head></html>')
  await writeFile(join(folder, 'app.js'), 'run()')
  host = await startHost({
    dataFolder: join(folder, 'data'),
    pageFolder: folder,
    buildSettings: { KAVRI_CONTROL_PLANE_URL: 'http://127.0.0.1:9' },
  })
  token = host.token
  link = createLink(host.address.replace('http', 'ws'), token, NativeSocket)
})

afterEach(async () => {
  for (const close of closing.splice(0)) await close()
})

afterAll(async () => {
  await host.close()
  await rm(folder, { recursive: true })
})

async function serve(listener: RequestListener): Promise<string> {
  const server = http.createServer(listener)
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  closing.push(() => {
    server.closeAllConnections()
    server.close()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const call = (name: string, ...args: unknown[]) => link.call(name, args)

// ---- A hostile page in the same browser

function ask(path: string, headers: http.OutgoingHttpHeaders, method = 'GET') {
  return new Promise<{ status: number; headers: IncomingHttpHeaders; text: string }>((resolve, reject) => {
    const request = http.request(`${host.address}${path}`, { method, headers }, async answer => {
      let text = ''
      for await (const chunk of answer) text += chunk
      resolve({ status: answer.statusCode ?? 0, headers: answer.headers, text })
    })
    request.on('error', reject).end()
  })
}

test('anyone may read the page, which holds no key, and nothing outside its folder', async () => {
  const page = await ask('/gallery', {})
  expect(page.text).toContain('<title>Kavri</title>')
  expect(page.text).not.toContain(token)
  expect(page.headers['x-frame-options']).toBe('DENY')
  expect(JSON.parse((await ask(`/settings?token=${token}`, {})).text).KAVRI_CONTROL_PLANE_URL).toBe(
    'http://127.0.0.1:9',
  )
  expect((await ask('/app.js', {})).text).toBe('run()')
  expect((await ask('/%2e%2e%2fdata%2fsecrets%2fsealing-key', {})).status).toBe(404)
  expect((await ask('/..%2f..%2fetc/passwd', {})).status).toBe(404)
})

test.each([
  { attack: 'a foreign name pointed at this machine', path: '/', headers: { host: 'evil.example:80' } },
  { attack: 'a stream without the token', path: '/stream?url=http://127.0.0.1/', headers: {} },
  { attack: 'another program of this computer', path: '/settings', headers: {} },
  { attack: 'a stream with a guessed token', path: '/stream?token=0000&url=http://127.0.0.1/', headers: {} },
  { attack: 'a form post', path: '/', headers: { origin: 'http://evil.example' }, method: 'POST' },
  {
    attack: 'a stolen token from a foreign origin',
    path: '/stream?token=T',
    headers: { origin: 'http://evil.example' },
  },
  { attack: 'a stolen token in a foreign image', path: '/stream?token=T', headers: { 'sec-fetch-site': 'cross-site' } },
])('refuses $attack', async ({ path, headers, method }) => {
  const answer = await ask(path.replace('=T', `=${token}`), headers, method)
  expect([403, 405]).toContain(answer.status)
  expect(answer.text).not.toContain(token)
  expect(answer.headers['access-control-allow-origin']).toBeUndefined()
})

test('addresses that make no sense do not end the service', async () => {
  const { port } = new URL(host.address)
  for (const path of ['//', 'http://[', ':x', '/%ff', '/%00']) {
    const request = http.get({ host: '127.0.0.1', port, path })
    const status = await new Promise(done => request.on('response', answer => done(answer.resume().statusCode)))
    expect([400, 404]).toContain(status)
  }
})

test.each([
  { attack: 'a socket from a foreign origin', origin: 'http://evil.example', offered: () => token, host: undefined },
  { attack: 'a socket without the token', origin: undefined, offered: () => 'nothing', host: undefined },
  { attack: 'a socket to a foreign name', origin: 'http://evil.example', offered: () => token, host: 'evil.example' },
])('refuses $attack', async ({ origin, offered, host: name }) => {
  for (const path of ['/calls', '/database', '/socket?url=ws://127.0.0.1']) {
    const headers = name ? { host: name } : {}
    const socket = new WebSocket(host.address.replace('http', 'ws') + path, ['kavri', offered()], { origin, headers })
    await expect(new Promise((open, failed) => socket.on('open', open).on('error', failed))).rejects.toThrow('403')
  }
})

// ---- Requests

type Request = InstanceType<ReturnType<typeof createHttpRequestClass>>

function send(url: string, prepare: (request: Request) => void = () => {}, body?: string) {
  const HttpRequest = createHttpRequestClass(link)
  return new Promise<{ event: string; request: Request }>(resolve => {
    const request = new HttpRequest()
    request.open(body === undefined ? 'GET' : 'POST', url)
    for (const event of ['load', 'error', 'timeout', 'abort'] as const) {
      request[`on${event}`] = () => resolve({ event, request })
    }
    prepare(request)
    request.send(body)
  })
}

test('a request carries the headers and the body asked for, and brings all of the answer', async () => {
  const url = await serve(async (request, response) => {
    let body = ''
    for await (const chunk of request) body += chunk
    const { 'user-agent': agent, referer } = request.headers
    response.writeHead(207, { Date: 'Mon, 01 Jan 2029 00:00:00 GMT', 'Content-Encoding': 'gzip' })
    response.end(gzipSync(JSON.stringify([request.method, agent, referer, body])))
  })
  const { request } = await send(
    url,
    it => {
      it.setRequestHeader('User-Agent', 'Box/1')
      it.setRequestHeader('Referer', 'http://portal.example/')
    },
    'größe',
  )
  expect([request.status, request.responseText]).toEqual([207, '["POST","Box/1","http://portal.example/","größe"]'])
  expect(request.getResponseHeader('date')).toContain('2029')
})

test('text arrives in the character set that the server names', async () => {
  const url = await serve((_request, response) => {
    response.setHeader('Content-Type', 'text/plain; charset=ISO-8859-2')
    response.end(Buffer.from([0xb9]))
  })
  expect((await send(url)).request.responseText).toBe('š')
})

test('a login stays with its origin when the server sends the request elsewhere', async () => {
  const seen: IncomingHttpHeaders[] = []
  const other = await serve((request, response) => {
    seen.push(request.headers)
    response.end('there')
  })
  const first = await serve((request, response) => {
    seen.push(request.headers)
    response.writeHead(302, { Location: request.url === '/a' ? '/b' : other }).end()
  })
  const { request } = await send(`${first}/a`, it => {
    it.setRequestHeader('X-Device-Secret', 's3cret')
    it.setRequestHeader('User-Agent', 'Box/1')
  })
  expect(request.responseURL).toBe(`${other}/`)
  expect(seen.map(headers => headers['x-device-secret'])).toEqual(['s3cret', 's3cret', undefined])
  expect(seen.map(headers => headers['user-agent'])).toEqual(['Box/1', 'Box/1', 'Box/1'])
})

test('a failed request tells the cause in its text', async () => {
  const closed = await serve(() => {})
  await closing.pop()?.()
  const { event, request } = await send(closed)
  expect([event, request.status]).toEqual(['error', 0])
  expect(request.responseText).toContain('ECONNREFUSED')
  expect((await send('http://no-such-host.invalid/')).request.responseText).toMatch(/ENOTFOUND|EAI_AGAIN/)
  await expect(call('FileCacheModule.download', closed, 1000)).rejects.toThrow('ECONNREFUSED')
})

test.each([
  { how: 'plain', headers: { 'Content-Length': '100' }, body: Buffer.from('half') },
  { how: 'packed', headers: { 'Content-Encoding': 'gzip' }, body: gzipSync('x'.repeat(99)).subarray(0, 12) },
])('a $how answer that breaks off is a failed request', async ({ headers, body }) => {
  const url = await serve((_request, response) => {
    response.writeHead(200, headers)
    response.write(body, () => setTimeout(() => response.destroy(), 20))
  })
  expect((await send(url)).event).toBe('error')
  const answer = await createFetch(link, fetch)(url)
  await expect(answer.text()).rejects.toThrow('Network request failed')
  await expect(call('FileCacheModule.download', url, 1000)).rejects.toThrow()
})

test('bodies arrive as they are sent, and no faster than they are read', async () => {
  let written = 0
  const url = await serve(async (_request, response) => {
    for (let at = 0; at < 64 && !response.destroyed; at++) {
      written++
      if (!response.write(Buffer.alloc(1024 * 1024))) await new Promise(done => response.once('drain', done))
    }
    response.end()
  })
  const stop = new AbortController()
  const reader = (await createFetch(link, fetch)(url, { signal: stop.signal })).body?.getReader()
  expect((await reader?.read())?.value?.length).toBeGreaterThan(0)
  await new Promise(done => setTimeout(done, 300))
  expect(written).toBeLessThan(40)
  let rest = 0
  for (let piece = await reader?.read(); piece && !piece.done; piece = await reader?.read()) rest += piece.value.length
  expect(rest).toBeGreaterThan(63 * 1024 * 1024)
})

test('the app’s sockets reach any server, with headers, and end as the far side ends them', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  closing.push(() => server.close())
  await new Promise(done => server.once('listening', done))
  server.on('connection', (socket, request) => {
    // Said before the page could possibly listen.
    socket.send(`hello ${request.headers['x-plex-token']}`)
    socket.on('message', data => socket.close(4001, data.toString()))
  })
  const AppSocket = createSocketClass(host.address.replace('http', 'ws'), token, NativeSocket)
  const { port } = server.address() as AddressInfo
  const socket = new AppSocket(`ws://127.0.0.1:${port}`, null, { headers: { 'X-Plex-Token': 'abc' } })
  const said = await new Promise(done => socket.addEventListener('message', event => done(event.data)))
  expect(said).toBe('hello abc')
  const closed = new Promise<CloseEvent>(done => socket.addEventListener('close', done))
  socket.send('bye')
  expect(await closed).toMatchObject({ code: 4001, reason: 'bye' })

  // A program of this computer that listens on a file is no server.
  let reached = 0
  const program = http.createServer().on('connection', () => reached++)
  await new Promise<void>(done => program.listen(join(folder, 'program'), done))
  closing.push(() => program.close())
  for (const nowhere of ['ws://127.0.0.1:9', `ws+unix:${folder}/program:/`]) {
    const nobody = new AppSocket(nowhere)
    await new Promise(done => nobody.addEventListener('error', done))
  }
  expect(reached).toBe(0)
})

test('the service ends though a server that it was to reach says nothing', async () => {
  const silent = net.createServer().listen(0, '127.0.0.1')
  const asked = new Promise<net.Socket>(done => silent.once('connection', done))
  const settings = { dataFolder: join(folder, 'other'), pageFolder: folder }
  const other = await startHost(settings)
  const AppSocket = createSocketClass(other.address.replace('http', 'ws'), other.token, NativeSocket)
  const socket = new AppSocket(`ws://127.0.0.1:${(silent.address() as AddressInfo).port}`)
  const lost = new Promise(done => socket.addEventListener('error', done))
  const far = await asked
  await other.close()
  await lost
  far.destroy()
  silent.close()
})

test('a media element gets byte ranges and the status of any server', async () => {
  const url = await serve((request, response) => {
    if (request.url === '/gone') return response.writeHead(404).end()
    response.writeHead(206, { 'Content-Type': 'video/mp4', 'Content-Range': 'bytes 2-3/9', 'Set-Cookie': 'a=b' })
    response.end(`${request.headers.range} ${request.headers['user-agent']}`)
  })
  const asked = new URLSearchParams({ token, url, headers: '[["User-Agent","Box/1"]]' })
  const answer = await ask(`/stream?${asked}`, { range: 'bytes=2-3' })
  expect([answer.status, answer.text]).toEqual([206, 'bytes=2-3 Box/1'])
  expect(answer.headers).toMatchObject({ 'content-range': 'bytes 2-3/9' })
  expect(answer.headers['set-cookie']).toBeUndefined()
  asked.set('url', `${url}/gone`)
  expect((await ask(`/stream?${asked}`, {})).status).toBe(404)
})

test('a frame that cannot be read ends its page’s line alone', async () => {
  for (const frame of [Buffer.from('x'), '{', 'null', '{"id":1,"call":"SecretStoreModule.read"}']) {
    const hostile = new WebSocket(`${host.address.replace('http', 'ws')}/calls`, ['kavri', token])
    const closed = new Promise(done => hostile.once('close', done))
    hostile.once('open', () => hostile.send(frame))
    await closed
    expect(await call('SecretStoreModule.read', 'nothing')).toBeNull()
  }
})

test('a page that listens hears the modules’ events, and again after its line was cut', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  closing.push(() => server.close())
  await new Promise(done => server.once('listening', done))
  const pages: AbortSignal[] = []
  server.on('connection', socket =>
    serveCalls(
      socket,
      ({ gone, emit }) => {
        pages.push(gone)
        emit('onGreeting', { page: pages.length })
        if (pages.length < 3) setTimeout(() => socket.terminate(), 20)
        return new Map()
      },
      openOutgoing,
    ),
  )
  const { port } = server.address() as AddressInfo
  const listening = createLink(`ws://127.0.0.1:${port}`, token, NativeSocket)
  const heard: unknown[] = []
  await new Promise<void>(done => {
    const stop = listening.listen((event, payload) => {
      heard.push([event, payload])
      if (heard.length < 3) return
      stop()
      done()
    })
  })
  expect(heard).toEqual([1, 2, 3].map(page => ['onGreeting', { page }]))
  expect(pages.map(gone => gone.aborted)).toEqual([true, true, false])
})

// ---- Stored texts

test('secrets come back as written, and lie sealed in files that only this user may read', async () => {
  expect(await call('SecretStoreModule.read', 'list')).toBeNull()
  const writes = Array.from({ length: 20 }, (_, at) => call('SecretStoreModule.write', 'list', `password ${at}`))
  expect(await call('SecretStoreModule.read', 'list')).toBe('password 19')
  await Promise.all(writes)
  await call('SecretStoreModule.write', '../../empty:1', '')
  expect(await call('SecretStoreModule.read', '../../empty:1')).toBe('')
  expect(await call('SecretStoreModule.randomHex', 32)).toMatch(/^[0-9a-f]{64}$/)

  // A killed service leaves such halves.
  await writeFile(join(folder, 'data', 'secrets', 'half.new'), 'pass')
  await openSecretStore(join(folder, 'data', 'secrets'))
  const secrets = join(folder, 'data', 'secrets')
  const files = await readdir(secrets)
  expect(files).not.toContain('half.new')
  for (const name of files) {
    expect((await stat(join(secrets, name))).mode & 0o077).toBe(0)
    expect((await readFile(join(secrets, name))).includes('password')).toBe(false)
  }
})

test('a secret that was damaged on the disk is lost alone, and can be set again', async () => {
  const secrets = join(folder, 'damaged')
  const store = await openSecretStore(secrets)
  await store.write('kept', 'one')
  const [keptFile = ''] = (await readdir(secrets)).filter(name => name !== 'sealing-key')
  await store.write('torn', 'two')
  const [tornFile = ''] = (await readdir(secrets)).filter(name => name !== 'sealing-key' && name !== keptFile)
  for (const damage of ['', '{', 'null', 'x'.repeat(60)]) {
    await writeFile(join(secrets, tornFile), damage)
    expect(await store.read('torn')).toBeNull()
    expect(await readFile(join(secrets, `${tornFile}.damaged`), 'utf8')).toBe(damage)
    await store.write('torn', 'three')
    expect([await store.read('torn'), await store.read('kept')]).toEqual(['three', 'one'])
  }

  // Without its key nothing opens, but the television can begin anew.
  await writeFile(join(secrets, 'sealing-key'), '')
  const later = await openSecretStore(secrets)
  expect(await later.read('kept')).toBeNull()
  await later.write('kept', 'four')
  expect(await (await openSecretStore(secrets)).read('kept')).toBe('four')
})

test('file texts are replaced, grown and removed by key', async () => {
  const key = 'http://user:pass@host/../guide?x=1'
  expect(await call('FileCacheModule.read', key)).toBeNull()
  await Promise.all(['a', 'b', 'c'].map(text => call('FileCacheModule.appendKey', key, text)))
  expect(await call('FileCacheModule.read', key)).toBe('abc')
  await call('FileCacheModule.write', key, 'new')
  expect(await call('FileCacheModule.read', key)).toBe('new')
  await call('FileCacheModule.removeKey', key)
  expect(await call('FileCacheModule.read', key)).toBeNull()
})

const SAMPLES = {
  'utf-8': ['aé€😀', '61c3a9e282acf09f9880'],
  'utf-16le': ['aé😀', '6100e9003dd800de'],
  shift_jis: ['aあソ', '6182a0835c'],
  gb18030: ['a中㐀', '61d6d08139ee39'],
  // Switches between sets: a piece's bytes mean nothing without those before them.
  'iso-2022-jp': ['aあいb', '611b2442242224241b284262'],
}

test.each([
  { what: 'one byte a letter', hex: 'e96c6f64696520e0', text: 'élodie à' },
  { what: 'one letter cut in two', hex: 'c3a920c3a020c320', text: 'é à \uFFFD ' },
])('a body that names no character set, with $what', async ({ hex, text }) => {
  const url = await serve((_request, response) => void response.end(Buffer.from(hex, 'hex')))
  const { id } = (await call('FileCacheModule.download', url, 1000)) as { id: string }
  expect(await call('FileCacheModule.readPiece', id, 0, 100, null)).toEqual({ text, next: -1 })
  await call('FileCacheModule.remove', id)
})

test.each(Object.entries(SAMPLES))('pieces of %s never split a character', async (charset, [text, hex]) => {
  const url = await serve((_request, response) => {
    response.setHeader('Content-Type', `text/xml; charset="${charset}"`)
    response.end(Buffer.from(hex ?? '', 'hex'))
  })
  const download = (await call('FileCacheModule.download', url, 1000)) as { id: string; size: number; charset: string }
  expect(download).toMatchObject({ status: 200, size: (hex?.length ?? 0) / 2, charset })
  for (const maxBytes of [1, 2, 3, 100]) {
    let whole = ''
    for (let next = 0; next >= 0; ) {
      const args = [download.id, next, maxBytes, charset]
      const piece = (await call('FileCacheModule.readPiece', ...args)) as { text: string; next: number }
      expect(piece.text.isWellFormed()).toBe(true)
      whole += piece.text
      next = piece.next
    }
    expect(whole).toBe(text)
  }
  await call('FileCacheModule.remove', download.id)
  await expect(call('FileCacheModule.readPiece', download.id, 0, 1, charset)).rejects.toThrow()
  expect(await readdir(join(folder, 'data', 'files', 'downloads'))).toEqual([])
})

test('a channel’s address in a playlist’s place is read no further than its first pictures', async () => {
  const provider = await startM3u()
  closing.push(provider.close)
  const channel = provider.address.replace('playlist.m3u', 'live/viewer/viewer/1.ts')
  const { id, size } = (await call('FileCacheModule.download', channel, 1000)) as { id: string; size: number }
  expect(size).toBeLessThan(1024 * 1024)
  expect(provider.open).toEqual([])
  await call('FileCacheModule.remove', id)
})

test('a radio station in a playlist’s place ends there, while every kind of text comes whole', async () => {
  const sound = Buffer.alloc(4096).map((_, at) => at)
  const text = `#EXTM3U\u0000\n${'#EXTINF:-1,Élodie – Культура\nhttp://tv.example/1\n'.repeat(2000)}`
  const bodies: Record<string, Buffer> = {
    '/utf-8': Buffer.from(text),
    '/utf-16': Buffer.from(`\uFEFF${text}`, 'utf16le'),
    '/packed': gzipSync(randomBytes(50_000).toString('hex')),
  }
  let isHeard = false
  const url = await serve((request, response) => {
    const body = bodies[request.url ?? '']
    if (body) return void response.end(body)
    isHeard = true
    const sending = setInterval(() => response.write(sound), 5)
    response.once('close', () => {
      clearInterval(sending)
      isHeard = false
    })
  })
  async function sizeOf(path: string): Promise<number> {
    const { id, size } = (await call('FileCacheModule.download', url + path, 1000)) as { id: string; size: number }
    await call('FileCacheModule.remove', id)
    return size
  }
  expect(await sizeOf('/radio')).toBeLessThan(100_000)
  await vi.waitFor(() => expect(isHeard).toBe(false))
  expect(await sizeOf('/utf-8')).toBe(bodies['/utf-8']?.length)
  expect(await sizeOf('/utf-16')).toBe(bodies['/utf-16']?.length)
  expect(await sizeOf('/packed')).toBe(100_000)
})

test('a page takes its downloads with it', async () => {
  const settings = { dataFolder: join(folder, 'left'), pageFolder: folder }
  const other = await startHost(settings)
  closing.push(other.close)
  const url = await serve((request, response) => {
    response.write('all there is for now')
    if (request.url === '/whole') response.end()
  })
  const page = new WebSocket(`${other.address.replace('http', 'ws')}/calls`, ['kavri', other.token])
  await new Promise(done => page.once('open', done))
  for (const [id, path] of ['/whole', '/endless'].entries()) {
    page.send(JSON.stringify({ id, call: 'FileCacheModule.download', args: [url + path, 60_000] }))
  }
  await new Promise(done => page.once('message', done))
  const kept = () => readdir(join(settings.dataFolder, 'files', 'downloads'))
  await expect.poll(kept).toHaveLength(2)
  page.terminate()
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})

test('a download ends after silence, not after a long time, and keeps nothing of it', async () => {
  const url = await serve(async (request, response) => {
    for (let at = 0; at < 8; at++) {
      response.write('x')
      await new Promise(done => setTimeout(done, 250))
    }
    if (request.url === '/steady') response.end()
  })
  expect(await call('FileCacheModule.download', `${url}/steady`, 1500)).toMatchObject({ size: 8 })
  await expect(call('FileCacheModule.download', url, 1500)).rejects.toThrow('ETIMEDOUT')
  expect(await readdir(join(folder, 'data', 'files', 'downloads'))).toHaveLength(1)
})
