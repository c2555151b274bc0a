// Which tab of the rail holds the highlight. On a move the old tab loses focus just before the new one gains it; letting
// go a turn later keeps the highlight from flickering in between.

export type RailHold = ReturnType<typeof createRailHold>

export function createRailHold() {
  let holder: string | null = null
  let release: ReturnType<typeof setTimeout> | undefined
  const listeners = new Set<() => void>()

  function cancelRelease(): void {
    clearTimeout(release)
    release = undefined
  }

  function hold(id: string | null): void {
    if (id === holder) return
    holder = id
    for (const listener of listeners) listener()
  }

  return {
    get: () => holder,
    take(id: string): void {
      cancelRelease()
      hold(id)
    },
    drop(id: string): void {
      if (id !== holder) return
      cancelRelease()
      release = setTimeout(() => {
        release = undefined
        hold(null)
      }, 0)
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
        if (listeners.size > 0 || release === undefined) return
        cancelRelease()
        holder = null
      }
    },
  }
}
