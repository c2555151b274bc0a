// The app's symbols as line drawings on a grid of 24 by 24.

import audioLines from 'lucide/dist/esm/icons/audio-lines.mjs'
import calendar from 'lucide/dist/esm/icons/calendar.mjs'
import captions from 'lucide/dist/esm/icons/captions.mjs'
import check from 'lucide/dist/esm/icons/check.mjs'
import chevronLeft from 'lucide/dist/esm/icons/chevron-left.mjs'
import chevronRight from 'lucide/dist/esm/icons/chevron-right.mjs'
import info from 'lucide/dist/esm/icons/info.mjs'
import listVideo from 'lucide/dist/esm/icons/list-video.mjs'
import lock from 'lucide/dist/esm/icons/lock.mjs'
import maximize from 'lucide/dist/esm/icons/maximize-2.mjs'
import monitor from 'lucide/dist/esm/icons/monitor.mjs'
import play from 'lucide/dist/esm/icons/play.mjs'
import plus from 'lucide/dist/esm/icons/plus.mjs'
import clockBack from 'lucide/dist/esm/icons/rotate-ccw-clock.mjs'
import server from 'lucide/dist/esm/icons/server.mjs'
import skipBack from 'lucide/dist/esm/icons/skip-back.mjs'
import skipForward from 'lucide/dist/esm/icons/skip-forward.mjs'
import sliders from 'lucide/dist/esm/icons/sliders-vertical.mjs'
import trophy from 'lucide/dist/esm/icons/trophy.mjs'
import tv from 'lucide/dist/esm/icons/tv.mjs'

/**
 * Two kinds are enough for whoever draws these: circles and lines are turned into paths before
 * they get here.
 */
export type IconShape =
  { kind: 'path'; d: string } | { kind: 'rect'; x: number; y: number; width: number; height: number; radius: number }

export type IconDrawing = {
  shapes: readonly IconShape[]
  /** Grid units to the right: a triangle centred by its box looks too far left. */
  nudge?: number
}

/**
 * Built while the module loads, by helpers declared further down. That works because function
 * declarations are hoisted; as constants they would not be ready yet. `satisfies` checks each
 * entry but keeps the exact keys, from which IconName is made.
 */
export const ICONS = {
  play: { shapes: drawn(play), nudge: 1.5 },
  pause: { shapes: [rect(6, 3, 4, 18, 1), rect(14, 3, 4, 18, 1)] },
  'skip-back': { shapes: drawn(skipBack) },
  'skip-forward': { shapes: drawn(skipForward) },
  channels: { shapes: drawn(listVideo) },
  audio: { shapes: drawn(audioLines) },
  captions: { shapes: drawn(captions) },
  'catch-up': { shapes: drawn(clockBack) },
  check: { shapes: drawn(check) },
  lock: { shapes: drawn(lock) },
  heart: {
    shapes: [
      path(
        'M12 20.5C9.1 18.2 2.4 14.1 2.4 9.3C2.4 6.6 4.5 4.5 7.1 4.5C9.2 4.5 11 5.7 12 7.4C13 5.7 14.8 4.5 16.9 4.5C19.5 4.5 21.6 6.6 21.6 9.3C21.6 14.1 14.9 18.2 12 20.5Z',
      ),
    ],
  },
  multiview: {
    shapes: [rect(3, 3, 7, 7, 1.5), rect(14, 3, 7, 7, 1.5), rect(3, 14, 7, 7, 1.5), rect(14, 14, 7, 7, 1.5)],
  },
  'layout-hero': { shapes: [rect(3, 4, 11, 16, 1.5), rect(17, 4, 4, 6.5, 1), rect(17, 13.5, 4, 6.5, 1)] },
  plus: { shapes: drawn(plus) },
  expand: { shapes: drawn(maximize) },
  record: { shapes: [circle(12, 12, 10), circle(12, 12, 4)] },
  'chevron-right': { shapes: drawn(chevronRight) },
  'chevron-left': { shapes: drawn(chevronLeft) },
  tv: { shapes: drawn(tv) },
  server: { shapes: drawn(server) },
  sliders: { shapes: drawn(sliders) },
  calendar: { shapes: drawn(calendar) },
  trophy: { shapes: drawn(trophy) },
  monitor: { shapes: drawn(monitor) },
  info: { shapes: drawn(info) },
} as const satisfies Record<string, IconDrawing>

/**
 * Follows the table, so a new entry there is a valid name at once and a removed one fails to
 * compile where it is still used.
 */
export type IconName = keyof typeof ICONS

function path(d: string): IconShape {
  return { kind: 'path', d }
}

/**
 * x and y are the top left corner. The bars of `pause` span 6 to 10 and 14 to 18, which centres
 * the pair on 12.
 */
function rect(x: number, y: number, width: number, height: number, radius: number): IconShape {
  return { kind: 'rect', x, y, width, height, radius }
}

/**
 * Here x and y are the centre. The path starts at the leftmost point and goes round in two half
 * circles, because an arc that ends where it starts draws nothing. circle(12, 12, 4) gives "M8
 * 12a4 4 0 1 0 8 0a4 4 0 1 0 -8 0Z".
 */
function circle(x: number, y: number, radius: number): IconShape {
  return path(
    `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0Z`,
  )
}

/** The icon set's own shapes, its lines and circles told as paths. */
function drawn(shapes: readonly (readonly [string, Readonly<Record<string, string>>])[]): IconShape[] {
  // Keeps the order of the shapes, one for one. Only the tag and the attributes read below count;
  // others on a shape are dropped.
  return shapes.map(([tag, shape]) => {
    // Attributes come as text. One that is left out counts as 0, so a rect without `rx` gets
    // square corners.
    const at = (name: string) => Number(shape[name] ?? 0)
    if (tag === 'rect') return rect(at('x'), at('y'), at('width'), at('height'), at('rx'))
    if (tag === 'circle') return circle(at('cx'), at('cy'), at('r'))
    if (tag === 'line') return path(`M${at('x1')} ${at('y1')}L${at('x2')} ${at('y2')}`)
    // Every other tag is taken for a path. One without a `d` would become an empty path and draw
    // nothing, so an icon with a new kind of shape needs a branch of its own above.
    return path(shape.d ?? '')
  })
}
