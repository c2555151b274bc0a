/*
 * Draws the magnifying glass as a circle and a short handle in the theme's ivory. It takes no
 * props, so a parent that renders again doesn't redraw it.
 */
import { memo } from 'react'
import { Circle, Path, Svg } from 'react-native-svg'
import { useTheme } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'

export const SearchGlyph = memo(function SearchGlyph() {
  const { ivory } = useTheme()
  const stroke = { fill: 'none', stroke: ivory, strokeWidth: 2, strokeLinecap: 'round' as const }
  return (
    <Svg width={u(28)} height={u(28)} viewBox="0 0 24 24">
      <Circle cx={11} cy={11} r={7} {...stroke} />
      <Path d="M20 20L16.5 16.5" {...stroke} />
    </Svg>
  )
})
