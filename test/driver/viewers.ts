// What the members of a household do before their television.

import type { Television } from './television'

/** To a category of Live TV, which opens at the one where the viewer was. */
export async function goToCategory(tv: Television, name: string): Promise<void> {
  await tv.openTab('Live TV')
  await tv.wait(name)
  await tv.press('down')
  const order = await tv.texts()
  const isAbove = async () => order.indexOf(name) < order.indexOf((await tv.label()) ?? '')
  await tv.walk((await isAbove()) ? 'up' : 'down', name)
}

export async function openProfiles(tv: Television): Promise<void> {
  await tv.openTab('Live TV')
  await tv.walk('up', 'Live TV')
  await tv.walk('right', /^(Profile |Who's)/)
  await tv.press('ok')
  await tv.wait('Who’s watching?')
}

/** Makes it somebody's television. */
export async function switchTo(tv: Television, name: string, pin?: string): Promise<void> {
  await openProfiles(tv)
  // Somebody added at the site a moment ago comes into the row late, beside whatever has the focus by then.
  await tv.wait(name)
  await tv.focusOn(/^(?!Profile )/)
  await tv.walk('left', name)
  await tv.press('ok')
  if (pin) await enterPin(tv, pin)
  await tv.gone('Who’s watching?')
  await tv.gone('Getting Home ready')
}

/** The digits by the keypad on the screen. */
export async function enterPin(tv: Television, pin: string): Promise<void> {
  for (const digit of pin) {
    await tv.focusOn(/^(Digit \d|Clear PIN|Delete digit)$/)
    const [from, to] = [placeOf(await tv.label()), placeOf(`Digit ${digit}`)]
    const rows = Math.floor(to / 3) - Math.floor(from / 3)
    const columns = (to % 3) - (from % 3)
    await tv.press(...Array(Math.abs(rows)).fill(rows > 0 ? 'down' : 'up'))
    await tv.press(...Array(Math.abs(columns)).fill(columns > 0 ? 'right' : 'left'))
    await tv.press('ok')
  }
}

const KEYPAD = [...'123456789'].map(digit => `Digit ${digit}`).concat('Clear PIN', 'Digit 0', 'Delete digit')
const placeOf = (label = '') => KEYPAD.indexOf(label)

/** On a phone, at the household's site. */
export async function addAtSite(tv: Television, viewer: { name: string; kids?: boolean; pin?: string }): Promise<void> {
  const phone = await tv.page.context().browser()?.newPage()
  if (!phone) throw new Error('There is no browser.')
  try {
    await phone.goto(`${tv.controlPlane.address}/viewers`)
    await phone.getByText('Add someone').click()
    const form = phone.locator('details', { hasText: 'Add someone' })
    await form.locator('[name=name]').fill(viewer.name)
    if (viewer.pin) await form.locator('[name=pin]').fill(viewer.pin)
    if (viewer.kids) await form.locator('[name=kids]').check()
    await form.getByRole('button', { name: 'Add' }).click()
    await phone.getByRole('status').waitFor()
  } finally {
    await phone.close()
  }
}
