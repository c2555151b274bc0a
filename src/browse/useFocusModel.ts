/*
 * Builds the focus mirror, the focus model and a small memory once for a screen, and keeps the
 * mirror's entries in step with them. The screen reports what it drew through `describe`; `sync`
 * makes entries from that and the last focused content. A mirror change, a registration or a
 * successful `focusItem` runs `sync` again.
 */
import { useEffect, useState } from 'react'
import { elapsed } from '../platform/elapsed'
import type { BrowseFocus } from './focus/context'
import { type Drawn, entriesFor } from './focus/entries'
import { createFocusMirror } from './focus/mirror'
import { createFocusModel } from './focus/model'
import { contentKey } from './keys'

/** The focus of one browse screen, for as long as the screen lives. */
export function useFocusModel(): BrowseFocus {
  const [{ sync, ...focus }] = useState(createBrowseFocus)
  const { mirror } = focus
  useEffect(() => mirror.subscribe(sync), [mirror, sync])
  // The rest spread above makes a new object on each render. Keeping the first one gives consumers
  // one identity, so effects that depend on it don't rerun.
  const [stable] = useState(focus)
  return stable
}

function createBrowseFocus() {
  const mirror = createFocusMirror()
  const memory: BrowseFocus['memory'] = { lastContent: null, lastChannels: new Map() }
  let drawn: Drawn | null = null

  function sync(): void {
    if (drawn) mirror.setEntries(entriesFor({ ...drawn, lastContent: memory.lastContent, registered: model }))
  }

  const model = createFocusModel({
    mirror,
    elapsed,
    nextFrame(run) {
      const frame = requestAnimationFrame(run)
      return () => cancelAnimationFrame(frame)
    },
    onRegistered(key) {
      const { content, categories, channels } = mirror.entries()
      if (key === content || key === categories || key === channels) mirror.touchEntries()
      sync()
    },
  })
  return {
    mirror,
    model,
    memory,
    sync,
    focusItem(key: string) {
      if (!model.seen(contentKey(key))) return false
      memory.lastContent = key
      sync()
      return true
    },
    describe(next: Drawn) {
      drawn = next
      sync()
    },
  }
}
