import { ancestorsOf } from './node'
import { createSurvey } from './survey'

/** Where a scroller is on its way to. A second step during the glide has to start from there. */
const headedFor = new WeakMap<Element, { left: number; top: number }>()

/** Scrolls every scroller around just far enough to show the element, as the system does for a focused view. */
export function reveal(element: HTMLElement): void {
  const survey = createSurvey()
  const frame = survey.frameOf(element)
  for (const { element: scroller, traits } of ancestorsOf(element)) {
    const { scrolls } = traits
    if (!scrolls?.toFocus) continue
    const view = survey.frameOf(scroller)
    const from = { left: scroller.scrollLeft, top: scroller.scrollTop }
    const heading = headedFor.get(scroller) ?? from
    let { left, top } = heading
    if (scrolls.sideways) {
      const gone = left - from.left
      left += shift(frame.left - gone, frame.right - gone, view.left, view.right)
      left = clamp(left, scroller.scrollWidth - scroller.clientWidth)
    } else {
      const gone = top - from.top
      top += shift(frame.top - gone, frame.bottom - gone, view.top, view.bottom)
      top = clamp(top, scroller.scrollHeight - scroller.clientHeight)
    }
    if (left !== heading.left || top !== heading.top) scrollTo(scroller, left, top, scrolls.animated)
    // The next scroller out sees the element where this one puts it.
    frame.left -= left - from.left
    frame.right -= left - from.left
    frame.top -= top - from.top
    frame.bottom -= top - from.top
  }
}

/** An explicit scroll replaces a glide towards a focused view. */
export function forgetGlide(scroller: Element): void {
  headedFor.delete(scroller)
}

function scrollTo(scroller: HTMLElement, left: number, top: number, animated: boolean) {
  if (animated) {
    headedFor.set(scroller, { left, top })
    scroller.addEventListener('scrollend', () => headedFor.delete(scroller), { once: true })
  }
  scroller.scroll({ left, top, behavior: animated ? 'smooth' : 'instant' })
}

function shift(from: number, to: number, viewFrom: number, viewTo: number): number {
  if (from < viewFrom || to - from > viewTo - viewFrom) return from - viewFrom
  return Math.max(0, to - viewTo)
}

function clamp(offset: number, most: number): number {
  return Math.max(0, Math.min(offset, most))
}
