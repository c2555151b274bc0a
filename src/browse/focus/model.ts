// Brings focus to where the screen wants it. The platform obeys late, sometimes not at first, and reports strays on the
// way: so a request is repeated for a few frames, and focus events of anything else are refused for a moment.

import type { FocusMirror } from './mirror'

export type FocusNode = { requestTVFocus?(): void }

export const ARM_REFUSE_MS = 300
const ARM_FRAMES = 6

export type FocusPorts = {
  mirror: FocusMirror
  /** Milliseconds that only grow. */
  elapsed(): number
  /** Runs after the next frame was drawn; answers what cancels it. */
  nextFrame(run: () => void): () => void
  /** The keys that can take focus are others now. */
  onRegistered(key: string): void
}

export type FocusModel = ReturnType<typeof createFocusModel>

export function createFocusModel({ mirror, elapsed, nextFrame, onRegistered }: FocusPorts) {
  const nodes = new Map<string, FocusNode>()
  const listeners = new Set<() => void>()
  let covered = false
  /** The last key that focus was asked for, for as long as other events are refused. */
  let asked: { key: string; since: number } | null = null
  let armed: string | null = null
  let waiting: string | null = null
  /** Where the platform last said that focus is, strays included. */
  let actual: string | null = null
  let cancelFrame = () => {}

  function setArmed(key: string | null): void {
    if (key === armed) return
    armed = key
    for (const listener of listeners) listener()
  }

  function ask(key: string, node: FocusNode): void {
    asked = { key, since: elapsed() }
    node.requestTVFocus?.()
  }

  function settle(key: string): void {
    asked = null
    waiting = null
    cancelFrame()
    mirror.set(key)
    setArmed(null)
  }

  function request(framesLeft: number): void {
    if (covered || armed === null) return
    if (actual === armed) {
      // It has the focus already, so no event would come, and the viewer's next key would pass for a stray.
      settle(armed)
      return
    }
    const node = nodes.get(armed)
    if (node) ask(armed, node)
    else waiting = armed
    if (framesLeft > 0) cancelFrame = nextFrame(() => request(framesLeft - 1))
  }

  /** Asks for the armed key again, as after a redraw that may have brought its node or let it take focus. */
  function askAgain(): void {
    cancelFrame()
    request(ARM_FRAMES)
  }

  return {
    armed: () => armed,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    node: (key: string | null) => (key === null ? undefined : nodes.get(key)),
    has: (key: string) => nodes.has(key),
    keys: () => nodes.keys(),

    arm(key: string): void {
      asked = { key, since: elapsed() }
      waiting = null
      setArmed(key)
      askAgain()
    },

    askAgain,

    setCovered(next: boolean): void {
      covered = next
      if (!covered) return
      cancelFrame()
      actual = null
    },

    /** A node took focus. False means a stray: its view must not treat the focus as its own. */
    seen(key: string): boolean {
      if (covered) return false
      actual = key
      if (asked && asked.key !== key && elapsed() - asked.since < ARM_REFUSE_MS) return false
      settle(key)
      return true
    },

    register(key: string, node: FocusNode | null): void {
      nodes.delete(key)
      if (actual === key) actual = null
      if (node) nodes.set(key, node)
      if (node && waiting === key && !covered) {
        waiting = null
        ask(key, node)
      }
      onRegistered(key)
    },
  }
}
