// The TV's kind of script engine for this machine: an older release than the TV's, but the only one that comes as a package.

import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const require = createRequire(import.meta.url)

export function tvEngine() {
  const folder = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform]
  const name = process.platform === 'win32' ? 'hermes.exe' : 'hermes'
  return join(dirname(require.resolve('hermes-engine-cli/package.json')), folder, name)
}
