// Starts everything that a television on this computer needs, once for each data folder.

import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { startControlPlane } from '../../control-plane/main'
import { TVDB_ARTWORK } from '../../control-plane/titles/tvdbCalls'
import { alone, BUILT_PAGE, buildPage } from '../pageBuild'
import { addressWithKey, startHost } from './main'

type Running = { pid: number; address: string; token: string; site: string; setupCode: string }

// The same ones each time: bookmarks go on working, and so do addresses that the television has stored.
const HOST_PORT = 8480
const SITE_PORT = 8481

type Options = { dataFolder: string; opensBrowser: boolean }

/** The database can't be opened without room for its helper files, and other programs may have filled the disk. */
const KEPT_FREE_BYTES = 1024 * 1024

export async function startAtHome(options: Options) {
  const room = join(resolve(options.dataFolder), 'room-to-start')
  await rm(room, { force: true })
  // An impatient second start finds the first one running.
  await alone(() => start(options))
  await writeFile(room, randomBytes(KEPT_FREE_BYTES)).catch(() => rm(room, { force: true }))
}

async function start({ dataFolder, opensBrowser }: Options) {
  const folder = resolve(dataFolder)
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const note = join(folder, 'running.json')
  const door = join(folder, 'open.html')
  // Two services would overwrite each other's files.
  const before = await runningAlready(note)
  if (before) {
    tell(before, 'is already running')
    if (opensBrowser) await openBrowser(before, door)
    return
  }

  const apiKey = process.env.KAVRI_TVDB_KEY
  console.log('Building the page …')
  await buildPage()
  const controlPlane = await atPort(SITE_PORT, port =>
    startControlPlane({ dataFolder: join(folder, 'control-plane'), port, ...(apiKey && { tvdb: { apiKey } }) }),
  )
  const host = await atPort(HOST_PORT, port =>
    startHost({
      dataFolder: join(folder, 'tv'),
      pageFolder: BUILT_PAGE,
      port,
      buildSettings: {
        KAVRI_CONTROL_PLANE_URL: controlPlane.address,
        ...(apiKey && { KAVRI_TITLE_ARTWORK_URL: TVDB_ARTWORK }),
      },
    }),
  )
  const { address, token } = host
  const { address: site, setupCode } = controlPlane
  const running = { pid: process.pid, address, token, site, setupCode }
  await writeFile(note, JSON.stringify(running), { mode: 0o600 })
  tell(running, 'is running')
  console.log('Ctrl+C turns it off.')
  if (opensBrowser) await openBrowser(running, door)

  const turnOff = async () => {
    await Promise.all([note, door].map(file => rm(file, { force: true })))
    await Promise.all([host.close(), controlPlane.close()])
    process.exit(0)
  }
  process.once('SIGINT', turnOff)
  process.once('SIGTERM', turnOff)
}

async function atPort<Server>(port: number, start: (port?: number) => Promise<Server>): Promise<Server> {
  try {
    return await start(port)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    return start()
  }
}

async function runningAlready(note: string): Promise<Running | undefined> {
  try {
    const running = JSON.parse(await readFile(note, 'utf8')) as Running
    // The number alone may belong to another program by now.
    process.kill(running.pid, 0)
    const asked = `${running.address}/settings?token=${running.token}`
    return (await fetch(asked, { signal: AbortSignal.timeout(3000) })).ok ? running : undefined
  } catch {
    return undefined
  }
}

function tell(running: Running, state: string) {
  console.log(`
Kavri ${state}:  ${addressWithKey(running)}
Setup code:        ${running.setupCode}   (type it on the television for the shortest way to a picture)
Pair by phone at:  ${running.site}
`)
}

async function openBrowser(running: Running, door: string) {
  const [command, ...args] = { darwin: ['open'], win32: ['cmd', '/c', 'start', ''] }[process.platform as string] ?? [
    'xdg-open',
  ]
  const hasScreen = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (!command || !hasScreen) return
  // Everyone on this computer can see what a program was started with, so the browser reads the key from a file.
  await writeFile(door, `<meta http-equiv="refresh" content="0; url=${addressWithKey(running)}">`, { mode: 0o600 })
  // The address stands above for whoever has no such program.
  spawn(command, [...args, door], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref()
}
