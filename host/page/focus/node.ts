import type { Direction } from './geometry'

export type FocusEvent = {
  type: 'focus' | 'blur'
  target: HTMLElement
  currentTarget: HTMLElement
  nativeEvent: { target: HTMLElement }
  stopPropagation(): void
  preventDefault(): void
  persist(): void
}

export type PressHandlers = {
  disabled?: boolean | undefined
  onPressIn?: (() => void) | undefined
  onPressOut?: (() => void) | undefined
  onPress?: (() => void) | undefined
  onLongPress?: (() => void) | undefined
  longPressMs?: number | undefined
}

/** What a view means to the remote. Most views mean nothing and have no node. */
export type FocusTraits = {
  focusable?: boolean
  preferred?: boolean
  /** Nothing inside takes the focus. */
  closed?: boolean
  typing?: boolean
  /** Drawn somewhere else, or larger, than its layout has it. */
  transformed?: boolean
  guide?: { destinations?: readonly unknown[] | undefined; autoFocus: boolean }
  traps?: (direction: Direction) => boolean
  scrolls?: { sideways: boolean; animated: boolean; toFocus: boolean }
  next?: { [way in Direction]?: unknown }
  onFocus?: ((event: FocusEvent) => void) | undefined
  onBlur?: ((event: FocusEvent) => void) | undefined
  press?: PressHandlers
}

export type FocusNode = {
  readonly element: HTMLElement
  traits: FocusTraits
  /** Where an `autoFocus` guide leads back to. */
  lastFocused?: FocusNode | undefined
}

const NODE = Symbol('focus node')

type Marked = Element & { [NODE]?: FocusNode | undefined }

export function nodeOf(element: Element): FocusNode | undefined {
  return (element as Marked)[NODE]
}

export function mark(element: Element, node: FocusNode | undefined): void {
  ;(element as Marked)[NODE] = node
}

export function* ancestorsOf(element: Element): Generator<FocusNode> {
  for (let above = element.parentElement; above; above = above.parentElement) {
    const node = nodeOf(above)
    if (node) yield node
  }
}

/** Whether the guide takes the focus for its children when it comes from outside. */
export function leadsInside(node: FocusNode | undefined): boolean {
  const guide = node?.traits.guide
  return guide !== undefined && (guide.autoFocus || Boolean(guide.destinations?.length))
}
