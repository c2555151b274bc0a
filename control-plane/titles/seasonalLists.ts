// The titles that belong to a season, from lists that people keep at TheTVDB.

import { SEASON_LISTS, type Season, type SeasonalTitle } from '../../src/catalog/seasons'
import { cachedTitles, type SeasonalTitles, seasonalTitle } from '../../src/media/seasonalTitles'
import { createTvdbCalls, digits, row, rows, type TvdbOptions } from './tvdbCalls'

/**
 * Applies to a season's references after doubles are gone, and so limits the requests for single
 * titles.
 */
const MOST_READ = 2000
const WORKERS = 12

type Reference = { kind: SeasonalTitle['kind']; id: string }

export function createTvdbSeasonalTitles({
  lists = SEASON_LISTS,
  ...options
}: TvdbOptions & { lists?: Partial<Record<Season, readonly number[]>> }): SeasonalTitles {
  const unavailable = () => new Error('Seasonal titles unavailable')
  // The token is kept until the service refuses it. With asksAgain off, the refused question
  // fails, and the next one logs in anew.
  const get = createTvdbCalls(options, {
    limitMs: 15_000,
    tokenKeptMs: Number.POSITIVE_INFINITY,
    asksAgain: false,
    failure: unavailable,
    noToken: unavailable,
  })

  async function referencesOf(season: Season): Promise<Reference[]> {
    const found = new Map<string, Reference>()
    for (const list of lists[season] ?? []) {
      // Lists are read one after another, and one that fails makes the whole season fail. An entry
      // with neither id is skipped.
      for (const { movieId, seriesId } of rows(row(await get(`/lists/${list}/extended`)).entities)) {
        const kind = movieId ? 'movie' : 'series'
        const id = digits(movieId || seriesId)
        // The kind is part of the key, since a film and a series may have the same number.
        if (id && !found.has(`${kind}:${id}`)) found.set(`${kind}:${id}`, { kind, id })
      }
    }
    return [...found.values()].slice(0, MOST_READ)
  }

  return cachedTitles(async season => {
    const references = await referencesOf(season)
    // A copy, as the workers empty it while references is still needed for the test at the end.
    const waiting = [...references]
    const titles: SeasonalTitle[] = []
    const work = async () => {
      // shift runs without a pause between look and take, so no two workers get the same title.
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        const { kind, id } = next
        // A title that can't be read becomes an empty row and doesn't stop the others.
        const { name, year } = row(await get(`/${kind === 'movie' ? 'movies' : 'series'}/${id}`).catch(() => null))
        titles.push(...seasonalTitle({ name, kind, year }))
      }
    }
    await Promise.all(Array.from({ length: WORKERS }, work))
    // Empty lists are a proper answer, but references of which not one gave a title count as a
    // failure.
    if (references.length > 0 && titles.length === 0) throw unavailable()
    return byName(titles)
  }, options.now)
}

/** One list of several; of a title that is in more than one, the first source's. */
export function mergeSeasonalTitles(...sources: SeasonalTitles[]): SeasonalTitles {
  return {
    async titles(season) {
      // A source that fails counts as empty. Promise.all keeps the order of the sources, so the
      // first one wins below.
      const lists = await Promise.all(sources.map(source => source.titles(season).catch(() => [])))
      const found = new Map<string, SeasonalTitle>()
      for (const title of lists.flat()) {
        const key = `${title.kind}:${title.name.toLowerCase()}:${title.year ?? ''}`
        if (!found.has(key)) found.set(key, title)
      }
      return byName([...found.values()])
    },
  }
}

/**
 * Sorts in place; both callers hand over arrays of their own.
 */
const byName = (titles: SeasonalTitle[]) => titles.sort((a, b) => a.name.localeCompare(b.name))
