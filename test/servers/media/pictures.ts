// Plain pictures with their subject written on them, so that a screenshot shows which title got which artwork.

import type { ServerResponse } from 'node:http'

/**
 * Draws SVG pictures as strings and sends them as complete responses. `titlePicture` and
 * `stillSheet` both lay `text` over a coloured `ground` and wrap the result with `drawing`. No
 * state is kept, so the same words and sizes give the same picture each time.
 */
export function sendPicture(response: ServerResponse, svg: string): void {
  response.writeHead(200, { 'content-type': 'image/svg+xml' }).end(svg)
}

/** The words stand where screens lay few of their own: high on a poster, in the lower right of a backdrop. */
export function titlePicture(name: string, width: number, height: number): string {
  const isWide = width > height
  const size = isWide ? height / 12 : width / 8
  // A letter is taken to be 0.6 of the font size wide. A poster 400 wide has size 50, so 400 / 30
  // leaves room for about 13 letters.
  const lines = isWide ? [name] : linesOf(name, width / (size * 0.6))
  const texts = lines.map((line, index) => {
    // Centres the block of lines on its height: three lines are shifted by -1.25, 0 and 1.25 font
    // sizes.
    const y = height * (isWide ? 0.6 : 0.25) + (index - (lines.length - 1) / 2) * size * 1.25
    return text(line, { x: width * (isWide ? 0.78 : 0.5), y, size })
  })
  return drawing(width, height, `${ground(name, width, height)}${texts.join('')}`)
}

/** Stills in rows, each with the time it shows. */
export function stillSheet(times: number[], across: number, { width, height }: { width: number; height: number }) {
  const rows = Math.ceil(times.length / across)
  const cells = times.map((ms, index) => {
    const [x, y] = [(index % across) * width, Math.floor(index / across) * height]
    const label = text(clock(ms), { x: width / 2, y: height / 2, size: height / 4 })
    return `<g transform="translate(${x} ${y})">${ground(String(ms), width, height)}${label}</g>`
  })
  return drawing(across * width, rows * height, cells.join(''))
}

/**
 * Cuts hours, minutes and seconds out of the UTC time: 90,000 ms gives "00:01:30".
 */
const clock = (ms: number) => new Date(ms).toISOString().slice(11, 19)

const drawing = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`

function ground(seed: string, width: number, height: number): string {
  // The remainder keeps the hue between 0 and 359. For "A", 7 * 31 + 65 gives 282.
  const hue = [...seed].reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) % 360, 7)
  return `<rect width="${width}" height="${height}" fill="hsl(${hue} 40% 32%)"/>`
}

function text(words: string, { x, y, size }: { x: number; y: number; size: number }): string {
  // Either character would break the markup if left as it is. "&" becomes "&#38;".
  const safe = words.replace(/[&<]/g, character => `&#${character.charCodeAt(0)};`)
  return `<text x="${x}" y="${y}" fill="#fff" font-family="sans-serif" font-size="${size}" text-anchor="middle" dominant-baseline="middle">${safe}</text>`
}

/**
 * Fills each line before it starts the next. A word longer than the limit gets a line of its own,
 * uncut.
 */
function linesOf(name: string, longest: number): string[] {
  const lines: string[] = []
  for (const word of name.split(' ')) {
    const last = lines.at(-1)
    if (last !== undefined && last.length + word.length < longest) lines[lines.length - 1] = `${last} ${word}`
    else lines.push(word)
  }
  return lines
}
