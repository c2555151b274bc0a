// Starts everything that a television on this computer needs, once for each data folder.

import { spawn } from 'node:child_process'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { startControlPlane } from '../../control-plane/main'
import { BUILT_PAGE, buildPage } from '../../test/driver/pageBuild'
import { startHost } from './main'

type Running = { pid: number; address: string; site: string; setupCode: string }

// The same ones each time: bookmarks go on working, and so do addresses that the television has stored.
const HOST_PORT = 8480
const SITE_PORT = 8481

export async function startAtHome({ dataFolder, opensBrowser }: { dataFolder: string; opensBrowser: boolean }) {
  const folder = resolve(dataFolder)
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const note = join(folder, 'running.json')
  // Two services would overwrite each other's files.
  const before = await runningAlready(note)
  if (before) return tell(before, opensBrowser, 'is already running')

  console.log('Building the page …')
  await buildPage()
  const controlPlane = await atPort(SITE_PORT, port =>
    startControlPlane({ dataFolder: join(folder, 'control-plane'), port }),
  )
  const host = await atPort(HOST_PORT, port =>
    startHost({ dataFolder: join(folder, 'tv'), controlPlaneUrl: controlPlane.address, pageFolder: BUILT_PAGE, port }),
  )
  const { address } = host
  const running = { pid: process.pid, address, site: controlPlane.address, setupCode: controlPlane.setupCode }
  await writeFile(note, JSON.stringify(running), { mode: 0o600 })
  tell(running, opensBrowser, 'is running')
  console.log('Ctrl+C turns it off.')

  const turnOff = async () => {
    await rm(note, { force: true })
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
    const answer = await fetch(running.address, { signal: AbortSignal.timeout(3000) })
    return (await answer.text()).includes('kavriHost') ? running : undefined
  } catch {
    return undefined
  }
}

function tell({ address, site, setupCode }: Running, opensBrowser: boolean, state: string) {
  console.log(`
Kavri ${state}:  ${address}
Setup code:        ${setupCode}   (type it on the television for the shortest way to a picture)
Pair by phone at:  ${site}
`)
  if (opensBrowser) openBrowser(address)
}

function openBrowser(address: string) {
  const [command, ...args] = { darwin: ['open'], win32: ['cmd', '/c', 'start', ''] }[process.platform as string] ?? [
    'xdg-open',
  ]
  const hasScreen = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (!command || !hasScreen) return
  // The address stands above for whoever has no such program.
  spawn(command, [...args, address], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref()
}
