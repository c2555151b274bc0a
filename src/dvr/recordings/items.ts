// Keeps the focus where the viewer was while rows come and go: a recording ends, a timer is dismissed, a file is deleted.

import { useLayoutEffect, useState } from 'react'
import type { View } from 'react-native'
import { insistOnFocus } from '../../ui/insistOnFocus'
import { useStableCallbacks } from '../../ui/useStableCallbacks'

/** How the screen around it follows the focus: by a key that every control has. */
export type ItemFocus = {
  registerItem(key: string, control: View | null): void
  onFocusItem(key: string): void
}

export type Items = {
  register(key: string, control: View | null): void
  focused(key: string): void
  left(key: string): void
}

/** The row that a control belongs to. Keys end in the id of the recording or timer. */
export const rowOf = (key: string) => key.slice(key.indexOf(':') + 1)

/** `rows` are the ids of all that is listed, from top to bottom. */
export function useItems(rows: readonly string[], screen: ItemFocus): Items {
  const calls = useStableCallbacks(screen)
  const [held] = useState(() => createHeldFocus(calls))
  // Before the platform finds a place of its own for the focus: that is the top of the page, and the row would be gone.
  useLayoutEffect(() => held.follow(rows))
  return held.items
}

export function createHeldFocus({ registerItem, onFocusItem }: ItemFocus) {
  const controls = new Map<string, View>()
  let focused: string | null = null
  let wanted: string | undefined
  let stopAsking = () => {}
  let rows: readonly string[] = []

  function successor(gone: string, next: readonly string[]): string | undefined {
    const row = rowOf(gone)
    const isThere = next.includes(row)
    const place = Math.min(rows.indexOf(row), next.length - 1)
    const nextRow = isThere ? row : next[place]
    const keys = [...controls.keys()].filter(key => rowOf(key) === nextRow)
    // Asked whether to delete, the viewer is led to the answers and not to playing it.
    return (isThere && keys.find(each => !each.startsWith('rec-play:'))) || keys[0]
  }

  const items: Items = {
    register(key, control) {
      registerItem(key, control)
      if (control) controls.set(key, control)
      else controls.delete(key)
    },
    focused(key) {
      if (key === wanted) stopAsking()
      focused = key
      onFocusItem(key)
    },
    left(key) {
      // A control that goes away loses the focus first and is gone a moment later. Otherwise the viewer has moved on.
      setTimeout(() => {
        if (focused === key && controls.has(key)) focused = null
      }, 0)
    },
  }
  return {
    items,
    /** After each drawing. */
    follow(next: readonly string[]): void {
      if (focused !== null && !controls.has(focused)) {
        wanted = successor(focused, next)
        focused = null
        const control = wanted && controls.get(wanted)
        if (control) {
          control.requestTVFocus?.()
          stopAsking = insistOnFocus({ current: control })
        }
      }
      rows = next
    },
  }
}
