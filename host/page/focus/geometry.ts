// Which of many boxes the remote's arrow leads to. Knows nothing of pages: boxes in, the best one out.

export type Direction = 'up' | 'down' | 'left' | 'right'

export type Frame = { left: number; top: number; right: number; bottom: number }

/** Layout offsets are whole pixels, so boxes that touch can seem to overlap by one. */
const ROUNDING = 1

/** Distance along the arrow's axis counts this many times the offset across it. */
const ALONG_WEIGHT = 4

/** Boxes that lie together. They are read only when one of them could be the nearest. */
export type Group<Box> = { bounds?: Frame; boxes(): Iterable<Box> }

/**
 * The nearest box beyond `source`, or undefined when nothing lies that way. One in line with it comes first, but Up and
 * Down don't pass over a whole row on the way to it.
 */
export function nearest<Box extends { frame: Frame }>(
  source: Frame,
  direction: Direction,
  groups: readonly Group<Box>[],
): Box | undefined {
  const isInLine = (frame: Frame) => sharesBand(source, frame, direction)
  const inLine = nearestOf(source, direction, within(groups, isInLine), isInLine)
  if (!inLine) return nearestOf(source, direction, groups, () => true)
  if (direction === 'left' || direction === 'right') return inLine

  const away = (frame: Frame) => gap(source, frame, direction)
  const begin = away(inLine.frame)
  const onTheWay = nearestOf(
    source,
    direction,
    within(groups, bounds => away(bounds) < begin),
    frame => away(frame) >= -ROUNDING && away(frame) + frame.bottom - frame.top <= begin,
  )
  const distance = ({ frame }: Box) => distanceTo(source, frame, direction)
  return onTheWay && distance(onTheWay) < distance(inLine) ? onTheWay : inLine
}

function within<Box>(groups: readonly Group<Box>[], mayHold: (bounds: Frame) => boolean) {
  return groups.filter(({ bounds }) => !bounds || mayHold(bounds))
}

function nearestOf<Box extends { frame: Frame }>(
  source: Frame,
  direction: Direction,
  groups: readonly Group<Box>[],
  takes: (frame: Frame) => boolean,
): Box | undefined {
  const away = ({ bounds }: Group<Box>) => (bounds ? Math.max(0, gap(source, bounds, direction)) : 0)
  let found: Box | undefined
  let least = Number.POSITIVE_INFINITY
  for (const group of [...groups].sort((a, b) => away(a) - away(b))) {
    if ((ALONG_WEIGHT * away(group)) ** 2 >= least) break
    if (group.bounds && !reachesBeyond(source, group.bounds, direction)) continue
    for (const box of group.boxes()) {
      if (!liesBeyond(source, box.frame, direction) || !takes(box.frame)) continue
      const distance = distanceTo(source, box.frame, direction)
      if (distance < least) [found, least] = [box, distance]
    }
  }
  return found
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
