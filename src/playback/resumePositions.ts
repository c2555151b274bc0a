// Where each title was left.

import { atSuccessor, withoutPassword } from '../live/address'
import type { Source } from '../live/records'
import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { isRecord } from '../platform/stores/shapes'

export type ResumePositions = {
  /** Milliseconds, or null for a title that was never left. */
  read(key: string): number | null
  write(key: string, positionMs: number): void
  /** Whether the title is still being recorded: its end is not the end of it. */
  isGrowing?(key: string): boolean
}

export type KeptPositions = ResumePositions & {
  /** For a provider that came back under another address. */
  moveSource(former: Source, source: Source): void
}

export function createInMemoryResumePositions(): KeptPositions {
  return positionsIn(new Map())
}

/** Fails when the store cannot be read: whoever goes on with other positions would write them over these. */
export async function createJsonResumePositions(port: TextPort): Promise<KeptPositions> {
  const store = createJsonStore<Map<string, number>>(port, positionsOf, Object.fromEntries)
  const positions = await store.load()
  const held = positionsIn(positions)
  // The positions hold for this run whether or not they can be kept.
  const keep = () => void store.set(positions).catch(() => {})
  return {
    read: held.read,
    write(key, positionMs) {
      held.write(key, positionMs)
      keep()
    },
    moveSource(former, source) {
      held.moveSource(former, source)
      keep()
    },
  }
}

// A provider's films go by their address, which holds the login: a new password must not send everybody back to the start.
function positionsIn(positions: Map<string, number>): KeptPositions {
  return {
    read: key => positions.get(withoutPassword(key)) ?? null,
    write: (key, positionMs) => void positions.set(withoutPassword(key), positionMs),
    moveSource(former, source) {
      for (const [key, positionMs] of [...positions]) {
        const moved = withoutPassword(atSuccessor(former, source, key))
        if (moved === key) continue
        positions.delete(key)
        // Whoever watched it there since goes on from that place.
        if (!positions.has(moved)) positions.set(moved, positionMs)
      }
    },
  }
}

function positionsOf(stored: unknown): Map<string, number> {
  const entries = isRecord(stored) ? Object.entries(stored) : []
  return new Map(entries.flatMap(([key, at]) => (typeof at === 'number' ? [[withoutPassword(key), at]] : [])))
}
