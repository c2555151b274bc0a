// How many tiles stand beside one another while My Channels are built, and how large they are, on a screen 1920 wide.

const GAP = 12
/** What the heading, the progress and the button leave. */
const MOST_HEIGHT = 600
const WIDE = { columns: 10, width: 148 }
const SMALL = { columns: 14, width: 104 }
const MOST_WIDTH = SMALL.columns * (SMALL.width + GAP) - GAP

export type Wall = { columns: number; width: number; height: number; gap: number }

export function wallOf(tiles: number): Wall {
  const { columns, width } = tiles > 50 ? SMALL : WIDE
  let wall = wallWith(Math.max(1, Math.min(tiles, columns)), width)
  // More columns of smaller tiles, until the button under them is on the screen again.
  while (heightOf(wall, tiles) > MOST_HEIGHT) {
    const more = wall.columns + 1
    wall = wallWith(more, Math.floor((MOST_WIDTH + GAP) / more - GAP))
  }
  return wall
}

export function heightOf({ columns, height, gap }: Wall, tiles: number): number {
  return Math.ceil(tiles / columns) * (height + gap) - gap
}

function wallWith(columns: number, width: number): Wall {
  return { columns, width, height: (width * 9) / 16, gap: GAP }
}
