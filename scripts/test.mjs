// `npm test`: installs what is missing, then checks everything, fastest answers first.

import { spawnSync } from 'node:child_process'
import { ensureBrowser, ensureCommands, ensureInstalled } from './setup.mjs'

ensureInstalled()
ensureBrowser()
ensureCommands({ ffmpeg: 'ffmpeg', smbd: 'samba', apache2: 'apache2-bin' })

// With both addresses the bundle's roads to the server and to the crash reports are there to be tried.
const ADDRESSES = {
  KAVRI_CONTROL_PLANE_URL: 'https://kavri.test',
  KAVRI_CRASH_REPORT_URL: 'https://key@reports.test/1',
}

const steps = [
  ['Types for the TV', 'npx', ['tsc', '-p', 'tsconfig.tv.json']],
  ['Types for the workstation', 'npx', ['tsc', '-p', 'tsconfig.json']],
  ['Format and lint', 'npx', ['biome', 'check', '--error-on-warnings', '.']],
  ['Unit tests', 'npx', ['vitest', 'run', '--project', 'unit']],
  ['The TV’s bundle', 'node', ['scripts/bundleTv.mjs'], ADDRESSES],
  ['The bundle in the TV’s engine', 'node', ['scripts/runTv.mjs']],
  ['Journeys in the browser', 'npx', ['vitest', 'run', '--project', 'journeys']],
]

for (const [name, command, args, settings] of steps) {
  const started = Date.now()
  console.log(`\n— ${name}`)
  const { status } = spawnSync(command, args, { stdio: 'inherit', env: { ...process.env, ...settings } })
  if (status !== 0) {
    console.error(`\n${name}: failed`)
    process.exit(1)
  }
  console.log(`${name}: ${((Date.now() - started) / 1000).toFixed(0)} s`)
}
