/** The control that focus last landed on. Each control follows it by itself, so that the rest of the controls stay as they are. */
export type HeldControl = ReturnType<typeof createHeldControl>

export function createHeldControl() {
  let held: string | null = null
  const listeners = new Set<() => void>()
  return {
    get: () => held,
    set(id: string): void {
      if (id === held) return
      held = id
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
