// Where the tiles lie. All are 16:9, and every group of them is centred.

export type TileRect = { x: number; y: number; width: number; height: number }
export type MultiviewLayout = 'grid' | 'hero'

/** The first tile of the hero layout is the big one. Lengths are whole, or the edges of pictures would flicker. */
export function computeMultiviewRects(
  count: number,
  layout: MultiviewLayout,
  width: number,
  height: number,
  gap = 12,
  margin = 20,
): TileRect[] {
  if (count <= 0 || width <= 0 || height <= 0) return []
  const area = { width, height, gap }
  if (count === 1) {
    const tile = sized(Math.floor(Math.min(width, widthFor(height))))
    return [{ x: centred(tile.width, width), y: centred(tile.height, height), ...tile }]
  }
  const room = { width: Math.max(1, width - 2 * margin), height: Math.max(1, height - 2 * margin) }
  const across = room.width - gap
  if (count === 2) {
    const small = layout === 'grid' ? across / 2 : across * 0.34
    const right = sized(Math.floor(Math.min(small, widthFor(room.height))))
    const left = layout === 'grid' ? right : sized(Math.floor(Math.min(across - right.width, widthFor(room.height))))
    return besides(area, left, [right])
  }
  if (count === 3 && layout === 'hero') {
    // Both small tiles with their gap are exactly as high as the big one.
    const widest = (room.width - (gap * 25) / 9) / 3
    const small = sized(Math.floor(Math.max(1, Math.min(widest, widthFor((room.height - gap) / 2)))))
    const bigHeight = 2 * small.height + gap
    const bigWidth = Math.min(across - small.width, round(widthFor(bigHeight)))
    return besides(area, { width: bigWidth, height: bigHeight }, [small, small])
  }
  if (count === 4 && layout === 'hero') {
    const small = sized(Math.floor(Math.max(1, Math.min(across * 0.31, widthFor((room.height - 2 * gap) / 3)))))
    const bigHeight = Math.min(room.height, heightFor(across - small.width))
    return besides(area, { width: round(widthFor(bigHeight)), height: bigHeight }, [small, small, small])
  }
  const tile = sized(Math.floor(Math.max(1, Math.min(across / 2, widthFor((room.height - gap) / 2)))))
  const x = centred(2 * tile.width + gap, width)
  const y = centred(2 * tile.height + gap, height)
  return [0, 1, 2, 3].slice(0, count).map(place => ({
    x: x + (place % 2) * (tile.width + gap),
    y: y + Math.floor(place / 2) * (tile.height + gap),
    ...tile,
  }))
}

type Size = { width: number; height: number }

/** One tile on the left and a column of others on the right. */
function besides({ width, height, gap }: Size & { gap: number }, left: Size, column: Size[]): TileRect[] {
  const [first = left] = column
  const x = centred(left.width + gap + first.width, width)
  const top = centred(column.length * (first.height + gap) - gap, height)
  return [
    { x, y: centred(left.height, height), ...left },
    ...column.map((tile, place) => ({ x: x + left.width + gap, y: top + place * (tile.height + gap), ...tile })),
  ]
}

const sized = (width: number): Size => ({ width, height: heightFor(width) })
const centred = (length: number, room: number) => round((room - length) / 2)
const heightFor = (width: number) => round((width * 9) / 16)
const widthFor = (height: number) => (height * 16) / 9
/** Halves go up, also below zero, where a tile is larger than its room. */
const round = (length: number) => Math.floor(length + 0.5)
