/*
 * Checks the countdown and address texts of pairing.
 */
import { expect, test } from 'vitest'
import { siteLabel, timeLeft } from './pairTexts'

test.each([
  [600_000, '10:00'],
  [61_200, '1:02'],
  [400, '0:01'],
  [0, null],
  [-5, null],
])('%d ms left show as %s', (left, text) => {
  // Part seconds round up: 61,200 ms is 62 seconds, so 1:02.
  expect(timeLeft(7 + left, 7)).toBe(text)
})

test('an address shows as it is typed', () => {
  expect(siteLabel('https://tv.example/')).toBe('tv.example')
  expect(siteLabel('http://127.0.0.1:80/account')).toBe('127.0.0.1:80/account')
})
