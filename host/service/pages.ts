// Hands out the built page. Anyone on this computer may read it: it holds nothing but the program.

import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { extname, join, normalize, sep } from 'node:path'
import type { InstalledConstants } from '../../src/platform/native'

/** The app's build settings by the names that `src/platform/build.ts` reads. The page asks for them first, with its key:
 *  one build serves any address. */
export type BuildSettings = { [name: `KAVRI_${string}`]: string }

/** All that the app reads as it loads. */
export type PageSettings = BuildSettings & { installed: InstalledConstants }

const SCREENS = ['/', '/gallery', '/focus-test']

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp4': 'video/mp4',
}

const HEADERS = {
  // Framed in a foreign page, the television could be clicked on unseen.
  'X-Frame-Options': 'DENY',
  'Content-Security-Policy': "frame-ancestors 'none'",
  'Cross-Origin-Resource-Policy': 'same-origin',
  // Stream addresses of the page's own requests hold logins.
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
  'Cache-Control': 'no-cache',
}

export async function servePage(folder: string, path: string, response: ServerResponse) {
  const file = fileIn(folder, SCREENS.includes(path) ? 'index.html' : path)
  const found = file ? await stat(file).catch(() => undefined) : undefined
  if (!file || !found?.isFile()) return refuse(response, 404, 'Not found.')
  const type = CONTENT_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'
  response.writeHead(200, { ...HEADERS, 'Content-Type': type, 'Content-Length': found.size })
  createReadStream(file)
    .on('error', () => response.destroy())
    .pipe(response)
}

export function answerSettings(response: ServerResponse, settings: PageSettings) {
  response.writeHead(200, { ...HEADERS, 'Content-Type': CONTENT_TYPES['.json'] })
  response.end(JSON.stringify(settings))
}

export function refuse(response: ServerResponse, status: number, line: string) {
  response.writeHead(status, { ...HEADERS, 'Content-Type': 'text/plain; charset=utf-8' })
  response.end(line)
}

function fileIn(folder: string, path: string): string | undefined {
  let plain: string
  try {
    plain = decodeURIComponent(path)
  } catch {
    return undefined
  }
  const file = normalize(join(folder, plain))
  return plain.includes('\0') || !file.startsWith(normalize(folder) + sep) ? undefined : file
}
