import { memo, useEffect, useEffectEvent, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { Path, type PathProps, Svg } from 'react-native-svg'
import { TURN_EASING } from '../motion/easing'
import { keyframes } from '../motion/keyframes'
import { useReducedMotion } from '../motion/reduceMotion'
import { useBrand } from '../theme/BrandContext'
import type { BrandLook } from '../theme/brandLook'
import { type HolidayDrawing, type HolidayKey, type HolidayStroke, holidayArt } from './holidayArt'
import { drawingTimeMs, strokeWindow } from './holidayTiming'

const MARGIN = 3
const BOX_HEIGHT = 60 + 2 * MARGIN
/** Lets the screen behind the icon settle first. */
const PAUSE_MS = 450
const AnimatedPath = Animated.createAnimatedComponent(Path)

// A greeting is charming once; at every return to the screen it would be a distraction.
let greeted = false

function claimGreeting(): boolean {
  if (greeted) return false
  greeted = true
  return true
}

type HolidayIconProps = {
  icon: HolidayKey
  height: number
  /** Asks to draw itself on. Only the first icon that asks does, once for each run of the app. */
  arrive?: boolean
}

export const HolidayIcon = memo(function HolidayIcon({ icon, height, arrive = false }: HolidayIconProps) {
  const look = useBrand()
  const [arriving, setArriving] = useState(() => arrive && claimGreeting())
  const { width, strokes }: HolidayDrawing = holidayArt[icon]
  const boxWidth = width + 2 * MARGIN
  return (
    <Svg
      width={(height * boxWidth) / BOX_HEIGHT}
      height={height}
      viewBox={`${-MARGIN} ${-MARGIN} ${boxWidth} ${BOX_HEIGHT}`}
      pointerEvents="none"
    >
      {arriving ? (
        <ArrivingStrokes strokes={strokes} look={look} onArrived={() => setArriving(false)} />
      ) : (
        strokes.map(stroke => <Path key={stroke.path} {...paint(stroke, look)} />)
      )}
    </Svg>
  )
})

function paint({ tone, path, thin, dash }: HolidayStroke, look: BrandLook): PathProps {
  const ember = tone === 'ember'
  return {
    d: path,
    fill: 'none',
    stroke: ember ? look.accent : look.color.ivory,
    strokeWidth: thin ? 3 : 4.5,
    // Round ends would close the gaps between the dashes.
    strokeLinecap: ember && !dash ? 'round' : 'butt',
    strokeLinejoin: ember ? 'round' : 'miter',
    ...(dash && { strokeDasharray: [4, 3.5] }),
  }
}

type ArrivingStrokesProps = { strokes: readonly HolidayStroke[]; look: BrandLook; onArrived(): void }

function ArrivingStrokes({ strokes, look, onArrived }: ArrivingStrokesProps) {
  const [clock] = useState(() => new Animated.Value(0))
  const reduced = useReducedMotion()
  const arrived = useEffectEvent(onArrived)
  const lengthMs = drawingTimeMs(strokes)
  useEffect(() => {
    if (reduced === 'unknown') return
    // Drawn plain from then on: a dashed outline lacks the corner where it begins and ends.
    if (reduced === 'on') return arrived()
    const animation = Animated.timing(clock, {
      toValue: lengthMs,
      duration: lengthMs,
      easing: Easing.linear,
      isInteraction: false,
      useNativeDriver: false,
    })
    let pause: ReturnType<typeof setTimeout> | undefined
    const idle = requestIdleCallback(() => {
      pause = setTimeout(() => animation.start(({ finished }) => finished && arrived()), PAUSE_MS)
    })
    return () => {
      cancelIdleCallback(idle)
      clearTimeout(pause)
      animation.stop()
    }
  }, [reduced, clock, lengthMs])

  return strokes.map(stroke => {
    const [start, end] = strokeWindow(stroke)
    const from = (hidden: number, shown: number) =>
      keyframes(
        clock,
        [
          [start, hidden],
          [end, shown],
        ],
        TURN_EASING,
      )
    const arrival = stroke.dash
      ? { opacity: from(0, 1) }
      : { strokeDasharray: [stroke.length, stroke.length], strokeDashoffset: from(stroke.length, 0) }
    return <AnimatedPath key={stroke.path} {...paint(stroke, look)} {...arrival} />
  })
}

// The engine has both; the toolkit's types leave them out.
declare function requestIdleCallback(callback: () => void): number
declare function cancelIdleCallback(handle: number): void
