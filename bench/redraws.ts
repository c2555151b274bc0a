// What is drawn while nobody touches the remote, which the next key press may have to wait for, and how soon each
// destination opens.

import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { opening, type Step, stepOf, summary, watchDrawing } from './drawing'

const IDLE_MS = 35_000

async function idle(page: Page, what: string): Promise<string> {
  await page.evaluate(() => {
    // Empties the record just before the wait, so what was drawn while the screen opened does not
    // count. The object is changed in place and not replaced, so code that holds on to it still
    // writes to the one read below.
    if (globalThis.drawing) Object.assign(globalThis.drawing, { drawn: [], most: 0 })
  })
  await page.waitForTimeout(IDLE_MS)
  const { drawn, most } = await page.evaluate(() => globalThis.drawing ?? { drawn: [], most: 0 })
  // A component drawn twice is in the list twice, so this counts drawings. It goes by name: if
  // CatalogBrowse were renamed, the result would be 0 without an error.
  const screens = drawn.filter(name => name === 'CatalogBrowse').length
  return `redraws, ${what} for ${IDLE_MS / 1000} s: ${drawn.length} components, at most ${most} at once, the whole screen ${screens} times`
}

export async function run(): Promise<string[]> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  const { startTelevision }: typeof import('../test/driver/television') = await tsImport(
    join(process.cwd(), 'test/driver/television.ts'),
    import.meta.url,
  )
  const tv = await startTelevision({
    servers: ['xtream', 'scoreboard'],
    size: { width: 1920, height: 1080 },
    patienceMs: 120_000,
  })
  const { page } = tv
  const lines: string[] = []
  // The second before lets earlier drawing settle, so it does not slow the opening. The pause
  // after it lets the new screen finish before the next key.
  const opens = async (what: string, selector: string) => {
    await page.waitForTimeout(1000)
    const { frames, ms } = await opening(page, selector)
    lines.push(`redraws, from OK to ${what}: frame ${frames}, ${Math.round(ms)} ms`)
    await page.waitForTimeout(1500)
  }
  const steps = async (what: string, ...keys: string[]) => {
    const taken: Step[] = []
    // One key at a time, each measured to its end, so every step starts from the focus the last
    // one left.
    for (const key of keys) taken.push(await stepOf(page, key))
    lines.push(`redraws, a step in ${what}: ${summary(taken)}`)
  }
  try {
    await page.addInitScript(watchDrawing)
    await tv.open('/')
    await tv.watch('xtream', /channels · \d days?/)
    // Waits for the games too, or their arrival would be counted among the redraws of an idle
    // Home.
    await tv.wait('NFL')
    lines.push(await idle(page, 'Home'))
    await tv.press('right')
    await opens('the channels', '[aria-label^="Harbour One"]')
    lines.push(await idle(page, 'Live TV'))
    await tv.press('left')
    await opens('Home and its games', '[aria-label*="Northport Gulls"]')
    await steps('Home', 'down', 'right', 'right', 'left', 'down', 'up', 'up')
    await tv.openTab('Home')
    await tv.press('right', 'right')
    await opens('the films', '[aria-label^="The "]')
    // Steps along until the focus is on Settings, so the number of entries between does not matter
    // here.
    while ((await tv.focused())?.label !== 'Settings') await tv.press('right')
    await opens('the settings', '[aria-label^="IPTV sources"]')
    await steps('the settings', 'down', 'down', 'down', 'up', 'up')
  } finally {
    await tv.stop()
  }
  return lines
}
