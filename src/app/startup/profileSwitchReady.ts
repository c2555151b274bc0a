const LEAST_MS = 600
const SLOW_MS = 8000
const MOST_MS = 10_000

export type ProfileSwitchFacts = {
  /** This viewer sees media libraries. */
  needsMedia: boolean
  mediaLoaded: boolean
  lineupRead: boolean
  elapsedMs: number
}

/** Whether the next viewer's television can be shown, and what to say until then. */
export function profileSwitchReady({ needsMedia, mediaLoaded, lineupRead, elapsedMs }: ProfileSwitchFacts) {
  const awaitsMedia = needsMedia && !mediaLoaded
  const awaits = awaitsMedia || !lineupRead
  return {
    ready: elapsedMs >= MOST_MS || (elapsedMs >= LEAST_MS && !awaits),
    caption:
      elapsedMs < SLOW_MS || !awaits
        ? 'Getting Home ready'
        : awaitsMedia
          ? 'Still opening your media libraries'
          : 'Still reading your channels',
  }
}
