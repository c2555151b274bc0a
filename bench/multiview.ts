// Four channels in full HD at once: what a step from tile to tile costs, and how many pictures are lost compared with the
// same four streams on a page that has nothing else.

import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { computeMultiviewRects } from '../src/playback/multiview/rects'
import { listen, pause } from '../test/servers/listen'
import { type Step, stepOf, summary, watchDrawing } from './drawing'

const SIZE = { width: 1920, height: 1080 }
/**
 * The recording is sent once and not repeated, so it has to outlast the adding of the other three
 * channels, the 20 watched seconds and the steps after them.
 */
const SECONDS = 90
const WATCHED_MS = 20_000
const STEPS = 16
const PICTURE = `testsrc2=size=${SIZE.width}x${SIZE.height}:rate=25`
/**
 * {server} stays a placeholder until a request comes, because the provider's address is known only
 * once it listens.
 */
const PLAYLIST = [
  '#EXTM3U',
  ...[1, 2, 3, 4].flatMap(n => [`#EXTINF:-1 group-title="Sport",HD ${n}`, `{server}/${n}.ts`]),
]

const BARE_PAGE = `
  import mpegts from 'mpegts.js'
  globalThis.bare = (url, { x, y, width, height }) => {
    const video = document.createElement('video')
    video.muted = true
    video.style.cssText = 'position:absolute;left:' + x + 'px;top:' + y + 'px;width:' + width + 'px;height:' + height + 'px'
    document.body.append(video)
    const player = mpegts.createPlayer({ type: 'mse', url, isLive: true }, { enableStashBuffer: false })
    player.attachMediaElement(video)
    player.load()
    video.play()
  }
`

declare global {
  var bare: ((url: string, place: object) => void) | undefined
}

function recording(): Buffer {
  const folder = mkdtempSync(join(tmpdir(), 'kavri-hd-'))
  const file = join(folder, 'hd.ts')
  // Each source turns into its own input arguments, -f lavfi -i and the source. Generated sources
  // have no end, so -t among the output arguments sets the length.
  const [input, sound] = [PICTURE, 'sine=frequency=440'].map(source => ['-f', 'lavfi', '-i', source])
  // At 25 pictures a second, -g 50 puts a key frame at least every two seconds.
  const picture = ['-c:v', 'libx264', '-preset', 'ultrafast', '-b:v', '6M', '-g', '50', '-pix_fmt', 'yuv420p']
  const output = ['-t', `${SECONDS}`, ...picture, '-c:a', 'aac', '-f', 'mpegts', file]
  execFileSync('ffmpeg', ['-v', 'error', ...(input ?? []), ...(sound ?? []), ...output])
  const bytes = readFileSync(file)
  rmSync(folder, { recursive: true })
  return bytes
}

/** As fast as it plays, after two seconds at once. */
async function broadcast(response: ServerResponse, bytes: Buffer): Promise<void> {
  // The page that plays the stream has another origin than this server, so without the
  // allow-origin header its player could not read the bytes.
  response.writeHead(200, { 'content-type': 'video/mp2t', 'access-control-allow-origin': '*' })
  const started = performance.now()
  let sent = 0
  while (sent < bytes.length && !response.destroyed) {
    // The share of bytes due follows the clock, not the count of rounds, so a late pause is made
    // up for in the next one. At the start 2/90 of the recording is due, one second later 3/90,
    // and after 88 seconds all of it. Beyond that the number exceeds the length, which subarray
    // cuts off and which ends the loop.
    const until = Math.floor((bytes.length * (2 + (performance.now() - started) / 1000)) / SECONDS)
    response.write(bytes.subarray(sent, until))
    sent = until
    await pause(40)
  }
}

/** What the four pictures lose in so much time. */
async function watch(page: Page): Promise<string> {
  const count = () =>
    page.evaluate(() => {
      // These counters run from the start of each video, so only the difference of two readings
      // tells about the watched time. The total includes dropped pictures: four channels at 25 a
      // second for 20 seconds give about 2,000.
      const each = [...document.querySelectorAll('video')].map(video => video.getVideoPlaybackQuality())
      const sum = (numbers: number[]) => numbers.reduce((all, one) => all + one, 0)
      return { shown: sum(each.map(it => it.totalVideoFrames)), lost: sum(each.map(it => it.droppedVideoFrames)) }
    })
  const before = await count()
  await page.waitForTimeout(WATCHED_MS)
  const after = await count()
  return `${after.lost - before.lost} of ${after.shown - before.shown} pictures lost`
}

/**
 * Waits until all four have played for more than a second, so that the stutter of starting up is
 * not counted as loss.
 */
const running = (page: Page) =>
  page.waitForFunction(() => {
    const videos = [...document.querySelectorAll('video')]
    return videos.length === 4 && videos.every(video => video.currentTime > 1)
  })

export async function run(): Promise<string[]> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  const here = (path: string) => tsImport(join(process.cwd(), path), import.meta.url)
  const { startTelevision }: typeof import('../test/driver/television') = await here('test/driver/television.ts')
  const { openTestPage }: typeof import('../host/page/native/testPage') = await here('host/page/native/testPage.ts')
  const bytes = recording()
  // The handler may name provider although it is still being assigned, as it runs only when a
  // request arrives. Each request for a .ts path gets the same bytes from their beginning,
  // whatever its number.
  const provider = await listen((_, response, url) => {
    if (url.pathname.endsWith('.ts')) return broadcast(response, bytes)
    response.end(PLAYLIST.join('\n').replaceAll('{server}', provider.address))
  })
  try {
    // The two are awaited one after the other, so they never decode at the same time and take
    // pictures from each other.
    return [...(await onTelevision()), await onBarePage()]
  } finally {
    await provider.close()
  }

  async function onBarePage(): Promise<string> {
    const { page, close } = await openTestPage(BARE_PAGE)
    try {
      await page.setViewportSize(SIZE)
      await page.waitForFunction(() => globalThis.bare !== undefined)
      // The places come from the app's own layout function, so both measurements scale the
      // pictures to the same grid. Entries count from 0 and the streams from 1, hence at + 1.
      for (const [at, place] of computeMultiviewRects(4, 'grid', SIZE.width, SIZE.height).entries())
        await page.evaluate(([url, rect]) => globalThis.bare?.(url, rect), [
          `${provider.address}/${at + 1}.ts`,
          place,
        ] as const)
      await running(page)
      return `multiview, the same on a bare page: ${await watch(page)}`
    } finally {
      await close()
    }
  }

  async function onTelevision(): Promise<string[]> {
    const tv = await startTelevision({ size: SIZE })
    const { page } = tv
    const goTo = async (label: string, key: string) => {
      // Looks at the focus before each press, so a label that already has it costs none. After ten
      // presses it goes on wherever the focus is.
      for (let steps = 0; steps < 10 && (await tv.focused())?.label !== label; steps++) await tv.press(key)
      await page.waitForTimeout(200)
    }
    try {
      // An init script runs only in documents loaded after it was added, so this has to come
      // before the first open.
      await page.addInitScript(watchDrawing)
      await tv.open('/')
      await tv.pair({ plays: 'm3u', playlist: `${provider.address}/list.m3u` })
      await tv.wait('What would you like to watch?')
      await tv.press('ok')
      await tv.wait('Start watching')
      await tv.press('ok')
      await tv.openTab('Live TV')
      await goTo('Sport', 'down')
      await tv.press('right', 'ok')
      await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0)
      await goTo('Multiview', 'right')
      await tv.press('ok')
      for (const channel of [2, 3, 4]) {
        // The channel already playing is the first picture, and the second is chosen without
        // asking for another screen. Only the third and fourth need one added.
        if (channel > 2) {
          await goTo('Add screen', 'up')
          await tv.press('ok')
        }
        await page.waitForTimeout(500)
        await tv.press('right')
        await goTo(`HD ${channel}`, 'down')
        await tv.press('ok')
        await page.waitForTimeout(500)
      }
      await running(page)
      // The loss is read before the first step, so that moving the focus does not add to it.
      const lost = await watch(page)
      const steps: Step[] = []
      // Left and right alternate, so sixteen steps go to and fro instead of running into the edge
      // of the grid.
      for (let count = 0; count < STEPS; count++) steps.push(await stepOf(page, count % 2 === 0 ? 'left' : 'right'))
      return [`multiview, four channels in full HD: ${lost}`, `multiview, a step to another tile: ${summary(steps)}`]
    } finally {
      await tv.stop()
    }
  }
}
