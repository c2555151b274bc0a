/*
 * Takes controls away while they hold the focus, and lets others ask for it by a call, by mounting
 * with the preference or by gaining it later. Presses only change state, and the next draw
 * removes, hides or disables the control. The log then shows where the focus went.
 */
import { useRef, useState } from 'react'
import { TVFocusGuideView, View } from 'react-native'
import { tell } from '../log'
import { at, Spot } from '../Spot'

/** Controls that go away under the focus, and the ways to ask for it. */
export function Vanishing() {
  // Names of the controls pressed away. "loose" and "guided 2" are unmounted, "guided 3" stays but
  // stops being focusable, and "wrapped" is hidden through its parent.
  const [gone, setGone] = useState<string[]>([])
  const [late, setLate] = useState(false)
  const [preferred, setPreferred] = useState(false)
  const asked = useRef<View>(null)
  // Returns the handler for one name. It adds to the latest list, so earlier names stay gone.
  const go = (name: string) => () => setGone(old => [...old, name])
  return (
    <View style={{ flex: 1 }}>
      <Spot name="first" at={at(40, 40)} />
      {!gone.includes('loose') && <Spot name="loose" hasTVPreferredFocus at={at(40, 200)} onPress={go('loose')} />}
      <TVFocusGuideView autoFocus style={at(400, 40, 300, 400)}>
        <Spot name="guided 1" at={at(20, 20)} />
        {!gone.includes('guided 2') && <Spot name="guided 2" at={at(20, 140)} onPress={go('guided 2')} />}
        <Spot name="guided 3" at={at(20, 260)} focusable={!gone.includes('guided 3')} onPress={go('guided 3')} />
      </TVFocusGuideView>
      <View style={[at(40, 360, 240, 120), gone.includes('wrapped') && { display: 'none' }]}>
        <Spot name="wrapped" onPress={go('wrapped')} />
      </View>
      <Spot
        name="ask"
        at={at(40, 520)}
        onPress={() => {
          // The request comes before the line "asked", so the log tells whether the blur happens
          // within the call or after it. "timer" follows "asked" in either case.
          asked.current?.requestTVFocus()
          tell('asked')
        }}
        onBlur={() => void setTimeout(() => tell('timer'), 0)}
      />
      <Spot ref={asked} name="asked for" at={at(800, 840)} />
      <Spot name="open" at={at(40, 680)} onPress={() => setLate(true)} />
      {late && <Spot name="late" hasTVPreferredFocus at={at(800, 680)} />}
      <Spot name="prefer" at={at(40, 840)} onPress={() => setPreferred(true)} />
      <Spot name="preferred" at={at(400, 840)} hasTVPreferredFocus={preferred} />
      <Spot name="hold" at={at(400, 680)} onLongPress={() => tell('held hold')} />
    </View>
  )
}
