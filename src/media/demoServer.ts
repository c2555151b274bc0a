// The media server of demo mode. My Channels makes its demo channels from these libraries.

import { parseMediaUrl } from '../household/titleUrl'
import { DEMO_VIDEO_URL, demoBackdropUri, demoEpisodeUrl, demoMovieUrl, demoPosterUri } from '../live/demo/address'
import {
  type DemoFilm,
  type DemoSeries,
  demoEpisodeName,
  demoSlug,
  KIDS_MOVIE_CATEGORY,
  KIDS_SERIES_CATEGORY,
  MOVIES,
  SERIES,
} from '../live/demo/titles'
import type { PlaybackDescriptor } from '../live/descriptor'

export const DEMO_MEDIA_SERVER = {
  id: 'kavri-demo',
  provider: 'demo',
  name: 'Kavri demo',
  serverId: 'kavri-demo',
}

export const DEMO_VIDEO_MS = 300_000

/** The sample is shorter than most titles: a channel whose item ended after at least this long is tuned again. */
export const DEMO_MIN_PLAY_MS = 5000

export const DEMO_CHANNEL_COUNT = 8

/** When demo libraries and channels are said to have been made: fixed, so that nothing built on it ever changes. */
export const DEMO_TIME_MS = Date.UTC(2026, 0, 1)

let built: { catalog: ReturnType<typeof buildCatalog>; videos: Map<string, string> } | undefined

/** The demo server's libraries, in the shape of a loaded household's. Always the same object. */
export function demoMediaCatalog() {
  return demoMedia().catalog
}

export function isDemoTitle(url: string): boolean {
  return parseMediaUrl(url)?.connectionId === DEMO_MEDIA_SERVER.id
}

/** Plays a demo title as its part of the sample video, while its resume position stays under the title's own key. */
export function demoTitlePlayback(descriptor: PlaybackDescriptor): PlaybackDescriptor {
  const title = parseMediaUrl(descriptor.url)
  if (title?.connectionId !== DEMO_MEDIA_SERVER.id) return descriptor
  return demoSampleAt({
    ...descriptor,
    url: demoMedia().videos.get(title.itemId) ?? DEMO_VIDEO_URL,
    key: descriptor.key ?? descriptor.url,
  })
}

/** Brings every position into the length of the sample video. */
export function demoSampleAt(descriptor: PlaybackDescriptor): PlaybackDescriptor {
  const { url, resumeMs } = descriptor
  if (resumeMs === undefined || url.split('#')[0] !== DEMO_VIDEO_URL) return descriptor
  return { ...descriptor, resumeMs: ((resumeMs % DEMO_VIDEO_MS) + DEMO_VIDEO_MS) % DEMO_VIDEO_MS }
}

/** The same for a channel. So close to the end of the sample that its end would pass for a failure, it starts over. */
export function demoChannelSampleAt(descriptor: PlaybackDescriptor): PlaybackDescriptor {
  const placed = demoSampleAt(descriptor)
  const isAtEnd = placed !== descriptor && DEMO_VIDEO_MS - (placed.resumeMs ?? 0) < DEMO_MIN_PLAY_MS
  return isAtEnd ? { ...placed, resumeMs: 0 } : placed
}

function demoMedia() {
  if (built) return built
  const videos = new Map<string, string>()
  for (const { name } of MOVIES) videos.set(demoSlug(name), demoMovieUrl(demoSlug(name)))
  for (const series of SERIES) {
    for (const { id, seriesId, seasonNumber, episodeNumber } of episodesOf(series)) {
      videos.set(id, demoEpisodeUrl(seriesId, seasonNumber, episodeNumber))
    }
  }
  built = { catalog: buildCatalog(), videos }
  return built
}

function buildCatalog() {
  const library = { connectionId: DEMO_MEDIA_SERVER.id, recent: [], loadedAt: DEMO_TIME_MS, checkedAt: DEMO_TIME_MS }
  return {
    vod: [],
    series: [],
    connections: 1,
    servers: [DEMO_MEDIA_SERVER],
    unavailable: [],
    continue: [],
    libraries: [
      {
        ...library,
        library: { id: 'demo-movies', name: 'Films', kind: 'movie' as const },
        items: MOVIES.map(film => ({
          ...title(film, film.category === KIDS_MOVIE_CATEGORY ? 'G' : 'PG-13'),
          kind: 'movie' as const,
          runtimeMs: film.minutes * 60_000,
        })),
      },
      {
        ...library,
        library: { id: 'demo-series', name: 'Series', kind: 'series' as const },
        items: SERIES.map(series => ({
          ...title(series, series.category === KIDS_SERIES_CATEGORY ? 'TV-Y' : 'TV-14'),
          kind: 'series' as const,
        })),
        episodes: SERIES.flatMap(episodesOf),
      },
    ],
  }
}

function title({ name, year, overview, genres }: DemoFilm, contentRating: string) {
  const slug = demoSlug(name)
  return {
    connectionId: DEMO_MEDIA_SERVER.id,
    id: slug,
    title: name,
    year,
    overview,
    genres,
    contentRating,
    artworkUrl: demoPosterUri(slug),
    backdropUrl: demoBackdropUri(name),
  }
}

function episodesOf(series: DemoSeries) {
  const seriesId = demoSlug(series.name)
  return series.seasons.flatMap((count, season) =>
    Array.from({ length: count }, (_, index) => ({
      connectionId: DEMO_MEDIA_SERVER.id,
      id: `${seriesId}-${season + 1}-${index + 1}`,
      kind: 'episode' as const,
      title: demoEpisodeName(season, index),
      overview: series.overview,
      runtimeMs: series.minutes * 60_000,
      seasonNumber: season + 1,
      episodeNumber: index + 1,
      seriesTitle: series.name,
      seriesId,
      artworkUrl: demoBackdropUri(`${series.name}${season}${index + 1}`),
      seriesArtworkUrl: demoPosterUri(seriesId),
    })),
  )
}
