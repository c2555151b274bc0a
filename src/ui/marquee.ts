export const MARQUEE_WAIT_MS = 900
export const MARQUEE_END_PAUSE_MS = 1400
const UNITS_A_SECOND = 40

/** How far a text has to move to show its end, and how long that takes. Nothing where it fits, give or take a rounding. */
export function marqueeRun(
  contentWidth: number,
  boxWidth: number,
): { distance: number; durationMs: number } | undefined {
  const distance = contentWidth - boxWidth
  return distance > 1 ? { distance, durationMs: (distance / UNITS_A_SECOND) * 1000 } : undefined
}
