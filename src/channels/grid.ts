/** Titles fill whole units of this length, counted in epoch time. */
export const GRID_MS = 30 * 60_000

/** Since when a channel made at this time is on air. */
export function onAirSince(ms: number): number {
  return Math.floor(ms / GRID_MS) * GRID_MS
}

export function nextOnGrid(ms: number): number {
  return Math.ceil(ms / GRID_MS) * GRID_MS
}
