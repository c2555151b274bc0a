/*
 * Checks the corner radius that look.ts reads from plain, nested and empty styles, and the smaller
 * radius it gives a layer inside the border.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { expect, test } from 'vitest'
import { borderRadiusOf, layerRadiusOf } from './look'

const sheet = StyleSheet.create({ card: { borderRadius: 20, borderWidth: 3 } })

type Case = { what: string; style: StyleProp<ViewStyle>; radius?: number; layer?: number }

// A layer's radius is the outer one less the border, 20 - 3 = 17, and stops at 0 where the border
// is wider, as in 20 - 30. A false or null entry names nothing and is passed over.
test.each<Case>([
  { what: 'no style', style: undefined, radius: undefined, layer: undefined },
  { what: 'a style without a radius', style: { width: 4 }, radius: undefined, layer: undefined },
  { what: 'a sheet’s style', style: sheet.card, radius: 20, layer: 17 },
  { what: 'a later entry without a radius', style: [sheet.card, { width: 4 }, false], radius: 20, layer: 17 },
  { what: 'a later radius of 0', style: [sheet.card, [{ borderRadius: 0 }, null]], radius: 0, layer: 0 },
  { what: 'a border wider than the radius', style: [sheet.card, { borderWidth: 30 }], radius: 20, layer: 0 },
])('the corners of $what', ({ style, radius, layer }) => {
  expect(borderRadiusOf(style)).toBe(radius)
  expect(layerRadiusOf(style)).toBe(layer)
})
