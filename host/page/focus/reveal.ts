import { restingOffset } from './glides'
import { ancestorsOf } from './node'
import { createSurvey } from './survey'

/** Scrolls every scroller around just far enough to show the element, as the system does for a focused view. */
export function reveal(element: HTMLElement): void {
  const survey = createSurvey()
  const frame = survey.frameOf(element)
  for (const { element: scroller, traits } of ancestorsOf(element)) {
    const { scrolls } = traits
    if (!scrolls?.toFocus) continue
    const view = survey.frameOf(scroller)
    const before = restingOffset(scroller)
    const left = scrolls.sideways ? shift(frame.left, frame.right, view.left, view.right) : 0
    const top = scrolls.sideways ? 0 : shift(frame.top, frame.bottom, view.top, view.bottom)
    if (!left && !top) continue
    const behavior = scrolls.animated ? 'smooth' : 'instant'
    scroller.scroll({ left: before.left + left, top: before.top + top, behavior })
    // The next scroller out sees the element where this one puts it.
    const after = restingOffset(scroller)
    frame.left -= after.left - before.left
    frame.right -= after.left - before.left
    frame.top -= after.top - before.top
    frame.bottom -= after.top - before.top
  }
}

function shift(from: number, to: number, viewFrom: number, viewTo: number): number {
  if (from < viewFrom || to - from > viewTo - viewFrom) return from - viewFrom
  return Math.max(0, to - viewTo)
}
