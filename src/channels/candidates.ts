// The channels that a library could fill by itself.

import { GENRES, genreBits } from '../catalog/genres'
import { inSeason, type Season, seasonFor } from '../catalog/seasons'
import type { Steps } from '../live/steps'
import type { MediaItemRef } from '../media/itemRef'
import type { MediaCatalog, MediaItem } from '../media/records'
import type { ChannelContent, PlayOrder } from './lineup'
import type { CandidateKind, LogoPool } from './logos'
import type { Media } from './names'
import { type ChannelShow, type ChannelTitle, catalogTitleSteps, decadeOf, passesForKids } from './pool'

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
  const { sorts, seasonal } = yield* sortSteps(yield* catalogTitleSteps(catalog), season)
  const offered: ChannelCandidate[] = []
  for (const ideas of ideaGroups(sorts, season, seasonal)) {
    const group: ChannelCandidate[] = []
    for (const { chosen, ...idea } of ideas) {
      yield
      const taken = chosen ?? sorts.filter(takesSort(idea.content))
      const runtimeMs = taken.reduce((sum, sort) => sum + sort.runtimeMs, 0)
      if (runtimeMs >= LEAST_RUNTIME_MS)
        group.push({ ...idea, titles: taken.map(({ index }) => index).join(), runtimeMs })
    }
    offered.push(...group.sort((a, b) => b.runtimeMs - a.runtimeMs))
  }
  return offered
}

/** A candidate whose titles nobody has counted yet. They follow from the content where none are chosen. */
type Idea = Omit<ChannelCandidate, 'titles' | 'runtimeMs'> & { chosen?: readonly TitleSort[] }

function* ideaGroups(
  sorts: readonly TitleSort[],
  season: Season | null,
  seasonal: MediaItemRef[],
): Generator<Iterable<Idea>> {
  const genres = GENRES.map(({ label }) => label)
  const decades = [...new Set(sorts.flatMap(({ decade }) => (decade === undefined ? [] : [String(decade)])))]
    .sort()
    .map(Number)
  const byDecade = (make: (decade: number, media: Media) => Idea) =>
    decades.flatMap(decade => MEDIA.map(media => make(decade, media)))
  yield genres.map(genre => idea({ kind: 'genre', genre }, { kinds: ['movie'], genres: [genre] }, 'movie'))
  yield byDecade((decade, media) =>
    idea({ kind: 'decade', decade, media }, { kinds: [media], decades: [decade] }, media),
  )
  yield genres.flatMap(genre =>
    decades.map(decade => {
      const content: ChannelContent = { kinds: ['movie'], genres: [genre], decades: [decade] }
      return idea({ kind: 'genre-decade', genre, decade }, content, 'movie')
    }),
  )
  yield marathons(sorts)
  yield genres.map(genre => idea({ kind: 'mixed-series', genre }, { kinds: ['series'], genres: [genre] }, 'series'))
  yield KIDS_GROUPS
  yield joined(
    genres.map(genre => idea({ kind: 'kids-genre', genre }, { genres: [genre], kids: true }, 'mixed', 'kids:')),
    byDecade((decade, media) => {
      const content: ChannelContent = { kinds: [media], decades: [decade], kids: true }
      return idea({ kind: 'kids-decade', decade, media }, content, media, 'kids:')
    }),
    marathons(
      sorts.filter(({ kids }) => kids),
      true,
    ),
  )
  if (!season) return
  const chosen = sorts.filter(sort => sort.seasonal)
  const kind = { kind: 'holiday', season } as const
  yield [{ identity: `holiday:${season}`, kind, content: { include: seasonal }, pool: 'mixed', chosen }]
}

const KIDS_GROUPS: Idea[] = [
  idea(
    { kind: 'kids', group: 'cartoons' },
    { kinds: ['series'], genres: ['Animation', 'Family'], kids: true },
    'series',
  ),
  idea(
    { kind: 'kids', group: 'family-movies' },
    { kinds: ['movie'], genres: ['Family', 'Animation'], kids: true },
    'movie',
  ),
  idea({ kind: 'kids', group: 'animated' }, { genres: ['Animation'], kids: true }, 'mixed'),
]

function idea(kind: CandidateKind, content: ChannelContent, pool: LogoPool, prefix = ''): Idea {
  const { kids: _, ...identity } = content
  return { identity: prefix + JSON.stringify(identity), kind, content, pool }
}

function* joined(...lists: Iterable<Idea>[]): Generator<Idea> {
  for (const list of lists) yield* list
}

/** The shows that run long enough for a channel of their own. There may be hundreds, so each is made when its turn comes. */
function* marathons(sorts: readonly TitleSort[], kids?: true): Generator<Idea> {
  const shows = new Map<ChannelShow, TitleSort[]>()
  for (const sort of sorts) {
    if (!sort.show) continue
    const known = shows.get(sort.show)
    if (known) known.push(sort)
    else shows.set(sort.show, [sort])
  }
  for (const [{ ref, item }, chosen] of shows) {
    const seasons = new Set(chosen.flatMap(sort => [...sort.seasons]))
    if (seasons.size < MARATHON_SEASONS) continue
    const content: ChannelContent = kids ? { include: [ref], kids } : { include: [ref] }
    yield {
      ...idea({ kind: 'marathon' }, content, 'series', kids && 'kids:'),
      name: item.title,
      order: 'binge',
      chosen,
    }
  }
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
type TitleSorts = { sorts: TitleSort[]; seasonal: MediaItemRef[] }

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
  return { sorts: [...sorts.values()], seasonal }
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
