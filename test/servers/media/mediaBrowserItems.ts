// The household's titles as Jellyfin and Emby write them.

import type { BaseItemDto, MediaSourceInfo, UserItemDataDto } from '@jellyfin/sdk/lib/generated-client/models'
import type { MediaLibrary, Title } from './library'

/**
 * Turns library titles into the item shapes of two related media servers, with `make` choosing the
 * form of ids, the container name and which fields are optional. `itemOf` builds a complete item
 * first, takes its watch state from `userDataOf`, and then strips the on-demand fields that the
 * call did not name. `sourceOf` describes the playable file separately. Nothing is kept between
 * calls, so a result shows the library as it stands at that moment.
 */
export type Make = 'jellyfin' | 'emby'

/**
 * A tick is 100 nanoseconds, so 1,500 ms become 15,000,000 ticks.
 */
export const ticks = (ms: number) => ms * 10_000
const dateOf = (ms: number) => new Date(ms).toISOString().replace('Z', '0000Z')

/** Emby's ids are plain numbers. */
export const itemId = (make: Make, id: number) => (make === 'emby' ? String(30_000 + id) : hex(id))
/**
 * Undoes `itemId`: Emby's "30007" gives 7. For Jellyfin the first eight digits are enough, because
 * `hex` repeats the same eight four times.
 */
export const numberOf = (make: Make, id: string) =>
  make === 'emby' ? Number(id) - 30_000 : Number.parseInt(id.slice(0, 8), 16)
/**
 * Makes 32 digits, the length of a GUID without dashes: 255 gives "000000ff" four times over. A
 * seed above 0xffffffff would need more than eight digits, and `numberOf` could no longer read it
 * back.
 */
export const hex = (seed: number) => seed.toString(16).padStart(8, '0').repeat(4)

export const sourceId = (make: Make, id: number) => (make === 'emby' ? `mediasource_${30_000 + id}` : hex(id))

const TYPES = { film: 'Movie', video: 'Video', series: 'Series', season: 'Season', episode: 'Episode' } as const

/** Fields that come only when they are asked for by name. */
const ON_DEMAND: Record<Make, (keyof BaseItemDto)[]> = {
  jellyfin: ['Overview', 'Genres', 'Chapters', 'DateCreated'],
  emby: ['Overview', 'Genres', 'Chapters', 'DateCreated', 'ProductionYear', 'OfficialRating'],
}

/**
 * `fields` is a comma-separated list. Null drops all of the make's on-demand fields, and 'all'
 * keeps them. With "Overview,Genres", an Emby item loses its chapters, creation date, year and
 * rating, while a Jellyfin item keeps year and rating.
 */
export function itemOf(make: Make, library: MediaLibrary, title: Title, fields: string | null | 'all'): BaseItemDto {
  const { id, name, kind } = title
  const series = title.series ? library.titles.get(title.series) : undefined
  const season = title.season ? library.titles.get(title.season) : undefined
  const isFolder = kind === 'series' || kind === 'season'
  // A falsy condition spreads nothing, so an absent value leaves its key out. The two numbers are
  // compared with undefined instead, because an episode or season numbered 0 must keep its number.
  const item: BaseItemDto = {
    Name: name,
    ServerId: serverId(make),
    Id: itemId(make, id),
    Type: TYPES[kind],
    IsFolder: isFolder,
    ...(!isFolder && { MediaType: 'Video', Container: container(make), RunTimeTicks: ticks(title.durationMs ?? 0) }),
    ...(title.year && { ProductionYear: title.year }),
    ...(title.rating && { OfficialRating: title.rating }),
    ...(title.summary && { Overview: title.summary }),
    ...(title.number !== undefined && { IndexNumber: title.number }),
    ...(title.seasonNumber !== undefined && { ParentIndexNumber: title.seasonNumber }),
    ...(series && {
      SeriesId: itemId(make, series.id),
      SeriesName: series.name,
      SeriesPrimaryImageTag: hex(series.id),
    }),
    ...(season && { SeasonId: itemId(make, season.id), SeasonName: season.name }),
    ...(title.inParts && { PartCount: 2 }),
    Genres: title.genres ?? [],
    DateCreated: dateOf(title.addedAt),
    Chapters: isFolder ? [] : chaptersOf(title),
    ImageTags: title.withoutPicture ? {} : { Primary: hex(id) },
    BackdropImageTags: kind === 'film' && !title.withoutPicture ? [hex(id)] : [],
    UserData: userDataOf(make, library, title, fields),
  }
  // Names have to match in full, with the same case and no spaces around the commas.
  const isWanted = (field: keyof BaseItemDto) => fields === 'all' || fields?.split(',').includes(field)
  for (const field of ON_DEMAND[make]) if (!isWanted(field)) delete item[field]
  if (make === 'jellyfin' && fields === 'all') item.Trickplay = title.hasStills ? trickplayOf(title) : {}
  return item
}

export const serverId = (make: Make) => hex(make === 'emby' ? 0xe3b1 : 0x7e11)

export const STILL = { width: 320, height: 180, across: 10, everyMs: 10_000 }

/**
 * The outer key equals Jellyfin's `sourceId` for the title, the inner one is the still's width.
 * The count rounds up, so 95,000 ms at one still per 10,000 ms gives 10.
 */
function trickplayOf({ id, durationMs = 0 }: Title): BaseItemDto['Trickplay'] {
  const { width, height, across, everyMs } = STILL
  const tiles = { TileWidth: across, TileHeight: across, ThumbnailCount: Math.ceil(durationMs / everyMs) }
  return { [hex(id)]: { [width]: { Width: width, Height: height, ...tiles, Interval: everyMs, Bandwidth: 12_345 } } }
}

/**
 * Divides the running time in three: 90,000 ms gives chapters at 0, 30,000 and 60,000 ms, written
 * as ticks. Without a duration all three start at 0.
 */
const chaptersOf = ({ durationMs = 0 }: Title) =>
  [0, 1, 2].map(index => ({ StartPositionTicks: ticks((durationMs / 3) * index), Name: `Chapter ${index + 1}` }))

/**
 * The date of the last play needs a `playedAt` above zero. Emby also has to be asked for it, by
 * its own field name or with 'all'.
 */
export function userDataOf(make: Make, library: MediaLibrary, title: Title, fields: string | null): UserItemDataDto {
  const { positionMs, plays, playedAt } = library.watchOf(title.id)
  const wantsDate = make === 'jellyfin' || fields === 'all' || fields?.includes('UserDataLastPlayedDate')
  return {
    PlaybackPositionTicks: ticks(positionMs),
    PlayCount: plays,
    IsFavorite: false,
    ...(playedAt > 0 && wantsDate && { LastPlayedDate: dateOf(playedAt) }),
    Played: library.isWatched(title),
    Key: String(title.id),
    ItemId: itemId(make, title.id),
  }
}

export const container = (make: Make) => (make === 'emby' ? 'mp4' : 'mov,mp4,m4a,3gp,3g2,mj2')

/**
 * The id comes from `sourceId`, so for Emby it differs from the item's own id, while for Jellyfin
 * the two are equal. The streams are the same for every title.
 */
export function sourceOf(make: Make, title: Title): MediaSourceInfo {
  return {
    Protocol: 'File',
    Id: sourceId(make, title.id),
    Path: `/media/${title.name}.mp4`,
    Type: 'Default',
    Container: container(make),
    Name: title.name,
    IsRemote: false,
    RunTimeTicks: ticks(title.durationMs ?? 0),
    SupportsTranscoding: true,
    SupportsDirectStream: true,
    SupportsDirectPlay: true,
    VideoType: 'VideoFile',
    MediaStreams: [
      {
        Codec: 'h264',
        CodecTag: 'avc1',
        BitDepth: 8,
        Height: 720,
        Width: 1280,
        Profile: 'High',
        Type: 'Video',
        Index: 0,
      },
      { Codec: 'aac', CodecTag: 'mp4a', Channels: 2, Language: 'eng', Type: 'Audio', Index: 1 },
    ],
    Formats: [],
    RequiredHttpHeaders: {},
  }
}
