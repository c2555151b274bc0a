// Plays Plex titles straight from their files, and tells the server what became of it.

import type { MediaFormat } from '../../live/descriptor'
import { isPresent, keyOf, positiveOf, recordOf, recordsOf, textOf, withoutGaps } from '../../platform/read'
import { WATCHED_AT } from '../../playback/watched'
import { MediaServerError } from '../errors'
import { formQuery } from '../formQuery'
import type { MediaClient, MediaPlayback } from '../records'
import { type PlexAccess, type PlexServer, PRODUCT } from './access'
import { isWatched, type PlexEntry } from './titles'

const STILL_EVERY_MS = 2000
const STILL_SIZE = { width: 320, height: 180 }

/**
 * `keepAlive` and `previewFrames` are optional in MediaClient; Required promises that they are
 * there, so callers need not check.
 */
export type PlexPlayback = Required<
  Pick<MediaClient, 'playback' | 'report' | 'keepAlive' | 'setWatched' | 'trailer' | 'previewFrames'>
>

export function createPlexPlayback({ server: serverOf, ask, tell, logins }: PlexAccess): PlexPlayback {
  // Escaped, so that an id with a slash or question mark stays one segment of the path.
  const pathOf = (itemId: string) => `/library/metadata/${encodeURIComponent(itemId)}`

  // Who asks stands in the address itself, because `streamOf` hands the player no headers. The
  // path must not have a query of its own, which FILE_PATH makes sure of.
  async function fileUrl(server: PlexServer, path: string): Promise<string> {
    const { clientId } = await logins.get()
    const query = { 'X-Plex-Token': server.token, 'X-Plex-Client-Identifier': clientId, 'X-Plex-Product': PRODUCT }
    return `${server.baseUrl}${path}?${formQuery(query)}`
  }

  /** The title's stream, or null when the TV can't open its file by itself. */
  async function streamOf(server: PlexServer, entry: PlexEntry): Promise<MediaPlayback | null> {
    // Only the first version of the title is looked at, even where the server holds several.
    const media = recordOf(recordsOf(entry.Media)[0])
    const [part, ...more] = recordsOf(media.Part)
    const path = textOf(part?.key)
    // A title split over several files is turned down, since one address would play just its first
    // part.
    if (!part || more.length > 0 || !path || !FILE_PATH.test(path)) return null
    return withoutGaps({
      url: await fileUrl(server, path),
      headers: {},
      positionMs: positiveOf(entry.viewOffset),
      watched: isWatched(entry) || undefined,
      format: formatOf(media, part),
    })
  }

  const timeline = (server: PlexServer, itemId: string, state: string, times: { time: number; duration?: number }) =>
    tell(server, '/:/timeline', { ratingKey: itemId, key: `/library/metadata/${itemId}`, state, ...times })

  // Shared by `report` and `setWatched`, so a title finished here and one marked by hand reach the
  // server in the same way.
  const mark = (server: PlexServer, itemId: string, watched: boolean) =>
    tell(server, watched ? '/:/scrobble' : '/:/unscrobble', {
      key: itemId,
      identifier: 'com.plexapp.plugins.library',
    })

  return {
    async playback(connectionId, itemId) {
      const server = await serverOf(connectionId)
      const [entry] = recordsOf((await ask(server, pathOf(itemId))).Metadata)
      if (!entry) throw new MediaServerError('gone', 'provider-not-found')
      // Series and seasons have no file of their own, so they are refused before a stream is
      // looked for.
      if (entry.type !== 'movie' && entry.type !== 'episode') {
        throw new MediaServerError('unplayable', 'item-not-playable')
      }
      const stream = await streamOf(server, entry)
      // Here a missing stream is an error, while `trailer` takes the same null as a reason to try
      // the next extra.
      if (!stream) throw new MediaServerError('unplayable', 'direct-play-unavailable')
      return stream
    },

    async report(connectionId, itemId, { state, positionMs, durationMs }) {
      const server = await serverOf(connectionId)
      const duration = durationMs === null ? undefined : Math.round(durationMs)
      await timeline(server, itemId, state, { time: Math.round(positionMs), duration })
      // An unknown or zero length can't count as watched. Without the check for more than 0,
      // position 0 of length 0 would pass.
      const isWatched = durationMs !== null && durationMs > 0 && positionMs >= durationMs * WATCHED_AT
      // Only the stop marks the title: pausing near the end leaves it as it was. The timeline call
      // has to succeed first, as its failure ends the method.
      if (state === 'stopped' && isWatched) await mark(server, itemId, true)
    },

    async keepAlive(connectionId, itemId) {
      // Uses the timeline like `report`, but with a state that PlaybackProgress doesn't have and
      // zeros for the times, and it doesn't touch the watched mark.
      await timeline(await serverOf(connectionId), itemId, 'buffering', { time: 0, duration: 0 })
    },

    async setWatched(connectionId, itemId, watched) {
      await mark(await serverOf(connectionId), itemId, watched)
    },

    async trailer(connectionId, itemId) {
      const server = await serverOf(connectionId)
      // The extras are tried in the server's order, and the first trailer with a playable file
      // wins.
      for (const extra of recordsOf((await ask(server, `${pathOf(itemId)}/extras`)).Metadata)) {
        // Most trailers lie on the net, behind addresses that the player can't open.
        const stream = extra.subtype === 'trailer' && (await streamOf(server, extra))
        if (stream) {
          // Position and watched mark are those of the extra itself. Without them the trailer
          // carries no place to resume from.
          const { positionMs: _, watched: __, ...trailer } = stream
          return trailer
        }
      }
      return null
    },

    async previewFrames(connectionId, itemId) {
      const server = await serverOf(connectionId)
      const [entry] = recordsOf((await ask(server, pathOf(itemId))).Metadata)
      // Each missing level falls through to an empty record, so a title without media ends at the
      // check of the id below.
      const part = recordOf(recordsOf(recordsOf(entry?.Media)[0]?.Part)[0])
      const id = keyOf(part.id)
      // The id goes into the address unescaped, hence digits only.
      if (part.indexes !== 'sd' || !id || !/^\d+$/.test(id)) return null
      const token = formQuery({ 'X-Plex-Token': server.token })
      return {
        frameAt(ms) {
          // Takes the nearest still, not the one before: 5100 ms is 2.55 steps, rounds to 3 and
          // gives 6000, while 4900 gives 4000. Times below zero end at 0. The caller gets `atMs`
          // back, as it can differ from the time asked for.
          const atMs = Math.max(0, Math.round(ms / STILL_EVERY_MS) * STILL_EVERY_MS)
          return { uri: `${server.baseUrl}/library/parts/${id}/indexes/sd/${atMs}?${token}`, atMs, ...STILL_SIZE }
        },
      }
    },
  }
}

/**
 * Matches the whole path, such as /library/parts/12/34/film.mkv. Full addresses, deeper paths and
 * anything with a query fail.
 */
const FILE_PATH = /^\/library\/parts\/\d+\/\d+\/[^/?#]+$/

const VIDEO_NAMES: Record<string, string> = { msmpeg4: 'msmpeg4v3', flv: 'flv1' }
const AUDIO_NAMES: Record<string, string> = { dca: 'dts', 'dca-ma': 'dts' }

/**
 * The codec's name comes from the server. `hasOwn` keeps a name like "constructor" from finding
 * something that every object inherits.
 */
const renamed = (names: Record<string, string>, codec: string) =>
  Object.hasOwn(names, codec) ? (names[codec] ?? codec) : codec

/** Nothing when no picture is known: half a format would have the player refuse what it can play. */
function formatOf(media: PlexEntry, part: PlexEntry): MediaFormat | undefined {
  const streams = recordsOf(part.Stream)
  const video = recordOf(streams.find(({ streamType }) => streamType === 1))
  const videoCodec = textOf(video.codec) ?? textOf(media.videoCodec)
  // The file's own video stream is asked first, then the summary on the media; with neither, the
  // whole format is left out.
  if (!videoCodec) return undefined
  // Listed streams are taken at their word. Only when none are listed does the media's single
  // audio codec stand in.
  const sounds =
    streams.length > 0 ? streams.filter(({ streamType }) => streamType === 2) : [{ codec: media.audioCodec }]
  const audioCodecs = sounds
    .map(({ codec }) => textOf(codec))
    .filter(isPresent)
    .map(codec => renamed(AUDIO_NAMES, codec))
  // When streams are listed but none names a sound codec, `audioCodecs` is an empty list. When
  // nothing at all is known of the sound, the field is left out.
  return withoutGaps({
    container: textOf(part.container) ?? textOf(media.container),
    videoCodec: renamed(VIDEO_NAMES, videoCodec),
    videoTag: textOf(video.codecID),
    profile: textOf(video.profile) ?? textOf(media.videoProfile),
    bitDepth: positiveOf(video.bitDepth),
    height: positiveOf(video.height) ?? positiveOf(media.height),
    audioCodecs: streams.length > 0 || audioCodecs.length > 0 ? audioCodecs : undefined,
  })
}
