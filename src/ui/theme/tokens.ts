import { u } from './layout'
import { lightColor, type Palette } from './palette'

/** Under a focused control. Box shadows, since Android draws no other kind with an offset and a blur of our own. */
export const focusShadow = { boxShadow: `0px ${u(22)}px ${u(36)}px rgba(0,0,0,0.65)` }

/** Under a resting card. */
export const restShadow = { boxShadow: `0px ${u(18)}px ${u(30)}px rgba(0,0,0,0.55)` }

/** Ring and drop shadow of a floating window, as a `boxShadow` text. */
export function shadowFor(palette: Palette): string {
  const depth = palette === lightColor ? 0.16 : 0.6
  return `0px 0px 0px 1px ${palette.hairline}, 0px 30px 80px rgba(0,0,0,${depth})`
}
