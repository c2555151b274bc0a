// Which of many boxes the remote's arrow leads to. Knows nothing of pages: boxes in, the best one out.

export type Direction = 'up' | 'down' | 'left' | 'right'

export type Frame = { left: number; top: number; right: number; bottom: number }

/** Layout offsets are whole pixels, so boxes that touch can seem to overlap by one. */
const ROUNDING = 1

/** Distance along the arrow's axis counts this many times the offset across it. */
const ALONG_WEIGHT = 4

/** Boxes that lie together. They are read only when one of them could be the nearest. */
export type Group<Box> = { bounds?: Frame; boxes(): Iterable<Box> }

type Found<Box> = { box: Box; inLine: boolean; distance: number }

/** The nearest box beyond `source`, or undefined when nothing lies that way. Boxes in line with it come first. */
export function nearest<Box extends { frame: Frame }>(
  source: Frame,
  direction: Direction,
  groups: readonly Group<Box>[],
): Box | undefined {
  const away = ({ bounds }: Group<Box>) => (bounds ? Math.max(0, gap(source, bounds, direction)) : 0)
  let found: Found<Box> | undefined
  for (const group of [...groups].sort((a, b) => away(a) - away(b))) {
    if (group.bounds && !couldHoldNearer(source, direction, group.bounds, found)) continue
    for (const box of group.boxes()) found = nearerOf(source, direction, found, box)
  }
  return found?.box
}

function nearerOf<Box extends { frame: Frame }>(
  source: Frame,
  direction: Direction,
  found: Found<Box> | undefined,
  box: Box,
): Found<Box> | undefined {
  if (!liesBeyond(source, box.frame, direction)) return found
  const inLine = sharesBand(source, box.frame, direction)
  if (found?.inLine && !inLine) return found
  const distance = distanceTo(source, box.frame, direction)
  return found && inLine === found.inLine && distance >= found.distance ? found : { box, inLine, distance }
}

function couldHoldNearer(source: Frame, direction: Direction, bounds: Frame, found: Found<unknown> | undefined) {
  if (!reachesBeyond(source, bounds, direction)) return false
  if (!found) return true
  const inLine = sharesBand(source, bounds, direction)
  if (found.inLine !== inLine) return inLine
  return (ALONG_WEIGHT * Math.max(0, gap(source, bounds, direction))) ** 2 < found.distance
}

function reachesBeyond(source: Frame, bounds: Frame, direction: Direction): boolean {
  switch (direction) {
    case 'up':
      return bounds.top < source.top
    case 'down':
      return bounds.bottom > source.bottom
    case 'left':
      return bounds.left < source.left
    case 'right':
      return bounds.right > source.right
  }
}

/** Both edges lie further that way. Boxes may overlap: screens pull rows into one another with negative margins. */
function liesBeyond(source: Frame, box: Frame, direction: Direction): boolean {
  switch (direction) {
    case 'up':
      return source.top - box.top > ROUNDING && source.bottom - box.bottom > ROUNDING
    case 'down':
      return box.top - source.top > ROUNDING && box.bottom - source.bottom > ROUNDING
    case 'left':
      return source.left - box.left > ROUNDING && source.right - box.right > ROUNDING
    case 'right':
      return box.left - source.left > ROUNDING && box.right - source.right > ROUNDING
  }
}

function sharesBand(source: Frame, box: Frame, direction: Direction): boolean {
  return direction === 'up' || direction === 'down'
    ? overlap(source.left, source.right, box.left, box.right)
    : overlap(source.top, source.bottom, box.top, box.bottom)
}

function overlap(from: number, to: number, otherFrom: number, otherTo: number): boolean {
  const shared = Math.min(to, otherTo) - Math.max(from, otherFrom)
  // A line that marks the way to somewhere else has no thickness, and still lies in the band.
  const thinnest = Math.min(to - from, otherTo - otherFrom)
  return thinnest > ROUNDING ? shared > ROUNDING : shared >= 0
}

function distanceTo(source: Frame, box: Frame, direction: Direction): number {
  const along = ALONG_WEIGHT * Math.max(0, gap(source, box, direction))
  const across =
    direction === 'up' || direction === 'down'
      ? (box.left + box.right - source.left - source.right) / 2
      : (box.top + box.bottom - source.top - source.bottom) / 2
  return along * along + across * across
}

function gap(source: Frame, box: Frame, direction: Direction): number {
  switch (direction) {
    case 'up':
      return source.top - box.bottom
    case 'down':
      return box.top - source.bottom
    case 'left':
      return source.left - box.right
    case 'right':
      return box.left - source.right
  }
}
