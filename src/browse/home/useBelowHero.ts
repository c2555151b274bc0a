import { useRef } from 'react'
import { useFocusAt } from '../focus/context'
import { isBelowHero } from './homeRows'

/** Whether Home shows its lower rows. The rail and a title's page leave it as it was scrolled. */
export function useBelowHero(isHome = true): boolean {
  const last = useRef(false)
  const now = useFocusAt(isBelowHero)
  if (!isHome) last.current = false
  else if (now !== null) last.current = now
  return last.current
}
