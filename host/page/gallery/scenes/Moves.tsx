/*
 * Surrounds the control that starts with the focus with others that are untouchable, hidden, kept
 * out, see-through or moved by a transform, so that each arrow has a nearer place to pass over or
 * to take. One control names its own way down.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, TVFocusGuideView, View } from 'react-native'
import { at, Spot } from '../Spot'

/** Where the arrows lead, past everything that is no place for the focus. */
export function Moves() {
  const corner = useRef<View>(null)
  // State and not just the ref, since `nextFocusDown` needs the view itself and another draw to
  // receive it. Down from "in line" then names "corner", though "under in line" lies straight
  // below.
  const [linked, setLinked] = useState<View | null>(null)
  useEffect(() => setLinked(corner.current), [])
  return (
    <View style={{ flex: 1 }}>
      <Spot name="start" hasTVPreferredFocus at={at(60, 60)} />
      <View pointerEvents="none" style={at(300, 60, 100)}>
        <Spot name="untouchable" />
      </View>
      <View style={[at(420, 60, 100), { display: 'none' }]}>
        <Spot name="hidden" />
      </View>
      <TVFocusGuideView focusable={false} style={at(540, 60, 100)}>
        <Spot name="kept out" />
      </TVFocusGuideView>
      <Spot name="clear" at={at(700, 60)} style={{ opacity: 0 }} />
      <Spot name="nearer but lower" at={at(920, 180, 160)} />
      <Spot name="in line" at={at(1200, 60)} nextFocusDown={linked ?? undefined} />
      {/* Drawn far away, laid out right below: the picture may be sliding in. */}
      <Animated.View style={[at(60, 320), { transform: [{ translateX: 900 }, { scale: 2 }] }]}>
        <Spot name="sliding" />
      </Animated.View>
      <Spot name="below" at={at(60, 480)} />
      <Spot name="under in line" at={at(1200, 480)} />
      <Spot ref={corner} name="corner" at={at(700, 840)} />
    </View>
  )
}
