// Looks a title up at TheTVDB: by its name, and only when that names one title there.

import type { TitleQuery } from '../../src/catalog/identity'
import { holidaysFromTags } from '../../src/catalog/seasons'
import { parseYoutubeId } from '../../src/live/youtubeId'
import {
  artworkAt,
  type CastMember,
  cachedLookup,
  nameKey,
  type SeasonPoster,
  type TitleMetadata,
  type TitleMetadataLookup,
  titleIdentity,
} from '../../src/media/metadata'
import {
  createTvdbCalls,
  digits,
  type Row,
  row,
  rows,
  TVDB_ARTWORK,
  TVDB_SITE,
  type TvdbOptions,
  text,
} from './tvdbCalls'

/**
 * The message is the same for every failure; the status is what tells one from another.
 */
export class MetadataHttpError extends Error {
  override readonly name = 'MetadataHttpError'

  constructor(readonly status: number) {
    super('Metadata lookup unavailable')
  }
}

const LONGEST_NAME = 200
const MOST_CAST = 24
const BACKDROP_TYPES = [3, 15]
const POSTER_TYPES = [2, 14]

/**
 * Each lookup that gets through makes two calls: a search to settle which title is meant, then the
 * extended record of that id. The search hit is kept along the way, because it fills gaps in the
 * record.
 */
export function createTvdbMetadata(options: TvdbOptions): TitleMetadataLookup {
  const get = createTvdbCalls(options, {
    limitMs: 5000,
    tokenKeptMs: 25 * 86_400_000,
    asksAgain: true,
    failure: status => new MetadataHttpError(status),
    noToken: () => new Error('Metadata authentication unavailable'),
  })

  async function lookup(query: TitleQuery): Promise<TitleMetadata | null> {
    const { name, year } = titleIdentity(query)
    if (name === '' || name.length > LONGEST_NAME) return null
    // The year is spread in only when there is one, since URLSearchParams would turn undefined
    // into the text "undefined". Whether a name is unique is judged among these 20 hits at most.
    const asked = new URLSearchParams({
      query: name,
      type: query.kind,
      limit: '20',
      ...(year && { year: String(year) }),
    })
    const hit = theOne(rows(await get(`/search?${asked}`)), name, year)
    const id = digits(hit?.tvdb_id)
    if (!hit || !id) return null
    // This word goes into the API path here and into the attribution link in `metadataOf`.
    const segment = query.kind === 'movie' ? 'movies' : 'series'
    const record = row(await get(`/${segment}/${id}/extended?meta=translations`))
    return metadataOf(record, hit, { name, segment, id })
  }

  return cachedLookup(lookup, options.now ?? Date.now)
}

/** The first hit of that name and year, when all of them are the same title. */
function theOne(hits: readonly Row[], name: string, year: number | undefined): Row | undefined {
  const key = nameKey(name)
  const same = hits.filter(hit => {
    // Aliases are outside data: they may be no list at all, and entries that aren't strings are
    // passed over below.
    const names = [hit.name, row(hit.translations).eng, ...(Array.isArray(hit.aliases) ? hit.aliases : [])]
    const isNamed = names.some(one => typeof one === 'string' && nameKey(one) === key)
    // With a year asked for, a hit that lacks one drops out, as NaN equals nothing. Without it,
    // namesakes from different years all stay and make the name ambiguous.
    return isNamed && (year === undefined || Number(hit.year) === year)
  })
  // Counts titles, not hits: ids 71 and 71 are one title, 71 and 94 are two and give undefined.
  // Hits without a usable id don't count, so the one returned must be searched for again by its
  // id.
  const ids = new Set(same.flatMap(hit => digits(hit.tvdb_id) ?? []))
  return ids.size === 1 ? same.find(hit => digits(hit.tvdb_id)) : undefined
}

type Asked = { name: string; segment: string; id: string }

function metadataOf(record: Row, hit: Row, { name, segment, id }: Asked): TitleMetadata {
  const { nameTranslations, overviewTranslations } = row(record.translations)
  // English artwork goes first whatever its score: an English one at 5 beats a French one at 900.
  // Score decides only between equals in language, and a missing one counts as 0.
  const artworks = rows(record.artworks).sort(
    (a, b) => Number(isEnglish(b)) - Number(isEnglish(a)) || Number(b.score ?? 0) - Number(a.score ?? 0),
  )
  // Takes the first match, so it relies on the order sorted above. A picture without a width and
  // height compares as NaN and never fits.
  const picture = (types: readonly number[], fits: (width: number, height: number) => boolean) =>
    artworks.find(({ type, width, height }) => types.includes(Number(type)) && fits(Number(width), Number(height)))
  const overview =
    english(overviewTranslations, 'overview') ??
    text(row(hit.overviews).eng) ??
    text(record.overview) ??
    text(hit.overview)
  // The shape is checked only for listed artworks; the record's own image and the hit's are taken
  // as they come.
  const posterUrl = artwork(
    picture(POSTER_TYPES, (width, height) => height > width)?.image ?? record.image ?? hit.image_url,
  )
  const backdropUrl = artwork(picture(BACKDROP_TYPES, (width, height) => width > height)?.image)
  // A missing or unreadable year becomes NaN, fails both range checks below and leaves the field
  // out. The runtime works likewise.
  const year = Number(record.year ?? hit.year)
  const runtimeMinutes = Number(record.runtime ?? record.averageRuntime)
  const trailerId = trailerOf(rows(record.trailers))
  return {
    cast: castOf(rows(record.characters)),
    seasons: rows(record.seasons).flatMap((season): SeasonPoster[] => {
      const poster = artwork(season.image)
      const number = Number(season.number)
      // Every season comes once for each order that people count it in.
      const isOfficial = row(season.type).type === 'official' && Number.isInteger(number)
      // Season 0 passes as an integer, and a season without a poster still appears, just with its
      // number.
      return isOfficial ? [{ number, ...(poster && { posterUrl: poster }) }] : []
    }),
    title:
      english(nameTranslations, 'name') ??
      text(row(hit.translations).eng) ??
      text(record.name) ??
      text(hit.name) ??
      name,
    attributionUrl: `${TVDB_SITE}/${segment}/${encodeURIComponent(text(record.slug) ?? id)}`,
    ...(overview && { overview }),
    ...(posterUrl && { posterUrl }),
    ...(backdropUrl && { backdropUrl }),
    genres: rows(record.genres).flatMap(genre => text(genre.name) ?? []),
    ...(year > 1800 && year < 2200 && { year }),
    ...(runtimeMinutes > 0 && Number.isFinite(runtimeMinutes) && { runtimeMinutes }),
    ...(trailerId && { trailerId }),
    // A film has them under one name, a series under another.
    holidays: holidaysFromTags([...rows(record.tagOptions), ...rows(record.tags)]),
  }
}

const artwork = (address: unknown) => artworkAt(address, TVDB_ARTWORK)
const isEnglish = ({ language }: Row) => language === 'eng'

function english(translations: unknown, field: string): string | undefined {
  // Only an explicit true marks an alias, so an entry without the flag counts as the proper
  // translation.
  return text(rows(translations).find(entry => isEnglish(entry) && entry.isAlias !== true)?.[field])
}

function trailerOf(trailers: readonly Row[]): string | undefined {
  // Ranks run from 0 to 3, with language weighing more than the word: an English "Teaser" gets 2,
  // a French "Trailer" 1.
  const rank = (trailer: Row) => Number(isEnglish(trailer)) * 2 + Number(/\btrailer\b/i.test(text(trailer.name) ?? ''))
  // Filtered before it is sorted, so a better ranked video from elsewhere can't push out a
  // playable one. Equal ranks keep the order they came in.
  const [best] = trailers.filter(({ url }) => parseYoutubeId(url)).sort((a, b) => rank(b) - rank(a))
  return parseYoutubeId(best?.url)
}

function castOf(characters: readonly Row[]): CastMember[] {
  const people = new Map<string, CastMember>()
  const actors = characters
    .filter(({ peopleType }) => peopleType === 'Actor')
    .sort((a, b) => Number(a.sort ?? 0) - Number(b.sort ?? 0))
  for (const { personName, name, personImgURL, image } of actors) {
    const person = text(personName)
    // Someone with several roles keeps the first, which after the sort is the one with the lowest
    // `sort` value.
    if (!person || people.has(person)) continue
    const role = text(name)
    const imageUrl = artwork(personImgURL) ?? artwork(image)
    people.set(person, { name: person, ...(role && { role }), ...(imageUrl && { imageUrl }) })
  }
  // Cut only after the repeats are gone, so the limit counts different people. A Map keeps
  // insertion order, which preserves the billing.
  return [...people.values()].slice(0, MOST_CAST)
}
