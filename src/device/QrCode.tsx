/*
 * Draws a string as a QR code in a single SVG path. The modules are worked out again only for a
 * new value, and the outline for new modules or a new size, so other redraws cost neither.
 */
import { useMemo } from 'react'
import { View } from 'react-native'
import { Path, Svg } from 'react-native-svg'
import { u } from '../ui/theme/layout'
import { color } from '../ui/theme/palette'
import { qrModules, qrOutline } from './qrModules'

/** Always dark on light, whatever the operator's look: many phones read no other. */
export function QrCode({ value, size = u(225) }: { value: string; size?: number }) {
  const modules = useMemo(() => qrModules(value), [value])
  const outline = useMemo(() => qrOutline(modules, size), [modules, size])
  return (
    <View style={{ alignSelf: 'flex-start', padding: u(16), borderRadius: u(18), backgroundColor: color.ivory }}>
      <Svg width={size} height={size}>
        <Path d={outline} fill={color.ink} />
      </Svg>
    </View>
  )
}
