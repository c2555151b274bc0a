import type { Slot } from './lineup'

/** The slot on air, and where in its title that is. The end of a slot belongs to the next one. */
export function tuneIn(slots: readonly Slot[], atMs: number): { slot: Slot; offsetMs: number } | null {
  const slot = slots.find(({ startMs, endMs }) => startMs <= atMs && atMs < endMs)
  return slot ? { slot, offsetMs: (slot.fromMs ?? 0) + atMs - slot.startMs } : null
}

/** Schedules are laid out and read anew, so the same slot may be another object. */
export function isSameSlot(a: Slot, b: Slot): boolean {
  return (
    a.startMs === b.startMs &&
    a.endMs === b.endMs &&
    a.item?.itemId === b.item?.itemId &&
    a.item?.serverId === b.item?.serverId
  )
}

/** A programme from its beginning, which is where the guide has an entry begin. */
export function isWholeProgramme({ kind, part }: Slot): boolean {
  return kind === 'programme' && !part
}
