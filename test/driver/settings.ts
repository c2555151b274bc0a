// The remote in the settings.

import { expect } from 'vitest'
import type { Television } from './television'

export const label = async (tv: Television) => (await tv.focused())?.label

/** Presses a key until the control has the focus, as a viewer does who sees where it is. */
export async function walkTo(tv: Television, key: string, wanted: string): Promise<void> {
  for (let steps = 0; steps < 20; steps++) {
    if ((await label(tv)) === wanted) return
    await tv.press(key)
  }
  expect(await label(tv)).toBe(wanted)
}

/** A second press within a moment counts as the same one. */
export async function goBack(tv: Television): Promise<void> {
  await tv.page.waitForTimeout(160)
  await tv.press('back')
}

export async function openSettings(tv: Television): Promise<void> {
  await walkTo(tv, 'right', 'Settings')
  await tv.press('ok')
  await tv.wait('Press OK or Right to open')
  expect(await label(tv)).toBe('IPTV sources')
}
