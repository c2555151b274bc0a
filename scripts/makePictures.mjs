// Draws the packaged pictures of src/assets/images/. Run it after changing one: node scripts/makePictures.mjs
// All but the texture and the static are masks: white, with the shape in their transparency, tinted by the screen that shows them.

import { mkdirSync, writeFileSync } from 'node:fs'
import { crc32, deflateSync } from 'node:zlib'

const folder = new URL('../src/assets/images/', import.meta.url)
mkdirSync(folder, { recursive: true })

// The room left of and below a backdrop carries the text, whose lines reach past the middle; its upper right stays clear
// for the picture.
draw('stage-scrim', 480, 270, (x, y) => {
  const left = 0.94 * fall((x - 0.2) / 0.75)
  const bottom = fall((1 - y) / 0.62)
  const top = 0.42 * fall(y / 0.42)
  return mask(over(over(left, bottom), top), 2)
})
draw('scrim-bottom', 8, 256, (_x, y) => mask(0.92 * fall(1 - y)))
draw('scrim-top', 8, 256, (_x, y) => mask(0.85 * fall(y)))
// The foot holds up to three lines of a title, the head stays untouched.
draw('card-scrim', 8, 256, (_x, y) => mask(0.94 * fall((1 - y) / 0.78)))
draw('glow', 360, 250, (x, y) => {
  const distance = Math.hypot(x - 0.5, y - 0.5) * 2
  // A glow is laid on at a sixth of its strength, where 8 bits would show as rings: grain hides them.
  return mask(fall(distance) ** 1.15, 4)
})
// Rows of dots like a jersey's mesh, lit from both upper corners, over a shade that lifts the teams' logos.
draw('matchup-texture', 800, 314, (x, y) => {
  const [px, py] = [x * 800, y * 314]
  const row = Math.round(py / 9)
  const column = Math.round(px / 10.4 - (row % 2) / 2) + (row % 2) / 2
  const dot = clamp(3.1 - Math.hypot(px - column * 10.4, py - row * 9))
  const light = 0.05 + 0.15 * fall(Math.min(x, 1 - x) / 0.42) * fall(y / 0.95)
  const shade = 0.26 * fall((1 - y) / 0.6)
  const alpha = over(dot * light, shade)
  return { white: (dot * light) / alpha || 0, alpha }
})

// What an old television shows where no channel is. Four greys and a small picture are enough: it is stretched and shaken.
const snow = seeded('snow')
draw('../channel-static', 416, 234, (_x, y) => {
  const line = 0.9 + 0.1 * Math.sin(y * 190)
  return { white: [0.06, 0.16, 0.34, 0.62][Math.floor(snow() * 4)] * line, alpha: 1 }
})

/** 1 at 0, 0 from 1 on, without an edge at either end. */
function fall(distance) {
  const near = 1 - clamp(distance)
  return near * near * (3 - 2 * near)
}

function over(a, b) {
  return 1 - (1 - a) * (1 - b)
}

function clamp(value) {
  return Math.min(1, Math.max(0, value))
}

function mask(alpha, grain = 0) {
  return { white: 1, alpha, grain }
}

/** Writes a PNG of grey and alpha. `paint` takes the middle of each pixel as shares of the width and height. */
function draw(name, width, height, paint) {
  const random = seeded(name)
  const rows = Buffer.alloc(height * (1 + width * 2))
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const { white, alpha, grain = 0 } = paint((x + 0.5) / width, (y + 0.5) / height)
      const noise = (random() + random() - 1) * grain * Math.min(1, alpha * 8, (1 - alpha) * 8)
      const at = y * (1 + width * 2) + 1 + x * 2
      rows[at] = Math.round(white * 255)
      rows[at + 1] = Math.round(clamp(alpha + noise / 255) * 255)
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // 8 bits a channel, grey with alpha.
  header.set([8, 4, 0, 0, 0], 8)
  const png = Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ])
  writeFileSync(new URL(`${name}.png`, folder), png)
  console.log(`${name}.png ${width}×${height}, ${png.length} bytes`)
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const framed = Buffer.alloc(body.length + 8)
  framed.writeUInt32BE(data.length, 0)
  body.copy(framed, 4)
  framed.writeUInt32BE(crc32(body), body.length + 4)
  return framed
}

/** The same grain at every run, so that an unchanged picture stays unchanged in the repository. */
function seeded(name) {
  let state = crc32(Buffer.from(name))
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}
