import { Circle, Path, Svg } from 'react-native-svg'
import { useTheme } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import { HeaderButton } from './HeaderButton'

export function SettingsButton({ onPress }: { onPress(): void }) {
  return (
    <HeaderButton name="settings" label="Settings" onPress={onPress}>
      <SettingsGlyph />
    </HeaderButton>
  )
}

function SettingsGlyph() {
  const { ivory } = useTheme()
  const line = { fill: 'none', stroke: ivory, strokeWidth: 2, strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  return (
    <Svg width={u(28)} height={u(28)} viewBox="0 0 24 24">
      <Circle cx={12} cy={12} r={3} {...line} />
      <Path d={COG} {...line} />
    </Svg>
  )
}

/** A cog of eight teeth around the middle of a box of 24. */
const COG = cog({ teeth: 8, outer: 10.6, inner: 7.9 })

function cog({ teeth, outer, inner }: { teeth: number; outer: number; inner: number }): string {
  const step = (2 * Math.PI) / teeth
  const at = (radius: number, angle: number) =>
    `${(12 + radius * Math.cos(angle)).toFixed(2)} ${(12 + radius * Math.sin(angle)).toFixed(2)}`
  const path = Array.from({ length: teeth }, (_, tooth) => {
    const middle = tooth * step
    // Up to the tooth, over its rounded end, and down again; the next one starts along the rim.
    const end = `A2.2 2.2 0 0 1 ${at(outer, middle + 0.15 * step)}`
    return `L${at(inner, middle - 0.26 * step)} L${at(outer, middle - 0.15 * step)} ${end} L${at(inner, middle + 0.26 * step)}`
  }).join(' ')
  return `M${path.slice(1)} Z`
}
