/** Remembers what `work` made of each text. Emptied when full: catalogues repeat themselves in runs, not evenly. */
export function remembered<T>(limit: number, work: (text: string) => T): (text: string) => T {
  const known = new Map<string, T>()
  return text => {
    const before = known.get(text)
    if (before !== undefined) return before
    const made = work(text)
    if (known.size >= limit) known.clear()
    known.set(text, made)
    return made
  }
}
