/*
 * Holds the logo slugs, the picture map and the files in the folder to one another.
 */
import { readdirSync, statSync } from 'node:fs'
import { expect, test } from 'vitest'
import { CHANNEL_LOGO_IMAGES } from './logoImages'
import { CHANNEL_LOGOS } from './logos'

const folder = new URL('../assets/channel-logos/', import.meta.url)

test('every logo has its picture, in the order in which they are offered', () => {
  expect(Object.keys(CHANNEL_LOGO_IMAGES)).toEqual(CHANNEL_LOGOS)
  const files = readdirSync(folder)
  // Both sides are sorted, so only a missing or surplus file fails here.
  expect(files.sort()).toEqual(CHANNEL_LOGOS.map(slug => `${slug}.webp`).sort())
  expect(files.reduce((bytes, file) => bytes + statSync(new URL(file, folder)).size, 0)).toBeLessThan(3e6)
})
