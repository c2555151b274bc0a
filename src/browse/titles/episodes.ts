// Seasons and episodes: what they are called, which one comes next, and what is played for one.

import type { Episode, Season, SeriesDetail, TitleFacts, TitleWatch } from '../../live/records'
import type { WatchMarks } from '../../media/records'
import type { EpisodePlace, PlayItem } from '../../playback/playItem'

/** Providers name seasons by their bare number. */
export function seasonLabel(name: string): string {
  const trimmed = name.trim()
  return /^\d+$/.test(trimmed) ? `Season ${trimmed}` : name
}

export function seasonNumber(name: string): number | undefined {
  const [, digits] = /^(?:season\s*|s)?0*([1-9]\d*|0)$/i.exec(name.trim()) ?? []
  return digits === undefined ? undefined : Number(digits)
}

const numberOf = ({ name, number }: Pick<Season, 'name' | 'number'>) => number ?? seasonNumber(name)

export function episodeCount({ episodes }: Pick<Season, 'episodes'>): string {
  return episodes.length === 1 ? '1 episode' : `${episodes.length} episodes`
}

export function episodeBadge(episode: EpisodePlace | null | undefined): string | null {
  if (!episode) return null
  return episode.season === undefined ? `E${episode.number}` : `S${episode.season} · E${episode.number}`
}

/** Takes the provider's own name of the season: only one that says "Season 2" puts the season into the label. */
export function episodeLabel(episode: Pick<Episode, 'name' | 'episode'>, season: string): string {
  if (episode.episode === undefined) return episode.name
  const [, digits] = /^season\s+0*([1-9]\d*|0)$/i.exec(season.trim()) ?? []
  return digits === undefined ? `E${episode.episode}` : `S${digits} E${episode.episode}`
}

/** A season as the series page shows it. */
export type SeasonEntry = {
  name: string
  number: number | undefined
  /** Its address on a media server. */
  id?: string
  /** Its place among all seasons, empty ones included: keys hold it. */
  index: number
  artworkUrl?: string
  episodes: Episode[]
}

export type SeasonPosters = readonly { number: number; posterUrl?: string }[]

export function seasonEntries(
  detail: SeriesDetail | null,
  posters: SeasonPosters,
  cover: string | undefined,
): SeasonEntry[] {
  const entries = (detail?.seasons ?? []).map((season, index): SeasonEntry => {
    const { name, id, episodes } = season
    const number = numberOf(season)
    const poster = number === undefined ? undefined : posters.find(season => season.number === number)?.posterUrl
    const artworkUrl = poster ?? cover
    return { name: seasonLabel(name), number, index, episodes, ...(id && { id }), ...(artworkUrl && { artworkUrl }) }
  })
  return entries.filter(({ episodes }) => episodes.length > 0)
}

type Watchable = { descriptor: { url: string }; watch?: TitleWatch }

const watchOf = ({ descriptor, watch }: Watchable, marks: WatchMarks) => marks.get(descriptor.url) ?? watch

/** Where the viewer goes on: at the last episode that was begun, or after the last one seen. */
export function nextUpIndex(episodes: readonly Watchable[], marks: WatchMarks): number {
  for (let index = episodes.length - 1; index >= 0; index--) {
    const episode = episodes[index]
    const watch = episode && watchOf(episode, marks)
    if (watch?.watched) return (index + 1) % episodes.length
    if ((watch?.progress ?? 0) > 0) return index
  }
  return 0
}

type SeasonEpisode = { season: SeasonEntry; episode: Episode }

/** What Play leads to. Specials come first on the page, and a series that nobody has begun starts after them. */
export function nextUp(seasons: readonly SeasonEntry[], marks: WatchMarks): SeasonEpisode | undefined {
  const all = seasons.flatMap(season => season.episodes.map(episode => ({ season, episode })))
  const episodes = all.map(({ episode }) => episode)
  const isBegun = episodes.some(episode => {
    const watch = watchOf(episode, marks)
    return watch?.watched || (watch?.progress ?? 0) > 0
  })
  const first = isBegun ? undefined : all.find(({ season }) => season.number !== 0)
  return first ?? all[nextUpIndex(episodes, marks)]
}

export type Show = { name: string; seriesId?: string; adult: boolean; posterUrl?: string }

function episodeItem(episode: Episode, season: Pick<Season, 'name' | 'number'>, show: Show): PlayItem {
  const number = numberOf(season)
  const place = episode.episode !== undefined && {
    episode: {
      show: show.name,
      ...(show.seriesId !== undefined && { seriesId: show.seriesId }),
      ...(number !== undefined && { season: number }),
      number: episode.episode,
    },
  }
  return {
    name: `${show.name} · ${episodeLabel(episode, season.name)}`,
    descriptor: episode.descriptor,
    kind: 'series',
    adult: show.adult,
    ...(episode.artworkUrl && { artworkUrl: episode.artworkUrl }),
    ...(show.posterUrl && { posterUrl: show.posterUrl }),
    ...place,
    ...(episode.watch && { watch: episode.watch }),
  }
}

function showEpisodes(detail: SeriesDetail | null, show: Show): PlayItem[] {
  return (detail?.seasons ?? []).flatMap(season => season.episodes.map(episode => episodeItem(episode, season, show)))
}

/** What follows an episode, on into the next seasons; null where the series doesn't have it. */
export function episodesAfter(detail: SeriesDetail | null, show: Show, url: string): PlayItem[] | null {
  const episodes = showEpisodes(detail, show)
  const index = episodes.findIndex(({ descriptor }) => descriptor.url === url)
  return index < 0 ? null : episodes.slice(index + 1)
}

/** The episode with those after it to be played next. */
export function playedEpisode(detail: SeriesDetail | null, show: Show, episode: Episode): PlayItem {
  const all = showEpisodes(detail, show)
  const index = all.findIndex(({ descriptor }) => descriptor.url === episode.descriptor.url)
  const item = all[index]
  if (!item) return episodeItem(episode, { name: '' }, show)
  const upNext = all.slice(index + 1)
  return upNext.length > 0 ? { ...item, upNext } : item
}

export function hasEpisodes(detail: SeriesDetail): boolean {
  return detail.seasons.some(({ episodes }) => episodes.length > 0)
}

/** The facts line of an episode; `seen` is how far it was watched, in words. */
export function episodeFactsLine(
  episode: Pick<Episode, 'episode'> & { metadata?: TitleFacts },
  runtime: string | null,
  seen: string | null,
): string {
  const number = episode.episode === undefined ? null : `Episode ${episode.episode}`
  return [number, runtime, seen].filter(fact => fact !== null).join(' · ')
}
