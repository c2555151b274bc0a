import { useLayoutEffect, useState } from 'react'
import type { ScrollRequest } from '../../ui/glass/focusScroll'
import { useArmedAt } from '../focus/context'
import { type ContentKey, contentKeyOf } from '../keys'

/**
 * Shows the tile that focus is being brought to, which may not be drawn yet. Answers how many tiles have to be drawn at
 * first: lists drop tiles far from their start again, even the one that has just taken the focus.
 */
export function useArmedTile(
  indexOf: (key: ContentKey) => number,
  viewPosition: number,
  scrollToIndex: (request: ScrollRequest) => void,
): number {
  const armed = useArmedAt(key => {
    const content = contentKeyOf(key)
    return content === null ? -1 : indexOf(content)
  })
  const [start] = useState(armed)
  useLayoutEffect(() => {
    if (armed >= 0) scrollToIndex({ index: armed, viewPosition, animated: false })
  }, [armed, viewPosition, scrollToIndex])
  return start + 1
}
