import { useEffect, useEffectEvent } from 'react'
import { useReducedMotion } from './reduceMotion'

type Stop = () => void

/**
 * The start of an animation that plays once: as soon as the reduced-motion reading is known, `play` runs it, or `still`
 * shows its last frame. What they answer runs when the piece goes away. A later change of the reading starts nothing anew.
 */
export function useOnce(play: () => Stop | undefined, still: () => Stop | undefined): void {
  const reduced = useReducedMotion()
  const known = reduced !== 'unknown'
  const start = useEffectEvent(() => (reduced === 'on' ? still() : play()))
  useEffect(() => (known ? start() : undefined), [known])
}
