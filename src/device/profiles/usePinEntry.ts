import { useEffect, useRef, useState } from 'react'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { newPinEntry, type PinPress, pinStep } from './pinEntry'

const SUBMIT_AFTER_MS = 80

/** The typed digits of a prompt. `notice` is the answer to the last try. */
export function usePinEntry(create: boolean, notice: string | null, onSubmit: (pin: string) => void) {
  const [entry, setEntry] = useState(() => newPinEntry(create))
  // A quick thumb presses again before the last press is drawn.
  const latest = useRef(entry)
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined)
  const { press } = useStableCallbacks({
    press(pressed: PinPress): void {
      clearTimeout(pending.current)
      const { entry, submit } = pinStep(latest.current, pressed)
      latest.current = entry
      setEntry(entry)
      if (submit === 'soon') pending.current = setTimeout(() => press({ type: 'submit' }), SUBMIT_AFTER_MS)
      else if (submit) onSubmit(submit.pin)
    },
  })
  useEffect(() => {
    if (notice !== null) press({ type: 'answered' })
  }, [notice, press])
  useEffect(() => () => clearTimeout(pending.current), [])
  return { entry, press }
}
