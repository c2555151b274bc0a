// The household's titles as Plex writes them.

import type { MediaLibrary, Title } from './library'

/**
 * Writes library titles as Plex metadata entries, plain records ready for JSON. `entryOf` combines
 * a title with its series, its season and its watch state, and `mediaOf` adds the files when there
 * is a duration. `extrasOf` describes trailers and uses `mediaOf` for the one in a file. Part ids
 * contain the title's id, so that `titleOfPart` can lead from a file's address back to its title.
 */
export type Entry = Record<string, unknown>

const TYPES = { film: 'movie', video: 'movie', series: 'show', season: 'season', episode: 'episode' } as const
/**
 * Number 1 covers films and videos alike, because `TYPES` writes both as 'movie'.
 */
export const TYPE_NUMBERS: Record<string, Title['kind'][]> = {
  1: ['film', 'video'],
  2: ['series'],
  3: ['season'],
  4: ['episode'],
}

export const LONG_FILM = 'evening.mp4'
const LONG_MS = 600_000

/**
 * Dates go out in whole seconds, while positions and durations stay in milliseconds.
 */
const seconds = (ms: number) => Math.floor(ms / 1000)
const keyOf = (id: number) => `/library/metadata/${id}`
/**
 * The update time is part of the address, so a changed title gets a new address and a cached
 * picture is not taken for the current one.
 */
const picture = (title: Title, sort: 'thumb' | 'art') => `${keyOf(title.id)}/${sort}/${seconds(title.updatedAt)}`

/**
 * `whole` adds the streams of each part and the library's id, which entries in lists go without.
 */
export function entryOf(library: MediaLibrary, title: Title, { whole = false } = {}): Entry {
  const { id, kind, number } = title
  const series = title.series ? library.titles.get(title.series) : undefined
  const season = title.season ? library.titles.get(title.season) : undefined
  // An episode's parent is its season. Without a season the series takes that place, and the
  // grandparent fields below stay out.
  const parent = season ?? series
  const isFolder = kind === 'series' || kind === 'season'
  const { positionMs, plays, playedAt } = library.watchOf(id)
  const leaves = isFolder ? library.leavesOf(title) : []
  return {
    ratingKey: String(id),
    key: isFolder ? `${keyOf(id)}/children` : keyOf(id),
    type: TYPES[kind],
    title: title.name,
    summary: title.summary ?? '',
    ...(title.year && { year: title.year }),
    ...(title.rating && { contentRating: title.rating }),
    ...(number !== undefined && { index: number }),
    ...(!title.withoutPicture && { thumb: picture(title, 'thumb') }),
    ...(kind === 'film' && !title.withoutPicture && { art: picture(title, 'art') }),
    ...(parent && {
      parentRatingKey: String(parent.id),
      parentTitle: parent.name,
      parentThumb: picture(parent, 'thumb'),
    }),
    ...(season && title.seasonNumber !== undefined && { parentIndex: title.seasonNumber }),
    ...(season &&
      series && {
        grandparentRatingKey: String(series.id),
        grandparentTitle: series.name,
        grandparentThumb: picture(series, 'thumb'),
      }),
    ...(isFolder && {
      leafCount: leaves.length,
      viewedLeafCount: leaves.filter(leaf => library.isWatched(leaf)).length,
    }),
    ...(positionMs > 0 && { viewOffset: positionMs }),
    ...(plays > 0 && { viewCount: plays }),
    ...(playedAt > 0 && { lastViewedAt: seconds(playedAt) }),
    addedAt: seconds(title.addedAt),
    updatedAt: seconds(title.updatedAt),
    ...(title.genres && { Genre: title.genres.map(tag => ({ tag })) }),
    ...(title.durationMs && { duration: title.durationMs, Media: [mediaOf(title, title.durationMs, whole)] }),
    ...(whole && { librarySectionID: title.library }),
  }
}

function mediaOf(title: Title, duration: number, whole: boolean): Entry {
  // The file name tells the server which film to send. Only a duration above 600,000 ms gets the
  // long one; exactly 600,000 still gets 'film.mp4'. A title in two parts gets neither, and each
  // part lasts half the duration.
  const files = title.inParts ? ['part1.mp4', 'part2.mp4'] : [duration > LONG_MS ? LONG_FILM : 'film.mp4']
  return {
    id: title.id + 10_000,
    duration,
    width: 1280,
    height: 720,
    audioCodec: 'aac',
    videoCodec: 'h264',
    container: 'mp4',
    videoProfile: 'high',
    Part: files.map((file, index) => ({
      id: partId(title.id, index),
      key: `/library/parts/${partId(title.id, index)}/${seconds(title.addedAt)}/${file}`,
      duration: duration / files.length,
      container: 'mp4',
      ...(title.hasStills && { indexes: 'sd' }),
      ...(whole && { Stream: STREAMS }),
    })),
  }
}

const STREAMS = [
  { id: 1, streamType: 1, codec: 'h264', bitDepth: 8, width: 1280, height: 720, profile: 'high' },
  { id: 2, streamType: 2, codec: 'aac', channels: 2, language: 'English' },
]

/**
 * Leaves room for ten parts to a title: title 12 has parts 120 and 121, and both divide back to
 * 12.
 */
const partId = (id: number, index: number) => id * 10 + index
export const titleOfPart = (part: string) => Math.floor(Number(part) / 10)

/** Every film has a trailer on the net; some have one in a file, too. */
export function extrasOf(title: Title): Entry[] {
  const clip = { type: 'clip', subtype: 'trailer', title: `${title.name} (Trailer)`, extraType: 1 }
  // The two offsets keep the trailers' keys apart from each other: title 7 gets "50007" here and
  // "60007" for the file.
  const onTheNet = { ratingKey: String(title.id + 50_000), ...clip }
  const services = [{ id: 1, Part: [{ key: '/services/iva/assets/5120/video.mp4?fmt=4&bitrate=1500' }] }]
  // Keeps the title's own id for its part, so the file's address leads back to the title and not
  // to the trailer's key. It lasts 30 seconds.
  const inAFile = {
    ratingKey: String(title.id + 60_000),
    ...clip,
    Media: [mediaOf({ ...title, id: title.id }, 30_000, false)],
  }
  return [{ ...onTheNet, Media: services }, ...(title.hasTrailer ? [inAFile] : [])]
}
