// Reads from the page where its focusable nodes lie. Zooms and slides are transforms, which offset boxes leave out: an
// animation in progress must not change where Down goes.

import type { Frame } from './geometry'
import { type FocusNode, leadsInside, nodeOf } from './node'

export type Candidate = { node: FocusNode; frame: Frame }

type Place = {
  /** Where the element's own children count from: its padding edge, less what is scrolled away. */
  left: number
  top: number
  open: boolean
  inScope: boolean
  /** The outermost guide that answers for what lies here. */
  guide: FocusNode | undefined
}

/** One key press's view of the page. Places of shared ancestors are read once, so the cost is one read an element. */
export function createSurvey(focused?: Element, scope?: Element) {
  const around = new Set<Element>()
  for (let above: Element | null = focused ?? null; above; above = above.parentElement) around.add(above)
  const places = new Map<Element, Place>()

  function placeOf(element: HTMLElement | null): Place {
    if (!element || element === document.body) return { left: 0, top: 0, open: true, inScope: !scope, guide: undefined }
    const known = places.get(element)
    if (known) return known
    const above = placeOf(element.parentElement)
    const node = nodeOf(element)
    const corner = cornerOf(element, above)
    const scrolls = node?.traits.scrolls
    const place = {
      left: corner.left + element.clientLeft - (scrolls ? element.scrollLeft : 0),
      top: corner.top + element.clientTop - (scrolls ? element.scrollTop : 0),
      open: above.open && !node?.traits.closed && corner.shown,
      inScope: above.inScope || element === scope,
      guide: above.guide ?? (node && leadsInside(node) && !around.has(element) ? node : undefined),
    }
    places.set(element, place)
    return place
  }

  function cornerOf(element: HTMLElement, above: Place) {
    const from = element.offsetParent
    if (from === element.parentElement) {
      return { left: above.left + element.offsetLeft, top: above.top + element.offsetTop, shown: true }
    }
    // No offset parent: `display: none` somewhere above, or pinned to the window.
    if (!from) return { left: 0, top: 0, shown: getComputedStyle(element).position === 'fixed' }
    const origin = placeOf(from as HTMLElement)
    return { left: origin.left + element.offsetLeft, top: origin.top + element.offsetTop, shown: true }
  }

  function frameOf(element: HTMLElement): Frame {
    const { left, top } = cornerOf(element, placeOf(element.parentElement))
    return { left, top, right: left + element.offsetWidth, bottom: top + element.offsetHeight }
  }

  /** Whether the node may hold the focus at all: nothing above it hides it or keeps the remote out. */
  function isOpen({ element, traits }: FocusNode): boolean {
    if (!traits.focusable || traits.closed || !element.isConnected) return false
    const above = placeOf(element.parentElement)
    return above.open && cornerOf(element, above).shown
  }

  function candidates(focusables: Iterable<FocusNode>, guides: Iterable<FocusNode>): Candidate[] {
    const found: Candidate[] = []
    const entered = new Set<FocusNode>()
    for (const node of focusables) {
      if (node.element === focused || node.traits.closed) continue
      const above = placeOf(node.element.parentElement)
      if (!above.open || !above.inScope) continue
      if (above.guide) {
        entered.add(above.guide)
        continue
      }
      const { left, top, shown } = cornerOf(node.element, above)
      if (!shown) continue
      const { offsetWidth, offsetHeight } = node.element
      found.push({ node, frame: { left, top, right: left + offsetWidth, bottom: top + offsetHeight } })
    }
    // A guide without children marks the way to its destination.
    for (const guide of guides) {
      if (!guide.traits.guide?.destinations?.length || entered.has(guide)) continue
      const own = placeOf(guide.element)
      if (own.open && own.inScope && own.guide === guide) entered.add(guide)
    }
    for (const guide of entered) found.push({ node: guide, frame: frameOf(guide.element) })
    return found
  }

  return { candidates, frameOf, isOpen }
}
