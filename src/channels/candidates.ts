// The channels that a library could fill by itself.

import { GENRES, genreBits } from '../catalog/genres'
import { inSeason, type Season, seasonFor } from '../catalog/seasons'
import type { MediaCatalog, MediaItem } from '../media/records'
import type { ChannelContent, MediaItemRef, PlayOrder } from './lineup'
import type { CandidateKind, LogoPool } from './logos'
import type { Media } from './names'
import { type ChannelShow, type ChannelTitle, catalogTitleSteps, decadeOf, passesForKids } from './pool'
import type { Steps } from './steps'

export type ChannelCandidate = {
  /** With the lineup's seed it makes the channel's id, so that the same idea is always the same channel. */
  identity: string
  kind: CandidateKind
  content: ChannelContent
  pool: LogoPool
  /** Equal for candidates that would play the very same titles. */
  titles: string
  runtimeMs: number
  name?: string
  order?: PlayOrder
}

/** A channel with less to play would repeat itself every day. */
const LEAST_RUNTIME_MS = 24 * 60 * 60_000
const MARATHON_SEASONS = 3
const STEP_TITLES = 500
const MEDIA: readonly Media[] = ['movie', 'series']

/** In the order in which they are offered: by group, the longest of each group first. */
export function* candidateSteps(catalog: MediaCatalog, date: Date): Steps<ChannelCandidate[]> {
  const season = seasonFor(date)
  const sorts = yield* sortSteps(yield* catalogTitleSteps(catalog), season)
  const decades = [...new Set(sorts.list.flatMap(({ decade }) => (decade === undefined ? [] : [String(decade)])))]
    .sort()
    .map(Number)
  const genres = GENRES.map(({ label }) => label)

  const candidate = (kind: CandidateKind, content: ChannelContent, pool: LogoPool, prefix = ''): ChannelCandidate => {
    const { kids: _, ...identity } = content
    const chosen = sorts.list.filter(takesSort(content))
    return { identity: prefix + JSON.stringify(identity), kind, content, pool, ...summed(chosen) }
  }
  const marathon = (show: ChannelShow, chosen: readonly TitleSort[], kids?: true): ChannelCandidate => {
    const content: ChannelContent = { include: [show.ref] }
    const identity = JSON.stringify(content)
    const more = { kind: { kind: 'marathon' }, pool: 'series', name: show.item.title, order: 'binge' } as const
    if (!kids) return { identity, content, ...more, ...summed(chosen) }
    return { identity: `kids:${identity}`, content: { ...content, kids }, ...more, ...summed(chosen) }
  }

  const groups: (() => ChannelCandidate[])[] = [
    () => genres.map(genre => candidate({ kind: 'genre', genre }, { kinds: ['movie'], genres: [genre] }, 'movie')),
    () =>
      decades.flatMap(decade =>
        MEDIA.map(media => candidate({ kind: 'decade', decade, media }, { kinds: [media], decades: [decade] }, media)),
      ),
    () =>
      genres.flatMap(genre =>
        decades.map(decade =>
          candidate(
            { kind: 'genre-decade', genre, decade },
            { kinds: ['movie'], genres: [genre], decades: [decade] },
            'movie',
          ),
        ),
      ),
    () => marathonShows(sorts.list).map(([show, chosen]) => marathon(show, chosen)),
    () =>
      genres.map(genre => candidate({ kind: 'mixed-series', genre }, { kinds: ['series'], genres: [genre] }, 'series')),
    () => [
      candidate(
        { kind: 'kids', group: 'cartoons' },
        { kinds: ['series'], genres: ['Animation', 'Family'], kids: true },
        'series',
      ),
      candidate(
        { kind: 'kids', group: 'family-movies' },
        { kinds: ['movie'], genres: ['Family', 'Animation'], kids: true },
        'movie',
      ),
      candidate({ kind: 'kids', group: 'animated' }, { genres: ['Animation'], kids: true }, 'mixed'),
    ],
    () => [
      ...genres.map(genre =>
        candidate({ kind: 'kids-genre', genre }, { genres: [genre], kids: true }, 'mixed', 'kids:'),
      ),
      ...decades.flatMap(decade =>
        MEDIA.map(media =>
          candidate(
            { kind: 'kids-decade', decade, media },
            { kinds: [media], decades: [decade], kids: true },
            media,
            'kids:',
          ),
        ),
      ),
      ...marathonShows(sorts.list.filter(({ kids }) => kids)).map(([show, chosen]) => marathon(show, chosen, true)),
    ],
    () => {
      if (!season) return []
      const chosen = summed(sorts.list.filter(({ seasonal }) => seasonal))
      const kind = { kind: 'holiday', season } as const
      return [{ identity: `holiday:${season}`, kind, content: { include: sorts.seasonal }, pool: 'mixed', ...chosen }]
    },
  ]
  const offered: ChannelCandidate[] = []
  for (const group of groups) {
    yield
    const long = group().filter(({ runtimeMs }) => runtimeMs >= LEAST_RUNTIME_MS)
    offered.push(...long.sort((a, b) => b.runtimeMs - a.runtimeMs))
  }
  return offered
}

/**
 * Titles that every candidate takes or leaves together. Each candidate is tried on the few hundred sorts that a library
 * has, instead of on its many thousand titles.
 */
type TitleSort = {
  index: number
  media: Media
  genres: number
  decade?: number
  kids: boolean
  seasonal: boolean
  /** The titles of a show are sorts of their own. */
  show?: ChannelShow
  seasons: Set<number>
  runtimeMs: number
}

/** `seasonal` names what belongs to the season, a show once. */
type TitleSorts = { list: TitleSort[]; seasonal: MediaItemRef[] }

function* sortSteps(titles: readonly ChannelTitle[], season: Season | null): Steps<TitleSorts> {
  const sorts = new Map<string, TitleSort>()
  const seasonalShows = new Map<ChannelShow, boolean>()
  const seasonal: MediaItemRef[] = []
  const isSeasonal = ({ ref, item, show }: ChannelTitle): boolean => {
    if (!season) return false
    const known = show && seasonalShows.get(show)
    if (known !== undefined) return known
    const { title, genres } = show?.item ?? item
    const isIn = inSeason(season, { name: title, metadata: genres ? { genres } : {} })
    if (isIn) seasonal.push(show?.ref ?? ref)
    if (show) seasonalShows.set(show, isIn)
    return isIn
  }
  for (let at = 0; at < titles.length; at++) {
    if (at % STEP_TITLES === 0) yield
    const title = titles[at] as ChannelTitle
    const { item, show } = title
    const kids = passesForKids(title)
    const isIn = isSeasonal(title)
    const facts = show ? undefined : factsOf(item, item.kind)
    const key = facts ? `${facts.media}|${facts.genres}|${facts.decade}|${kids}|${isIn}` : `${show?.key}|${kids}`
    let sort = sorts.get(key)
    if (!sort) {
      const index = sorts.size
      sort = {
        index,
        ...(facts ?? factsOf(show?.item ?? item, item.kind)),
        kids,
        seasonal: isIn,
        ...(show ? { show } : {}),
        seasons: new Set(),
        runtimeMs: 0,
      }
      sorts.set(key, sort)
    }
    sort.runtimeMs += item.runtimeMs ?? 0
    if (item.seasonNumber !== undefined) sort.seasons.add(item.seasonNumber)
  }
  return { list: [...sorts.values()], seasonal }
}

function factsOf({ genres, year }: MediaItem, kind: MediaItem['kind']): Pick<TitleSort, 'media' | 'genres' | 'decade'> {
  return {
    media: kind === 'movie' ? 'movie' : 'series',
    genres: genreBits(genres ?? []),
    ...(year === undefined ? {} : { decade: decadeOf(year) }),
  }
}

function takesSort({ kinds, genres, decades, kids }: ChannelContent): (sort: TitleSort) => boolean {
  const wanted = genres && GENRES.reduce((bits, { label }, at) => (genres.includes(label) ? bits | (1 << at) : bits), 0)
  return sort =>
    (!kids || sort.kids) &&
    (!kinds || kinds.includes(sort.media)) &&
    (wanted === undefined || (wanted & sort.genres) !== 0) &&
    (!decades || (sort.decade !== undefined && decades.includes(sort.decade)))
}

function summed(sorts: readonly TitleSort[]): Pick<ChannelCandidate, 'titles' | 'runtimeMs'> {
  return {
    titles: sorts.map(({ index }) => index).join(),
    runtimeMs: sorts.reduce((sum, { runtimeMs }) => sum + runtimeMs, 0),
  }
}

/** The shows that run long enough for a channel of their own. */
function marathonShows(sorts: readonly TitleSort[]): [ChannelShow, TitleSort[]][] {
  const shows = new Map<ChannelShow, TitleSort[]>()
  for (const sort of sorts) {
    if (sort.show) shows.set(sort.show, [...(shows.get(sort.show) ?? []), sort])
  }
  return [...shows].filter(
    ([, chosen]) => new Set(chosen.flatMap(({ seasons }) => [...seasons])).size >= MARATHON_SEASONS,
  )
}
