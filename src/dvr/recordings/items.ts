// Keeps the focus where the viewer was while rows come and go: a recording ends, a timer is dismissed, a file is deleted.

import { useLayoutEffect, useState } from 'react'
import type { View } from 'react-native'
import { insistOnFocus } from '../../ui/insistOnFocus'
import { useStableCallbacks } from '../../ui/useStableCallbacks'

/** How the screen around it follows the focus: by a key that every control has. */
export type ItemFocus = {
  registerItem(key: string, control: View | null): void
  onFocusItem(key: string): void
  /** A control went while the focus was elsewhere, perhaps in a sheet above that leads back to it. `next` is there for it. */
  onReplaced(key: string, next: string): void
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

export function createHeldFocus({ registerItem, onFocusItem, onReplaced }: ItemFocus) {
  const controls = new Map<string, View>()
  /** The last one that had the focus. */
  let last: string | null = null
  let isFocused = false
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
    const isAsked = isThere && !gone.startsWith('rec-watch:')
    return (isAsked && keys.find(each => !each.startsWith('rec-play:'))) || keys[0]
  }

  const items: Items = {
    register(key, control) {
      registerItem(key, control)
      if (control) controls.set(key, control)
      else controls.delete(key)
    },
    focused(key) {
      if (key === wanted) stopAsking()
      last = key
      isFocused = true
      onFocusItem(key)
    },
    left(key) {
      // A control that goes away loses the focus first and is gone a moment later. Otherwise the viewer has moved on.
      setTimeout(() => {
        if (last === key && controls.has(key)) isFocused = false
      }, 0)
    },
  }
  return {
    items,
    /** After each drawing. */
    follow(next: readonly string[]): void {
      if (last !== null && !controls.has(last)) {
        const gone = last
        const key = successor(gone, next)
        last = key ?? null
        const control = key && controls.get(key)
        if (control && isFocused) {
          wanted = key
          control.requestTVFocus?.()
          stopAsking = insistOnFocus({ current: control })
        } else if (key) onReplaced(gone, key)
        isFocused = false
      }
      rows = next
    },
  }
}
