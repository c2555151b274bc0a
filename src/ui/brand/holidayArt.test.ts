/*
 * Holds the hand-written stroke lengths in `holidayArt` against the real lengths of their paths,
 * and pins how long four of the drawings take. `pathLength` does the measuring, by walking each
 * path command by command.
 */
import { expect, test } from 'vitest'
import { type HolidayDrawing, type HolidayKey, holidayArt } from './holidayArt'
import { drawingTimeMs } from './holidayTiming'

const drawings: [string, HolidayDrawing][] = Object.entries(holidayArt)

test.each(drawings)(
  '%s: every stroke can hide behind its dash, and the gap is not much longer',
  (_key, { strokes }) => {
    for (const { path, length } of strokes) {
      const drawn = pathLength(path)
      expect(length, path).toBeGreaterThanOrEqual(drawn)
      // For 'M30 50L30 60' the path measures 10, so a length of 11 passes and 12 does not.
      expect(length, path).toBeLessThan(drawn + 2)
    }
  },
)

test.each<[HolidayKey, number]>([
  ['christmas', 940],
  ['halloween', 1010],
  ['passover', 1080],
  ['hanukkah', 1500],
])('%s draws itself in %i ms', (key, lengthMs) => {
  expect(drawingTimeMs(holidayArt[key].strokes)).toBe(lengthMs)
})

type Point = [x: number, y: number]

/** The length of a path of absolute M, L, C, A and Z, walked in small steps. */
function pathLength(path: string): number {
  let length = 0
  // Where the current outline began; Z draws back to it.
  let start: Point = [0, 0]
  let here: Point = start
  const go = (to: Point) => {
    length += Math.hypot(to[0] - here[0], to[1] - here[1])
    here = to
  }
  for (const [, command = '', rest = ''] of path.matchAll(/([A-Z])([^A-Z]*)/g)) {
    // Reads one set of coordinates for each command, so a path has to repeat the letter for every
    // further segment.
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0] = rest
      .trim()
      .split(/[\s,]+/)
      .map(Number)
    if (command === 'M') here = start = [a, b]
    else if (command === 'L') go([a, b])
    else if (command === 'Z') go(start)
    else if (command === 'C') {
      const [x, y] = here
      for (let step = 1; step <= 100; step++) {
        const t = step / 100
        const at = (p0: number, p1: number, p2: number, p3: number) =>
          (1 - t) ** 3 * p0 + 3 * (1 - t) ** 2 * t * p1 + 3 * (1 - t) * t * t * p2 + t ** 3 * p3
        go([at(x, a, c, e), at(y, b, d, f)])
      }
    } else if (command === 'A') {
      // Circles only (`a` and `b` are the same radius): an arc is as long as its angle, `d` choosing the long way round.
      const chord = Math.hypot(f - here[0], g - here[1])
      // A chord of 16 on radius 8 gives asin(1) twice, half a circle, about 25.1 long. A radius
      // too small for its chord grows to half the chord, as SVG does.
      const angle = 2 * Math.asin(Math.min(1, chord / 2 / Math.max(a, chord / 2)))
      length += Math.max(a, chord / 2) * (d ? 2 * Math.PI - angle : angle)
      here = [f, g]
    } else throw new Error(`This path has a command that is not measured: ${command}`)
  }
  return length
}
