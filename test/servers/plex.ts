// Plex's account service with its link page, and the servers of one account, all behind one address.

import type { IncomingMessage, ServerResponse } from 'node:http'
import { listen, type StandIn, sendJson } from './listen'
import { homeCertificate } from './media/certificate'
import { sendCodePage } from './media/codePage'
import { diskOf, keepDisk } from './media/disk'
import { createMediaLibrary, type MediaLibrary } from './media/library'
import { createPlexServer, type PlexMachine } from './media/plexServer'
import type { Asked } from './media/strict'

/**
 * Serves a Plex account and its servers from one listener and tells them apart by path. Sign-in
 * runs in order: a POST makes a pin, the code typed on the link page marks it linked, and the next
 * poll of that pin returns the account token, which opens the list of servers with their access
 * tokens. Pins and machines live in one `disk` object, so a change made by the link page or by
 * `revoke` shows in the next answer.
 */
type Household = { servers: string[]; films?: number; evenings?: boolean; mishap?: PlexMachine['mishap'] }

export const PLEX_SCENARIOS = {
  household: { servers: ['Den', 'Attic'] },
  'one-server': { servers: ['Den'] },
  huge: { servers: ['Den'], films: 20_000 },
  /** Enough to fill television channels with, and commercials. */
  evenings: { servers: ['Den'], evenings: true },
  'no-server': { servers: [] },
  /** Breaks off in the middle of a page of titles. */
  'cut-off': { servers: ['Den'], mishap: 'cut-off' },
} satisfies Record<string, Household>

export type PlexScenario = keyof typeof PLEX_SCENARIOS

export type PlexStandIn = StandIn & {
  certificate: string
  /** The first server's. */
  library: MediaLibrary
  /**
   * Account calls are added before they are answered, so refused ones are here too. The link page
   * and paths outside the scenario leave no entry. The same array is handed to each server.
   */
  asked: Asked[]
  /** Ends every television's access, as the owner can. */
  revoke(): void
}

/**
 * A poll has to match `id`, `code` and `clientId` together, so one device cannot collect another's
 * pin.
 */
type Pin = { id: number; code: string; clientId: string; isLinked: boolean }
type Disk = { machines: PlexMachine[]; pins: Pin[] }

const ACCOUNT_TOKEN = 'account-token'
const CODES = 'ABCDEFGHJKLMNPQRSTUVWXYZ'
/**
 * Told to the client as `expiresIn`; a pin keeps no time of its own.
 */
const SECONDS = 900

export async function startPlex({
  scenario = 'household',
  port,
  now = Date.now,
}: {
  scenario?: PlexScenario
  port?: number
  now?: () => number
} = {}): Promise<PlexStandIn> {
  const { servers, films, evenings, mishap }: Household = PLEX_SCENARIOS[scenario]
  // Ids and first tokens derive from the name in lower case: Den gets `den-machine` and
  // `den-token`.
  const disk = diskOf<Disk>(`plex/${scenario}`, port, () => ({
    pins: [],
    machines: servers.map(name => ({
      id: `${name.toLowerCase()}-machine`,
      name,
      library: createMediaLibrary({ now, films, evenings }),
      tokens: new Set([`${name.toLowerCase()}-token`]),
      mishap,
    })),
  }))
  const asked: Asked[] = []
  const running = disk.machines.map(machine => ({ ...createPlexServer(machine, asked), machine }))

  // `/household/den/library` gives the server Den and the path `/library`. In
  // `/household/api/v2/pins` no server is called `api`, so that segment goes back into the path.
  function placeOf(url: URL) {
    const [, name, first = '', ...rest] = url.pathname.split('/')
    const server = running.find(({ machine }) => machine.name.toLowerCase() === first)
    return { isHere: name === scenario, server, path: server ? `/${rest.join('/')}` : `/${[first, ...rest].join('/')}` }
  }

  const certificate = await homeCertificate()
  const base = await listen(
    async (request, response, url) => {
      const { isHere, server, path } = placeOf(url)
      if (!isHere) return void response.writeHead(404).end()
      if (server) return server.answer(request, response, path, url.searchParams)
      if (path === '/link') return answerLink(request, response, disk)
      asked.push({
        method: request.method ?? 'GET',
        path,
        headers: request.headers,
        body: undefined,
        query: Object.fromEntries(url.searchParams),
      })
      // `base` is assigned only once `listen` has resolved, so its address can be read inside this
      // handler but not while the arguments of `listen` are built.
      return answerAccount(request, response, {
        path,
        query: url.searchParams,
        disk,
        address: `${base.address}/${scenario}`,
      })
    },
    port,
    {
      ...certificate,
      upgrade(request, socket, head) {
        // `request.url` holds only a path and query, and `URL` needs a base to parse that; the
        // host is not used.
        const url = new URL(request.url ?? '/', 'https://stand-in')
        const { server, path } = placeOf(url)
        if (server) server.upgrade(request, socket, head, path, url.searchParams)
        else socket.destroy()
      },
    },
  )
  // The port comes from the listener's address because the `port` argument may be absent.
  keepDisk(`plex/${scenario}`, Number(new URL(base.address).port), disk)
  const address = `${base.address}/${scenario}`

  return {
    ...base,
    certificate: certificate.cert,
    address,
    buildSettings: { KAVRI_PLEX_ACCOUNT_URL: address, KAVRI_PLEX_LINK_PAGE: `${address}/link` },
    asked,
    // A getter, so that `no-server` can start and throws only when the library is read. Spreading
    // the returned object reads it too.
    get library() {
      const [first] = disk.machines
      if (!first) throw new Error('The account has no server.')
      return first.library
    },
    // Empties each set in place, because the running servers were given these same machines. At
    // time 1000 Den's only token becomes `den-token-1000`, which the resource list then hands out;
    // the account token stays valid.
    revoke() {
      for (const { name, tokens } of disk.machines) {
        tokens.clear()
        tokens.add(`${name.toLowerCase()}-token-${now()}`)
      }
    },
    // Has to stand after `...base`, whose own `close` it replaces and calls last.
    async close() {
      for (const server of running) server.close()
      await base.close()
    },
  }
}

async function answerLink(request: IncomingMessage, response: ServerResponse, { pins }: Disk): Promise<void> {
  if (request.method !== 'POST') return sendCodePage(response, 'Link a device')
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  // Codes are made in capitals, so ` fydj ` typed by hand still matches `FYDJ`. A form without a
  // code gives undefined, which matches no pin.
  const typed = new URLSearchParams(Buffer.concat(chunks).toString()).get('code')?.trim().toUpperCase()
  const pin = pins.find(({ code }) => code === typed)
  if (pin) pin.isLinked = true
  sendCodePage(response, 'Link a device', pin ? 'Your device is linked.' : 'That code is not valid.')
}

function answerAccount(
  request: IncomingMessage,
  response: ServerResponse,
  { path, query, disk, address }: { path: string; query: URLSearchParams; disk: Disk; address: string },
): Promise<void> {
  const { method, headers } = request
  const refuse = (status: number, code: number, message: string) => {
    response.statusCode = status
    return sendJson(response, { errors: [{ code, message, status }] })
  }
  // Checked before any route, so even an unknown path gets error 1000 when the header is missing.
  // Node gives header names in lower case.
  const clientId = String(headers['x-plex-client-identifier'] ?? '')
  if (!clientId) return refuse(400, 1000, 'X-Plex-Client-Identifier is missing')
  const answerOf = ({ id, code, isLinked }: Pin) => ({
    id,
    code,
    product: headers['x-plex-product'],
    trusted: false,
    clientIdentifier: clientId,
    expiresIn: SECONDS,
    authToken: isLinked ? ACCOUNT_TOKEN : null,
  })

  if (method === 'POST' && path === '/api/v2/pins') {
    const { pins } = disk
    // With no pins yet the places are 5, 22, 51 % 24 = 3 and 8, which spell `FYDJ`. Each further
    // pin moves every letter on by 7, and as 7 and 24 share no factor, 24 pins in a row get
    // different codes.
    const code = [5, 11, 17, 2]
      .map((step, place) => CODES[(pins.length * 7 + step * (place + 1)) % CODES.length])
      .join('')
    // Pins are only ever added, so the length gives each a new id.
    const pin = { id: 730_194_482 + pins.length, code, clientId, isLinked: false }
    pins.push(pin)
    response.statusCode = 201
    return sendJson(response, answerOf(pin))
  }
  const [, id] = /^\/api\/v2\/pins\/(\d+)$/.exec(path) ?? []
  if (method === 'GET' && id) {
    const pin = disk.pins.find(
      one => one.id === Number(id) && one.clientId === clientId && one.code === query.get('code'),
    )
    return pin ? sendJson(response, answerOf(pin)) : refuse(404, 1020, 'Code not found or expired')
  }
  if (method === 'GET' && path === '/api/v2/resources') {
    if (headers['x-plex-token'] !== ACCOUNT_TOKEN) return refuse(401, 1001, 'User could not be authenticated')
    // The phone is no server, so a client has to choose by `provides`.
    return sendJson(response, [
      { name: 'Phone', provides: 'client,player', clientIdentifier: 'phone', connections: [] },
      ...disk.machines.map(machine => resourceOf(machine, address)),
    ])
  }
  return refuse(400, 1, `No such call: ${method} ${path}`)
}

function resourceOf({ id, name, tokens }: PlexMachine, address: string) {
  const uri = `${address}/${name.toLowerCase()}`
  // A set keeps the order of insertion, so this is the oldest token left.
  const [accessToken] = tokens
  return {
    name,
    product: 'Plex Media Server',
    clientIdentifier: id,
    provides: 'server',
    accessToken,
    owned: true,
    connections: [
      { protocol: 'https', uri: 'https://127.0.0.1:9', local: false, relay: true },
      { protocol: 'http', uri: uri.replace('https:', 'http:'), local: true, relay: false },
      { protocol: 'https', uri: `${uri}/`, local: true, relay: false },
    ],
  }
}
