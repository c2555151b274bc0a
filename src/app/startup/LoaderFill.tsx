/*
 * Paints a gradient from dark to light ember, left to right, over the full size of its parent,
 * which decides how much of it is seen.
 */
import { Defs, LinearGradient, Rect, Stop, Svg } from 'react-native-svg'
import { color } from '../../ui/theme/palette'

export function LoaderFill() {
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient id="startupBar" x1="0" y1="0" x2="1" y2="0">
          <Stop offset="0" stopColor={color.emberDeep} />
          <Stop offset="0.5" stopColor={color.ember} />
          <Stop offset="1" stopColor={color.emberLight} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill="url(#startupBar)" />
    </Svg>
  )
}
