// How far the remote moves through a title: a tap a little, a row of taps or a held key more and more.

export const SCRUB_RUN_GAP_MS = 1_000
export const SCRUB_HOLD_REPEAT_MS = 250
export const SEEK_SETTLE_MS = 1_000

const TIERS_MS = [10_000, 30_000, 60_000, 300_000, 600_000]

export type Direction = -1 | 1
export type ScrubRun = { direction: Direction; presses: number; at: number }
export type MediaSpeed = { direction: Direction; tier: number }

export function scrubStepMs(presses: number): number {
  if (presses <= 5) return 10_000
  if (presses <= 10) return 30_000
  return presses <= 15 ? 60_000 : 300_000
}

/** Presses the same way within a second of each other belong to one run. */
export function nextScrubRun(run: ScrubRun | null, direction: Direction, at: number): ScrubRun {
  const goesOn = run !== null && run.direction === direction && at - run.at <= SCRUB_RUN_GAP_MS
  return { direction, presses: goesOn ? run.presses + 1 : 1, at }
}

export function holdStepMs(heldMs: number): number {
  return tierMs(Math.floor(heldMs / 1000))
}

/** Pressing against a running speed slows it down before it turns round. */
export function nextMediaSpeed(speed: MediaSpeed | null, direction: Direction): MediaSpeed {
  if (!speed) return { direction, tier: 0 }
  if (speed.direction === direction) return { direction, tier: Math.min(TIERS_MS.length - 1, speed.tier + 1) }
  return speed.tier === 0 ? { direction, tier: 0 } : { ...speed, tier: speed.tier - 1 }
}

export function mediaStepMs({ tier }: MediaSpeed): number {
  return tierMs(tier)
}

function tierMs(tier: number): number {
  return TIERS_MS[Math.min(TIERS_MS.length - 1, Math.max(0, tier))] ?? 0
}

export function arrowOf(key: string): Direction | null {
  if (key === 'left' || key === 'longLeft') return -1
  return key === 'right' || key === 'longRight' ? 1 : null
}

/** A held key comes up. Its name is that of the hold. */
export function isRelease(key: string, long: boolean): boolean {
  return key.startsWith('long') && !long
}

export function mediaKeyOf(key: string): Direction | null {
  if (key === 'rewind') return -1
  return key === 'fastForward' ? 1 : null
}

export function clampedTo(positionMs: number, durationMs: number): number {
  return Math.min(durationMs, Math.max(0, positionMs))
}

/** Positions and lengths as the player writes them: 0:59, 12:34, 1:00:00. */
export function playTime(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000))
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  const tail = String(seconds % 60).padStart(2, '0')
  return hours > 0 ? `${hours}:${String(minutes).padStart(2, '0')}:${tail}` : `${minutes}:${tail}`
}
