// A television to test with: the real page in a browser, its host, a control plane and stand-in providers, all its own.

import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import type { Browser } from 'playwright-core'
import { type ControlPlane, startControlPlane } from '../../control-plane/main'
import type { Focused } from '../../host/page/remote/driver'
import { copyPage } from '../../host/pageBuild'
import { addressWithKey, type RunningHost, startHost } from '../../host/service/main'
import type { BuildSettings } from '../../host/service/pages'
import type { FoundDevice } from '../../src/dvr/records'
import type { StandIn } from '../servers/listen'
import { startServer } from '../servers/start'
import { XTREAM_LOGIN } from '../servers/xtream'
import { openBrowser } from './browser'
import { type Plugged, plugIn } from './plug'

/** Longer than what the television takes for one press. */
const BACK_APART_MS = 200

/** Longer than a focus takes that follows a press late. A busy machine draws fewer frames in that time. */
const LATE = { ms: 400, frames: 10 }

const OPPOSITE: { [key: string]: string } = { up: 'down', down: 'up', left: 'right', right: 'left' }

export type TelevisionOptions = {
  /** Stand-in providers by name, such as "xtream/huge"; each is reached by that name afterwards. */
  servers?: string[]
  size?: { width: number; height: number }
  /** Keeps what the television stores, for a later start. A fresh one that is thrown away when absent. */
  dataFolder?: string
  /** The page to open first: the television itself, or "/gallery" or "/focus-test". */
  path?: string
  /** How long to wait for a step's result. Long, as it only has to tell a television that stands still from a slow one. */
  patienceMs?: number
  /** What the television's wall clock says as it is switched on; it runs on from there. */
  date?: Date
  /** Further ones. */
  buildSettings?: BuildSettings
  /** What the television finds in its network when it looks for a place to record to. */
  devices?: FoundDevice[]
  /** How long the television must be off before its recorder looks after the timers. */
  aloneAfterMs?: number
  /** The control plane's clock. */
  controlPlaneNow?: () => number
  /** Another television's, for two in one household. One of its own when absent. */
  controlPlane?: Plugged<ControlPlane>
}

/** What the household chooses at the site for a television: the fields of its form. */
export type Plays =
  | { plays: 'demo' }
  | { plays: 'm3u'; playlist: string }
  | { plays: 'xtream'; server: string; username: string; password: string }

export type Television = Awaited<ReturnType<typeof startTelevision>>

export async function startTelevision(options: TelevisionOptions = {}) {
  const { size = { width: 1280, height: 720 }, patienceMs = 120_000 } = options
  const scratch = mkdtempSync(join(tmpdir(), 'kavri-tv-'))
  const dataFolder = resolve(options.dataFolder ?? join(scratch, 'data'))
  const pageFolder = join(scratch, 'page')
  const toClose: (() => Promise<unknown>)[] = []

  async function stop(): Promise<void> {
    // The browser goes first: a page whose host is gone only complains.
    for (const close of toClose) await close().catch(() => {})
    toClose.length = 0
    rmSync(scratch, { recursive: true, force: true })
  }

  async function plugged<Server extends { address: string; close(): Promise<void> }>(
    start: (port?: number) => Promise<Server>,
  ): Promise<Plugged<Server>> {
    const plug = await plugIn(start)
    toClose.push(plug.unplug)
    return plug
  }

  // It takes the longest, and needs nothing of the others.
  const browser = openBrowser()
  browser.catch(() => {})
  toClose.push(async () => (await browser).close())

  try {
    const servers: Record<string, Plugged<StandIn>> = {}
    for (const name of options.servers ?? []) servers[name] = await plugged(port => startServer(name, port))
    const controlPlane =
      options.controlPlane ??
      (await plugged(port =>
        startControlPlane({ dataFolder: join(dataFolder, 'control-plane'), port, now: options.controlPlaneNow }),
      ))
    const all = Object.values(servers).map(({ server }) => server)
    const found: BuildSettings = Object.assign({}, ...all.map(({ buildSettings }) => buildSettings))
    await copyPage(pageFolder)
    const host = await plugged(port =>
      startHost({
        dataFolder: join(dataFolder, 'tv'),
        pageFolder,
        port,
        // No test may ask the whole network for its servers.
        recorder: {
          devices: [...(options.devices ?? []), ...all.flatMap(({ device }) => device ?? [])],
          aloneAfterMs: options.aloneAfterMs,
        },
        buildSettings: {
          KAVRI_CONTROL_PLANE_URL: controlPlane.address,
          // No test asks the real scoreboard.
          KAVRI_SCOREBOARD_URL: '',
          ...found,
          ...options.buildSettings,
        },
        trusted: all.find(({ certificate }) => certificate)?.certificate,
      }),
    )
    const { path = '/', date } = options
    const aheadMs = date ? date.getTime() - Date.now() : 0
    return await turnOn({ browser: await browser, aheadMs, size, patienceMs, host, controlPlane, servers, stop, path })
  } catch (error) {
    await stop()
    throw error
  }
}

type Parts = {
  browser: Browser
  size: { width: number; height: number }
  patienceMs: number
  /** How far the television's wall clock is ahead of the machine's. */
  aheadMs: number
  host: Plugged<RunningHost>
  controlPlane: Plugged<ControlPlane>
  servers: Record<string, Plugged<StandIn>>
  path: string
  stop(): Promise<void>
}

async function turnOn({ browser, aheadMs, size, patienceMs, host, controlPlane, servers, path, stop }: Parts) {
  const page = await browser.newPage({ viewport: size, ignoreHTTPSErrors: true })
  page.setDefaultTimeout(patienceMs)
  if (aheadMs !== 0) await page.addInitScript({ content: wallClockAhead(aheadMs) })
  /** Exceptions that nobody caught, and what the app itself reported as an error. */
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.stack ?? error.message))
  page.on('console', message => {
    // The browser's own notes about requests that failed: stand-in servers fail on purpose.
    const isOwnNote = message.text().startsWith('Failed to load resource') || message.text().startsWith('WebSocket ')
    if (message.type() === 'error' && !isOwnNote) errors.push(message.text())
  })

  async function open(next: string): Promise<void> {
    path = next
    await page.goto(addressWithKey(host.server, path))
    const isDrawn = () => globalThis.kavriRemote !== undefined && !!document.getElementById('root')?.hasChildNodes()
    await page.waitForFunction(isDrawn, undefined, { timeout: patienceMs })
    // A screen takes the focus a moment after it is drawn. Some have nothing to focus.
    await page.waitForFunction(() => globalThis.kavriRemote?.focused(), undefined, { timeout: 500 }).catch(() => {})
  }

  const texts = () => page.evaluate(() => globalThis.kavriRemote?.texts() ?? [])
  const focused = (): Promise<Focused | null> => page.evaluate(() => globalThis.kavriRemote?.focused() ?? null)

  async function untilTexts(isDone: (texts: string[]) => boolean, complaint: string, ms: number): Promise<void> {
    const giveUpAt = performance.now() + ms
    while (!isDone(await texts())) {
      if (performance.now() > giveUpAt) throw await failure(complaint)
      await page.waitForTimeout(50)
    }
  }

  async function failure(complaint: string): Promise<Error> {
    const picture = join(tmpdir(), `kavri-failure-${process.pid}-${Date.now()}.png`)
    await page.screenshot({ path: picture })
    const showing = (await texts()).join(' · ') || 'nothing'
    const error = new Error(
      `${complaint}\n  showing: ${showing}\n  focused: ${focusLine(await focused())}\n  picture: ${picture}`,
    )
    error.name = 'TelevisionFailure'
    return error
  }

  let lastBack = Number.NEGATIVE_INFINITY

  /** Back may leave the app, whose page then goes while the key is still on its way. */
  function unlessLeft(error: unknown): void {
    if (!page.url().endsWith('#closed')) throw error
  }

  /** Presses one key after the other, each when the viewer has seen what the one before did. */
  async function press(...keys: string[]): Promise<void> {
    for (const key of keys) {
      // Two within a moment count as one: worn remotes send them.
      if (key === 'back') await page.waitForTimeout(Math.max(0, lastBack + BACK_APART_MS - performance.now()))
      await page
        .evaluate(async name => {
          await globalThis.kavriRemote?.press(name)
          await globalThis.kavriRemote?.settled()
        }, key)
        .catch(unlessLeft)
      if (key === 'back') lastBack = performance.now()
    }
  }

  /** Does at the site what a person with a phone does there. */
  async function pair(plays: Plays = { plays: 'demo' }): Promise<void> {
    const tiles = page.locator('[data-testid=code-tiles]')
    await tiles.waitFor({ timeout: patienceMs }).catch(async () => {
      throw await failure('There is no code to pair with.')
    })
    const code = (await tiles.innerText()).replace(/\W/g, '')
    const phone = await browser.newPage({ viewport: { width: 390, height: 844 } })
    try {
      phone.setDefaultTimeout(patienceMs)
      await phone.goto(controlPlane.address)
      await phone.getByLabel('Code on your TV').fill(code)
      await phone.getByRole('button', { name: 'Continue' }).click()
      const { plays: kind, ...fields } = plays
      await phone.locator(`[name=plays][value=${kind}]`).check()
      for (const [name, value] of Object.entries(fields)) await phone.locator(`[name=${name}]`).fill(value)
      await phone.getByRole('button', { name: 'Connect television' }).click()
      await phone.getByRole('status').waitFor()
    } finally {
      await phone.close()
    }
  }

  const label = async () => (await focused())?.label

  /** Waits until the focus is on the control of this name. */
  async function focusOn(wanted: string | RegExp, ms = patienceMs): Promise<void> {
    const giveUpAt = performance.now() + ms
    for (;;) {
      if (isNamed(await focused(), wanted)) return
      if (performance.now() > giveUpAt) throw await failure(`The focus did not come to ${shown(wanted)}.`)
      await page.waitForTimeout(50)
    }
  }

  /** Whether the focus is still where it was, given a moment to move. */
  async function stays(before: Focused | null): Promise<boolean> {
    const hasMoved = async ([place, { ms, frames }]: readonly [string, typeof LATE]) => {
      const from = performance.now()
      for (let frame = 0; frame < frames || performance.now() < from + ms; frame++) {
        if (JSON.stringify(globalThis.kavriRemote?.focused() ?? null) !== place) return true
        await new Promise(requestAnimationFrame)
      }
      return false
    }
    return !(await page.evaluate(hasMoved, [JSON.stringify(before), LATE] as const))
  }

  const television = {
    /** The browser's page, for what a remote can't do. */
    page,
    host,
    controlPlane,
    servers,
    errors,
    open,
    texts,
    focused,
    label,
    focusOn,
    press,
    pair,
    stop,

    /**
     * Presses a key until the control has the focus, as a viewer does who sees where it is. At the end of a row it turns
     * round: the control may have come after the focus had passed its place.
     */
    async walk(key: string, wanted: string | RegExp): Promise<void> {
      const giveUpAt = performance.now() + patienceMs
      let way = key
      for (let at = await focused(); !isNamed(at, wanted); at = await focused()) {
        if (performance.now() > giveUpAt) throw await failure(`There is no way to ${shown(wanted)}.`)
        await press(way)
        if (await stays(at)) way = OPPOSITE[way] ?? way
      }
    },

    back: () => press('back'),

    async hold(key: string, holdMs: number): Promise<void> {
      await page
        .evaluate(([name, ms]) => globalThis.kavriRemote?.press(name, { holdMs: ms }), [key, holdMs] as const)
        .catch(unlessLeft)
    },

    /** Waits until a text that contains this one can be seen. */
    wait: (text: string | RegExp, ms = patienceMs) =>
      untilTexts(all => all.some(one => contains(one, text)), `${shown(text)} did not show within ${ms / 1000} s.`, ms),

    gone: (text: string | RegExp, ms = patienceMs) =>
      untilTexts(all => !all.some(one => contains(one, text)), `${shown(text)} still shows after ${ms / 1000} s.`, ms),

    /** Fills the focused field in place of what it held, and confirms with the keyboard's own key. */
    async type(text: string): Promise<void> {
      const isTyping = () => page.evaluate(() => document.activeElement instanceof HTMLInputElement)
      if (!(await isTyping())) await press('ok')
      await page
        .waitForFunction(() => document.activeElement instanceof HTMLInputElement)
        .catch(async () => {
          throw await failure('There is no field to type in.')
        })
      await page.keyboard.press('Control+A')
      await page.keyboard.insertText(text)
      await page.keyboard.press('Enter')
      // The field takes the focus back a moment after the keyboard has gone. No thumb presses a key before that.
      await page.waitForFunction(() => !(document.activeElement instanceof HTMLInputElement))
      await page.evaluate(() => new Promise(done => setTimeout(() => requestAnimationFrame(done), 0)))
    },

    async shot(file: string): Promise<void> {
      mkdirSync(dirname(resolve(file)), { recursive: true })
      await page.screenshot({ path: file })
    },

    /** Goes to a destination by its name in the rail, from wherever the browse screen is, and opens it. */
    async openTab(name: string): Promise<void> {
      const giveUpAt = performance.now() + patienceMs
      const tab = page.locator(`#stage [aria-label="${name}"]`).first()
      for (;;) {
        // Other tabs may still come and push it along.
        const [at, box] = [await focused(), await tab.boundingBox()]
        const isInRail = isLevel(at, box)
        // Where a picture has just been closed, the platform puts the focus here, until the screen says where it belongs.
        const isThere = isInRail && at?.label === name
        if (isThere && (await stays(at))) break
        if (performance.now() > giveUpAt) throw await failure(`There is no way to the tab ${shown(name)}.`)
        // Nothing has the focus in the first moment of a screen.
        if (!at || isThere) await page.waitForTimeout(20)
        else if (isInRail) await press(at.frame.x > (box?.x ?? 0) ? 'left' : 'right')
        else {
          // Back leads out of pages and lists to the rail. One press more would leave the television.
          await press('back')
          await stays(at)
        }
      }
      await press('ok')
    },

    home: () => page.evaluate(() => globalThis.kavriRemote?.home()),
    /** The wall clock of the television. */
    now: () => page.evaluate(() => Date.now()),

    /** `asleepMs`: how long it slept, by the wall clock. */
    async wake(asleepMs = 0): Promise<void> {
      if (asleepMs !== 0) await page.evaluate(wallClockAhead(asleepMs))
      await page.evaluate(() => globalThis.kavriRemote?.wake())
    },

    /** The power cord, out and in again. `offMs`: how long it was out, by the wall clock. */
    async restart(offMs = 0): Promise<void> {
      // Each such script moves the clock of the ones before it.
      if (offMs !== 0) await page.addInitScript({ content: wallClockAhead(offMs) })
      await page.goto('about:blank')
      await host.unplug()
      await host.plug()
      await open(path)
    },

    /** The screen's size is read once, at the start. */
    async resize(width: number, height: number): Promise<void> {
      await page.setViewportSize({ width, height })
      await open(path)
    },

    /**
     * From a television out of its box to the channels of a stand-in provider, by its name or address. `ready` is what the
     * guide has to say first.
     */
    async watch(server: string, ready?: RegExp, ms?: number): Promise<void> {
      await pair({ plays: 'xtream', server: servers[server]?.address ?? server, ...XTREAM_LOGIN })
      await focusOn(/ provider source$/)
      await press('ok')
      await focusOn('Start watching')
      if (ready) await television.wait(ready, ms)
      await press('ok')
      await television.gone('Start watching')
    },

    /** From a television out of its box to the open demo source. */
    async demo(): Promise<void> {
      await pair()
      await focusOn(/ provider source$/)
      await press('ok')
      await focusOn('Start watching')
      await press('ok')
      await television.gone('Start watching')
    },
  }
  await open(path)
  return television
}

function isNamed(focused: Focused | null, wanted: string | RegExp): boolean {
  return !!focused && (typeof wanted === 'string' ? focused.label === wanted : wanted.test(focused.label))
}

function isLevel(focused: Focused | null, box: { y: number; height: number } | null): boolean {
  return !!focused && !!box && Math.abs(focused.frame.y - box.y) < box.height
}

export function focusLine(focused: Focused | null): string {
  if (!focused) return 'nothing'
  const { label, testID, role, frame } = focused
  const place = [frame.x, frame.y, frame.width, frame.height].map(Math.round)
  return `${shown(label)}${role ? ` ${role}` : ''}${testID ? ` #${testID}` : ''} at ${place[0]},${place[1]} (${place[2]}×${place[3]})`
}

function contains(one: string, text: string | RegExp): boolean {
  return typeof text === 'string' ? one.includes(text) : text.test(one)
}

function shown(text: string | RegExp): string {
  return typeof text === 'string' ? `“${text}”` : String(text)
}

/** Runs in the page, before the app: timers and the clock that only grows stay as they are. */
const wallClockAhead = (ms: number) => `{
  const RealDate = Date
  globalThis.Date = class extends RealDate {
    constructor(...parts) {
      super(...(parts.length > 0 ? parts : [RealDate.now() + ${ms}]))
    }
    static now() {
      return RealDate.now() + ${ms}
    }
  }
}`
