import { useLayoutEffect, useRef, useState } from 'react'
import { Animated } from 'react-native'
import { Icon } from './Icon'
import { u } from './theme/layout'

const HALF_TURN_MS = 240
const SIZE = u(30)

/** The favourite heart. When its title becomes or stops being a favourite it turns away and comes back changed. */
export function HeartMark({ filled, color }: { filled: boolean; color?: string }) {
  const [shown, setShown] = useState(filled)
  const [turn] = useState(() => new Animated.Value(0))
  const isEdgeOn = useRef(false)

  // Before the screen is painted: the changed heart must not show for a frame on the side that the old one left by.
  useLayoutEffect(() => {
    const half = (toValue: number) => Animated.timing(turn, { toValue, duration: HALF_TURN_MS, useNativeDriver: true })
    if (filled !== shown) {
      isEdgeOn.current = false
      turn.setValue(0)
      const away = half(1)
      away.start(({ finished }) => {
        if (!finished) return
        isEdgeOn.current = true
        setShown(filled)
      })
      return () => away.stop()
    }
    // Also where a change was undone on its way: the heart that was there never left.
    if (!isEdgeOn.current) return turn.setValue(0)
    isEdgeOn.current = false
    turn.setValue(-1)
    const back = half(0)
    back.start()
    return () => back.stop()
  }, [filled, shown, turn])

  const rotateY = turn.interpolate({ inputRange: [-1, 1], outputRange: ['-90deg', '90deg'] })
  return (
    <Animated.View style={{ width: SIZE, height: SIZE, transform: [{ perspective: 600 }, { rotateY }] }}>
      <Icon name="heart" size={SIZE} color={color} filled={shown} />
    </Animated.View>
  )
}
