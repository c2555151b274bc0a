// Installs what the project needs on a machine that has only Node. Runs before any package is there, so it uses none.

import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const projectFolder = dirname(dirname(fileURLToPath(import.meta.url)))

const OLDEST_NODE = [20, 19, 4]
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const BUILD_TOOLS = { python3: 'python3', make: 'make', 'g++': 'g++' }

// Servers that the tests start stand where not every user's shell looks.
if (process.platform !== 'win32') process.env.PATH += ':/usr/sbin'

/** Leaves `node_modules` as the lock file says. Does nothing, and quickly, when it already is. */
export function ensureInstalled() {
  ensureNode()
  if (isInstalled()) return
  console.log('Installing the packages (npm ci) …')
  // Once more, as a download may have broken off.
  if (installPackages() || installPackages()) return
  // The database engine comes as a ready-made file for most machines and is compiled on the others.
  const missing = Object.keys(BUILD_TOOLS).filter(command => !hasCommand(command))
  if (missing.length > 0) {
    ensureCommands(BUILD_TOOLS)
    if (installPackages()) return
  }
  stopWith('The packages could not be installed: see the lines of npm above.')
}

/** Installs system programs from Debian's packages where it may; otherwise ends with a line that says what to install.
 *  `packages` maps each command to the package that has it. */
export function ensureCommands(packages) {
  const missing = Object.keys(packages).filter(command => !hasCommand(command))
  if (missing.length === 0) return
  const names = [...new Set(missing.map(command => packages[command]))]
  const isRoot = process.getuid?.() === 0
  if (isRoot && hasCommand('apt-get')) {
    console.log(`Installing ${names.join(', ')} …`)
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    // A machine that has just started updates itself, and holds the lock meanwhile.
    const patience = ['-o', 'Acquire::Retries=3', '-o', 'DPkg::Lock::Timeout=300']
    const apt = (...args) =>
      spawnSync('apt-get', [...patience, ...args], { stdio: ['ignore', 'ignore', 'inherit'], env })
    for (let tries = 0; tries < 3 && !missing.every(hasCommand); tries++) {
      // Not even apt waits for everybody who reads the lists at the same time.
      if (tries > 0) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20_000)
      // A fresh machine has no package lists, and an old list names files that are gone.
      apt('update')
      apt('install', '-y', '--no-install-recommends', ...names)
    }
  }
  const still = missing.filter(command => !hasCommand(command))
  if (still.length > 0)
    stopWith(`Please install ${still.join(', ')} (Debian: apt install ${names.join(' ')}) and try again.`)
}

export function ensureBrowser() {
  if (!BROWSERS.some(hasCommand)) ensureCommands({ chromium: 'chromium' })
}

function hasCommand(command) {
  const folders = (process.env.PATH ?? '').split(process.platform === 'win32' ? ';' : ':')
  const endings = process.platform === 'win32' ? ['.exe', '.cmd', ''] : ['']
  return folders.some(folder => folder && endings.some(ending => existsSync(join(folder, command + ending))))
}

function ensureNode() {
  const have = process.versions.node.split('.').map(Number)
  const at = OLDEST_NODE.findIndex((part, index) => part !== have[index])
  if (at >= 0 && have[at] < OLDEST_NODE[at]) {
    stopWith(`Kavri needs Node ${OLDEST_NODE.join('.')} or newer; this is ${process.versions.node}.`)
  }
}

// npm keeps a record of what it laid down and writes it last, so a broken install shows too.
export function isInstalled() {
  const installed = readPackages('node_modules/.package-lock.json')
  const wanted = readPackages('package-lock.json')
  if (!installed || !wanted) return false
  return Object.entries(wanted).every(([path, entry]) => {
    if (path === '' || entry.link) return true
    const have = installed[path]
    // Packages for other systems are left out, and so are those that nothing asks for any more.
    if (!have) return entry.optional || entry.peer || entry.extraneous
    return have.version === entry.version && have.integrity === entry.integrity
  })
}

function readPackages(path) {
  try {
    return JSON.parse(readFileSync(join(projectFolder, path), 'utf8')).packages
  } catch {
    return undefined
  }
}

function installPackages() {
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'
  const args = ['ci', '--no-audit', '--no-fund']
  return (
    spawnSync(npm, args, { cwd: projectFolder, stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  )
}

function stopWith(line) {
  console.error(line)
  process.exit(1)
}
