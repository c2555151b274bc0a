// `npm test`: installs what is missing, then checks everything, fastest answers first.

import { spawnSync } from 'node:child_process'
import { ensureBrowser, ensureCommands, ensureInstalled } from './setup.mjs'

ensureInstalled()
ensureBrowser()
ensureCommands({ ffmpeg: 'ffmpeg', smbd: 'samba', apache2: 'apache2-bin' })

const steps = [
  ['Types for the TV', 'npx', ['tsc', '-p', 'tsconfig.tv.json']],
  ['Types for the workstation', 'npx', ['tsc', '-p', 'tsconfig.json']],
  ['Format and lint', 'npx', ['biome', 'check', '--error-on-warnings', '.']],
  ['Unit tests', 'npx', ['vitest', 'run', '--project', 'unit']],
  ['The TV’s bundle', 'node', ['scripts/bundleTv.mjs']],
  ['Journeys in the browser', 'npx', ['vitest', 'run', '--project', 'journeys']],
]

for (const [name, command, args] of steps) {
  const started = Date.now()
  console.log(`\n— ${name}`)
  const { status } = spawnSync(command, args, { stdio: 'inherit' })
  if (status !== 0) {
    console.error(`\n${name}: failed`)
    process.exit(1)
  }
  console.log(`${name}: ${((Date.now() - started) / 1000).toFixed(0)} s`)
}
