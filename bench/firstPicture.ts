// What our layers add to the time from choosing a stream to its first picture: the app's whole chain, from the controller
// through the host's player and its service, against the same address and engine on a page that has nothing else.

import type { Page } from 'playwright-core'
import { openTestPage } from '../host/page/native/testPage'
import { listen } from '../test/servers/listen'
import { sendStream } from '../test/servers/streams'

const RUNS = 15

const STREAMS = {
  'mpegts.js': '/live/1.ts',
  'hls.js': '/live/1.m3u8',
  'no engine': '/movie/1.mp4',
}

/** A page with the app's player and a bare one. */
export const PLAYERS_PAGE = `
  import Hls from 'hls.js'
  import mpegts from 'mpegts.js'
  import { createPlaybackController } from '../../../src/playback/controller'
  import { createNativePlaybackAdapter } from '../../../src/playback/nativeAdapter'
  import { createRecoveringPlaybackAdapter } from '../../../src/playback/recovering'
  import { installNetwork } from '../net'

  const bareFetch = globalThis.fetch
  const BareRequest = globalThis.XMLHttpRequest
  installNetwork()
  const appFetch = globalThis.fetch
  const AppRequest = globalThis.XMLHttpRequest
  const controller = createPlaybackController(createRecoveringPlaybackAdapter(createNativePlaybackAdapter()))

  const firstFrame = video => new Promise(resolve => video.requestVideoFrameCallback(() => resolve(performance.now())))

  async function ours(url, live) {
    Object.assign(globalThis, { fetch: appFetch, XMLHttpRequest: AppRequest })
    const started = performance.now()
    controller.play({ url, live, resumeMs: 0 })
    const shown = await firstFrame(document.querySelector('video'))
    controller.stop()
    return shown - started
  }

  async function bare(url) {
    Object.assign(globalThis, { fetch: bareFetch, XMLHttpRequest: BareRequest })
    const started = performance.now()
    const video = document.createElement('video')
    document.body.append(video)
    let engine
    if (url.endsWith('.ts')) {
      engine = mpegts.createPlayer({ type: 'mse', url, isLive: true }, { enableStashBuffer: false })
      engine.attachMediaElement(video)
      engine.load()
    } else if (url.endsWith('.m3u8')) {
      engine = new Hls()
      engine.loadSource(url)
      engine.attachMedia(video)
    } else video.src = url
    video.play().catch(() => {})
    const shown = await firstFrame(video)
    engine?.destroy()
    video.remove()
    video.removeAttribute('src')
    video.load()
    return shown - started
  }

  globalThis.firstPicture = { ours, bare }
`

type Measure = (url: string, live: boolean) => Promise<number>
declare global {
  var firstPicture: { ours: Measure; bare: Measure } | undefined
}

export async function run(): Promise<string[]> {
  const provider = await listen(async (request, response, url) => {
    // The bare page asks the provider itself, and few real ones would let it.
    response.setHeader('access-control-allow-origin', '*')
    if (!(await sendStream(request, response, url.pathname))) response.writeHead(404).end()
  })
  const { page, close } = await openTestPage(PLAYERS_PAGE)
  try {
    await page.waitForFunction(() => globalThis.firstPicture !== undefined)
    const lines: string[] = []
    for (const [engine, path] of Object.entries(STREAMS)) {
      const times = await measure(page, provider.address + path, path.startsWith('/live/'))
      const [ours, bare] = [times.map(({ ours }) => ours), times.map(({ bare }) => bare)].map(median)
      // Of each pair by itself: on a busy machine one minute is not like the next.
      const added = median(times.map(({ ours, bare }) => ours - bare))
      lines.push(`first picture, ${engine}: ours ${ours} ms, bare page ${bare} ms, ours adds ${added} ms`)
    }
    return lines
  } finally {
    await close()
    await provider.close()
  }
}

/** Pairs, one after the other. The first only warms up. */
async function measure(page: Page, url: string, live: boolean): Promise<{ ours: number; bare: number }[]> {
  const pairs: { ours: number; bare: number }[] = []
  for (let count = 0; count <= RUNS; count++) {
    const pair = await page.evaluate(
      async ([address, isLive]) => {
        const { ours, bare } = globalThis.firstPicture ?? {}
        return { ours: (await ours?.(address, isLive)) ?? 0, bare: (await bare?.(address, isLive)) ?? 0 }
      },
      [url, live] as const,
    )
    if (count > 0) pairs.push(pair)
  }
  return pairs
}

function median(times: number[]): number {
  return Math.round([...times].sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN)
}
