/*
 * Keeps two stacked layers whose opacities run against each other, so a new value fades in while
 * the old one fades out. During render, layersAfter decides which layer takes the value; a layout
 * effect then moves the opacities if the front has changed, and clears the leaving flag when they
 * arrive. The back layer's content is mounted only while that flag is set.
 */
import { memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Animated, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { reducedMotionNow } from '../../ui/motion/reduceMotion'
import { rowSlide } from '../../ui/theme/timings'
import { firstLayers, type LayerName, layersAfter } from './layerTurns'

type Props<Value> = {
  value: Value
  /** Values with the same identity take each other's place without a fade. */
  idOf(value: Value): string
  /** The same function on every draw, or every layer is drawn anew. */
  render(value: Value): ReactNode
  style?: StyleProp<ViewStyle>
  pointerEvents?: 'none' | 'auto'
}

const NAMES: readonly LayerName[] = ['a', 'b']

/** Shows one thing at a time, and fades from each to the next. */
export function Crossfade<Value>({ value, idOf, render, style, pointerEvents }: Props<Value>) {
  const [held, setLayers] = useState(() => firstLayers(value))
  const layers = layersAfter(held, value, idOf)
  // Setting state during render makes React draw again at once. It ends there, because layersAfter
  // returns the same object for a value already in front.
  if (layers !== held) setLayers(layers)
  const [opacity] = useState(() => ({ a: new Animated.Value(1), b: new Animated.Value(0) }))
  const { front } = layers
  const shown = useRef(front)

  useLayoutEffect(() => {
    const moves = reducedMotionNow() === 'off'
    // At the first draw 'a' already stands at 1 and 'b' at 0, so there is nothing to move.
    if (shown.current === front) return undefined
    shown.current = front
    // The front is checked again because a newer turn may have begun: a late end of the fade to
    // 'a' must not unmount the layer that is leaving behind 'b'.
    const settle = () => setLayers(now => (now.front === front && now.leaving ? { ...now, leaving: false } : now))
    const goals = NAMES.map(name => ({ layer: opacity[name], toValue: name === front ? 1 : 0 }))
    if (!moves) {
      for (const { layer, toValue } of goals) {
        layer.stopAnimation()
        layer.setValue(toValue)
      }
      settle()
      return undefined
    }
    Animated.parallel(
      goals.map(({ layer, toValue }) =>
        Animated.timing(layer, { ...rowSlide, toValue, useNativeDriver: true, isInteraction: false }),
      ),
    ).start(({ finished }) => finished && settle())
    return undefined
  }, [front, opacity])

  return (
    <Animated.View style={style} pointerEvents={pointerEvents}>
      {NAMES.map(name => {
        const isFront = name === front
        return (
          <Animated.View
            key={name}
            pointerEvents={pointerEvents}
            aria-hidden={!isFront}
            style={[StyleSheet.absoluteFill, { opacity: opacity[name] }]}
          >
            {(isFront || layers.leaving) && <Layer value={layers.values[name]} render={render} />}
          </Animated.View>
        )
      })}
    </Animated.View>
  )
}

type LayerProps = { value: unknown; render(value: never): ReactNode }

const Layer = memo(function Layer({ value, render }: LayerProps) {
  return render(value as never)
})
