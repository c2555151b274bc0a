// Scrollers on the move. Where the focus goes next must not depend on how far a scroll has come, so all that reads places
// counts from where each scroller will stand.

type Offset = { left: number; top: number }

/** Longer than the browser takes for any smooth scroll. */
const GLIDE_MS = 1000

const glides = new WeakMap<Element, Offset & { until: number }>()

/** Notes every scroll that is asked of the element, by the focus or by a screen. */
export function followScrolls(element: HTMLElement): void {
  const scroll = element.scroll.bind(element) as (options: ScrollToOptions) => void
  element.scroll = (options?: ScrollToOptions | number, y?: number) => {
    const asked = typeof options === 'object' ? options : { left: options, top: y }
    const from = restingOffset(element)
    const left = clamp(asked.left ?? from.left, element.scrollWidth - element.clientWidth)
    const top = clamp(asked.top ?? from.top, element.scrollHeight - element.clientHeight)
    if (asked.behavior === 'smooth') glides.set(element, { left, top, until: performance.now() + GLIDE_MS })
    else glides.delete(element)
    scroll({ left, top, behavior: asked.behavior === 'smooth' ? 'smooth' : 'instant' })
  }
}

export function restingOffset(element: Element): Offset {
  const glide = glides.get(element)
  if (glide && glide.until > performance.now()) return glide
  return { left: element.scrollLeft, top: element.scrollTop }
}

function clamp(offset: number, most: number): number {
  return Math.max(0, Math.min(offset, most))
}
