// Looks for places to record to: drives of this computer, and servers that make themselves known in the household's
// network.

import { createSocket } from 'node:dgram'
import { access, constants, readdir, stat } from 'node:fs/promises'
import { platform, userInfo } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { Bonjour, type Service } from 'bonjour-service'
import type { FoundDevice } from '../../../src/dvr/records'

const LISTEN_MS = 3_000
const SMB_PORT = 445

/** `ownDisk` is a folder on the computer's own disk, for who has nothing else. */
export async function scanNetwork(ownDisk: string): Promise<FoundDevice[]> {
  const own: FoundDevice = { kind: 'local', name: 'This computer', host: '', path: ownDisk }
  const found = await Promise.all([drives(), announced('smb'), announced('webdav'), windowsComputers()])
  // A server may answer on several of its addresses, and a PC in both ways.
  const byPlace = new Map(
    [...found.flat(), own].map(device => [`${device.kind} ${device.path ?? device.host}`, device]),
  )
  return [...byPlace.values()]
}

async function drives(): Promise<FoundDevice[]> {
  const places = {
    darwin: ['/Volumes'],
    win32: [],
    linux: ['/media', `/media/${userInfo().username}`, `/run/media/${userInfo().username}`, '/mnt'],
  }[platform() as string]
  const folders = (await Promise.all((places ?? []).map(foldersIn))).flat()
  const letters = platform() === 'win32' ? [...'DEFGHIJKLMNOPQRSTUVWXYZ'].map(letter => `${letter}:\\`) : []
  const found = await Promise.all([...folders, ...letters].map(async path => ((await isDrive(path)) ? [path] : [])))
  return found.flat().map(path => ({ kind: 'local', name: basename(path) || path, host: '', path }))
}

async function foldersIn(folder: string): Promise<string[]> {
  return (await readdir(folder).catch(() => [])).map(name => join(folder, name))
}

/** Where nothing is plugged in, the folder may still be there, on the computer's own disk. */
async function isDrive(path: string): Promise<boolean> {
  try {
    await access(path, constants.W_OK)
    const parent = dirname(path)
    return parent === path || (await stat(path)).dev !== (await stat(parent)).dev
  } catch {
    return false
  }
}

function announced(kind: 'smb' | 'webdav'): Promise<FoundDevice[]> {
  return new Promise(done => {
    // Without a network it fails late, and by an event of its own.
    const bonjour = new Bonjour({}, () => {})
    const found: FoundDevice[] = []
    bonjour.find({ type: kind }, (service: Service) => {
      const address = service.addresses?.find(one => /^\d+(\.\d+){3}$/.test(one))
      const host = address ?? service.host
      // Shares are opened by the host alone.
      const isUnusual = kind === 'smb' && service.port !== SMB_PORT
      found.push({ kind, name: service.name, host: isUnusual ? `${host}:${service.port}` : host, port: service.port })
    })
    setTimeout(() => {
      bonjour.destroy()
      done(found)
    }, LISTEN_MS)
  })
}

const DISCOVERY = { address: '239.255.255.250', port: 3702 }

/** Windows announces its shares in a way of its own: one asks everybody, then each for its address, and there for its
 *  description. */
export function windowsComputers({ address, port } = DISCOVERY, listenMs = LISTEN_MS): Promise<FoundDevice[]> {
  return new Promise(done => {
    const socket = createSocket('udp4')
    const asked = new Map<string, Promise<FoundDevice | undefined>>()
    const ask = (question: string) => socket.send(question, port, address, () => {})
    const isResolved = new Set<string>()
    socket.on('error', () => {})
    socket.on('message', (answer, { address: host }) => {
      // Anybody may answer, so no text may be one that takes long to search: a tag ends where the next begins.
      const text = answer.toString()
      const [, id = ''] = /<[^<>]*Address>\s*(urn:[^<\s]+)/.exec(text) ?? []
      const [, where = ''] = /<[^<>]*XAddrs>\s*([^<\s]+)/.exec(text) ?? []
      if (!id || asked.has(id)) return
      // What it describes is itself, or nothing of ours.
      if (URL.canParse(where) && new URL(where).hostname === host) asked.set(id, computerAt(where, id, host))
      else if (!isResolved.has(id)) {
        isResolved.add(id)
        ask(resolve(id))
      }
    })
    ask(probe())
    setTimeout(async () => {
      socket.close()
      done((await Promise.all(asked.values())).filter(device => device !== undefined))
    }, listenMs)
  })
}

const NAMESPACES = [
  's="http://www.w3.org/2003/05/soap-envelope"',
  'a="http://schemas.xmlsoap.org/ws/2004/08/addressing"',
  'd="http://schemas.xmlsoap.org/ws/2005/04/discovery"',
  'p="http://schemas.xmlsoap.org/ws/2006/02/devprof"',
].map(namespace => `xmlns:${namespace}`)

function message(to: string, action: string, body: string): string {
  const head = `<a:To>${to}</a:To><a:Action>${action}</a:Action><a:MessageID>urn:uuid:${crypto.randomUUID()}</a:MessageID>`
  const reply =
    '<a:ReplyTo><a:Address>http://schemas.xmlsoap.org/ws/2004/08/addressing/role/anonymous</a:Address></a:ReplyTo>'
  const content = `<s:Header>${head}${reply}</s:Header><s:Body>${body}</s:Body>`
  return `<?xml version="1.0" encoding="utf-8"?><s:Envelope ${NAMESPACES.join(' ')}>${content}</s:Envelope>`
}

const EVERYBODY = 'urn:schemas-xmlsoap-org:ws:2005:04:discovery'
const DISCOVERY_ACTIONS = 'http://schemas.xmlsoap.org/ws/2005/04/discovery'

const probe = () => message(EVERYBODY, `${DISCOVERY_ACTIONS}/Probe`, '<d:Probe><d:Types>p:Device</d:Types></d:Probe>')

function resolve(id: string): string {
  const who = `<a:EndpointReference><a:Address>${id}</a:Address></a:EndpointReference>`
  return message(EVERYBODY, `${DISCOVERY_ACTIONS}/Resolve`, `<d:Resolve>${who}</d:Resolve>`)
}

/** Printers answer too. Only a computer says so when it is asked for its description. */
async function computerAt(url: string, id: string, host: string): Promise<FoundDevice | undefined> {
  try {
    const answer = await fetch(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/soap+xml' },
      body: message(id, 'http://schemas.xmlsoap.org/ws/2004/09/transfer/Get', ''),
      // It may describe itself, and send us nowhere else.
      redirect: 'error',
      signal: AbortSignal.timeout(LISTEN_MS),
    })
    const [, name] = /<[^<>]*Computer>\s*([^</\\]+)/.exec(await answer.text()) ?? []
    return name ? { kind: 'smb', name: name.trim(), host } : undefined
  } catch {
    return undefined
  }
}
