// A remote in the hands of a small child: the same keys for the same seed.

import type { Television } from './television'

const KEYS = {
  up: 10,
  down: 14,
  left: 10,
  right: 12,
  ok: 14,
  back: 8,
  channelUp: 5,
  channelDown: 4,
  pageUp: 1,
  pageDown: 1,
  playPause: 3,
  play: 1,
  pause: 1,
  rewind: 2,
  fastForward: 2,
  stop: 1,
  menu: 1,
  1: 1,
}
const BAG = Object.entries(KEYS).flatMap(([key, share]) => Array<string>(share).fill(key))

const HOLD_SHARE = 0.02
const HOLD_MS = 600
/** Now and then the child looks at the picture, and what takes a moment gets to its end. */
const LOOK_SHARE = 0.03
const LOOK_MS = 600

/** Presses so many keys, and starts the television again whenever Back leaves it. Answers what was pressed. */
export async function pressAtRandom(television: Television, seed: number, count: number): Promise<string[]> {
  const { page } = television
  const random = seeded(seed)
  const pressed: string[] = []
  for (let number = 0; number < count; number++) {
    const key = BAG[Math.floor(random() * BAG.length)] ?? 'ok'
    const holdMs = random() < HOLD_SHARE ? HOLD_MS : 0
    const looks = random() < LOOK_SHARE
    pressed.push(holdMs ? `${key}…` : key)
    await television.hold(key, holdMs)
    // The last key may have been the one that leaves, which takes a moment.
    if (looks || number === count - 1) await page.waitForTimeout(LOOK_MS)
    if (page.url().endsWith('#closed')) {
      pressed.push('(left)')
      await startAgain(television)
    }
  }
  return pressed
}

/** From the page that stands where the app was left. */
export async function startAgain({ page, press, wait }: Television): Promise<void> {
  await page.waitForFunction(() => document.getElementById('root')?.textContent?.includes('Press OK to start it again'))
  const opened = page.waitForEvent('load')
  await press('ok').catch(() => {})
  await opened
  await page.waitForFunction(() => globalThis.kavriRemote?.focused())
  await wait('Live TV')
}

/** Uniform between 0 and 1. */
function seeded(seed: number): () => number {
  let state = seed
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) | 0
    return (state >>> 0) / 2 ** 32
  }
}
