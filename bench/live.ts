// Live TV with 10,000 channels in 300 categories and a week of guide, through the remote: what a step of the focus costs,
// how soon the list stands when the television is opened, what a week's scroll leaves in memory, and what the app adds to
// the change of a channel.

import { join } from 'node:path'
import type { Page } from 'playwright-core'
import type { openTestPage } from '../host/page/native/testPage'
import { listen } from '../test/servers/listen'
import { hold, median, opening, type Step, stepOf, summary, watchDrawing } from './drawing'
import { PLAYERS_PAGE } from './firstPicture'

const XTREAM_LOGIN = { username: 'viewer', password: 'viewer' }
const STEPS = 24
const CHANNELS = 12

/** From Channel Up to the new channel's first picture, and its address. */
function surf(page: Page): Promise<{ ms: number }> {
  return page.evaluate(async () => {
    const before = document.querySelector('video')
    const started = performance.now()
    void globalThis.kavriRemote?.press('channelUp', { holdMs: 0 })
    while (performance.now() - started < 15_000) {
      const video = document.querySelector('video')
      if (video && video !== before) {
        await new Promise(resolve => video.requestVideoFrameCallback(resolve))
        return { ms: performance.now() - started }
      }
      await new Promise(resolve => setTimeout(resolve, 0))
    }
    throw new Error('Channel Up brought no other stream.')
  })
}

export async function run(): Promise<string[]> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  const here = (path: string) => tsImport(join(process.cwd(), path), import.meta.url)
  const { startTelevision }: typeof import('../test/driver/television') = await here('test/driver/television.ts')
  const { openTestPage: openPage }: typeof import('../host/page/native/testPage') =
    await here('host/page/native/testPage.ts')

  const tv = await startTelevision({
    servers: ['xtream/wide'],
    size: { width: 1920, height: 1080 },
    patienceMs: 60_000,
  })
  const { page } = tv
  const lines: string[] = []
  try {
    const provider = tv.servers['xtream/wide']?.address ?? ''
    await page.addInitScript(watchDrawing)
    await tv.open('/')
    await tv.pair({ plays: 'xtream', server: provider, ...XTREAM_LOGIN })
    await tv.wait('What would you like to watch?')
    await tv.press('ok')
    await tv.wait('Start watching')
    // Reading a week of guide for so many takes minutes, and would be measured too.
    await tv.wait(/channels · \d days/, 360_000)
    await tv.press('ok')
    await tv.wait('Live TV')
    await tv.press('right')
    const opened = await opening(page, '[aria-label^="Harbour One"]')
    lines.push(`live, opening with stored data: frame ${opened.frames}, ${Math.round(opened.ms)} ms`)

    await page.waitForTimeout(3000)
    for (const [place, keys, key] of [
      ['categories', ['down'], 'down'],
      ['channels', ['right'], 'down'],
    ] as const) {
      await tv.press(...keys)
      await page.waitForTimeout(1500)
      const steps: Step[] = []
      for (let count = 0; count < STEPS; count++) steps.push(await stepOf(page, key))
      lines.push(`live, a step down the ${place}: ${summary(steps)}`)
      const held = await hold(page, 'up', 1400)
      const slow = held.frames.filter(ms => ms > 25).length
      lines.push(
        `live, Up held 1.4 s among the ${place}: ${held.steps} rows, median frame ${median(held.frames)} ms, longest ${Math.round(Math.max(...held.frames))} ms, ${slow} of ${held.frames.length} frames late, ${Math.round(held.drawn.length / Math.max(1, held.steps))} components a row`,
      )
      await page.waitForTimeout(1000)
    }
    const heldAtNow = await heldMb(page)
    lines.push(...(await guideSteps(page)))
    const heldAhead = await heldAfterWeek(page)
    lines.push(`live, in memory after Right through a week: ${heldAhead} MB, ${heldAtNow} MB before`)
    await tv.press('back')
    lines.push(...(await channelChange(page, tv, provider, openPage)))
  } finally {
    await tv.stop()
  }
  return lines
}

/** Left and Right on a channel: from programme to programme, and on as the guide moves. */
async function guideSteps(page: Page): Promise<string[]> {
  const inPlace: Step[] = []
  for (let count = 0; count < STEPS; count++) inPlace.push(await stepOf(page, count % 2 === 0 ? 'right' : 'left'))
  const moving: Step[] = []
  for (let count = 0; count < STEPS; count++) {
    const step = await stepOf(page, 'right')
    if (step.drawn.includes('GuideHeader')) moving.push(step)
  }
  return [`live, Right onto a programme: ${summary(inPlace)}`, `live, Right as the guide moves: ${summary(moving)}`]
}

/** Right to the guide's last day, as fast as a thumb can, until its programmes show. */
async function heldAfterWeek(page: Page): Promise<number> {
  await page.evaluate(async () => {
    const shows = (text: RegExp) => globalThis.kavriRemote?.texts().some(shown => text.test(shown))
    while (!shows(/^\+14\d/)) {
      await globalThis.kavriRemote?.press('right', { holdMs: 0 })
      await new Promise(resolve => setTimeout(resolve, 100))
    }
    while (!shows(/ [AP]M – /)) await new Promise(resolve => setTimeout(resolve, 100))
  })
  return heldMb(page)
}

async function heldMb(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  await session.detach()
  return Math.round(usedSize / 2 ** 20)
}

async function channelChange(
  page: Page,
  tv: { press(...keys: string[]): Promise<void> },
  provider: string,
  open: typeof openTestPage,
): Promise<string[]> {
  // The bare page asks the provider itself, and real ones don't let pages.
  const proxy = await listen(async (request, response, url) => {
    const answer = await fetch(provider + url.pathname, { headers: request.headers as never })
    response.writeHead(answer.status, { 'access-control-allow-origin': '*' })
    const reader = answer.body?.getReader()
    response.on('close', () => void reader?.cancel().catch(() => {}))
    for (let next = await reader?.read(); next && !next.done; next = await reader?.read()) response.write(next.value)
    response.end()
  })
  const bare = await open(PLAYERS_PAGE)
  try {
    await bare.page.waitForFunction(() => globalThis.firstPicture !== undefined)
    await tv.press('ok')
    await page.waitForTimeout(4000)
    const times: { app: number; bare: number }[] = []
    for (let count = 0; count <= CHANNELS; count++) {
      const { ms } = await surf(page)
      await page.waitForTimeout(500)
      const url = `${proxy.address}/live/${XTREAM_LOGIN.username}/${XTREAM_LOGIN.password}/${count + 1}.ts`
      const bareMs = await bare.page.evaluate(address => globalThis.firstPicture?.bare(address, true), url)
      // The first pair only warms up.
      if (count > 0) times.push({ app: ms, bare: bareMs ?? 0 })
    }
    const added = median(times.map(({ app, bare: alone }) => app - alone))
    return [
      `live, Channel Up to the first picture: ${median(times.map(({ app }) => app))} ms, bare page ${median(times.map(({ bare: alone }) => alone))} ms, the app adds ${added} ms`,
    ]
  } finally {
    await bare.close()
    await proxy.close()
  }
}
