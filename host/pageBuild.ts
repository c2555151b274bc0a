// Builds the page when a source is newer than the last build, once for all televisions that start at the same time.

import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const project = fileURLToPath(new URL('../', import.meta.url))
const dist = join(project, 'dist')
export const BUILT_PAGE = join(dist, 'page')

// The page speaks to the service in words of the service's own files.
const SOURCES = ['src', 'host', 'package-lock.json']
/** Says when the sources were read, not when the build was done: what changed meanwhile is not in it. */
const STAMP = join(dist, 'page.built')
const LOCK = join(dist, 'page.lock')
/** No build takes as long. */
const LOCK_LOST_MS = 5 * 60_000

/** A copy that stays whole while others build and replace the page. */
export async function copyPage(folder: string): Promise<void> {
  await alone(async () => {
    await buildPage()
    cpSync(BUILT_PAGE, folder, { recursive: true })
  })
}

/** Leaves an up-to-date page in `BUILT_PAGE`. Call it `alone`. */
export async function buildPage(): Promise<void> {
  const started = Date.now()
  const built = existsSync(STAMP) && existsSync(BUILT_PAGE) ? Number(readFileSync(STAMP, 'utf8')) : 0
  if (!SOURCES.some(path => isNewerThan(join(project, path), built))) return
  const [fresh, old] = [join(dist, 'page.new'), join(dist, 'page.old')]
  rmSync(fresh, { recursive: true, force: true })
  // Loading the builder takes longer than all the rest of a start that needs no build.
  const { build } = await import('vite')
  await build({
    configFile: join(project, 'host/page/vite.config.ts'),
    logLevel: 'error',
    build: { outDir: fresh, emptyOutDir: true },
  })
  rmSync(old, { recursive: true, force: true })
  if (existsSync(BUILT_PAGE)) renameSync(BUILT_PAGE, old)
  renameSync(fresh, BUILT_PAGE)
  rmSync(old, { recursive: true, force: true })
  writeFileSync(STAMP, String(started))
}

function isNewerThan(path: string, time: number): boolean {
  const entry = statSync(path, { throwIfNoEntry: false })
  // A file can vanish between listing and looking: its folder's own time tells of that.
  if (!entry) return false
  if (entry.mtimeMs >= time) return !/\.test\.tsx?$/.test(path)
  return entry.isDirectory() && readdirSync(path).some(name => isNewerThan(join(path, name), time))
}

/** Runs the step while no other process of this project builds or starts a television. */
export async function alone(step: () => Promise<void>): Promise<void> {
  mkdirSync(dist, { recursive: true })
  while (!tookLock()) await new Promise(resolve => setTimeout(resolve, 100))
  try {
    await step()
  } finally {
    rmSync(LOCK, { force: true })
  }
}

function tookLock(): boolean {
  try {
    writeFileSync(LOCK, String(process.pid), { flag: 'wx' })
    return true
  } catch (error) {
    // A full disk still had room for the name, and nobody else can take it now.
    if ((error as NodeJS.ErrnoException).code === 'ENOSPC') return true
    const owner = existsSync(LOCK) ? Number(readFileSync(LOCK, 'utf8')) : 0
    const takenAt = statSync(LOCK, { throwIfNoEntry: false })?.mtimeMs ?? Date.now()
    // Left by one that was killed. After a restart of the machine its number may be another program's.
    if ((owner && !isRunning(owner)) || Date.now() - takenAt > LOCK_LOST_MS) rmSync(LOCK, { force: true })
    return false
  }
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
