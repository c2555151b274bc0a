// react-native-web reports a layout only when a view's own size changes, and a timer later. A TV also reports a view that
// was only moved: the focus lens follows a choice beside one that grew, and a page scrolls to a row that stands elsewhere
// since a text above it became shorter.

import { useRef, useState } from 'react'

type Box = { x: number; y: number; width: number; height: number }
export type LayoutHandler = (event: { nativeEvent: { layout: Box; target: Element } }) => void

type Watched = { handler: () => LayoutHandler | undefined; last?: Box }

const watched = new WeakMap<Element, Watched>()

/**
 * What holds watched views. Their place in it changes with its own size and look, and with those of everything that it
 * holds. So only this is observed: to measure every watched view after each change costs a held key a fifth of its speed.
 */
const holders = new WeakSet<Node>()
const changed = new Set<Element>()

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) {
    if (target.isConnected) noteChange(target)
    else sizes.unobserve(target)
  }
  reportChanged()
})

const looks = new MutationObserver(records => {
  for (const { target, addedNodes } of records) {
    noteChange(target)
    if (holders.has(target)) for (const node of addedNodes) if (node instanceof Element) observe(node)
  }
  // The next frame lays the page out anyway.
  requestAnimationFrame(reportChanged)
})

function observe(element: Element) {
  sizes.observe(element)
  looks.observe(element, { childList: holders.has(element), attributeFilter: ['class', 'style'] })
}

function noteChange(target: Node) {
  for (const element of [target, target.parentElement])
    if (element instanceof Element && holders.has(element)) changed.add(element)
}

function reportChanged() {
  const holding = [...changed]
  changed.clear()
  for (const holder of holding) for (const child of holder.children) report(child as HTMLElement)
}

function report(element: HTMLElement) {
  const view = watched.get(element)
  if (!view) return
  const parent = element.offsetParent
  const layout = {
    x: element.offsetLeft + (parent?.clientLeft ?? 0),
    y: element.offsetTop + (parent?.clientTop ?? 0),
    width: element.offsetWidth,
    height: element.offsetHeight,
  }
  const { last } = view
  const isSame = last && (Object.keys(layout) as (keyof Box)[]).every(side => last[side] === layout[side])
  if (isSame) return
  view.last = layout
  view.handler()?.({ nativeEvent: { layout, target: element } })
}

/** Answers what to call with the view's element, or nothing when nobody listens. */
export function useLayoutEvents(onLayout: LayoutHandler | undefined): ((element: HTMLElement) => void) | undefined {
  const latest = useRef(onLayout)
  latest.current = onLayout
  const [watch] = useState(() => (element: HTMLElement) => {
    watched.set(element, { handler: () => latest.current })
    const holder = element.parentElement
    if (!holder || holders.has(holder)) return
    holders.add(holder)
    for (const each of [holder, ...holder.children]) observe(each)
  })
  return onLayout && watch
}
