import { useLayoutEffect, useRef, useState } from 'react'
import type { View } from 'react-native'
import { elapsed } from '../../platform/elapsed'
import { insistOnFocus } from '../../ui/insistOnFocus'

/** Longer than the platform takes to bring the focus somewhere. */
const MOST_MS = 300

/**
 * Brings the focus to a tile whenever the sheets are closed. On its way it may touch others, which would take the sound
 * with them.
 */
export function useTileFocus(slotId: string | undefined, isClear: boolean) {
  const [tiles] = useState(() => new Map<string, View>())
  const wanted = useRef(slotId)
  const way = useRef<{ stop(): void; until: number } | null>(null)
  useLayoutEffect(() => {
    wanted.current = slotId
  }, [slotId])
  useLayoutEffect(() => {
    if (!isClear) return undefined
    const tile = {
      get current() {
        return tiles.get(wanted.current ?? '') ?? null
      },
    }
    const stop = insistOnFocus(tile)
    way.current = { stop, until: elapsed() + MOST_MS }
    return stop
  }, [isClear, tiles])
  return {
    register(id: string, tile: View | null): void {
      if (tile) tiles.set(id, tile)
      else tiles.delete(id)
    },
    tile: (id: string | undefined) => tiles.get(id ?? ''),
    /** Whether the viewer went to the tile that has just got the focus, or is meant to be there. */
    isMeant(id: string): boolean {
      const { current } = way
      if (current && elapsed() < current.until && id !== wanted.current) return false
      current?.stop()
      way.current = null
      return true
    },
  }
}
