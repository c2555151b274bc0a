// Deletes what is too old or too much.

import { type DvrPorts, ignored, type Stop } from './ports'
import type { DvrRecording, DvrStorage } from './records'
import { pickPruneCandidates } from './rules'
import type { SharedState } from './state'

/**
 * Each press of OK saves the next limit: on the way to 100 GB the viewer passes 25, which would cost the oldest films. And a
 * storage that was just chosen may hold more than the limits allow, of which the viewer has yet to hear.
 */
const LIMITS_STAND_MS = 10 * 60_000

export type Limits = ReturnType<typeof createLimits>

type Ports = Pick<DvrPorts, 'engine' | 'clock' | 'isPlaying'> & { shared: SharedState }

export function createLimits({ engine, clock, isPlaying, shared }: Ports) {
  const { current, setRecordings } = shared
  /** Whether recordings beyond the limits may be deleted. */
  let stand = false
  let stopHolding: Stop = ignored

  return {
    /** Begins the time anew in which nothing is deleted. */
    hold(onStand: () => void): void {
      stand = false
      stopHolding()
      stopHolding = clock.after(LIMITS_STAND_MS, () => {
        stand = true
        onStand()
      })
    },

    stop: () => stopHolding(),

    async keep(list: readonly DvrRecording[], storage: DvrStorage): Promise<void> {
      if (!stand) return
      const beyond = pickPruneCandidates(list, current().settings, clock.now())
      const surplus = beyond.filter(recording => !recording.isWatched && !isPlaying?.(recording))
      if (surplus.length === 0) return
      for (const recording of surplus) {
        // A server may take its time, and the viewer think again.
        if (stand) await engine.deleteRecording(storage, recording).catch(ignored)
      }
      await engine.listRecordings(storage).then(setRecordings, ignored)
    },
  }
}
