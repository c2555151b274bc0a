// The licences of what the TV's bundle contains, for the app's own list of open-source works.

import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const FONTS = join(root, 'src/assets/fonts')
export const NOTICES = join(root, 'src/settings/notices/bundled.json')

const LICENCE_FILE = /^licen[sc]e(\.\w+)?$/i

/** The folder of the package that a bundled file belongs to; undefined for the app's own files. */
export function packageOf(path) {
  const inside = `node_modules${sep}`
  const at = path.lastIndexOf(inside)
  if (at < 0) return undefined
  const start = at + inside.length
  const [scope, name] = path.slice(start).split(sep)
  return path.slice(0, start) + (scope.startsWith('@') ? join(scope, name) : scope)
}

/** `folders` are those of the bundled packages. Works of one project under one licence share an entry. */
export function noticesFor(folders) {
  const works = new Map()
  for (const folder of folders) {
    const { name, license, repository } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
    const text = licenceOf(folder, name)
    const source = addressOf(repository?.url ?? repository ?? `npmjs.com/package/${name}`)
    const key = `${source} ${text}`
    const work = works.get(key) ?? { names: new Set(), license, source, text }
    work.names.add(name)
    works.set(key, work)
  }
  const packages = [...works.values()]
    .map(({ names, ...work }) => ({ name: [...names].sort().join(', '), ...work }))
    .sort((a, b) => (a.name < b.name ? -1 : 1))
  const lucide = packages.find(({ name }) => name === 'lucide')
  return [
    // Its file holds two licences: the icons come from two projects.
    { ...lucide, name: 'Lucide', license: 'ISC, MIT', source: `${lucide.source}/tree/${versionOf('lucide')}` },
    ...packages.filter(work => work !== lucide),
    ...fonts(),
  ]
}

function licenceOf(folder, name) {
  const file = readdirSync(folder).find(each => LICENCE_FILE.test(each))
  if (file) return readFileSync(join(folder, file), 'utf8')
  // Small packages of the toolkit's project leave the licence to the project.
  const toolkit = readFileSync(join(root, 'node_modules/react-native/LICENSE'), 'utf8')
  if (/^(@react-native(-tvos)?\/|metro-)/.test(name)) return toolkit
  if (name === 'qrcode-generator') {
    // It names the MIT licence in its first lines, and leaves out the text.
    const [owner] = /Copyright \(c\) .+/.exec(readFileSync(join(folder, 'dist/qrcode.mjs'), 'utf8'))
    return toolkit.replace(/Copyright \(c\) .+/, owner)
  }
  throw new Error(`${name} brings no licence. Say in scripts/notices.mjs where its text is.`)
}

function fonts() {
  return readdirSync(FONTS)
    .filter(file => file.startsWith('OFL-'))
    .map(file => {
      const text = readFileSync(join(FONTS, file), 'utf8')
      const [, source] = /\((?:https?:\/\/)?([^)]+?)\/?\)/.exec(text)
      const name = file.slice('OFL-'.length, -'.txt'.length).replace(/([a-z])([A-Z0-9])/g, '$1 $2')
      return { name, license: 'OFL 1.1', source, text }
    })
}

function versionOf(name) {
  return JSON.parse(readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8')).version
}

/** "git+https://github.com/x/y.git" and "x/y" as a person types them. */
function addressOf(repository) {
  const address = repository.replace(/^(git\+)?\w+:\/\//, '').replace(/(\.git|\/tree\/.*)$/, '')
  return /^[\w-]+\/[\w-]+$/.test(address) ? `github.com/${address}` : address
}

export const noticesText = folders => `${JSON.stringify(noticesFor(folders), null, 2)}\n`
