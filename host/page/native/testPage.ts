// A browser page with the native modules alone, for tests and benches of what lies between the page and the service.

import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { openBrowser } from '../../../test/driver/browser'
import { addressWithKey, startHost } from '../../service/main'

export type TestPage = { page: Page; close(): Promise<void> }

/** `source` is the page's script. It stands in this folder and may import from here. */
export async function openTestPage(source: string): Promise<TestPage> {
  const folder = await mkdtemp(join(tmpdir(), 'kavri-page-'))
  const bundle = await build({
    stdin: { contents: source, resolveDir: fileURLToPath(new URL('.', import.meta.url)), loader: 'ts' },
    bundle: true,
    format: 'esm',
    outfile: join(folder, 'page.js'),
    // The television's page asks the service for them before anything else.
    banner: { js: 'globalThis.kavriSettings = {};' },
    mainFields: ['module', 'browser', 'main'],
    define: { 'process.env.NODE_ENV': '"production"', 'process.env': '{}', global: 'globalThis', __DEV__: 'false' },
    alias: {
      'react-native': fileURLToPath(new URL('../toolkit/index.ts', import.meta.url)),
      '@sentry/react-native': fileURLToPath(new URL('../crashReports.ts', import.meta.url)),
    },
    logLevel: 'silent',
  })
  if (bundle.errors.length > 0) throw new Error(bundle.errors[0]?.text)
  await writeFile(
    join(folder, 'index.html'),
    '<!doctype html><html><head></head><body><div id="video" style="position:absolute;inset:0"></div><script type="module" src="/page.js"></script></body></html>',
  )
  const host = await startHost({ dataFolder: join(folder, 'data'), pageFolder: folder })
  const browser = await openBrowser()
  const page = await browser.newPage({ viewport: { width: 960, height: 540 } })
  page.setDefaultTimeout(60_000)
  await page.goto(addressWithKey(host))
  return {
    page,
    async close() {
      await browser.close()
      await host.close()
      await rm(folder, { recursive: true, force: true })
    },
  }
}
