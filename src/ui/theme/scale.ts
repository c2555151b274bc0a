const DESIGN_WIDTH = 1920

/** Answers the function that turns lengths on the design grid into layout units of a window of this width. */
export function scaleFor(windowWidth: number): (px: number) => number {
  // Some devices report no width before their first frame; an unscaled interface is better than an invisible one.
  const factor = windowWidth / DESIGN_WIDTH || 1
  return px => Math.round(px * factor)
}
