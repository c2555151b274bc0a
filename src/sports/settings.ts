/*
 * Keeps the sports settings as JSON behind a text port. Stored data is laid over the defaults when
 * read, the league flags apart from the two general ones.
 */
import { createJsonStore } from '../platform/stores/jsonStore'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { flagsOf, isRecord } from '../platform/stores/shapes'
import type { League } from './leagues'

export type SportsSettings = { enabled: boolean; leagues: Record<League, boolean>; hideScores: boolean }

/**
 * Taken from the JSON store, so the in-memory one has to offer the same shape.
 */
export type SportsSettingsStore = ReturnType<typeof createJsonSportsSettings>

const DEFAULT_LEAGUES: Record<League, boolean> = {
  nfl: true,
  nba: true,
  mlb: true,
  nhl: true,
  epl: false,
  championship: false,
  laliga: false,
  'league-one': false,
  'league-two': false,
}

export function createJsonSportsSettings(port: TextPort) {
  const { get, set } = createJsonStore<SportsSettings>(port, stored => {
    const { enabled, hideScores } = flagsOf({ enabled: true, hideScores: false }, stored)
    // Stored data that is no record has no leagues to look up.
    const leagues = flagsOf(DEFAULT_LEAGUES, isRecord(stored) ? stored.leagues : undefined)
    return { enabled, leagues, hideScores }
  })
  return { get, set }
}

export function createInMemorySportsSettings(): SportsSettingsStore {
  return createJsonSportsSettings(createMemoryPort())
}
