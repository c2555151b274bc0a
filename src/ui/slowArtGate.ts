// A card shows its title when its picture is slow. One gate for all cards ends the waits that are nearly due together,
// so that a screen of slow pictures changes once and not card by card.

/** From drawing a card to showing its title instead of the picture. */
export const SLOW_ART_MS = 300
/** Waits due this soon after a firing end with it. */
export const SLOW_ART_GATHER_MS = 120

export type GateClock = { now(): number; after(ms: number, run: () => void): () => void }

type Wait = { dueAt: number; end(): void }

export function createSlowArtGate(clock: GateClock) {
  const waits = new Set<Wait>()
  let timer: { dueAt: number; clear(): void } | undefined

  function reschedule() {
    let dueAt = Number.POSITIVE_INFINITY
    for (const wait of waits) dueAt = Math.min(dueAt, wait.dueAt)
    if (timer && waits.size > 0 && timer.dueAt <= dueAt) return
    timer?.clear()
    timer = undefined
    if (waits.size === 0) return
    // A television sets its clock after boot: no wait may last longer because the hour changed under it.
    const delay = Math.min(Math.max(dueAt - clock.now(), 0), SLOW_ART_MS)
    timer = { dueAt, clear: clock.after(delay, () => fire(dueAt)) }
  }

  function fire(dueAt: number) {
    timer = undefined
    const until = Math.max(clock.now(), dueAt) + SLOW_ART_GATHER_MS
    const due = [...waits].filter(wait => wait.dueAt <= until)
    for (const wait of due) waits.delete(wait)
    // State that changes within one turn is drawn once.
    for (const wait of due) wait.end()
    reschedule()
  }

  /** Calls `end` once after SLOW_ART_MS, unless the answered action cancels it first. */
  return function waitForSlowArt(end: () => void): () => void {
    const wait = { dueAt: clock.now() + SLOW_ART_MS, end }
    waits.add(wait)
    reschedule()
    return () => {
      if (waits.delete(wait)) reschedule()
    }
  }
}
