// The app's own symbol: an open ring, an ember arc in its opening and a play triangle. Drawn on a 100-unit grid around (50, 50).

import { memo, useId } from 'react'
import { Animated, View } from 'react-native'
import { Defs, LinearGradient, Path, Stop, Svg } from 'react-native-svg'
import { useTheme } from '../theme/BrandContext'

/** The view box of every drawing of the symbol or of a piece of it. */
export const SYMBOL_BOX = '14 14 72 72'
export const SYMBOL = {
  ring: 'M78.14 57.02A29 29 0 1 1 42.98 21.86',
  play: 'M43 37.5L63 50L43 62.5Z',
  arc: 'M57.02 21.86A29 29 0 0 1 78.14 42.98',
}
/** The length of the ring's stroke. */
export const RING_LENGTH = 122.5
/** The middle of the play triangle, about which it grows. A list, since the toolkit misreads fractions in a text. */
export const PLAY_ORIGIN = [`${(39 / 72) * 100}%`, '50%', 0]

const STROKE = 9
const AnimatedPath = Animated.createAnimatedComponent(Path)

type Tone = 'color' | 'mono'

export const KavriSymbol = memo(function KavriSymbol({ size, tone = 'color' }: { size: number; tone?: Tone }) {
  return (
    <View accessible accessibilityLabel="Kavri" accessibilityRole="image" style={{ width: size, height: size }}>
      <Svg width={size} height={size} viewBox={SYMBOL_BOX}>
        <SymbolRing />
        <SymbolPlay />
        <SymbolArc tone={tone} />
      </Svg>
    </View>
  )
})

/** `draw` draws the ring on: `RING_LENGTH` hides it, 0 shows it whole. */
export function SymbolRing({ draw }: { draw?: Animated.Value | Animated.AnimatedInterpolation<number> }) {
  const { ivory } = useTheme()
  if (!draw) return <Path d={SYMBOL.ring} fill="none" stroke={ivory} strokeWidth={STROKE} />
  return (
    <AnimatedPath
      d={SYMBOL.ring}
      fill="none"
      stroke={ivory}
      strokeWidth={STROKE}
      strokeDasharray={[RING_LENGTH, RING_LENGTH]}
      strokeDashoffset={draw}
    />
  )
}

export function SymbolPlay() {
  const { ivory } = useTheme()
  return <Path d={SYMBOL.play} fill={ivory} stroke={ivory} strokeWidth={3} strokeLinejoin="round" />
}

export function SymbolArc({ tone = 'color' }: { tone?: Tone }) {
  const { ivory } = useTheme()
  // Gradients are found by id across everything on screen, so two symbols must not share one.
  const gradient = useId()
  return (
    <>
      {tone === 'color' && (
        <Defs>
          <EmberGradient id={gradient} />
        </Defs>
      )}
      <Path
        d={SYMBOL.arc}
        fill="none"
        stroke={tone === 'color' ? `url(#${gradient})` : ivory}
        strokeWidth={STROKE}
        strokeLinecap="round"
      />
    </>
  )
}

/** From the top left to the bottom right of what it paints. */
export function EmberGradient({ id }: { id: string }) {
  const { emberLight, ember, emberDeep } = useTheme()
  return (
    <LinearGradient id={id} x1="0%" y1="0%" x2="100%" y2="100%">
      <Stop offset="0" stopColor={emberLight} />
      <Stop offset="0.45" stopColor={ember} />
      <Stop offset="1" stopColor={emberDeep} />
    </LinearGradient>
  )
}
