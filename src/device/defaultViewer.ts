import type { Profile } from './client'

/** Whose television this is at start: the last viewer, else the first who needs no PIN, else nobody yet. */
export function defaultViewer(profiles: readonly Profile[], lastId: string | null): string | null {
  if (profiles.some(profile => profile.id === lastId)) return lastId
  return profiles.find(profile => profile.pinSet !== true)?.id ?? null
}
