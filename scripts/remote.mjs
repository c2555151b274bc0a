// `npm run remote -- <steps>`: a fresh television, driven by its remote. Without steps it tells what there is.

import { ensureBrowser, ensureInstalled } from './setup.mjs'

ensureInstalled()
ensureBrowser()
const { register } = await import('tsx/esm/api')
register()
const { remote } = await import('../test/driver/cli.ts')
process.exit(await remote(process.argv.slice(2)))
