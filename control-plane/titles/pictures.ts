// Draws the pictures of the titles that are known here.

import { type Call, pathValues } from '../web'

/**
 * The keys are also the list of kinds that exist; any other gets a 404.
 */
const SIZES: Record<string, [width: number, height: number]> = {
  poster: [400, 600],
  backdrop: [1280, 720],
  person: [300, 300],
}

/** Answers whether the call was for a picture. */
export function sendPicture({ path, response }: Call): boolean {
  // Whatever begins with this prefix is answered here, if only with a 404; other calls are left to
  // the next handler.
  if (!path.startsWith('/titles/')) return false
  // A path that doesn't match leaves both values empty and so falls into the 404 below.
  const [kind = '', file = ''] = pathValues('/titles/:kind/:words', path) ?? []
  const size = SIZES[kind]
  if (!size || !file.endsWith('.svg')) {
    response.writeHead(404).end()
    return true
  }
  response.writeHead(200, { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' })
  response.end(drawing(kind, file.slice(0, -'.svg'.length), size))
  return true
}

function drawing(kind: string, words: string, [width, height]: [number, number]): string {
  // The same words give the same hue each time. "A" gives (7 * 31 + 65) % 360 = 282.
  const hue = [...words].reduce((sum, letter) => (sum * 31 + (letter.codePointAt(0) ?? 0)) % 360, 7)
  const shape =
    kind === 'person'
      ? `<circle cx="150" cy="120" r="56" fill="hsl(${hue} 35% 70%)"/><ellipse cx="150" cy="290" rx="110" ry="96" fill="hsl(${hue} 35% 70%)"/>`
      : `<circle cx="${width * 0.72}" cy="${height * 0.36}" r="${height * 0.22}" fill="hsl(${(hue + 30) % 360} 60% 60%)"/>`
  // Long titles shrink to fit the poster: up to 13 characters are drawn at 48, and 20 at 640 / 20
  // = 32.
  const label =
    kind === 'poster'
      ? `<text x="30" y="540" fill="#fff" font-family="serif" font-size="${Math.min(48, 640 / words.length)}">${escaped(words)}</text>`
      : ''
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"><defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(${hue} 40% 18%)"/><stop offset="1" stop-color="hsl(${hue} 45% 38%)"/></linearGradient></defs><rect width="100%" height="100%" fill="url(#g)"/>${shape}${label}</svg>`
}

function escaped(text: string): string {
  // The words go into XML, where a bare & or < would break the picture.
  return text.replace(/[<>&"]/g, letter => `&#${letter.charCodeAt(0)};`)
}
