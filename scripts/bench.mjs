// `npm run bench` runs every bench file, `npm run bench xmltv` one. A file that exports `comparisons` (bench/compare.ts)
// is run in Node and in the TV's kind of engine; one that exports `run` answers its own lines; any other just runs.

import { spawn } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { tvEngine } from './tvEngine.mjs'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const require = createRequire(import.meta.url)
const out = join(root, 'dist/bench')
const LIMIT_MS = 180_000
const SHORT_MS = 5000

const ENGINES = {
  node: { label: 'Node', bundle: bundleForNode, command: file => [process.execPath, ['--expose-gc', file]] },
  tv: {
    label: "TV's engine",
    bundle: bundleForTv,
    command: file => [tvEngine(), ['-O', '-w', '-gc-print-stats', file]],
  },
}

async function benchFile(name) {
  const file = join(root, 'bench', `${name}.ts`)
  const script = await bundleForNode(name, `export * from ${JSON.stringify(file)}`)
  const { comparisons, run } = await import(pathToFileURL(script))
  if (run) for (const line of await run()) console.log(line)
  for (const [index, comparison] of (comparisons ?? []).entries()) {
    for (const engine of Object.keys(ENGINES)) await compare(engine, name, file, comparison, index)
  }
}

/** One line: ours in full, then how many times longer each of the others took. */
async function compare(engine, name, file, comparison, index) {
  const results = []
  for (const [at, { nodeOnly }] of comparison.contenders.entries()) {
    if (!nodeOnly || engine === 'node') {
      results.push({ name: comparison.contenders[at].name, ...(await runAlone(engine, name, file, index, at)) })
    }
  }
  const [ours, ...others] = results
  if (!ours) return
  const parts = others.map(other => {
    if (other.failure) return `${other.name} ${other.failure}`
    const isSame = other.answer === ours.answer ? '' : ` with ANOTHER ANSWER (${other.answer} for ${ours.answer})`
    return `${other.name} ${(other.ms / ours.ms).toFixed(1)}x (${cost(other)})${isSame}`
  })
  const own = ours.failure ?? cost(ours)
  console.log(`${comparison.title}, ${ENGINES[engine].label}: ${[`${ours.name} ${own}`, ...parts].join('; ')}`)
}

function cost({ ms, peakMb, longestTurnMs, idleTurnMs }) {
  const turns = `longest turn ${longestTurnMs} ms (${idleTurnMs} ms without any work)`
  return `${(ms / 1000).toFixed(2)} s, ${Math.round(peakMb)} MB, ${turns}`
}

async function runAlone(engine, name, file, comparison, contender) {
  const { bundle, command } = ENGINES[engine]
  const script = await bundle(
    `${name}-${comparison}-${contender}`,
    `import { comparisons } from ${JSON.stringify(file)}
    import { measure } from ${JSON.stringify(join(root, 'bench/compare.ts'))}
    const say = globalThis.print ?? console.log
    const heldKb = () => globalThis.process?.resourceUsage?.().maxRSS ?? 0
    const beforeKb = heldKb()
    measure(comparisons[${comparison}].contenders[${contender}]).then(
      measured => say('MEASURED ' + JSON.stringify({ ...measured, peakMb: (heldKb() - beforeKb) / 1024 })),
      error => say('FAILED ' + error + ' ' + error?.stack),
    )`,
  )
  const runs = [await measuredRun(...command(script))]
  // Of three short runs the quickest counts: the others met the garbage collector, or a busy machine.
  while (runs.length < 3 && runs[0].ms < SHORT_MS) runs.push(await measuredRun(...command(script)))
  rmSync(script)
  return runs.sort((a, b) => a.ms - b.ms)[0]
}

async function measuredRun(engine, parameters) {
  const output = await outputOf(engine, parameters)
  const measured = /^MEASURED (.*)$/m.exec(output)?.[1]
  if (!measured) {
    return { failure: output === '' ? `gave up after ${LIMIT_MS / 1000} s` : `failed: ${output.slice(0, 300)}` }
  }
  const result = JSON.parse(measured)
  // The TV's engine counts its own memory and prints it when it ends.
  const peakBytes = /"Peak RSS": (\d+)/.exec(output)?.[1]
  return peakBytes ? { ...result, peakMb: Number(peakBytes) / 2 ** 20 } : result
}

function outputOf(command, parameters) {
  return new Promise(resolve => {
    const child = spawn(command, parameters, { cwd: root })
    let output = ''
    child.stdout.on('data', text => (output += text))
    child.stderr.on('data', text => (output += text))
    const timer = setTimeout(() => child.kill('SIGKILL'), LIMIT_MS)
    child.on('close', () => {
      clearTimeout(timer)
      resolve(output)
    })
  })
}

async function bundleForNode(name, contents) {
  const script = join(out, `${name}.mjs`)
  await build({
    stdin: { contents, resolveDir: root, loader: 'ts' },
    outfile: script,
    bundle: true,
    packages: 'external',
    platform: 'node',
    format: 'esm',
    logLevel: 'error',
    plugins: [withoutToolkit, ownAddresses],
  })
  return script
}

/** The engine at hand is older than the TV's and runs neither classes nor async functions, so both are lowered. */
async function bundleForTv(name, contents) {
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: root, loader: 'ts' },
    write: false,
    bundle: true,
    platform: 'browser',
    format: 'iife',
    target: 'es2016',
    // Babel lowers these; esbuild would only put off their failure until they run.
    supported: { 'regexp-unicode-property-escapes': true, 'regexp-lookbehind-assertions': true },
    logLevel: 'error',
    plugins: [withoutNode],
  })
  const { code } = require('@babel/core').transformSync(outputFiles[0].text, {
    babelrc: false,
    configFile: false,
    compact: true,
    plugins: [
      '@babel/plugin-transform-classes',
      '@babel/plugin-transform-block-scoping',
      '@babel/plugin-transform-named-capturing-groups-regex',
      unicodeClasses,
    ].map(plugin => (typeof plugin === 'string' ? require(plugin) : plugin)),
  })
  const script = join(out, `${name}.js`)
  writeFileSync(script, code)
  return script
}

/** The app's toolkit needs a device; nothing that is measured does. */
const withoutToolkit = {
  name: 'without-toolkit',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /^react-native$/ }, ({ path }) => ({ path, namespace: 'toolkit' }))
    onLoad({ filter: /.*/, namespace: 'toolkit' }, () => ({ contents: 'module.exports = { NativeModules: {} }' }))
  },
}

/** Files that look for others beside them find them from within the bundle, too. */
const ownAddresses = {
  name: 'own-addresses',
  setup({ onLoad }) {
    onLoad({ filter: /\.ts$/ }, ({ path }) => ({
      contents: readFileSync(path, 'utf8').replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path).href)),
      loader: 'ts',
    }))
  },
}

/** Contenders that need Node stand in the same file as ours. */
const withoutNode = {
  name: 'without-node',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /^node:|^better-sqlite3$|^stream-json|^react-native$/ }, ({ path }) => ({
      path,
      namespace: 'absent',
    }))
    onLoad({ filter: /.*/, namespace: 'absent' }, () => ({ contents: 'module.exports = {}' }))
  },
}

function unicodeClasses() {
  const { createRegExpFeaturePlugin } = require('@babel/helper-create-regexp-features-plugin')
  return createRegExpFeaturePlugin({
    name: 'unicode-classes',
    feature: 'unicodePropertyEscape',
    options: { useUnicodeFlag: true },
  })
}

const asked = process.argv.slice(2)
const files = readdirSync(join(root, 'bench')).filter(name => name.endsWith('.ts') && name !== 'compare.ts')
const chosen = files.map(name => basename(name, '.ts')).filter(name => asked.length === 0 || asked.includes(name))
if (chosen.length === 0)
  throw new Error(`No such bench. There are: ${files.map(name => basename(name, '.ts')).join(', ')}`)

mkdirSync(out, { recursive: true })
for (const name of chosen) await benchFile(name)
