/** Which row of a list has the focus. Rows follow it by themselves, so that a step redraws two of them. */
export type FocusIndex = ReturnType<typeof createFocusIndex>

export function createFocusIndex(first: number) {
  let state = { index: first, landed: false }
  const listeners = new Set<() => void>()
  return {
    get: () => state,
    land(index: number): void {
      if (state.landed && state.index === index) return
      state = { index, landed: true }
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
