import { expect, test } from 'vitest'
import { isInstalled } from './setup.mjs'

test('packages that npm has just laid down count as installed', () => {
  // Otherwise each start would install all of them anew, and none would work without a network.
  expect(isInstalled()).toBe(true)
})
