/*
 * Shows up to two switches, one for hiding adult categories and one for when the PIN is asked for,
 * each just when its section is given. The switches show the values passed in and report the
 * wanted change; they hold no value themselves.
 */
import { useLayoutEffect, useRef } from 'react'
import { Panel } from '../../ui/rows/Panel'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import type { AdultSection } from './adult'
import type { PaneProps } from './pane'

export function AdultPane({ adult, pinAsk, onChange, onPinAsk, firstRef }: AdultSection & PaneProps) {
  const isAsking = adult?.asking === true || pinAsk?.asking === true
  const wasAsking = useRef(isAsking)
  // Acts just on the step from asking to not asking. The old value must be compared before it is
  // overwritten below, or the step would never be seen. The ref goes to the first switch that is
  // present.
  useLayoutEffect(() => {
    // The PIN prompt over this pane has gone, and took the focus with it.
    if (wasAsking.current && !isAsking) firstRef.current?.requestTVFocus()
    wasAsking.current = isAsking
  }, [isAsking, firstRef])
  const isLocked = pinAsk?.value === 'locked'
  return (
    <Panel>
      {adult && (
        <SwitchRow
          ref={firstRef}
          label="Hide adult categories"
          hint={
            adult.hidden
              ? 'Showing them again asks for the PIN'
              : 'Leaves them, and Locked categories, out of every screen on this profile'
          }
          on={adult.hidden}
          onPress={() => onChange(!adult.hidden)}
        />
      )}
      {pinAsk && (
        <SwitchRow
          ref={adult ? undefined : firstRef}
          label="Ask for the PIN only for locked categories"
          hint={
            isLocked
              ? 'Opening this profile asks for nothing; Locked categories ask for the PIN'
              : 'Opening this profile asks for the PIN. Changing this asks for it too'
          }
          on={isLocked}
          onPress={() => onPinAsk(isLocked ? 'open' : 'locked')}
        />
      )}
    </Panel>
  )
}
