/*
 * Runs the installer against an HTTP server on this machine and a temporary folder that is new for
 * each test. Tests start a server with `serve`, open the installer with `openFor` and then look at
 * the outcome of the install, the files left behind and the version reported. Opening the
 * installer again on the same folder stands for a restart, since what survives does so only on
 * disk. `folder`, `asked` and `server` are shared, so the tests must run one after the other.
 */
import { createHash } from 'node:crypto'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import http, { type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openInstaller } from './installer'

/**
 * The first line carries the version that the next start should report. The filling makes 200,040
 * bytes in all, enough to break off after 50,000 or to change one in the middle.
 */
const PACKAGE = Buffer.concat([Buffer.from('{"versionCode":2,"versionName":"0.2.0"}\n'), Buffer.alloc(200_000, 7)])
const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')
const DIGEST = sha256(PACKAGE)

let folder: string
let asked: string[]
let server: http.Server

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavri-installer-'))
  asked = []
})

afterEach(async () => {
  // Some answers here are left open on purpose, and `close` alone would wait for their
  // connections.
  server?.closeAllConnections()
  server?.close()
  await rm(folder, { recursive: true })
})

async function serve(listener: RequestListener): Promise<string> {
  server = http.createServer((request, response) => {
    asked.push(request.url ?? '')
    listener(request, response)
  })
  // Port 0 lets the system pick a free one, so the address can be read only once the server
  // listens.
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

async function openFor(events: unknown[] = [], gone = new AbortController()) {
  // Far below the installer's usual 30 seconds, so that the silent servers fail soon.
  const installer = await openInstaller(folder, { silenceMs: 3000 })
  const module = installer.serve({ gone: gone.signal, emit: (_event, payload) => events.push(payload) })
  return { ...installer, ...module }
}

/** All that lies in the folder, without the folders themselves. */
async function files(): Promise<string[]> {
  const found = await readdir(folder, { recursive: true, withFileTypes: true })
  return found.filter(entry => entry.isFile()).map(entry => entry.name)
}

test('a package with the right digest is what the next start finds installed', async () => {
  const address = await serve((request, response) => {
    if (request.url === '/moved') response.writeHead(302, { location: '/apk' }).end()
    else response.writeHead(200, { 'content-length': PACKAGE.length }).end(PACKAGE)
  })
  const events: unknown[] = []
  const { install, constants } = await openFor(events)
  expect(await constants()).toEqual({ channel: 'android-sideload', versionCode: 1, versionName: '0.1.0' })
  await install(`${address}/moved`, DIGEST.toUpperCase())
  // Progress is throttled, but the report in which `received` equals `total` is let through, so
  // the last event is exact.
  expect(events.at(-1)).toEqual({ received: PACKAGE.length, total: PACKAGE.length })
  expect(await (await openFor()).constants()).toMatchObject({ versionCode: 2, versionName: '0.2.0' })
  expect(await files()).toEqual(['package'])
})

// In turn: empty, 63 digits, 65 digits, a trailing line break, 64 letters that are not
// hexadecimal, and no text.
test.each(['', DIGEST.slice(1), `${DIGEST}0`, `${DIGEST}\n`, 'g'.repeat(64), undefined])(
  'for the digest %j nothing is even asked for',
  async digest => {
    const address = await serve((_request, response) => response.end(PACKAGE))
    const { install } = await openFor()
    await expect(install(address, digest as string)).rejects.toThrow('Not a SHA-256 digest.')
    // An empty `asked` shows that the digest is checked before a request goes out.
    expect([asked, await files()]).toEqual([[], []])
  },
)

const changed = Buffer.from(PACKAGE)
// The byte lies in the filling, so length and version line stay right and only the digest can
// tell.
changed[100_000] = 8
test.each<{ when: string; answer: RequestListener }>([
  { when: 'a byte was changed', answer: (_, response) => response.end(changed) },
  { when: 'it breaks off', answer: (_, response) => breakOff(response, () => response.destroy()) },
  { when: 'it falls silent', answer: (_, response) => breakOff(response, () => {}) },
  { when: 'the server never answers', answer: () => {} },
  { when: 'it is an error page', answer: (_, response) => response.writeHead(404).end(PACKAGE) },
  {
    when: 'it leads to a file',
    answer: (_, response) => response.writeHead(302, { location: 'file:///etc/hosts' }).end(),
  },
  {
    // Its digest is that of what it holds, and not of what was published.
    when: 'it comes packed',
    answer: (_, response) => response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync(PACKAGE)),
  },
])('when $when, it fails and leaves no file', async ({ answer }) => {
  const address = await serve(answer)
  const { install, constants } = await openFor()
  await expect(install(address, DIGEST)).rejects.toThrow()
  expect(await files()).toEqual([])
  // The package is renamed into place only after its digest matched, so the first version still
  // stands.
  expect(await constants()).toMatchObject({ versionCode: 1 })
  // The next try is not kept out by the one that failed.
  await expect(install('ftp://127.0.0.1/apk', DIGEST)).rejects.toThrow('not a web address')
})

/**
 * Announces the whole length but sends only 50,000 bytes. `then` runs once they are handed over,
 * so a cut comes after them and not instead of them.
 */
function breakOff(response: http.ServerResponse, then: () => void) {
  response.writeHead(200, { 'content-length': PACKAGE.length })
  response.write(PACKAGE.subarray(0, 50_000), then)
}

test('one update at a time, which ends with the page that asked; leftovers go at the next start', async () => {
  const address = await serve((_request, response) => breakOff(response, () => {}))
  const page = new AbortController()
  const { install } = await openFor([], page)
  // Not awaited: `install` marks itself busy before it first waits, so the second call is sure to
  // find it so.
  const first = install(address, DIGEST)
  await expect(install(address, DIGEST)).rejects.toThrow('already')
  page.abort()
  await expect(first).rejects.toThrow()
  expect(await files()).toEqual([])
  // Written by hand in place of what a killed service would leave; opening the installer clears
  // that folder.
  await writeFile(join(folder, 'arriving', 'left'), 'half a package')
  await openFor()
  expect(await files()).toEqual([])
})

test('the app may install once its setting was opened, and still may after a restart', async () => {
  const { canInstall, openInstallSettings } = await openFor()
  expect(await canInstall()).toBe(false)
  await openInstallSettings()
  // The consent is a file in the folder, which a newly opened installer finds again.
  expect(await (await openFor()).canInstall()).toBe(true)
})

test('some devices have no such setting to open', async () => {
  const page = { gone: new AbortController().signal, emit() {} }
  const { canInstall, openInstallSettings } = (await openInstaller(folder, { hasSettings: false })).serve(page)
  await expect(openInstallSettings()).rejects.toThrow()
  // The refusal comes before the file is written, so nothing was granted.
  expect(await canInstall()).toBe(false)
})
