// react-native-web reports a layout only when a view's size changes, and a timer later. A TV also reports a view that was
// pushed aside, such as a choice beside one that grew; the focus lens follows it.

import { useRef, useState } from 'react'

type Box = { x: number; y: number; width: number; height: number }
export type LayoutHandler = (event: { nativeEvent: { layout: Box; target: Element } }) => void

type Watched = { handler: () => LayoutHandler | undefined; last?: Box }

const watched = new WeakMap<Element, Watched>()

const sizes = new ResizeObserver(entries => {
  const parents = new Set<Element>()
  for (const { target } of entries) {
    if (!target.isConnected) sizes.unobserve(target)
    else if (target.parentElement) parents.add(target.parentElement)
  }
  for (const parent of parents) for (const child of parent.children) report(child as HTMLElement)
})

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
    sizes.observe(element)
  })
  return onLayout && watch
}
