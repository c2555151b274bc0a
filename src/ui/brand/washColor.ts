import type { BrandLook } from '../theme/brandLook'
import type { HexColor } from '../theme/mix'
import { color } from '../theme/palette'

/** The colour that an operator's look throws on the screen behind it. */
export function washColor({ glow, accent }: BrandLook): HexColor {
  if (glow) return glow
  // The default accent is too bright to glow; its deep tone is made for it.
  return accent.toLowerCase() === color.ember.toLowerCase() ? color.emberDeep : accent
}
