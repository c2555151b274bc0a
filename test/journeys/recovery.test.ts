// A provider drops a channel, refuses it for a while and comes back. The app's player and the browser's own, joined as in
// the television, with nobody at the remote.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestPage, type TestPage } from '../../host/page/native/testPage'
import type { PlaybackController } from '../../src/playback/controller'
import { listen, type StandIn } from '../servers/listen'
import { sendStream } from '../servers/streams'

/**
 * These are set by the page's script. Declaring them here lets the callbacks that run inside the
 * page be type-checked.
 */
declare global {
  var player: PlaybackController | undefined
  var stops: unknown[][] | undefined
}

/**
 * The controller gets the recovering adapter with one method replaced: each stop is noted in
 * globalThis.stops before it is passed on. What the list holds is therefore what recovery let
 * through, not each failure underneath.
 */
const PAGE = `
  import { createPlaybackController } from '../../../src/playback/controller'
  import { createNativePlaybackAdapter } from '../../../src/playback/nativeAdapter'
  import { createRecoveringPlaybackAdapter } from '../../../src/playback/recovering'
  import { installNetwork } from '../net'
  installNetwork()
  globalThis.stops = []
  const recovering = createRecoveringPlaybackAdapter(createNativePlaybackAdapter())
  globalThis.player = createPlaybackController({
    ...recovering,
    setOnStop: callback => recovering.setOnStop((...stop) => {
      globalThis.stops.push(stop)
      callback(...stop)
    }),
  })
`

/**
 * Both tests use one page and one provider. The stops add up across them, so the second test can
 * expect exactly one because the first leaves none.
 */
let tv: TestPage
let provider: StandIn
let isDown = false
const refusedAt: number[] = []
const asked: string[] = []
const cutOff = new Set<() => void>()

beforeAll(async () => {
  provider = await listen(async (request, response, url) => {
    // Refused requests are noted in refusedAt alone; asked and cutOff hold just those that were
    // let in.
    if (isDown) {
      refusedAt.push(Date.now())
      response.writeHead(503).end('Maintenance')
      return
    }
    // Destroying the response breaks a stream off in the middle. Each entry leaves the set when
    // its response closes, so cutOff holds the ones still open.
    const cut = () => response.destroy()
    cutOff.add(cut)
    response.on('close', () => cutOff.delete(cut))
    asked.push(url.pathname)
    if (!(await sendStream(request, response, url.pathname))) response.writeHead(404).end()
  })
  tv = await openTestPage(PAGE)
  await tv.page.waitForFunction(() => globalThis.player !== undefined)
})

afterAll(async () => {
  await tv?.close()
  await provider?.close()
})

/** The picture runs: its clock moves on, and the app knows. */
async function picture(): Promise<void> {
  // The clock is compared for a difference, not for an increase, because it may start lower after
  // a reconnection. The value is passed as an argument, as the waiting function runs in the page
  // and can't see this scope.
  const shown = await tv.page.evaluate(() => document.querySelector('video')?.currentTime ?? 0)
  await tv.page.waitForFunction(before => {
    const video = document.querySelector('video')
    const state = globalThis.player?.getState()
    return (
      video && video.videoWidth > 0 && video.currentTime !== before && state?.status === 'playing' && !state.buffering
    )
  }, shown)
}

/**
 * An outage has to look like waiting: the status stays "playing" while buffering is set.
 */
const wheel = () =>
  tv.page.waitForFunction(() => {
    const state = globalThis.player?.getState()
    return state?.status === 'playing' && state.buffering
  })

test.each(['/live/1.ts', '/live/1.m3u8'])('the channel %s comes back by itself after an outage', async path => {
  isDown = false
  await tv.page.evaluate(url => globalThis.player?.play({ url, live: true }), provider.address + path)
  await picture()

  isDown = true
  // Emptied so that refusals from the previous channel don't count for this one.
  refusedAt.length = 0
  // A playlist channel may have no response open between two requests. Then there is nothing to
  // cut, and the 503 alone causes the outage.
  for (const cut of cutOff) cut()
  await wheel()
  // Longer than a title would be waited for.
  await tv.page.waitForTimeout(12_000)
  // One refusal could be a single attempt; a second shows that the player keeps asking.
  expect(refusedAt.length).toBeGreaterThan(1)

  isDown = false
  await picture()
  expect(await tv.page.evaluate(() => globalThis.stops)).toEqual([])
})

test('a film that is gone says so at once', async () => {
  isDown = false
  await tv.page.evaluate(url => globalThis.player?.play({ url }), `${provider.address}/gone.mp4`)
  // Without the live flag a 404 is final: one stop reaches the controller, carrying the HTTP code.
  await tv.page.waitForFunction(() => globalThis.stops?.length === 1)
  expect(await tv.page.evaluate(() => globalThis.stops)).toEqual([['no-frame', { domain: 'HTTP', code: 404 }]])
  // Nothing was tried again meanwhile.
  expect(asked.filter(path => path === '/gone.mp4')).toHaveLength(1)
})
