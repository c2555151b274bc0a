// Live TV with 10,000 channels in 300 categories and a week of guide, through the remote: what a step of the focus costs,
// how soon the list stands when the television is opened, and what the app adds to the change of a channel.

import { join } from 'node:path'
import type { Page } from 'playwright-core'
import type { openTestPage } from '../host/page/native/testPage'
import { listen } from '../test/servers/listen'
import { PLAYERS_PAGE } from './firstPicture'

const XTREAM_LOGIN = { username: 'viewer', password: 'viewer' }
const STEPS = 24
const CHANNELS = 12

/** Notes every component that React draws, and when. React tells its developer tools, which this pretends to be. */
function watchDrawing(): void {
  const RAN = 1
  type Fiber = {
    tag: number
    flags: number
    type: unknown
    alternate: Fiber | null
    child: Fiber | null
    sibling: Fiber | null
  }
  const state = { drawn: [] as string[], lastAt: 0 }
  const nameOf = (type: unknown): string => {
    const { name, type: inner, render } = (type ?? {}) as { name?: string; type?: unknown; render?: unknown }
    return name || (inner || render ? nameOf(inner ?? render) : 'unnamed')
  }
  const walk = (fiber: Fiber | null) => {
    for (let at = fiber; at; at = at.sibling) {
      const before = at.alternate
      const isComponent = at.tag === 0 || at.tag === 1 || at.tag === 11 || at.tag === 14 || at.tag === 15
      if (isComponent && (at.flags & RAN) !== 0) state.drawn.push(nameOf(at.type))
      // Children that are the same objects as before were left alone.
      if (!before || before.child !== at.child) walk(at.child)
    }
  }
  Object.assign(globalThis, {
    drawing: state,
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      renderers: new Map(),
      inject: () => 1,
      onCommitFiberUnmount() {},
      onPostCommitFiberRoot() {},
      onCommitFiberRoot(_renderer: number, root: { current: Fiber }) {
        walk(root.current)
        state.lastAt = performance.now()
      },
    },
  })
}

declare global {
  var drawing: { drawn: string[]; lastAt: number } | undefined
}

type Step = { ms: number; frames: number; drawn: string[] }

/** One press of an arrow: until the frame that shows the new focus as it stays, and what was drawn for it. */
function stepOf(page: Page, key: string): Promise<Step> {
  return page.evaluate(async name => {
    const { drawing, kavriRemote } = globalThis
    const afterPaint = () =>
      new Promise<void>(resolve =>
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => resolve()
          port2.postMessage(0)
        }),
      )
    const look = () => {
      const { x = 0, y = 0, width = 0, height = 0 } = kavriRemote?.focused()?.frame ?? {}
      const at = document.elementFromPoint(x + width / 2, y + height / 2)
      return at?.closest('[aria-label]')?.innerHTML
    }
    await afterPaint()
    if (drawing) drawing.drawn = []
    const started = performance.now()
    void kavriRemote?.press(name, { holdMs: 0 })
    const looks: { ms: number; look?: string | undefined; drawn: number }[] = []
    for (let frame = 0; frame < 6; frame++) {
      await afterPaint()
      looks.push({ ms: performance.now() - started, look: look(), drawn: drawing?.drawn.length ?? 0 })
    }
    await new Promise(resolve => setTimeout(resolve, 300))
    const settled = look()
    const at = looks.findIndex(({ look }) => look === settled)
    const { ms, drawn } = looks[at] ?? { ms: Number.POSITIVE_INFINITY, drawn: 0 }
    return { ms, frames: at < 0 ? 99 : at + 1, drawn: (drawing?.drawn ?? []).slice(0, drawn) }
  }, key)
}

/** Holds the key and answers how long each frame took, and how many rows went by. */
function hold(page: Page, key: string, holdMs: number): Promise<{ frames: number[]; drawn: string[]; steps: number }> {
  return page.evaluate(
    async ([name, ms]) => {
      const { drawing, kavriRemote } = globalThis
      const frames: number[] = []
      const passed = new Set<string>()
      let [isHeld, last] = [true, performance.now()]
      const watch = (now: number) => {
        frames.push(now - last)
        last = now
        passed.add(kavriRemote?.focused()?.label ?? '')
        if (isHeld) requestAnimationFrame(watch)
      }
      if (drawing) drawing.drawn = []
      requestAnimationFrame(watch)
      await kavriRemote?.press(name, { holdMs: ms })
      isHeld = false
      return { frames: frames.slice(1), drawn: [...(drawing?.drawn ?? [])], steps: passed.size - 1 }
    },
    [key, holdMs] as const,
  )
}

/** From OK on the tab to the first frame with channels. */
async function opening(page: Page): Promise<{ ms: number; frames: number }> {
  return page.evaluate(async () => {
    const started = performance.now()
    void globalThis.kavriRemote?.press('ok', { holdMs: 0 })
    for (let frames = 1; ; frames++) {
      await new Promise(resolve => requestAnimationFrame(resolve))
      if (document.querySelector('[aria-label^="Harbour One"]')) return { ms: performance.now() - started, frames }
    }
  })
}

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
    const opened = await opening(page)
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
    lines.push(...(await guideSteps(page)))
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

function summary(steps: readonly Step[]): string {
  const late = steps.filter(({ frames }) => frames > 1).length
  const typical = [...steps].sort((a, b) => a.drawn.length - b.drawn.length)[Math.floor(steps.length / 2)]
  const names = new Map<string, number>()
  for (const name of typical?.drawn ?? []) names.set(name, (names.get(name) ?? 0) + 1)
  const drawn = [...names].map(([name, count]) => `${count} ${name}`).join(', ')
  return `${median(steps.map(({ ms }) => ms))} ms to the painted focus, ${late} of ${steps.length} later than one frame, ${typical?.drawn.length} components drawn (${drawn})`
}

function median(values: readonly number[]): number {
  return Math.round([...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN)
}
