// Who hears the remote: key listeners, and those that answer Back.

import type { TVKeyEvent } from './keys'
import { leaveApp } from './leaveApp'

const keyListeners = new Set<(event: TVKeyEvent) => void>()
let backListeners: (() => boolean | null | undefined)[] = []

export function onKey(listener: (event: TVKeyEvent) => void): () => void {
  // Wrapped: the same function may listen twice, and each of them leaves on its own.
  const own = (event: TVKeyEvent) => listener(event)
  keyListeners.add(own)
  return () => keyListeners.delete(own)
}

export function emitKey(event: TVKeyEvent): void {
  for (const listener of [...keyListeners]) if (keyListeners.has(listener)) listener(event)
}

export function onBack(listener: () => boolean | null | undefined): () => void {
  const own = () => listener()
  backListeners.push(own)
  return () => {
    backListeners = backListeners.filter(each => each !== own)
  }
}

/** The newest listener answers first. Nobody does: the television leaves the app. */
export function goBack(): void {
  for (const listener of [...backListeners].reverse()) if (listener()) return
  leaveApp()
}
