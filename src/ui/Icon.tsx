import { memo } from 'react'
import { G, Path, Rect, Svg } from 'react-native-svg'
import type { IconDrawing, IconName } from './iconShapes'
import { ICONS } from './iconShapes'
import { useTheme } from './theme/BrandContext'
import { u } from './theme/layout'

export type { IconName } from './iconShapes'

export type IconProps = {
  name: IconName
  /** Side of its square, in layout units. */
  size?: number
  /** The palette's `ivory` unless given. */
  color?: string
  filled?: boolean
}

const DEFAULT_SIZE = u(28)

export const Icon = memo(function Icon({ name, size = DEFAULT_SIZE, color, filled = false }: IconProps) {
  const { ivory } = useTheme()
  const { shapes, nudge = 0 }: IconDrawing = ICONS[name]
  const stroke = color ?? ivory
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <G
        x={nudge}
        fill={filled ? stroke : 'none'}
        stroke={stroke}
        strokeWidth={2}
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        {shapes.map(shape =>
          shape.kind === 'path' ? (
            <Path key={shape.d} d={shape.d} />
          ) : (
            <Rect
              key={`${shape.x} ${shape.y}`}
              x={shape.x}
              y={shape.y}
              width={shape.width}
              height={shape.height}
              rx={shape.radius}
            />
          ),
        )}
      </G>
    </Svg>
  )
})
