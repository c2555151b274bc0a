// Somebody with the remote in hand, who looks where the focus is after every press.

import { expect } from 'vitest'
import type { Television } from './television'

export type Viewer = ReturnType<typeof viewerOf>

export function viewerOf(tv: Television) {
  /** The control that is seen focused: the player's own may wait unseen. */
  const focus = async () => {
    const focused = await tv.focused()
    return focused?.isShown ? focused.label : undefined
  }

  async function expectFocus(expected: string | RegExp, after = 'waiting'): Promise<void> {
    const wanted = typeof expected === 'string' ? expected : expect.stringMatching(expected)
    await expect.poll(focus, { message: `after ${after}` }).toEqual(wanted)
  }

  return {
    focus,
    expectFocus,

    /** Presses the keys and waits until focus is where a viewer expects it. "right*3" is three presses. */
    async press(keys: string, expected: string | RegExp): Promise<void> {
      for (const word of keys.split(' ')) {
        const [key = '', times = '1'] = word.split('*')
        await tv.press(...Array(Number(times)).fill(key))
      }
      await expectFocus(expected, keys)
    },

    /** The picture runs, full screen or in the window. */
    async picture(place: 'full' | 'window'): Promise<void> {
      await tv.page.waitForFunction(isFull => {
        const video = document.querySelector('video')
        if (!video || video.currentTime === 0 || !video.checkVisibility({ visibilityProperty: true })) return false
        return (video.getBoundingClientRect().width === innerWidth) === isFull
      }, place === 'full')
    },

    /**
     * Back from the full screen to what lies under it. The first press only takes the controls away, unless they have
     * gone by themselves by then.
     */
    async leavePicture(expected: string | RegExp): Promise<void> {
      await tv.back()
      const isBare = async () => (await tv.focused())?.isShown === false
      const isOut = async () => !(await tv.page.evaluate(isFullScreen))
      await expect.poll(async () => (await isOut()) || (await isBare())).toBe(true)
      if (!(await isOut())) await tv.back()
      await expectFocus(expected, 'back')
    },

    /** To the last second of what plays. */
    async skipToEnd(): Promise<void> {
      await tv.page.evaluate(() => {
        const video = document.querySelector('video')
        if (video) video.currentTime = video.duration - 0.5
      })
    },
  }
}

/**
 * Goes along the controls over a channel. They go by themselves after a while, and Right and Left then lead elsewhere; Up
 * only brings them back.
 */
export async function walkControls(tv: Television, way: 'right' | 'left', name: string): Promise<void> {
  for (let presses = 0; presses < 40; presses++) {
    const at = await tv.focused()
    if (at?.isShown && at.label === name) return
    await tv.press(at?.isShown ? way : 'up')
  }
  await tv.focusOn(name)
}

function isFullScreen(): boolean {
  return document.querySelector('video')?.getBoundingClientRect().width === innerWidth
}
