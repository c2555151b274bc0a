// Runs the television's real bundle in its kind of engine, over a device made of plain script (test/tv). What the engine
// or the device lacks fails here and not in a living room.

import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { projectFolder } from './setup.mjs'
import { tvEngine } from './tvEngine.mjs'

const require = createRequire(import.meta.url)
const read = path => readFileSync(join(projectFolder, path), 'utf8')

const folder = mkdtempSync(join(tmpdir(), 'kavri-tv-run-'))
try {
  const script = join(folder, 'all.js')
  const parts = [read('test/tv/device.js'), lowered(read('dist/tv/index.bundle.js')), read('test/tv/journey.js')]
  writeFileSync(script, parts.join('\n'))
  const options = { encoding: 'utf8', timeout: 600_000 }
  const said = execFileSync(tvEngine(), ['-w', '-Xes6-promise', '-Xmicrotask-queue', script], options)
  console.log(said.trimEnd())
  if (!said.endsWith('The bundle runs.\n')) process.exitCode = 1
} finally {
  rmSync(folder, { recursive: true })
}

/** The older release knows no classes, and takes a variable named "of" after `yield` for a keyword. */
function lowered(text) {
  const babel = require('@babel/core')
  const renamed = {
    Identifier: path => path.node.name === 'of' && path.isReferencedIdentifier() && path.scope.rename('of'),
  }
  const plugins = [
    [require.resolve('@babel/plugin-transform-class-properties'), { loose: true }],
    require.resolve('@babel/plugin-transform-classes'),
    () => ({ visitor: renamed }),
  ]
  const options = {
    plugins,
    babelrc: false,
    configFile: false,
    sourceType: 'script',
    compact: false,
    retainLines: true,
  }
  // Module by module, since most need nothing.
  return text
    .split(/^(?=__d\()/m)
    .map(one => (/\bclass\b|yield of\b/.test(one) ? `${babel.transformSync(one, options).code}\n` : one))
    .join('')
}
