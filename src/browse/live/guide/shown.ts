// What all timelines of the list show. They read it here and not through their rows: logo, name and button of a channel stay
// as they are when the guide moves.

import { createContext, useContext, useDeferredValue } from 'react'
import type { NowNext } from '../../../live/records'
import type { GuideHours } from './window'

export type ShownGuide = { width: number; hours: GuideHours; entryFor(id: string): NowNext | undefined }

export const ShownGuideContext = createContext<ShownGuide>({
  width: 0,
  hours: { startMs: 0, endMs: 0 },
  entryFor: () => undefined,
})

/** The time of day, apart from the rest: every tick moves the line of now and no programme. */
export const GuideNowContext = createContext(0)

/** Rows out of sight follow a moment later: the next key press doesn't wait for them. */
export function useShownGuide(isInSight: boolean): ShownGuide {
  const shown = useContext(ShownGuideContext)
  const later = useDeferredValue(shown)
  return isInSight ? shown : later
}
