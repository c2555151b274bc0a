import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

export async function openBrowser(): Promise<Browser> {
  const executablePath = BROWSERS.flatMap(name =>
    (process.env.PATH ?? '').split(delimiter).map(folder => join(folder, name)),
  ).find(file => existsSync(file))
  if (!executablePath) throw new Error('Please install Chromium (Debian: apt install chromium) and try again.')
  return chromium.launch({
    executablePath,
    timeout: 120_000,
    // Without a sandbox only where Chromium refuses to start with one: as root, in a container.
    chromiumSandbox: process.getuid?.() !== 0,
    // Letters with coloured edges are for desks, not televisions; without a graphics card they cost the page its speed.
    args: ['--autoplay-policy=no-user-gesture-required', '--mute-audio', '--disable-lcd-text'],
  })
}
