// `npm start`: a television on this computer. Installs what is missing, builds the page, and tells where to look.
//
//   npm start -- --data FOLDER   keeps the television's state somewhere else than in .kavri
//   npm start -- --no-browser    only tells the address

import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { ensureInstalled, projectFolder } from './setup.mjs'

const { values } = readFlags()
ensureInstalled()
const { register } = await import('tsx/esm/api')
register()
const { startAtHome } = await import('../host/service/startAtHome.ts')
await startAtHome({
  dataFolder: values.data ?? join(projectFolder, '.kavri'),
  opensBrowser: !values['no-browser'] && !process.env.CI,
})

function readFlags() {
  try {
    return parseArgs({ options: { data: { type: 'string' }, 'no-browser': { type: 'boolean' } } })
  } catch (error) {
    console.error(`${error.message}\nUse: npm start -- [--data FOLDER] [--no-browser]`)
    process.exit(2)
  }
}
