// Builds the television's real bundle: Metro for the device's platform, then byte code for its engine. The app tells its
// viewers which open-source works it holds; `--notices` writes that list anew, and without it an old one is a failure.

import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, isAbsolute, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { NOTICES, noticesText, packageOf } from './notices.mjs'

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
  const packages = new Set()
  config.serializer.processModuleFilter = ({ path }) => {
    const folder = packageOf(path)
    if (folder && isAbsolute(folder)) packages.add(folder)
    return true
  }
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
  return { script, byteCode, bytes: statSync(byteCode).size, packages: [...packages] }
}

function compiler() {
  const folder = { linux: 'linux64-bin', darwin: 'osx-bin', win32: 'win64-bin' }[process.platform]
  return join(dirname(require.resolve('hermes-compiler/package.json')), 'hermesc', folder, 'hermesc')
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { bytes, packages } = await bundleTv()
  console.log(`TV bundle: ${(bytes / 1e6).toFixed(1)} MB of byte code`)
  const notices = noticesText(packages)
  if (process.argv.includes('--notices')) writeFileSync(NOTICES, notices)
  else if (readFileSync(NOTICES, 'utf8') !== notices) {
    console.error('The app names other open-source works than the bundle holds: node scripts/bundleTv.mjs --notices')
    process.exitCode = 1
  }
}
