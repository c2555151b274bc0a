// Draws the logos of My Channels into src/assets/channel-logos/ and lists them in src/channels/logoImages.ts. Run it after
// changing one: node scripts/makeChannelLogos.mjs [slug …]
// They are seen from 52 to 150 pixels wide, on dark, on light and over a film, so each has a plain emblem, white letters
// and a soft dark edge around them.

import { execFileSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { register } from 'tsx/esm/api'
import { DECADES, LOGOS, MANNERS, OWN_ICONS } from './channelLogoArt.mjs'

// Hooks in the loader for TypeScript, so it has to run before the three imports below. They are
// awaited calls because static imports would be loaded ahead of this line.
register()
const { openBrowser } = await import('../test/driver/browser.ts')
const { CHANNEL_LOGOS } = await import('../src/channels/logos.ts')
const names = await import('../src/channels/names.ts')

/**
 * The baselines, sizes and widths inside draw() are plain pixels for a canvas of 256 by 192;
 * another size here needs them changed as well.
 */
const WIDTH = 256
const HEIGHT = 192
const root = new URL('../', import.meta.url)
const folder = new URL('src/assets/channel-logos/', root)

/** Words that stand small under what comes before them. */
const SMALL =
  /^(.+?) (TV|Network|Channel|Central|Movies?|Cinema|Flicks|Films|Screen|Zone|Classics|Vault|Hub|Prime|Boulevard|Spotlight|Lounge|Watch|Matinee|Episodes|Parade|Picture House|Throwback TV|Movie Vault|Hour)$/

/**
 * Finds a channel's written name by its slug. Each run of characters other than a to z becomes one
 * hyphen, and one at the end is dropped: "Movies & More!" gives "movies-more". Digits count as
 * separators, too. Of two names with the same slug the later one stays.
 */
const nameOf = new Map(
  [
    ...Object.values(names.GENRE_NAMES).flatMap(({ movie, series }) => [...movie, ...series]),
    ...Object.values(names.CLASSIC_NAMES).flat(),
    ...names.MARATHON_NAMES,
    ...Object.values(names.KIDS_GROUP_NAMES).flat(),
    ...Object.values(names.HOLIDAY_NAMES).flat(),
  ].map(name => [
    name
      .toLowerCase()
      .replace(/[^a-z]+/g, '-')
      .replace(/-$/, ''),
    name,
  ]),
)

/**
 * Turns the logos, grouped by manner, into one map by slug. A manner's settings come first, so the
 * logo's own icon and colours win over them.
 */
const art = new Map(
  Object.entries(LOGOS).flatMap(([manner, logos]) =>
    Object.entries(logos).map(([slug, [icon, from, to]]) => [slug, { ...MANNERS[manner], icon, from, to }]),
  ),
)

/** What the page draws: the emblem as a picture, and the words. */
async function drawingOf(slug) {
  // "movie-collection-mark-3" gives the pool "movie" and index 2, as slugs count from 1. Without
  // lines, draw() centres the emblem on the whole canvas.
  const [, pool, number] = /^(\w+)-collection-mark-(\d+)$/.exec(slug) ?? []
  if (pool) return { emblem: mark(pool, Number(number) - 1), emblemHeight: HEIGHT - 16, lines: [] }
  // "80s-movie-vault" splits into "80s" and "movie-vault"; the second part has to be a key of
  // GROUNDS, WORDS and ROOM.
  const [, decade, rest] = /^(\d+s)-(.+)$/.exec(slug) ?? []
  if (decade) return decadeDrawing(decade, rest)
  // A worded logo needs both an entry in the art and a name that yields its slug. If either is
  // absent the run ends here, before logoImages.ts is written.
  const logo = art.get(slug)
  const name = nameOf.get(slug)
  if (!logo || !name) throw new Error(`Nothing says how "${slug}" looks.`)
  // The first group takes as little as it can, so "Comedy Movie Vault" becomes "Comedy" over
  // "Movie Vault", not "Comedy Movie" over "Vault". A name that doesn't match stays whole on one
  // large line.
  const [, large = name, small] = SMALL.exec(name) ?? []
  return { emblem: await emblemOf(logo), emblemHeight: 116, letters: logo, lines: [large, small] }
}

/**
 * The gradient's id is fixed, and everything filled with url(#g) depends on this wrapper. Width
 * and height are four times the box, so 0 0 200 116 becomes 800 by 464; draw() takes the
 * proportions from them.
 */
const svg = (content, from, to, box = '0 0 100 100') =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box}" width="${box.split(' ')[2] * 4}" height="${box.split(' ')[3] * 4}"><defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs>${content}</svg>`

/**
 * Grounds in a box of 100 by 100, chosen by a manner's badge or by mark(). ICON_PLACE gives the
 * middle and size of the icon for some of them; the others use 50, 50 and 54.
 */
const BADGES = {
  circle: '<circle cx="50" cy="50" r="48" fill="url(#g)"/>',
  slab: '<path d="M20 6H98L80 94H2Z" fill="url(#g)"/>',
  arch: '<path d="M8 96V46a42 42 0 0 1 84 0v50Z" fill="url(#g)"/>',
  drop: '<path d="M50 2C62 24 94 40 92 64A42 36 0 0 1 8 64C6 40 38 24 50 2Z" fill="url(#g)"/>',
  ring: '<circle cx="50" cy="50" r="40" fill="url(#g)"/><ellipse cx="50" cy="50" rx="49" ry="17" transform="rotate(-24 50 50)" fill="none" stroke="#fff" stroke-width="3.5"/>',
  diamond: '<rect x="15" y="15" width="70" height="70" rx="6" transform="rotate(45 50 50)" fill="url(#g)"/>',
  cloud:
    '<path d="M50 3a24 24 0 0 1 22 13 24 24 0 0 1 20 38 24 24 0 0 1-22 35 25 25 0 0 1-40 0A24 24 0 0 1 8 54a24 24 0 0 1 20-38A24 24 0 0 1 50 3Z" fill="url(#g)"/>',
  house: '<path d="M50 3 97 40V88a9 9 0 0 1-9 9H12a9 9 0 0 1-9-9V40Z" stroke-linejoin="round" fill="url(#g)"/>',
  frame:
    '<rect x="4" y="12" width="92" height="76" rx="4" fill="url(#g)"/><path d="M4 28V12H24M76 12H96V28M96 72V88H76M24 88H4V72" fill="none" stroke="#fff" stroke-width="4"/>',
  flower: `<g fill="url(#g)">${[0, 60, 120].map(turn => `<ellipse cx="50" cy="50" rx="48" ry="27" transform="rotate(${turn} 50 50)"/>`).join('')}</g>`,
  shield: '<path d="M50 2 93 16V50C93 76 72 92 50 98 28 92 7 76 7 50V16Z" fill="url(#g)"/>',
  hexagon: '<path d="M50 2 92 26V74L50 98 8 74V26Z" fill="url(#g)"/>',
  badge:
    '<path d="M50 1 65 15 86 14 85 35 99 50 85 65 86 86 65 85 50 99 35 85 14 86 15 65 1 50 15 35 14 14 35 15Z" fill="url(#g)"/>',
  plate: '<path d="M18 6H82L96 22V78L82 94H18L4 78V22Z" fill="url(#g)"/>',
  screen:
    '<rect x="3" y="10" width="94" height="74" rx="12" fill="url(#g)"/><path d="M32 94H68" stroke="url(#g)" stroke-width="8" stroke-linecap="round"/>',
}
/** Where the icon sits in a badge that isn't even. */
const ICON_PLACE = {
  drop: [50, 60, 48],
  arch: [50, 54, 52],
  house: [50, 60, 50],
  screen: [50, 47, 50],
  ring: [50, 50, 46],
  diamond: [50, 50, 50],
  flower: [50, 50, 46],
  slab: [50, 50, 54],
}

/**
 * Icons of our own come before Lucide's and need the same form, a list of tag and attributes on a
 * grid of 24 by 24. In a drop (50, 60, 48) the scale is 2 and the shift 26 and 36, so the icon
 * covers 26 to 74 across and 36 to 84 down. The stroke grows with it, from 2.1 to 4.2.
 */
async function emblemOf({ badge, icon, from, to }) {
  const shapes = OWN_ICONS[icon] ?? (await import(`lucide/dist/esm/icons/${icon}.mjs`)).default
  const [x, y, size] = ICON_PLACE[badge] ?? [50, 50, 54]
  const scale = size / 24
  const drawn = shapes.map(([tag, attributes]) => `<${tag} ${written(attributes)}/>`).join('')
  const place = `translate(${x - size / 2} ${y - size / 2}) scale(${scale})`
  const line = 'fill="none" stroke="#fff" stroke-width="2.1" stroke-linecap="round" stroke-linejoin="round"'
  return svg(`${BADGES[badge]}<g transform="${place}" ${line}>${drawn}</g>`, from, to)
}

const written = attributes =>
  Object.entries(attributes)
    .filter(([name]) => name !== 'key')
    .map(([name, value]) => `${name}="${value}"`)
    .join(' ')

/** The four channels of a decade: a strip of film, a vault's door, a screen, and the stripes of another time. */
const GROUNDS = {
  movies: `<rect x="4" y="4" width="192" height="108" rx="10" fill="url(#g)"/><path d="M14 15H186M14 101H186" stroke="#fff" stroke-width="9" stroke-dasharray="11 12"/>`,
  'movie-vault':
    '<path d="M26 4H174L196 26V90L174 112H26L4 90V26Z" fill="url(#g)"/><path d="M31 14H169L186 31V85L169 102H31L14 85V31Z" fill="none" stroke="#fff" stroke-width="3"/><g fill="#fff"><circle cx="25" cy="58" r="4"/><circle cx="175" cy="58" r="4"/></g>',
  tv: '<path d="M76 2 100 20 124 2" fill="none" stroke="url(#g)" stroke-width="7" stroke-linecap="round"/><rect x="8" y="18" width="184" height="94" rx="24" fill="url(#g)"/><rect x="16" y="26" width="168" height="78" rx="17" fill="none" stroke="#fff" stroke-width="3"/>',
  'throwback-tv':
    '<ellipse cx="100" cy="58" rx="97" ry="55" fill="url(#g)"/><g fill="none" stroke="#fff" stroke-width="3.5"><path d="M24 88a97 55 0 0 0 152 0M38 28a97 55 0 0 1 124 0"/></g>',
}
const WORDS = { movies: 'Movies', 'movie-vault': 'Movie Vault', tv: 'TV', 'throwback-tv': 'Throwback TV' }

/**
 * The widest that a decade's digits may be on each ground, in pixels of the canvas; draw() shrinks
 * them until they fit.
 */
const ROOM = { movies: 168, 'movie-vault': 138, tv: 150, 'throwback-tv': 146 }

/**
 * The ground is 116 units high, drawn 120 pixels high from 3 pixels below the top. Its middle at
 * 58 thus lands on 58 × 120 / 116 + 3 = 63. The television's case has its middle at 65, below the
 * aerial, which gives 70.
 */
function decadeDrawing(decade, kind) {
  const [from, to, font] = DECADES[decade]
  return {
    emblem: svg(GROUNDS[kind], from, to, '0 0 200 116'),
    emblemHeight: 120,
    digits: { text: decade, font, middle: kind === 'tv' ? 70 : 63, room: ROOM[kind] },
    letters: { font: 'FigtreeLight-SemiBold', caps: true, spacing: 0.16, most: 26 },
    lines: [WORDS[kind]],
  }
}

/**
 * Drawn with the white strokes that mark() sets on the group around them. The position in this
 * list decides which mark gets which figure, so add at the end with care: even the length changes
 * the marks that wrap around.
 */
const FIGURES = [
  '<circle cx="50" cy="50" r="30"/><circle cx="50" cy="50" r="18"/><circle cx="50" cy="50" r="6"/>',
  '<path d="M50 20V80M20 50H80M29 29 71 71M71 29 29 71"/>',
  '<path d="M20 50a30 30 0 0 1 30-30V50ZM80 50a30 30 0 0 1-30 30V50Z" fill="#fff"/>',
  '<path d="M24 62 62 24M24 78 78 24M40 78 78 40"/>',
  '<path d="M22 22H50V50H22ZM50 50H78V78H50Z" fill="#fff"/>',
  '<path d="M18 40q8-14 16 0t16 0 16 0 16 0M18 60q8-14 16 0t16 0 16 0 16 0"/>',
  '<path d="M50 50C30 34 40 20 50 18 60 20 70 34 50 50ZM50 50C70 66 60 80 50 82 40 80 30 66 50 50ZM50 50C66 30 80 40 82 50 80 60 66 70 50 50ZM50 50C34 70 20 60 18 50 20 40 34 30 50 50Z" fill="#fff"/>',
  '<path d="M50 18 58 42 82 50 58 58 50 82 42 58 18 50 42 42Z" fill="#fff"/>',
  '<path d="M50 50a6 6 0 0 1 12 0 14 14 0 0 1-26 6 20 20 0 0 1 34-22 28 28 0 0 1 4 34"/>',
  '<path d="M24 20H76L24 80H76Z" fill="#fff"/>',
  '<path d="M24 46 50 24 76 46M24 62 50 40 76 62M24 78 50 56 76 78"/>',
  '<g fill="#fff" stroke="none"><circle cx="28" cy="28" r="6"/><circle cx="50" cy="28" r="6"/><circle cx="72" cy="28" r="6"/><circle cx="28" cy="50" r="6"/><circle cx="50" cy="50" r="10"/><circle cx="72" cy="50" r="6"/><circle cx="28" cy="72" r="6"/><circle cx="50" cy="72" r="6"/><circle cx="72" cy="72" r="6"/></g>',
  '<path d="M20 46a30 30 0 0 1 60 0ZM20 56a30 30 0 0 0 60 0Z" fill="#fff"/>',
  '<rect x="20" y="20" width="38" height="38"/><rect x="42" y="42" width="38" height="38"/>',
  '<path d="M50 18 78 34V66L50 82 22 66V34ZM50 18V50M78 66 50 50M22 66 50 50"/>',
  '<path d="M50 50V18a20 20 0 0 1 20 20ZM50 50H82a20 20 0 0 1-20 20ZM50 50V82a20 20 0 0 1-20-20ZM50 50H18a20 20 0 0 1 20-20Z" fill="#fff"/>',
  '<path d="M18 70a32 32 0 0 1 64 0M30 70a20 20 0 0 1 40 0M42 70a8 8 0 0 1 16 0"/>',
  '<path d="M20 80V62H38V44H56V26H80V80Z" fill="#fff"/>',
  '<path d="M50 50C40 32 20 34 20 50S40 68 50 50 80 34 80 50 60 68 50 50Z"/>',
  '<path d="M50 18C30 34 30 66 50 82 70 66 70 34 50 18ZM18 50H82"/>',
]

/** A figure without words, for channels whose name has no logo. Its ground tells the pools apart. */
function mark(pool, index) {
  // A pool needs an entry in this table and in the two below it, for its figures and its hue.
  const ground = { movie: 'circle', tv: 'screen', curated: 'hexagon' }[pool]
  // Shifts the figures, so that the same number looks different in each pool: the first mark shows
  // figure 0 for movies, 9 for TV and 5 for curated.
  const offset = { movie: 0, tv: 9, curated: 5 }[pool]
  // Steps of 137.5 degrees, the golden angle, keep neighbouring marks far apart in colour: movies
  // go 10, 147.5, 285, then 422.5, which wraps to 62.5.
  const hue = (index * 137.5 + { movie: 10, tv: 75, curated: 200 }[pool]) % 360
  const figure = FIGURES[(index + offset) % FIGURES.length]
  const line = 'fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"'
  // Shrinks the figure about the ground's middle: 10 + 0.8 × 50 = 50 both ways, while the screen's
  // middle lies at 50 across and 10 + 0.74 × 50 = 47 down.
  const shrunk = `translate(${pool === 'tv' ? '13 10' : '10 10'}) scale(${pool === 'tv' ? 0.74 : 0.8})`
  const [from, to] = [`hsl(${hue} 85% 66%)`, `hsl(${hue + 45} 70% 34%)`]
  return svg(`${BADGES[ground]}<g transform="${shrunk}" ${line}>${figure}</g>`, from, to)
}

/** Runs in the page. */
async function draw({ drawing, width, height }) {
  // Nothing from this module is within reach in the page. Whatever the drawing needs must come in
  // through the argument or be defined inside this function.
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  // Sets the shadow for all that is drawn after it, until the next call. It has no offset, so it
  // spreads evenly around a shape; a strength of 0 turns it off.
  const dark = (blur, strength) => Object.assign(pen, { shadowBlur: blur, shadowColor: `rgb(12 10 9 / ${strength})` })
  const { emblem, emblemHeight, digits, letters, lines } = drawing

  const picture = new Image()
  // Without the encoding, the # of a colour or of url(#g) would cut the address short.
  picture.src = `data:image/svg+xml;utf8,${encodeURIComponent(emblem)}`
  // The picture has neither its size nor anything to draw until it is decoded.
  await picture.decode()
  const wide = (emblemHeight * picture.width) / picture.height
  dark(5, 0.45)
  // Above words the emblem starts 3 pixels from the top, so one of 116 ends at 119. Alone it is
  // centred: (192 - 176) / 2 = 8.
  pen.drawImage(picture, (width - wide) / 2, lines.length > 0 ? 3 : (height - emblemHeight) / 2, wide, emblemHeight)

  if (digits) {
    let size = 82
    // The size falls before it is first used, so 81 is the largest tried.
    do pen.font = `${--size}px "${digits.font}"`
    while (pen.measureText(digits.text).width > digits.room)
    // Centres the digits by their visible shape rather than by the font's line. With 60 above the
    // baseline, 0 below and a middle of 63, the baseline is 93 and the digits reach from 33 to 93.
    const { actualBoundingBoxAscent: above, actualBoundingBoxDescent: below } = pen.measureText(digits.text)
    Object.assign(pen, { textAlign: 'center', fillStyle: '#fff' })
    dark(4, 0.4)
    pen.fillText(digits.text, width / 2, digits.middle + (above - below) / 2)
  }

  const [large, small] = lines
  // A lone line sits lower and may be larger than one with small words beneath it. A decade's
  // letters bring their own limit of 26.
  if (large) write(large, letters, small ? 156 : 168, letters.most ?? (small ? 44 : 50), 244)
  if (small) write(small, { font: 'FigtreeLight-SemiBold', caps: true, spacing: 0.28 }, 183, 19, 220)

  function write(words, { font, caps, slant = 0, spacing = 0, dance = 0, thin }, baseline, most, room) {
    const text = caps ? words.toUpperCase() : words
    let size = most
    // Leaves the pen at the current size and spacing besides measuring, and the drawing below
    // relies on that. The spacing after the last letter is taken off, or the words would sit left
    // of the middle.
    const measured = () => {
      pen.font = `${size}px "${font}"`
      pen.letterSpacing = `${size * spacing}px`
      return pen.measureText(text).width - size * spacing
    }
    while (measured() > room) size -= 0.5
    // The digits leave the alignment at the centre; the letters are placed from the left.
    const start = (width - measured()) / 2
    Object.assign(pen, { textAlign: 'left', lineJoin: 'round', lineWidth: size / 9 })
    // All edges are drawn before any letter is filled, so that no letter's dark edge lies over its
    // neighbour.
    for (const isEdge of [true, false]) {
      dark(isEdge ? 5 : 0, isEdge ? 0.7 : 0)
      for (let at = 0; at < text.length; at++) {
        // Each letter is drawn by itself, with its origin on the baseline at its own middle, so
        // that it slants and turns in place.
        const x = start + pen.measureText(text.slice(0, at)).width
        const half = pen.measureText(text[at]).width / 2
        pen.save()
        pen.translate(x + half, baseline)
        // Heights above the baseline are negative here, so a positive slant leans the tops to the
        // right.
        pen.transform(1, 0, -slant, 1, 0, 0)
        // The factor runs -2, 0, 2, -1, 1 and repeats. It depends on the position alone, so edge
        // and filling turn alike and every run draws the same.
        pen.rotate((((at * 7) % 5) - 2) * dance * 0.009)
        pen.fillStyle = '#fff'
        pen.strokeStyle = 'rgb(12 10 9 / 0.62)'
        if (isEdge) pen.strokeText(text[at], -half, ((at % 2) - 0.5) * dance * 0.4)
        else pen.fillText(text[at], -half, ((at % 2) - 0.5) * dance * 0.4)
        // Thickens a thin font with a white line, 1 pixel wide at size 36. The restore below
        // brings back the wider dark edge.
        if (thin && !isEdge) {
          Object.assign(pen, { strokeStyle: '#fff', lineWidth: size / 36 })
          pen.strokeText(text[at], -half, 0)
        }
        pen.restore()
      }
    }
  }

  const file = await canvas.convertToBlob({ type: 'image/webp', quality: 0.86 })
  // Plain numbers leave the page; Buffer.from makes bytes of them again before they are written.
  return [...new Uint8Array(await file.arrayBuffer())]
}

const fontFaces = readdirSync(new URL('src/assets/fonts/', root))
  .filter(file => file.endsWith('.ttf'))
  .map(file => {
    // The fonts travel inside the page's style, so it needs no access to files. The family is the
    // file's name without its ending, such as "FigtreeLight-SemiBold", and a font in the art has
    // to be written the same way.
    const data = readFileSync(new URL(`src/assets/fonts/${file}`, root)).toString('base64')
    return `@font-face { font-family: "${file.replace('.ttf', '')}"; src: url(data:font/ttf;base64,${data}); font-feature-settings: "lnum" }`
  })

const asked = process.argv.slice(2)
const slugs = asked.length > 0 ? asked : CHANNEL_LOGOS
// Only a full run empties the folder, which also removes logos that are no longer listed. With
// slugs given, the other files stay.
if (asked.length === 0) rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
const browser = await openBrowser()
const page = await browser.newPage()
await page.setContent(`<style>${fontFaces.join('')}</style>`)
// A browser loads a font only once something uses it. Unloaded, the words would be measured and
// drawn in a substitute.
await page.evaluate(() => Promise.all([...document.fonts].map(face => face.load())))
let bytes = 0
for (const slug of slugs) {
  // The drawing is put together here in Node, where icons can be imported, and painted in the
  // page.
  const file = await page.evaluate(draw, { drawing: await drawingOf(slug), width: WIDTH, height: HEIGHT })
  writeFileSync(new URL(`${slug}.webp`, folder), Buffer.from(file))
  bytes += file.length
}
await browser.close()
console.log(`${slugs.length} logos, ${(bytes / 1e6).toFixed(2)} MB`)

/**
 * The underscore in front allows slugs that begin with a digit: "80s-movies" becomes _80s_movies.
 */
const variable = slug => `_${slug.replaceAll('-', '_')}`
// Lists every channel logo even when only some were drawn. The imports are sorted on a copy, since
// sorting CHANNEL_LOGOS itself would lose the order in which the logos are offered.
writeFileSync(
  new URL('src/channels/logoImages.ts', root),
  `// Made by scripts/makeChannelLogos.mjs.

import type { ImageSourcePropType } from 'react-native'
${[...CHANNEL_LOGOS]
  .sort()
  .map(slug => `import ${variable(slug)} from '../assets/channel-logos/${slug}.webp'`)
  .join('\n')}

/** The packaged logos by slug, in the order in which they are offered. */
export const CHANNEL_LOGO_IMAGES: Readonly<Record<string, ImageSourcePropType>> = {
${CHANNEL_LOGOS.map(slug => `  '${slug}': ${variable(slug)},`).join('\n')}
}
`,
)
// Brings the generated file into the project's format; if the check fails, so does this script,
// with the file already written.
execFileSync('npx', ['biome', 'check', '--write', 'src/channels/logoImages.ts'], { cwd: root, stdio: 'inherit' })
