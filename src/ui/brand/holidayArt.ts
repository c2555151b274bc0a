// The holiday drawings: a few strokes each, on a grid 60 high, plain enough to be told apart from the sofa.

export type HolidayStroke = {
  /**
   * Chooses more than the colour: `HolidayIcon` paints ember in the brand's accent with round ends
   * and joins, and ivory in the theme's ivory with flat ends and sharp corners. Each tone counts
   * its own `order`, so both start at 0.
   */
  readonly tone: 'ivory' | 'ember'
  /** Its turn within its tone when the icon draws itself on. */
  readonly order: number
  /** At least as long as the path, so that a dash offset of this length hides it. */
  readonly length: number
  /**
   * Absolute M, L, C, A and Z only, with circular arcs, because the test that measures the paths
   * knows no others. It is also the stroke's React key, so no two strokes of one drawing may have
   * the same path.
   */
  readonly path: string
  /**
   * Drawn 3 grid units wide where other strokes have 4.5.
   */
  readonly thin?: boolean
  /** Dashed; fades in instead of drawing itself. */
  readonly dash?: boolean
}
/**
 * `width` is in grid units without the margin; the height is 60 for every drawing. `HolidayIcon`
 * adds 3 on each side, so a drawing 72 wide has a box of 78 by 66 and, shown 40 high, takes 40 *
 * 78 / 66, about 47.3, across.
 */
export type HolidayDrawing = { readonly width: number; readonly strokes: readonly HolidayStroke[] }
/**
 * Follows the table, so a new entry becomes a valid key by itself. `BrandMark` splits its list of
 * keys at spaces, so a key must not contain one.
 */
export type HolidayKey = keyof typeof holidayArt

/**
 * Strokes paint in the order listed, later ones on top, while `order` only sets their turn in the
 * arrival. Strokes of one tone with the same `order` share a turn: the candles' flames in
 * `hanukkah` count from 0 to 8, the middle one first and then left to right. Lengths are rounded
 * up and must stay less than 2 above the measured path. A ray such as 'M37 23L45 23M49 23L53 23'
 * counts 8 + 4 = 12, without the jump between its parts, and is given 13. After changing a path,
 * measure its length again.
 */
export const holidayArt = {
  halloween: drawing(60, [
    ivory(
      0,
      162,
      'M30 18C24 13 14 14 8 21C1 30 1 44 9 52C15 57 23 58 30 55C37 58 45 57 51 52C59 44 59 30 52 21C46 14 36 13 30 18Z',
    ),
    ivory(1, 21, 'M30 18C29 10 32 4 40 4'),
    ember(0, 22, 'M16.5 34L20 28L23.5 34Z'),
    ember(0, 22, 'M36.5 34L40 28L43.5 34Z'),
    ember(1, 32, 'M16 43C23 50 37 50 44 43'),
  ]),
  christmas: drawing(60, [
    ivory(0, 144, 'M30 17L43 32L37 32L52 50L8 50L23 32L17 32Z'),
    ivory(1, 11, 'M30 50L30 60'),
    ember(0, 10, 'M30 0.5L30 9.5'),
    ember(0, 10, 'M25.5 5L34.5 5'),
  ]),
  hanukkah: drawing(72, [
    ivory(0, 45, 'M36 10L36 54'),
    ivory(0, 29, 'M22 54.5L50 54.5'),
    ivory(0, 6, 'M24.25 54.5L24.25 60'),
    ivory(0, 6, 'M47.75 54.5L47.75 60'),
    ivory(1, 26, 'M28 15A8 8 0 0 0 44 15'),
    ivory(1, 51, 'M20 15A16 16 0 0 0 52 15'),
    ivory(1, 76, 'M12 15A24 24 0 0 0 60 15'),
    ivory(1, 102, 'M4 15A32 32 0 0 0 68 15'),
    ember(0, 4, 'M36 1L36 4'),
    ember(1, 4, 'M4 6L4 9'),
    ember(2, 4, 'M12 6L12 9'),
    ember(3, 4, 'M20 6L20 9'),
    ember(4, 4, 'M28 6L28 9'),
    ember(5, 4, 'M44 6L44 9'),
    ember(6, 4, 'M52 6L52 9'),
    ember(7, 4, 'M60 6L60 9'),
    ember(8, 4, 'M68 6L68 9'),
  ]),
  'new-years': drawing(60, [
    // Each ray ends in a spark of its own: eight whole ones look like a loading wheel.
    ivory(0, 13, 'M37 23L45 23M49 23L53 23'),
    ivory(0, 13, 'M25.1 27.9L19.4 33.6M16.6 36.4L13.7 39.3'),
    ivory(0, 13, 'M30 16L30 8M30 4L30 0'),
    ivory(1, 13, 'M34.9 27.9L40.6 33.6M43.4 36.4L46.3 39.3'),
    ivory(1, 13, 'M23 23L15 23M11 23L7 23'),
    ivory(1, 13, 'M34.9 18.1L40.6 12.4M43.4 9.6L46.3 6.7'),
    ivory(2, 13, 'M30 30L30 38M30 42L30 46'),
    ivory(2, 13, 'M25.1 18.1L19.4 12.4M16.6 9.6L13.7 6.7'),
    ember(0, 14, 'M21 60C26 58 29 55 30 51'),
  ]),
  valentines: drawing(60, [
    ivory(
      0,
      151,
      'M30 55C14 43 7 35 7 24C7 15 13 9 20 9C25 9 28 12 30 16C32 12 35 9 40 9C47 9 53 15 53 24C53 35 46 43 30 55Z',
    ),
    ember(0, 68, 'M2 48L58 12'),
    ember(0, 24, 'M47 10L58 12L55 23'),
  ]),
  'lunar-new-year': drawing(60, [
    ivory(0, 8, 'M30 0L30 7'),
    ivory(0, 23, 'M19 7L41 7'),
    ivory(0, 23, 'M19 43L41 43'),
    ivory(1, 138, 'M30 10C47 10 57 16 57 25C57 34 47 40 30 40C13 40 3 34 3 25C3 16 13 10 30 10Z'),
    ivory(2, 87, 'M30 10C38 10 42 17 42 25C42 33 38 40 30 40C22 40 18 33 18 25C18 17 22 10 30 10Z', { thin: true }),
    ember(0, 10, 'M30 50L30 59'),
    ember(0, 12, 'M24.5 50L35.5 50'),
  ]),
  ramadan: drawing(60, [
    ivory(0, 181, 'M31 5A26 26 0 1 0 55 40A21 21 0 0 1 31 5Z'),
    ember(0, 21, 'M48 6L48 26'),
    ember(0, 17, 'M40 16L56 16'),
  ]),
  eid: drawing(66, [
    ivory(0, 109, 'M16 58L16 38L50 38L50 58Z'),
    ivory(1, 59, 'M19 38C14 28 28 24 33 15C38 24 52 28 47 38'),
    ivory(2, 41, 'M5 60L5 20'),
    ivory(2, 41, 'M61 60L61 20'),
    ivory(2, 31, 'M28 58L28 52C28 48 31 47 33 45C35 47 38 48 38 52L38 58'),
    ember(0, 21, 'M34 0A4.6 4.6 0 1 0 37.5 7'),
  ]),
  'st-patricks': drawing(60, [
    ivory(0, 87, 'M30 30C25 25 17.5 20 17.5 12.5C17.5 3 29 1 30 9.5C31 1 42.5 3 42.5 12.5C42.5 20 35 25 30 30Z'),
    ivory(
      1,
      87,
      'M30 30C26.8 36.3 24.4 45 17.2 47.3C8.2 50.2 2.7 39.9 10.5 36.3C2.1 38 0.5 26.5 9.5 23.5C16.6 21.2 23.7 26.8 30 30Z',
    ),
    ivory(
      2,
      87,
      'M30 30C36.3 26.8 43.4 21.2 50.5 23.5C59.5 26.5 57.9 38 49.5 36.3C57.3 39.9 51.8 50.2 42.8 47.3C35.6 45 33.2 36.3 30 30Z',
    ),
    ember(0, 27, 'M30 34C30 44 31 52 38 58'),
  ]),
  easter: drawing(60, [
    ivory(0, 162, 'M30 2C43 2 53 22 53 36C53 50 43 58 30 58C17 58 7 50 7 36C7 22 17 2 30 2Z'),
    ember(0, 67, 'M11 39L18 30L24 39L30 30L36 39L42 30L49 39'),
  ]),
  passover: drawing(60, [
    ivory(0, 198, 'M7 7L55 4L53 55L5 57Z'),
    ember(0, 35, 'M14 19L48 17', { dash: true }),
    ember(1, 35, 'M13 31L47 29.5', { dash: true }),
    ember(2, 35, 'M12.5 43L46.5 42', { dash: true }),
  ]),
  'mothers-day': drawing(60, [
    ivory(0, 28, 'M30 33L30 60'),
    ivory(0, 60, 'M30 57C19 56 12 49 11 38C22 40 29 47 30 57Z'),
    ember(0, 121, 'M16 3L24 11L30 2L36 11L44 3C48 18 44 32 30 32C16 32 12 18 16 3Z'),
    ember(0, 9, 'M30 17L30 25'),
  ]),
  'victoria-day': drawing(60, [ivory(0, 188, 'M9 43L4 14L18 27L30 6L42 27L56 14L51 43Z'), ember(0, 43, 'M9 54L51 54')]),
  'fathers-day': drawing(60, [
    ivory(0, 126, 'M3 40L3 19L20 4L30 20L40 4L57 19L57 40'),
    ember(0, 26, 'M26 25L34 25L32.5 31L27.5 31Z'),
    ember(0, 59, 'M27.5 35L23 51L30 58L37 51L32.5 35Z'),
  ]),
  'canada-day': drawing(60, [
    ivory(0, 19, 'M30 42L30 60'),
    ember(
      0,
      209,
      'M30 2L35 11L41 8L39 21L46 14L48 19L56 17L53 26L57 29L44 39L45 43L30 41L15 43L16 39L3 29L7 26L4 17L12 19L14 14L21 21L19 8L25 11Z',
    ),
  ]),
  'fourth-of-july': drawing(60, [
    ivory(0, 59, 'M7 2L7 60'),
    ivory(1, 131, 'M7 6C22 -1 34 14 55 6L55 38C34 46 22 31 7 38'),
    ember(0, 38, 'M13 15C24 12 35 22 49 17'),
    ember(0, 38, 'M13 26C24 23 35 33 49 28'),
  ]),
  'rosh-hashanah': drawing(60, [
    ivory(
      0,
      151,
      'M30 20C25 15 6 14 6 33C6 47 15 58 23 58C26 58 28 56.5 30 56.5C32 56.5 34 58 37 58C45 58 54 47 54 33C54 14 35 15 30 20Z',
    ),
    ivory(1, 19, 'M30 20C30 13 28 8 24 4'),
    ember(0, 44, 'M32 13C32 5 38 1 47 2C47 10 41 14 32 13Z'),
  ]),
  thanksgiving: drawing(60, [
    ivory(0, 61, 'M30 33A9.5 9.5 0 1 1 30 52A9.5 9.5 0 1 1 30 33Z'),
    ivory(1, 32, 'M30 23A5 5 0 1 1 30 33A5 5 0 1 1 30 23Z'),
    ivory(2, 10, 'M26 51L24 60'),
    ivory(2, 10, 'M34 51L36 60'),
    ember(
      0,
      138,
      'M6.8 39.2A6 6 0 0 1 6.8 26.8A6 6 0 0 1 13 16A6 6 0 0 1 23.8 9.8A6 6 0 0 1 36.2 9.8A6 6 0 0 1 47 16A6 6 0 0 1 53.2 26.8A6 6 0 0 1 53.2 39.2',
    ),
    ember(0, 71, 'M14 39A17.5 17.5 0 1 1 46 39'),
  ]),
  diwali: drawing(60, [
    ivory(0, 103, 'M45 37L5 37C7 49 16 57 28 57C38 57 47 53 52.4 44.3'),
    ivory(1, 33, 'M44 37C50 37 54 34 57.5 30C57 36 55 40.5 52 45'),
    ember(
      0,
      79,
      'M47 1C55 9 57 13 57 18C57 24 53 28 48 28C43 28 39 24 39 18.5C39 15 41 12.5 42.5 10C44 11.5 45 13 45.5 14.5C48 11 48.5 6 47 1Z',
    ),
  ]),
} as const satisfies Record<string, HolidayDrawing>

/**
 * What a stroke may add to the three values that each one needs.
 */
type Options = Pick<HolidayStroke, 'thin' | 'dash'>

/**
 * This and the two helpers below have to stay function declarations: the table above calls them
 * while the module loads, and only hoisting makes them available by then. The declared return type
 * gives every entry the same shape, whichever strokes it holds.
 */
function drawing(width: number, strokes: readonly HolidayStroke[]): HolidayDrawing {
  return { width, strokes }
}

/**
 * `order` comes before `length`, and both are plain numbers, so the compiler accepts them swapped.
 */
function ivory(order: number, length: number, path: string, options?: Options): HolidayStroke {
  // Without options the spread adds nothing, and `thin` and `dash` are absent rather than false.
  return { tone: 'ivory', order, length, path, ...options }
}

/**
 * The dashed strokes in the table are all ember, the three lines in `passover`. A dash takes away
 * the round ends that this tone otherwise has, and its `length` is still checked by the test
 * although the stroke fades in.
 */
function ember(order: number, length: number, path: string, options?: Options): HolidayStroke {
  return { tone: 'ember', order, length, path, ...options }
}
