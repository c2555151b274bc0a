// The part of the workstation host that runs outside the browser. It serves the page and does for it what a browser may
// not: any request with any header, streams, files, secrets and the database.

import { randomBytes } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { join, resolve } from 'node:path'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { type Calls, type Page, serveCalls } from './calls'
import { openDatabase } from './database'
import { openFileCache } from './fileCache'
import { isOurHost, isOurPage } from './guard'
import { type InstallerOptions, openInstaller } from './installer'
import { type OpenRequest, openOutgoing } from './outgoing'
import { answerSettings, type BuildSettings, refuse, servePage } from './pages'
import { isRecording } from './recorder/playing'
import { openRecorder, type RecorderOptions } from './recorder/recorder'
import { openSecretStore } from './secretStore'
import { relaySocket } from './socketRelay'
import { serveStream } from './streams'
import { trustAlso } from './trust'

export type HostOptions = {
  /** Holds everything that the television keeps. */
  dataFolder: string
  /** A free one where absent. */
  port?: number
  /** The built page, with its index.html. */
  pageFolder: string
  buildSettings?: BuildSettings
  /** A certificate to believe beside those that everyone does. */
  trusted?: string
  installer?: InstallerOptions
  recorder?: RecorderOptions
}

export type RunningHost = {
  address: string
  /** New at each start. Whoever has it can do all that the service can. */
  token: string
  close(): Promise<void>
}

/** The address that lets a browser in. */
export function addressWithKey({ address, token }: Pick<RunningHost, 'address' | 'token'>, path = '/'): string {
  const url = new URL(path, address)
  url.searchParams.set('key', token)
  return url.href
}

/** Frames hold a whole request body or a batch of database rows. */
const MOST_FRAME_BYTES = 256 * 1024 * 1024

export async function startHost(options: HostOptions): Promise<RunningHost> {
  const buildSettings = { KAVRI_BUILD_CHANNEL: 'development', ...options.buildSettings }
  if (options.trusted) trustAlso(options.trusted)
  const dataFolder = resolve(options.dataFolder)
  await mkdir(dataFolder, { recursive: true, mode: 0o700 })
  const token = randomBytes(32).toString('hex')
  const secrets = await openSecretStore(join(dataFolder, 'secrets'))
  const files = await openFileCache(join(dataFolder, 'files'))
  const database = await openDatabase(join(dataFolder, 'catalog.db'))
  const installer = await openInstaller(join(dataFolder, 'updates'), options.installer)
  const recorder = await openRecorder(join(dataFolder, 'recorder'), secrets, options.recorder)
  const callsFor = (page: Page) =>
    callsOf({
      SecretStoreModule: secrets,
      FileCacheModule: files.serve(page),
      AppUpdateModule: installer.serve(page),
      NativeDvrModule: recorder.serve(page),
    })
  const open: OpenRequest = request => (isRecording(request.url) ? recorder.answer(request) : openOutgoing(request))

  const server = createServer((request, response) => {
    const url = addressOf(request)
    if (!isOurHost(request.headers, port)) return refuse(response, 403, 'This is not the address of the television.')
    if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(response, 405, 'Not allowed.')
    if (url.pathname === '/stream' || url.pathname === '/settings') {
      const caller = { headers: request.headers, token: url.searchParams.get('token') ?? undefined }
      if (!isOurPage(caller, port, token)) return refuse(response, 403, 'Not allowed.')
      if (url.pathname === '/settings') {
        return void installer.constants().then(installed => answerSettings(response, { ...buildSettings, installed }))
      }
      return void serveStream(url.searchParams, request, response, open)
    }
    servePage(resolve(options.pageFolder), url.pathname, response).catch(() => response.destroy())
  })

  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: MOST_FRAME_BYTES,
    perMessageDeflate: false,
    // The second name is the token, which must not be sent back.
    handleProtocols: () => 'kavri',
  })
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    socket.on('error', () => socket.destroy())
    const url = addressOf(request)
    const [, offered] = (request.headers['sec-websocket-protocol'] ?? '').split(',').map(name => name.trim())
    if (!isOurPage({ headers: request.headers, token: offered }, port, token)) {
      return socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
    }
    const accept = () =>
      new Promise<WebSocket>(done => {
        sockets.handleUpgrade(request, socket, head, page => {
          page.on('error', () => page.terminate())
          done(page)
        })
      })
    if (url.pathname === '/calls') accept().then(page => serveCalls(page, callsFor, open))
    else if (url.pathname === '/database') accept().then(page => database.serve(page))
    else if (url.pathname === '/socket') relaySocket(url.searchParams, socket, accept)
    else socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n')
  })

  await new Promise<void>((done, failed) => {
    server.once('error', failed)
    server.listen(options.port ?? 0, '127.0.0.1', done)
  }).catch(async error => {
    await Promise.all([database.close(), recorder.close()])
    throw error
  })
  const { port } = server.address() as AddressInfo
  const connections = new Set<Socket>()
  server.on('connection', connection => {
    connections.add(connection)
    connection.once('close', () => connections.delete(connection))
  })

  return {
    address: `http://127.0.0.1:${port}`,
    token,
    async close() {
      const closed = new Promise(done => server.close(done))
      // The server itself forgets those that became sockets, and would wait for them.
      for (const connection of connections) connection.destroy()
      await closed
      await Promise.all([database.close(), recorder.close()])
    },
  }
}

// Anyone may ask for anything, and an address that cannot be read must not end the service.
function addressOf(request: IncomingMessage): URL {
  const address = `http://service${request.url}`
  return new URL(URL.canParse(address) ? address : 'http://service/unreadable')
}

function callsOf(modules: Record<string, Record<string, (...args: never[]) => Promise<unknown>>>): Calls {
  return new Map(
    Object.entries(modules).flatMap(([module, functions]) =>
      Object.entries(functions).map(([name, run]) => [`${module}.${name}`, run] as const),
    ),
  )
}
