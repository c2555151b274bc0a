// Titles that belong to a season although nothing in the catalogue says so, as the control plane lists them.

import { SEASONS, type Season, type SeasonalTitle } from '../catalog/seasons'
import { recordOf } from '../platform/read'
import { createDeviceGet, type DeviceGetOptions } from './deviceGet'
import { createKeptAnswers } from './keptAnswers'

export type SeasonalTitles = { titles(season: Season): Promise<SeasonalTitle[]> }

export type SeasonalTitlesOptions = DeviceGetOptions & { now?(): number }

const KEPT_MS = 86_400_000
const FAILURE_KEPT_MS = 600_000
const TIME_LIMIT_MS = 15_000
const LARGEST_LIST = 2000

export function createHttpSeasonalTitles({ now, ...device }: SeasonalTitlesOptions): SeasonalTitles {
  const get = createDeviceGet(device)
  return cachedTitles(async season => {
    const answer = await get(`/api/seasonal-titles?season=${season}`, TIME_LIMIT_MS)
    if (!answer?.ok) throw new Error('Seasonal titles unavailable')
    const { titles } = answer.body
    return Array.isArray(titles) ? titles.slice(0, LARGEST_LIST).flatMap(seasonalTitle) : []
  }, now)
}

/** Asks for a season once a day, and never fails: shelves do without a list that could not be had. */
export function cachedTitles(
  fetchTitles: (season: Season) => Promise<SeasonalTitle[]>,
  now: () => number = Date.now,
): SeasonalTitles {
  const answers = createKeptAnswers<SeasonalTitle[]>({
    holdsUntil: titles => now() + (titles === UNKNOWN ? FAILURE_KEPT_MS : KEPT_MS),
    now,
    most: SEASONS.length,
  })
  return { titles: season => answers(season, () => fetchTitles(season).catch(() => UNKNOWN)) }
}

/** Stands for a list that could not be had, which is asked for again soon. */
const UNKNOWN: SeasonalTitle[] = []

/** The entry, or nothing where it names no title. */
export function seasonalTitle(entry: unknown): SeasonalTitle[] {
  const { name, kind, year } = recordOf(entry)
  const trimmed = typeof name === 'string' ? name.trim() : ''
  if (trimmed === '' || trimmed.length > 200 || (kind !== 'movie' && kind !== 'series')) return []
  const number = Number(year)
  const isYear = Number.isInteger(number) && number > 1800 && number < 2200
  return [{ name: trimmed, kind, ...(isYear && { year: number }) }]
}
