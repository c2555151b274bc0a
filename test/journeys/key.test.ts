import { expect, test } from 'vitest'
import { addressWithKey } from '../../host/service/main'
import { startTelevision } from '../driver/television'

test('a browser is let in with the key of the start, and keeps it', async () => {
  const tv = await startTelevision({ path: '/gallery' })
  // A browser that shares nothing with the television's own.
  const page = await tv.page.context().browser()?.newPage()
  const opens = async (address: string) => {
    await page?.goto(address)
    const text = page?.getByText(/^(Please open the television with the whole address.*|Buttons)$/).first()
    return (await text?.innerText()) === 'Buttons'
  }
  const bare = new URL('/gallery', tv.host.address).href
  const key = addressWithKey(tv.host.server, '/gallery')
  expect(await opens(bare)).toBe(false)
  expect(await opens(key)).toBe(true)
  expect(page?.url()).toBe(bare)
  // A foreign page that leads here with a key of its own does not lock the viewer out.
  expect(await opens(`${bare}?key=0000`)).toBe(false)
  expect(await opens(bare)).toBe(true)
  await tv.stop()
})
