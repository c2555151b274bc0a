// The platform moves focus; this remembers where it was last seen, and where it should land when it enters a region.
// Views follow just the part they show, so a step of focus redraws two rows and not the screen.

/** The keys where focus enters the content, the live categories and the channels. */
export type FocusEntries = { content: string | null; categories: string | null; channels: string | null }

export type FocusMirror = ReturnType<typeof createFocusMirror>

export function createFocusMirror() {
  let focused: string | null = null
  let entries: FocusEntries = { content: null, categories: null, channels: null }
  const listeners = new Set<() => void>()
  const tell = () => {
    for (const listener of listeners) listener()
  }

  return {
    get: () => focused,
    set(key: string | null): void {
      if (key === focused) return
      focused = key
      tell()
    },
    entries: () => entries,
    setEntries(next: FocusEntries): void {
      const { content, categories, channels } = entries
      if (next.content === content && next.categories === categories && next.channels === channels) return
      entries = next
      tell()
    },
    /** The node under an entry's key is another one now: whoever resolved it must look again. */
    touchEntries(): void {
      entries = { ...entries }
      tell()
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
