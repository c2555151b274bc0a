// The television's focus. React Native on a TV has it from the system; a page has none, so this stands in for it and
// keeps the system's habits, the awkward ones too: what works here has to work on the device.

import { type Direction, nearest } from './geometry'
import { ancestorsOf, type FocusEvent, type FocusNode, type FocusTraits, leadsInside, mark, nodeOf } from './node'
import { reveal } from './reveal'
import { createSurvey } from './survey'

type Wish = { kind: 'take'; element: HTMLElement } | { kind: 'recover'; around: FocusNode[]; known: Set<FocusNode> }

export function createFocusEngine() {
  const focusables = new Set<FocusNode>()
  const guides = new Set<FocusNode>()
  let focused: FocusNode | undefined
  let wishes: Wish[] = []
  let checks = false
  let scheduled = false

  const turns = new MessageChannel()
  turns.port1.onmessage = settle
  const size = new ResizeObserver(() => check())

  /** Focus moves a turn after it was asked for, as on the device, where the request crosses to the system first. */
  function schedule() {
    if (scheduled) return
    scheduled = true
    turns.port2.postMessage(0)
  }

  function settle() {
    scheduled = false
    if (checks) loseIfClosed()
    checks = false
    const now = wishes
    wishes = []
    now.forEach((wish, index) => {
      const more = now.slice(index + 1).some(later => later.kind === 'take')
      if (wish.kind === 'take') take(wish.element)
      else recover(wish, more)
    })
    // A television always has something focused, from the first screen on.
    if (!focused && !wishes.length) {
      const first = firstOf(focusables)
      if (first) moveTo(first)
    }
  }

  function take(element: HTMLElement) {
    const target = targetIn(element)
    if (target) moveTo(target)
  }

  /** The system finds a place for a lost focus before the app can name one, and tells that place so. */
  function recover({ around, known }: Wish & { kind: 'recover' }, more: boolean) {
    if (focused) return
    const guide = around.find(node => guides.has(node) && leadsInside(node))
    // Inside a guide it waits a frame, and a place that the app names meanwhile wins.
    if (guide && more) return
    const inside = guide && firstOf(focusables, guide.element)
    const place = inside ?? firstOf(more ? known : focusables)
    if (place && focusables.has(place)) moveTo(place, !more)
  }

  function check() {
    checks = true
    schedule()
  }

  function loseIfClosed() {
    // Typing goes on in an input that the remote itself could not reach.
    if (!focused || focused.traits.typing || createSurvey().isOpen(focused)) return
    lose(focused, true)
  }

  function lose(node: FocusNode, tell: boolean) {
    const around = [...ancestorsOf(node.element)]
    focused = undefined
    size.disconnect()
    if (tell) send(node, 'blur')
    const known = new Set(focusables)
    known.delete(node)
    // First in turn: the system has moved on before a request made later arrives.
    wishes.unshift({ kind: 'recover', around, known })
    schedule()
  }

  function moveTo(node: FocusNode, show = true) {
    if (node === focused) return
    const left = focused
    focused = node
    size.disconnect()
    size.observe(node.element)
    for (const above of ancestorsOf(node.element)) if (above.traits.guide?.autoFocus) above.lastFocused = node
    // Before the events: a screen that scrolls by itself does so in its focus event, and has the last word.
    if (show) reveal(node.element)
    if (left) {
      if (left.traits.typing) left.element.blur()
      send(left, 'blur')
    }
    send(node, 'focus')
  }

  /** Where the focus ends up when it is led to this view: itself, a guide's destination, or the first one inside. */
  function targetIn(element: HTMLElement, depth = 0): FocusNode | undefined {
    const node = nodeOf(element)
    if (!element.isConnected || depth > 10) return undefined
    if (node?.traits.focusable) return node.traits.typing || createSurvey().isOpen(node) ? node : undefined
    const guide = node?.traits.guide
    if (guide?.destinations?.length) {
      const destination = elementOf(guide.destinations[0])
      return destination && targetIn(destination, depth + 1)
    }
    const last = guide?.autoFocus ? node?.lastFocused : undefined
    if (last && focusables.has(last) && element.contains(last.element) && createSurvey().isOpen(last)) return last
    return firstOf(focusables, element)
  }

  function firstOf(nodes: Iterable<FocusNode>, within?: Element): FocusNode | undefined {
    const survey = createSurvey()
    let first: FocusNode | undefined
    for (const node of nodes) {
      if (within && !within.contains(node.element)) continue
      if (first && !(node.element.compareDocumentPosition(first.element) & Node.DOCUMENT_POSITION_FOLLOWING)) continue
      if (survey.isOpen(node)) first = node
    }
    return first
  }

  function move(direction: Direction) {
    if (!focused) return settle()
    const named = elementOf(focused.traits.next?.[direction])
    const neighbour = named && targetIn(named)
    if (neighbour) return moveTo(neighbour)
    let scope: Element | undefined
    for (const above of ancestorsOf(focused.element)) {
      if (!above.traits.traps?.(direction)) continue
      scope = above.element
      break
    }
    const survey = createSurvey(focused.element, scope)
    const found = nearest(survey.frameOf(focused.element), direction, survey.candidates(focusables, guides))
    if (found) take(found.node.element)
  }

  return {
    move,
    focused: () => focused,

    /** Asks for the focus, as `requestTVFocus` does. Nothing moves inside the call. */
    request(element: HTMLElement) {
      wishes.push({ kind: 'take', element })
      schedule()
    },

    /** The text input gave up the keyboard; the system puts the focus somewhere until the app says where. */
    leave(element: HTMLElement) {
      if (focused?.element === element) lose(focused, true)
    },

    update(element: HTMLElement, traits: FocusTraits | undefined) {
      const known = nodeOf(element)
      if (!traits) {
        if (known) this.remove(element)
        return
      }
      const node: FocusNode = known ?? { element, traits }
      const before = known?.traits
      node.traits = traits
      if (!known) mark(element, node)
      if (traits.focusable) focusables.add(node)
      else focusables.delete(node)
      if (traits.guide) guides.add(node)
      else guides.delete(node)
      if (traits.preferred && !before?.preferred) this.request(element)
      else if (!focused && traits.focusable) schedule()
      if (before && (before.focusable !== traits.focusable || before.closed !== traits.closed)) check()
    },

    remove(element: HTMLElement) {
      const node = nodeOf(element)
      if (!node) return
      focusables.delete(node)
      guides.delete(node)
      mark(element, undefined)
      if (focused === node) lose(node, false)
    },
  }
}

function elementOf(view: unknown): HTMLElement | undefined {
  if (view instanceof HTMLElement) return view
  const scroller = view as { getScrollableNode?: () => unknown } | null | undefined
  const inner = scroller?.getScrollableNode?.()
  return inner instanceof HTMLElement ? inner : undefined
}

/** Focus events rise to the views around, where screens listen for a whole row or pane. */
function send(node: FocusNode, type: FocusEvent['type']) {
  const target = node.element
  let stopped = false
  const handler = type === 'focus' ? 'onFocus' : 'onBlur'
  for (const each of [node, ...ancestorsOf(target)]) {
    if (stopped) return
    each.traits[handler]?.({
      type,
      target,
      currentTarget: each.element,
      nativeEvent: { target },
      stopPropagation: () => {
        stopped = true
      },
      preventDefault: () => {},
      persist: () => {},
    })
  }
}

export const tvFocus = createFocusEngine()
