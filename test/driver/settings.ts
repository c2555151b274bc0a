/*
 * Leads a television into its settings and out again by remote, with one hint text telling whether
 * they show.
 */
import type { Television } from './television'

export async function openSettings(tv: Television): Promise<void> {
  await tv.walk('right', 'Settings')
  await tv.press('ok')
  await tv.wait('Press OK or Right to open')
  await tv.focusOn('IPTV sources')
}

/** From within a section. */
export async function leaveSettings(tv: Television): Promise<void> {
  // From the section to the list; the second Back leaves the list.
  await tv.back()
  await tv.wait('Press OK or Right to open')
  await tv.back()
  await tv.gone('Press OK or Right to open')
}
