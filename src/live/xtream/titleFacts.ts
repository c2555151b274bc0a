/*
 * Collects the optional facts in a provider's row, setting a field only when its value is usable.
 * catalogTitleFacts reads what belongs to a film or series and passes its object on to withStory,
 * which adds plot and running time. episodeFacts gives withStory an empty object instead.
 */
import { wholeCharacters } from '../../platform/wholeCharacters'
import { artworkUri } from '../../ui/artworkUri'
import type { TitleFacts } from '../records'
import { parseYoutubeId } from '../youtubeId'
import { numberField, type Row, textField } from './fields'

const OVERVIEW_CHARS = 1200

/** What a film's or series' row tells about it, or undefined when that is nothing. */
export function catalogTitleFacts(row: Row): TitleFacts | undefined {
  const facts: TitleFacts = {}
  const year = yearOf(row.year ?? row.releaseDate ?? row.release_date)
  if (year) facts.year = year
  const genres = textField(row.genre)
    ?.split(/[,/|]/)
    .map(genre => genre.trim())
    .filter(genre => genre !== '')
  if (genres?.length) facts.genres = genres
  // The backdrop comes as a list or as a single value; of a list, the first entry is taken.
  const backdrop = Array.isArray(row.backdrop_path) ? row.backdrop_path[0] : row.backdrop_path
  const backdropUrl = artworkUri(textField(backdrop))
  if (backdropUrl) facts.backdropUrl = backdropUrl
  const trailerId = row.youtube_trailer ? parseYoutubeId(row.youtube_trailer) : undefined
  if (trailerId) facts.trailerId = trailerId
  return withStory(facts, row)
}

/** An episode's row has the same plot and running time, and its other fields are its series'. */
export function episodeFacts(row: Row): TitleFacts | undefined {
  return withStory({}, row)
}

function withStory(facts: TitleFacts, row: Row): TitleFacts | undefined {
  const overview = textField(row.plot)
  if (overview) facts.overview = overview.slice(0, wholeCharacters(overview, OVERVIEW_CHARS))
  const seconds = numberField(row.duration_secs)
  if (seconds !== undefined && seconds > 0 && Number.isFinite(seconds)) facts.runtimeMinutes = Math.round(seconds / 60)
  // The body runs only if facts has a field, so this loop is the test for an empty object.
  for (const _ in facts) return facts
  return undefined
}

function yearOf(value: unknown): number | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  // The first four characters are enough for a year or a full date: '1999-03-31' gives 1999. The
  // bounds 1800 and 2200 are themselves left out.
  const year = numberField(String(value).slice(0, 4))
  return year !== undefined && year > 1800 && year < 2200 ? year : undefined
}
