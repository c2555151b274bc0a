// A NAS for recordings: a real Samba and a real Apache, each with a folder of its own on a free port.

import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { type AddressInfo, connect, createServer } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'
import { ensureCommands } from '../../scripts/setup.mjs'
import type { FoundDevice } from '../../src/dvr/records'
import { pause, type StandIn } from './listen'

/**
 * Starts a real Samba or Apache from a configuration written into a folder of its own. Both
 * starters settle on a folder and a port, write the login and the settings, spawn the program and
 * return only once `untilAnswering` has reached it. `close` waits for the program to end before it
 * removes the folder. A folder that the caller passed in is left alone, so a later start with the
 * same folder and port finds the earlier files again.
 */
export const NAS_LOGIN = { username: 'kavri', password: 'secret pass' }

export type Nas = StandIn & {
  /** As the viewer types it: "localhost:1445", or a WebDAV folder's address. */
  address: string
  device: FoundDevice
  /** What its users see of the disk. */
  folder: string
}

type Place = { /** The same ones again are as a NAS that was off. */ port?: number; folder?: string }

/** Its shares show the same folder: "dvr" to who logs in, "open" to guests too, and "readonly". `setting` is a line of
 *  Samba's own. */
export async function startSamba({ setting = '', ...place }: Place & { setting?: string } = {}): Promise<Nas> {
  // The temporary folder is made only when none was passed in; `close` looks at `place.folder` to
  // know whose it is.
  const { port = 0, folder = mkdtempSync(join(tmpdir(), 'kavri-smb-')) } = place
  ensureCommands({ smbd: 'samba' })
  const used = port || (await freePort())
  const at = (name: string) => join(folder, name)
  for (const name of ['private', 'lock', 'state', 'cache', 'pid', 'rpc', 'log', 'share']) {
    // `recursive` also lets a folder that exists already pass without an error, which a second
    // start in the same place needs.
    mkdirSync(at(name), { recursive: true, mode: name === 'private' ? 0o700 : 0o755 })
  }
  const { username: owner } = userInfo()
  // Samba needs a system account behind each login. The login's name is mapped to the account that
  // runs the tests, so no account has to be created.
  writeFileSync(at('users'), `${owner} = ${NAS_LOGIN.username}\n`)
  const share = (name: string, ...lines: string[]) => [`[${name}]`, `path = ${at('share')}`, ...lines]
  // `setting` stands before the heading of the first share and so belongs to the global section.
  writeFileSync(
    at('smb.conf'),
    [
      '[global]',
      'server role = standalone server',
      'map to guest = Bad User',
      `guest account = ${owner}`,
      'disable netbios = yes',
      `smb ports = ${used}`,
      'interfaces = lo 127.0.0.1/8',
      'bind interfaces only = yes',
      `private dir = ${at('private')}`,
      `passdb backend = tdbsam:${at('private/passdb.tdb')}`,
      `lock directory = ${at('lock')}`,
      `state directory = ${at('state')}`,
      `cache directory = ${at('cache')}`,
      `pid directory = ${at('pid')}`,
      `ncalrpc dir = ${at('rpc')}`,
      `log file = ${at('log/log')}`,
      `username map = ${at('users')}`,
      'load printers = no',
      'disable spoolss = yes',
      setting,
      ...share('dvr', 'read only = no', `valid users = ${owner}`),
      ...share('open', 'read only = no', 'guest ok = yes'),
      ...share('readonly', 'read only = yes'),
      '',
    ].join('\n'),
  )
  // Reads the configuration to find the password database, so it has to come after that file is
  // written. With `-t` the password comes from standard input, once more to confirm it.
  execFileSync('pdbedit', ['-s', at('smb.conf'), '-a', '-t', '-u', owner], {
    input: `${NAS_LOGIN.password}\n${NAS_LOGIN.password}\n`,
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  // As it ends, it ends its whole process group: in ours, that would be the test run.
  const server = spawn('smbd', ['-F', '--no-process-group', '-s', at('smb.conf'), '--debug-stdout'], {
    detached: true,
    stdio: 'ignore',
  })
  await untilAnswering(server, used)
  return {
    address: `localhost:${used}`,
    device: { kind: 'smb', name: 'NAS', host: `localhost:${used}` },
    ...NO_STREAMS,
    folder: at('share'),
    async close() {
      // smbd has to be gone before its remaining helpers are ended and the folder with their files
      // is removed.
      await ended(server)
      // Listing shares starts another program, which stays behind.
      for (const name of ['samba-dcerpcd', 'smbd']) endNoted(at(`pid/${name}.pid`))
      if (!place.folder) rmSync(folder, { recursive: true, force: true })
    },
  }
}

/** One folder behind a login. */
export async function startWebdav(place: Place = {}): Promise<Nas> {
  const { port = 0, folder = mkdtempSync(join(tmpdir(), 'kavri-dav-')) } = place
  ensureCommands({ apache2: 'apache2-bin' })
  const used = port || (await freePort())
  const at = (name: string) => join(folder, name)
  // Started by root, it works as another user.
  for (const name of ['', 'share', 'locks']) {
    mkdirSync(at(name), { recursive: true })
    // A mode given to `mkdirSync` would be cut by the umask and would not change a folder that
    // exists. The empty name is the folder itself, which `mkdtempSync` opens to its owner only.
    chmodSync(at(name), 0o777)
  }
  const { username, password } = NAS_LOGIN
  // Apache's `{SHA}` entries hold the SHA-1 digest in base64, not in hex.
  const proof = createHash('sha1').update(password).digest('base64')
  writeFileSync(at('users'), `${username}:{SHA}${proof}\n`)
  // Apache gets no other configuration than the one below, so each module that its directives need
  // has to be named here.
  const modules = 'mpm_event authn_core authn_file authz_core authz_user auth_basic dav dav_fs'.split(' ')
  // Only root can switch to another user, so the two lines for that are written only when the
  // tests run as root.
  writeFileSync(
    at('apache.conf'),
    [
      ...modules.map(name => `LoadModule ${name}_module /usr/lib/apache2/modules/mod_${name}.so`),
      `Listen 127.0.0.1:${used}`,
      'ServerName localhost',
      `PidFile ${at('pid')}`,
      `ErrorLog ${at('log')}`,
      `DefaultRuntimeDir ${folder}`,
      `DavLockDB ${at('locks/db')}`,
      `DocumentRoot ${at('share')}`,
      ...(process.getuid?.() === 0 ? ['User www-data', 'Group www-data'] : []),
      '<Directory />',
      'Dav On',
      'AuthType Basic',
      'AuthName NAS',
      `AuthUserFile ${at('users')}`,
      'Require valid-user',
      '</Directory>',
      '',
    ].join('\n'),
  )
  // In the foreground the spawned process is the server itself, so its exit code and `kill` apply
  // to the right process.
  const server = spawn('apache2', ['-DFOREGROUND', '-f', at('apache.conf')], { detached: true, stdio: 'ignore' })
  await untilAnswering(server, used)
  return {
    address: `http://localhost:${used}`,
    device: { kind: 'webdav', name: 'Web folder', host: 'localhost', port: used },
    ...NO_STREAMS,
    folder: at('share'),
    async close() {
      await ended(server)
      if (!place.folder) rmSync(folder, { recursive: true, force: true })
    },
  }
}

/**
 * Fills the fields of `StandIn` that a NAS has no use for. Each `Nas` gets the same two arrays, so
 * nothing may be pushed into them.
 */
const NO_STREAMS = { requested: [], open: [], cut() {} }

/**
 * The port goes into the configuration before the program starts, so the system is asked for a
 * free one here. The probe is closed completely before the number is returned, or the program
 * could not listen on it.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  await once(server, 'close')
  return port
}

/**
 * Tries up to 100 times with 100 ms between, about ten seconds in all. A program that has exited
 * ends the wait early.
 */
async function untilAnswering(server: ChildProcess, port: number): Promise<void> {
  for (let waited = 0; waited < 100; waited++) {
    const socket = connect(port, '127.0.0.1')
    // A refused connection counts as "not yet" and resolves to false. Each try needs a new socket,
    // as the last one is destroyed.
    const isOpen = await new Promise(done => socket.once('connect', () => done(true)).once('error', () => done(false)))
    socket.destroy()
    if (isOpen) return
    if (server.exitCode !== null) break
    await pause(100)
  }
  // Ends a program that runs but never answered, so that a failed start leaves no process behind.
  await ended(server)
  throw new Error(`${server.spawnfile} did not start.`)
}

async function ended(server: ChildProcess): Promise<void> {
  // A process ended by a signal has no exit code, only a signal code. Without both checks the wait
  // below could be for an 'exit' that has already happened.
  if (server.exitCode !== null || server.signalCode !== null) return
  server.kill()
  await once(server, 'exit')
}

function endNoted(file: string): void {
  try {
    // `Number` ignores the line break after the id. A missing file and a process that no longer
    // runs both throw, and both mean there is nothing left to end.
    process.kill(Number(readFileSync(file, 'utf8')))
  } catch {
    // It has gone by itself.
  }
}
