// What somebody in the same room does on a phone or a computer.

import type { Page } from 'playwright-core'
import type { Television } from './television'

export async function onAnotherDevice(tv: Television, address: string): Promise<Page> {
  const page = await tv.page.context().browser()?.newPage({ ignoreHTTPSErrors: true })
  if (!page) throw new Error('There is no browser.')
  await page.goto(address)
  return page
}

/** At the page that asks for the code that the television shows. */
export async function typeShownCode(tv: Television, address: string): Promise<void> {
  const tiles = tv.page.locator('[data-testid=code-tiles]')
  await tiles.waitFor()
  const page = await onAnotherDevice(tv, address)
  await page.getByLabel('Code').fill((await tiles.innerText()).replace(/\W/g, ''))
  await page.getByRole('button').click()
  await page.getByRole('status').waitFor()
  await page.close()
}
