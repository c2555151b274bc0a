// Where each title was left.

import { withoutPassword } from '../live/address'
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

export function createInMemoryResumePositions(): ResumePositions {
  return positionsIn(new Map())
}

/** Fails when the store cannot be read: whoever goes on with other positions would write them over these. */
export async function createJsonResumePositions(port: TextPort): Promise<ResumePositions> {
  const store = createJsonStore<Map<string, number>>(port, positionsOf, Object.fromEntries)
  const positions = await store.load()
  const held = positionsIn(positions)
  return {
    read: held.read,
    write(key, positionMs) {
      held.write(key, positionMs)
      // The position holds for this run whether or not it can be kept.
      store.set(positions).catch(() => {})
    },
  }
}

// A provider's films go by their address, which holds the login: a new password must not send everybody back to the start.
function positionsIn(positions: Map<string, number>): ResumePositions {
  return {
    read: key => positions.get(withoutPassword(key)) ?? null,
    write: (key, positionMs) => void positions.set(withoutPassword(key), positionMs),
  }
}

function positionsOf(stored: unknown): Map<string, number> {
  const entries = isRecord(stored) ? Object.entries(stored) : []
  return new Map(entries.flatMap(([key, at]) => (typeof at === 'number' ? [[withoutPassword(key), at]] : [])))
}
