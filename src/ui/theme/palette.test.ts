import { expect, test } from 'vitest'
import { cpuMs } from '../../../test/cpuTime'
import { initials } from './initials'
import {
  accentTint,
  avatarGradient,
  color,
  lightColor,
  paletteFor,
  profilePaint,
  teamGradient,
  tintFor,
} from './palette'
import { scaleFor } from './scale'

test.each([
  { window: 960, px: 28, length: 14 },
  { window: 960, px: -560, length: -280 },
  { window: 960, px: 45, length: 23 },
  { window: 960, px: -45, length: -22 },
  { window: 0, px: 28, length: 28 },
  { window: Number.NaN, px: 28, length: 28 },
])('$px on a window $window wide is $length', ({ window, px, length }) => {
  expect(scaleFor(window)(px)).toBe(length)
})

test.each([
  { mode: 'light', palette: lightColor },
  { mode: 'Light', palette: color },
  { mode: 'dark', palette: color },
  { mode: undefined, palette: color },
])('the palette of mode $mode', ({ mode, palette }) => {
  expect(paletteFor(mode)).toBe(palette)
})

test('mixes colours channel by channel', () => {
  expect(accentTint(color.ember)).toBe('#5d372d')
  expect(accentTint(color.ember, lightColor)).toBe('#e8c3b5')
  expect(avatarGradient(profilePaint.sage)).toEqual(['#93a493', '#5E7A62', '#313c31'])
  // Channels below 16 keep their leading zero.
  expect(teamGradient('#000000')).toEqual(['#222221', '#000000', '#060505'])
})

test.each([
  { text: '', tint: '#1b2328' },
  // One code unit is its own hash: 66 mod 7 is 3.
  { text: 'B', tint: '#1c2131' },
  // Hashes past 32 bits wrap around; this one lands on the lowest number there is, which has no positive twin in 32 bits.
  { text: 'polygenelubricants', tint: '#231e2b' },
])('the tint of "$text" is $tint', ({ text, tint }) => {
  expect(tintFor(text)).toBe(tint)
})

test.each([
  ['UK: BBC One', 'BO'],
  ['usa |  Fox', 'FO'],
  ['BBC One HD', 'BH'],
  ['CNN', 'CN'],
  ['Sky Sports (HD)', 'SS'],
  ['(HD)', 'HD'],
  ['UK: (HD]', 'HD'],
  ['Sky (HD) (Sports', 'SS'],
  ['24/7 Movies', '2M'],
  ["Mother's Day", 'MD'],
  ['x', 'X'],
  ['', ''],
  [' – — ', ''],
  // A colon that ends more than a country code belongs to the name.
  ['Star: Wars', 'SW'],
  // Whole characters, never half of an emoji or a letter without its accent.
  ['🎬 Films 🎬', '🎬🎬'],
  ['🇺🇸 News', '🇺🇸N'],
  ['👩🏽‍🚀', '👩🏽‍🚀'],
  ['e\u0301clair', '\u00c9C'],
])('the initials of "%s" are "%s"', (label, expected) => {
  expect(initials(label)).toBe(expected)
})

test('a name of nothing but open brackets takes no longer than another', async () => {
  expect(await cpuMs(() => expect(initials('('.repeat(200_000))).toBe(''))).toBeLessThan(3000)
})
