// Chance that comes out the same on every run and device, so that a schedule worked out again lines up with the old one.

/** Numbers from 0 up to, never including, 1. Equal seeds give equal sequences. */
export function random(seed: string): () => number {
  let state = hash(seed)
  return () => {
    state = (state + 1831565813) | 0
    let t = Math.imul(state ^ (state >>> 15), state | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

/** A copy in seeded order. */
export function shuffled<T>(items: readonly T[], seed: string): T[] {
  const copy = [...items]
  const next = random(seed)
  for (let i = copy.length - 1; i > 0; i--) {
    const j = Math.floor(next() * (i + 1))
    const held = copy[i] as T
    copy[i] = copy[j] as T
    copy[j] = held
  }
  return copy
}

// FNV-1a over whole UTF-16 units, not bytes: stored channel ids and favourites depend on it.
export function hash(text: string): number {
  let h = 2166136261
  for (let i = 0; i < text.length; i++) h = Math.imul(h ^ text.charCodeAt(i), 16777619)
  return h >>> 0
}
