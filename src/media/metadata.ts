// What the outside world knows about a film or series: the control plane answers by name, and answers are kept.

import { identityName, type TitleQuery } from '../catalog/identity'
import { isSeason, type Season } from '../catalog/seasons'
import { parseYoutubeId } from '../live/youtubeId'
import { numberOf, recordOf, trimmedOf, withoutGaps } from '../platform/read'
import { listOf } from '../platform/stores/shapes'
import { createDeviceGet, type DeviceGetOptions } from './deviceGet'
import { createKeptAnswers } from './keptAnswers'

export type CastMember = { name: string; role?: string; imageUrl?: string }
export type SeasonPoster = { number: number; posterUrl?: string }

export type TitleMetadata = {
  cast: CastMember[]
  seasons: SeasonPoster[]
  title: string
  /** The title's page at the source of these facts. */
  attributionUrl: string
  overview?: string
  posterUrl?: string
  backdropUrl?: string
  genres: string[]
  year?: number
  runtimeMinutes?: number
  trailerId?: string
  holidays: Season[]
}

/** null where nobody knows the title. */
export type TitleMetadataLookup = { lookup(query: TitleQuery): Promise<TitleMetadata | null> }

export type TitleIdentity = { name: string; year?: number; key: string }

/** Two names with one key are the same title. */
export function titleIdentity(query: TitleQuery): TitleIdentity {
  const identity = identityName(query)
  return { ...identity, key: `${query.kind}:${nameKey(identity.name)}:${identity.year ?? ''}` }
}

/** Only letters and numbers count, whatever their accents and case. */
export function nameKey(name: string): string {
  return name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')
}

/** Holds a letter that a viewer of Latin names may not read. */
export function foreignScript(text: string): boolean {
  return Array.from(text).some(character => {
    const code = character.codePointAt(0) ?? 0
    const isLatin = (code >= 0x41 && code <= 0x24f) || (code >= 0x1e00 && code <= 0x1eff)
    return !isLatin && /\p{L}/u.test(character)
  })
}

const FOUND_KEPT_MS = 7 * 86_400_000
const MISSING_KEPT_MS = 86_400_000
const MOST_KEPT = 500

export function cachedLookup(fetchTitle: TitleMetadataLookup['lookup'], now: () => number): TitleMetadataLookup {
  const answers = createKeptAnswers<TitleMetadata | null>({
    holdsUntil: answer => now() + (answer ? FOUND_KEPT_MS : MISSING_KEPT_MS),
    now,
    most: MOST_KEPT,
  })
  return { lookup: async query => answers(titleIdentity(query).key, () => fetchTitle(query)) }
}

const TIME_LIMIT_MS = 15_000
const MOST_CAST = 24
const MOST_SEASONS = 200
const ATTRIBUTION_HOME = 'https://thetvdb.com'

export type HttpTitleMetadataOptions = DeviceGetOptions & {
  /** The one origin that pictures may come from. */
  artworkOrigin: string
  now?(): number
}

export function createHttpTitleMetadata(options: HttpTitleMetadataOptions): TitleMetadataLookup {
  const { artworkOrigin, now = Date.now, ...device } = options
  const get = createDeviceGet(device)
  return cachedLookup(async query => {
    const { name, kind, year } = query
    const asked = `name=${encodeURIComponent(name)}&kind=${kind}${year === undefined ? '' : `&year=${year}`}`
    const answer = await get(`/api/title-metadata?${asked}`, TIME_LIMIT_MS)
    if (!answer) return null
    if (!answer.ok) throw new Error('Metadata lookup unavailable')
    return metadataFrom(answer.body.metadata, query, artworkOrigin)
  }, now)
}

/** Answers from a table by exact name. */
export function createFixtureTitleMetadata(table: Readonly<Record<string, TitleMetadata>>): TitleMetadataLookup {
  return { lookup: async ({ name }) => (Object.hasOwn(table, name) ? (table[name] ?? null) : null) }
}

/** What can't be used is left out; only without a title is there no answer. */
export function metadataFrom(answer: unknown, query: TitleQuery, artworkOrigin: string): TitleMetadata | null {
  const fields = recordOf(answer)
  const answered = trimmedOf(fields.title)
  if (!answered) return null
  const known = identityName(query).name
  const isReadable = !foreignScript(answered) || known === '' || foreignScript(known)
  const picture = (value: unknown) => artworkAt(value, artworkOrigin)
  return withoutGaps({
    cast: listOf(fields.cast)
      .flatMap((entry): CastMember[] => {
        const { name, role, imageUrl } = recordOf(entry)
        const person = trimmedOf(name)
        return person ? [withoutGaps({ name: person, role: trimmedOf(role), imageUrl: picture(imageUrl) })] : []
      })
      .slice(0, MOST_CAST),
    seasons: listOf(fields.seasons)
      .flatMap((entry): SeasonPoster[] => {
        const { number, posterUrl } = recordOf(entry)
        const isNumber = typeof number === 'number' && Number.isInteger(number) && number >= 0
        return isNumber ? [withoutGaps({ number, posterUrl: picture(posterUrl) })] : []
      })
      .slice(0, MOST_SEASONS),
    title: isReadable ? answered : known,
    attributionUrl: trimmedOf(fields.attributionUrl) ?? ATTRIBUTION_HOME,
    overview: trimmedOf(fields.overview),
    posterUrl: picture(fields.posterUrl),
    backdropUrl: picture(fields.backdropUrl),
    genres: listOf(fields.genres).filter(genre => typeof genre === 'string'),
    year: numberOf(fields.year),
    runtimeMinutes: numberOf(fields.runtimeMinutes),
    trailerId: parseYoutubeId(fields.trailerId),
    holidays: listOf(fields.holidays).filter(isSeason),
  })
}

/** An address on that origin, or nothing. */
export function artworkAt(value: unknown, origin: string): string | undefined {
  const address = trimmedOf(value)
  return address?.startsWith(`${origin}/`) ? address : undefined
}
