// What the loading wheel and the pairing animation share: the symbol's circle as a track, and a stroke that starts where
// the symbol's arc does.

import { Circle, type CircleProps } from 'react-native-svg'
import { useTheme } from '../theme/BrandContext'

/** The length of the whole circle. */
export const CIRCLE_LENGTH = 182.21
/** The length of the symbol's arc. */
export const ARC_LENGTH = 31.4

const circle = { cx: 50, cy: 50, r: 29, fill: 'none', strokeWidth: 9 } as const

/** `circle`, turned so that its stroke starts at the arc's upper end, with the arc's round ends. */
export const arcCircle: CircleProps = { ...circle, strokeLinecap: 'round', transform: 'rotate(284 50 50)' }

export function WheelTrack({ overVideo = false }: { overVideo?: boolean }) {
  const { ivory, raised } = useTheme()
  return <Circle {...circle} stroke={overVideo ? ivory : raised} strokeOpacity={overVideo ? 0.16 : 1} />
}
