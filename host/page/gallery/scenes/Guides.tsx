/*
 * Sets out guides of several kinds: one with a destination around another with autoFocus, one with
 * autoFocus alone, an empty one, a plain one and one whose destination has left the page.
 * Destinations are views, not refs, so they exist only after the first draw. An effect then puts
 * them into state, and a second draw hands them to the guides.
 */
import { useEffect, useRef, useState } from 'react'
import { TVFocusGuideView, View } from 'react-native'
import { at, Spot } from '../Spot'

/** Guides take the focus from outside and lead it on. */
export function Guides() {
  const [views, setViews] = useState<{ chosen: View; far: View }>()
  const chosen = useRef<View>(null)
  const far = useRef<View>(null)
  // Keeps the short-lived view after it is removed: the ref callback ignores the null that it gets
  // then. The last guide thus points at a view that is no longer on the page.
  const [gone, setGone] = useState<View | null>(null)
  // True for the first draw only, just long enough for the view to be caught.
  const [leaves, setLeaves] = useState(true)
  useEffect(() => {
    if (chosen.current && far.current) setViews({ chosen: chosen.current, far: far.current })
    setLeaves(false)
  }, [])
  return (
    <View style={{ flex: 1 }}>
      <Spot name="left" hasTVPreferredFocus at={at(40, 300, 140)} />
      <TVFocusGuideView destinations={views && [views.chosen]} style={at(240, 40, 620, 420)}>
        <TVFocusGuideView autoFocus style={at(20, 20, 580, 180)}>
          <Spot name="inner 1" at={at(20, 40, 160)} />
          <Spot name="inner 2" at={at(200, 40, 160)} />
        </TVFocusGuideView>
        <Spot name="near" at={at(20, 260, 340)} />
        <Spot ref={chosen} name="chosen" at={at(400, 260, 160)} />
      </TVFocusGuideView>
      <TVFocusGuideView autoFocus style={at(900, 40, 300, 420)}>
        <Spot name="first" at={at(20, 20)} />
        <Spot name="second" at={at(20, 140)} />
        <Spot name="third" at={at(20, 260)} />
      </TVFocusGuideView>
      {/* Nothing inside: it only marks the way. */}
      <TVFocusGuideView destinations={views && [views.far]} style={at(40, 520, 140, 10)} />
      <Spot ref={far} name="far" at={at(900, 800)} />
      <TVFocusGuideView style={at(40, 640, 500, 120)}>
        <Spot name="plain 1" at={at(0, 0)} />
        <Spot name="plain 2" at={at(240, 0)} />
      </TVFocusGuideView>
      {leaves && <View ref={view => void (view && setGone(view))} />}
      <TVFocusGuideView destinations={gone ? [gone] : []} style={at(1220, 780, 200, 140)}>
        <Spot name="unreachable" at={at(20, 20, 160)} />
      </TVFocusGuideView>
    </View>
  )
}
