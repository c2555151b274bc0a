// Turns keys going down and up into what the TV's own key handling makes of them.

import type { Direction } from '../focus/geometry'

export type TVKeyEvent = { eventType: string; eventKeyAction: 0 | 1 }

/** After this time a held key repeats, and an arrow or OK counts as held. */
export const HOLD_MS = 300
const REPEAT_MS = 50

const LONG: { [key: string]: string } = {
  up: 'longUp',
  down: 'longDown',
  left: 'longLeft',
  right: 'longRight',
  select: 'longSelect',
}

export type KeysPort = {
  /** Tells the app's key listeners. */
  emit(event: TVKeyEvent): void
  move(direction: Direction): void
  press: { down(): void; up(cancelled?: boolean): void }
  back(): void
  after(ms: number, step: () => void): () => void
}

export function createRemoteKeys({ emit, move, press, back, after }: KeysPort) {
  const held = new Map<string, { long: boolean; cancel(): void }>()

  function repeat(key: string, hold: { long: boolean; cancel(): void }) {
    if (!LONG[key]) emit({ eventType: key, eventKeyAction: 0 })
    else if (!hold.long) {
      hold.long = true
      emit({ eventType: LONG[key], eventKeyAction: 0 })
    }
    if (isDirection(key)) move(key)
    hold.cancel = after(REPEAT_MS, () => repeat(key, hold))
  }

  function up(key: string, cancelled = false) {
    const hold = held.get(key)
    if (!hold) return
    held.delete(key)
    hold.cancel()
    if (key === 'back') {
      if (!cancelled) back()
      return
    }
    emit({ eventType: (hold.long && LONG[key]) || key, eventKeyAction: 1 })
    if (key === 'select') press.up(cancelled)
  }

  return {
    down(key: string) {
      if (held.has(key)) return
      const hold = { long: false, cancel: () => {} }
      held.set(key, hold)
      // Back is the system's own event, at release, and never a key of the app's.
      if (key === 'back') return
      emit({ eventType: key, eventKeyAction: 0 })
      if (key === 'select') press.down()
      // The listeners first: they see the focus where the press found it.
      if (isDirection(key)) move(key)
      if (held.get(key) === hold) hold.cancel = after(HOLD_MS, () => repeat(key, hold))
    },

    up: (key: string) => up(key),

    /** The page lost the keyboard: no release will come, and a held arrow would run on for ever. */
    letGo() {
      for (const key of [...held.keys()]) up(key, true)
    },
  }
}

function isDirection(key: string): key is Direction {
  return key === 'up' || key === 'down' || key === 'left' || key === 'right'
}
