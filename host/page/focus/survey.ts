// Reads from the page where its focusable nodes lie: layout boxes and scroll offsets, without transforms. A zoom or a slide
// in progress must not change where Down goes.
//
// The browser tells an element's box as it is drawn in one quick call, and its layout offset only step by step up the
// tree. So boxes are read as drawn, and what is drawn inside a transformed view is set back by that view's transform.

import type { Frame, Group } from './geometry'
import { restingOffset } from './glides'
import { type FocusNode, leadsInside, nodeOf } from './node'

export type Candidate = { node: FocusNode; frame: Frame }

type Place = {
  open: boolean
  inScope: boolean
  /** The outermost guide that answers for what lies here. */
  guide: FocusNode | undefined
  scroller: FocusNode | undefined
  drawn: Drawing
}

/** Where a transformed view is drawn, and where its layout has it. */
type Drawing = { x: number; y: number; scaleX: number; scaleY: number; left: number; top: number }

const AS_LAID_OUT: Drawing = { x: 0, y: 0, scaleX: 1, scaleY: 1, left: 0, top: 0 }

/** One key press's view of the page. */
export function createSurvey(focused?: Element, scope?: Element) {
  const places = new Map<FocusNode, Place>()
  const outside: Place = { open: true, inScope: !scope, guide: undefined, scroller: undefined, drawn: AS_LAID_OUT }

  /** What the nearest view with a meaning to the remote makes of all inside it. */
  function placeAbove(element: Element): Place {
    for (let above = element.parentElement; above; above = above.parentElement) {
      const node = nodeOf(above)
      if (node) return places.get(node) ?? survey(node)
    }
    return outside
  }

  function survey(node: FocusNode): Place {
    const { element, traits } = node
    const above = placeAbove(element)
    const place = {
      open: above.open && !traits.closed,
      inScope: above.inScope || element === scope,
      guide: above.guide ?? (leadsInside(node) && !(focused && element.contains(focused)) ? node : undefined),
      scroller: traits.scrolls ? node : above.scroller,
      drawn: drawingIn(node, above.drawn),
    }
    places.set(node, place)
    return place
  }

  function drawingIn({ element, traits }: FocusNode, around: Drawing): Drawing {
    const drawn = traits.transformed ? drawingOf(element, around) : around
    if (!traits.scrolls) return drawn
    const { left, top } = restingOffset(element)
    const [goneX, goneY] = [left - element.scrollLeft, top - element.scrollTop]
    return goneX || goneY ? { ...drawn, left: drawn.left - goneX, top: drawn.top - goneY } : drawn
  }

  function drawingOf(element: HTMLElement, around: Drawing): Drawing {
    const drawn = element.getBoundingClientRect()
    const parent = element.offsetParent as HTMLElement | null
    const box = parent ? frameOf(parent) : layoutBox(drawn, around)
    const { offsetWidth, offsetHeight } = element
    const scrolled = parent ? restingOffset(parent) : { left: 0, top: 0 }
    return {
      x: drawn.left,
      y: drawn.top,
      scaleX: drawn.width / offsetWidth || 1,
      scaleY: drawn.height / offsetHeight || 1,
      left: parent ? box.left + parent.clientLeft + element.offsetLeft - scrolled.left : box.left,
      top: parent ? box.top + parent.clientTop + element.offsetTop - scrolled.top : box.top,
    }
  }

  function frameOf(element: HTMLElement): Frame {
    const node = nodeOf(element)
    if (!node?.traits.transformed) return layoutBox(element.getBoundingClientRect(), placeAbove(element).drawn)
    const { left, top } = drawingOf(element, placeAbove(element).drawn)
    return { left, top, right: left + element.offsetWidth, bottom: top + element.offsetHeight }
  }

  /** Whether the node may hold the focus at all: nothing above it hides it or keeps the remote out. */
  function isOpen({ element, traits }: FocusNode): boolean {
    if (!traits.focusable || traits.closed || !element.isConnected) return false
    return placeAbove(element).open && isLaidOut(element)
  }

  /** All places that an arrow may lead to, by the scroller that they lie in. */
  function candidates(focusables: Iterable<FocusNode>, guides: Iterable<FocusNode>): Group<Candidate>[] {
    const entered = new Set<FocusNode>()
    const shared = new Map<FocusNode | undefined, FocusNode[]>()
    for (const node of focusables) {
      const { element, traits } = node
      if (element === focused || traits.closed) continue
      const { open, inScope, guide, scroller } = placeAbove(element)
      if (!open || !inScope) continue
      if (!guide) {
        const together = shared.get(scroller)
        if (together) together.push(node)
        else shared.set(scroller, [node])
      } else if (!entered.has(guide) && isLaidOut(element)) entered.add(guide)
    }
    // A guide without children marks the way to its destination.
    for (const guide of guides) {
      if (!guide.traits.guide?.destinations?.length || entered.has(guide)) continue
      const own = places.get(guide) ?? survey(guide)
      if (own.open && own.inScope && own.guide === guide && isLaidOut(guide.element)) entered.add(guide)
    }
    const groups = [...shared].map(([scroller, nodes]) => ({
      bounds: scroller && contentOf(scroller.element),
      boxes: () => framesOf(nodes),
    }))
    return [...groups, { boxes: () => framesOf(entered) }]
  }

  function* framesOf(nodes: Iterable<FocusNode>): Generator<Candidate> {
    for (const node of nodes) {
      const frame = frameOf(node.element)
      if (frame.right > frame.left || frame.bottom > frame.top || isLaidOut(node.element)) yield { node, frame }
    }
  }

  function contentOf(scroller: HTMLElement): Frame {
    const { left, top } = frameOf(scroller)
    const scrolled = restingOffset(scroller)
    const from = { left: left - scrolled.left, top: top - scrolled.top }
    return { ...from, right: from.left + scroller.scrollWidth, bottom: from.top + scroller.scrollHeight }
  }

  return { candidates, frameOf, isOpen }
}

function layoutBox(drawn: DOMRect, around: Drawing): Frame {
  const { x, y, scaleX, scaleY } = around
  const left = around.left + (drawn.left - x) / scaleX
  const top = around.top + (drawn.top - y) / scaleY
  return { left, top, right: left + drawn.width / scaleX, bottom: top + drawn.height / scaleY }
}

/** Not inside anything with `display: none`. What is pinned to the window has no offset parent either. */
function isLaidOut(element: HTMLElement): boolean {
  return element.offsetParent !== null || element.getClientRects().length > 0
}
