// Builds the television's real bundle: Metro for the device's platform, then byte code for its engine.

import { execFileSync } from 'node:child_process'
import { mkdirSync, statSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const require = createRequire(import.meta.url)

export async function bundleTv() {
  process.env.NODE_ENV = 'production'
  process.env.BABEL_ENV = 'production'
  const out = join(root, 'dist/tv')
  mkdirSync(out, { recursive: true })
  const Metro = require('metro')
  const config = await Metro.loadConfig({ config: join(root, 'scripts/metro.config.cjs'), cwd: root })
  config.reporter = { update: event => event.type === 'bundling_error' && console.error(event.error.message) }
  const script = join(out, 'index.bundle.js')
  await Metro.runBuild(config, {
    entry: 'src/app/index.ts',
    platform: 'android',
    dev: false,
    minify: false,
    out: script,
    // The engine runs classes and async functions itself; lowering them would cost speed on the slowest machine we have.
    unstable_transformProfile: 'hermes-stable',
  })
  const byteCode = join(out, 'index.hbc')
  execFileSync(compiler(), ['-O', '-w', '-emit-binary', '-out', byteCode, script], { stdio: 'inherit' })
  return { script, byteCode, bytes: statSync(byteCode).size }
}

function compiler() {
  const folder = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform]
  return join(dirname(require.resolve('hermes-compiler/package.json')), 'hermesc', folder, 'hermesc')
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { bytes } = await bundleTv()
  console.log(`TV bundle: ${(bytes / 1e6).toFixed(1)} MB of byte code`)
}
