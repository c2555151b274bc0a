// Chance that comes out the same on every run and device, so that a schedule worked out again lines up with the old one.

import { atOnce, type Steps } from './steps'

/** Numbers from 0 up to, never including, 1. Equal seeds give equal sequences. `begun` is the hash of what stands before. */
export function random(seed: string, begun?: number): () => number {
  let state = hash(seed, begun)
  return () => {
    state = (state + 1831565813) | 0
    let t = Math.imul(state ^ (state >>> 15), state | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

/** A copy in seeded order. */
export function shuffled<T>(items: readonly T[], seed: string): T[] {
  return atOnce(shuffledSteps(items, seed))
}

export function* shuffledSteps<T>(items: readonly T[], seed: string): Steps<T[]> {
  const copy = [...items]
  const next = random(seed)
  for (let i = copy.length - 1; i > 0; i--) {
    if (i % STEP_ITEMS === 0) yield
    const j = Math.floor(next() * (i + 1))
    const held = copy[i] as T
    copy[i] = copy[j] as T
    copy[j] = held
  }
  return copy
}

const STEP_ITEMS = 2000

/**
 * FNV-1a over whole UTF-16 units, not bytes: stored channel ids and favourites depend on it. It can go on from the hash
 * of what many texts begin with.
 */
export function hash(text: string, begun = 2166136261): number {
  let h = begun
  for (let i = 0; i < text.length; i++) h = Math.imul(h ^ text.charCodeAt(i), 16777619)
  return h >>> 0
}
