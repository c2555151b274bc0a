// Plays Jellyfin and Emby titles straight from their files, and tells the server what became of it.

import type { MediaFormat } from '../../live/descriptor'
import { isPresent, numberOf, recordOf, recordsOf, withoutGaps, wordsOf } from '../../platform/read'
import { MediaServerError } from '../errors'
import { formQuery } from '../formQuery'
import type { MediaClient, MediaPlayback } from '../records'
import { addressKeys, type JellyfinAccess, type JellyfinServer, userPath } from './access'
import { isWatched, type JellyfinEntry, positionOf, ticksOf } from './titles'
import { trickplay } from './trickplay'

export type JellyfinPlayback = Required<
  Pick<MediaClient, 'playback' | 'report' | 'setWatched' | 'trailer' | 'previewFrames'>
>

export function createJellyfinPlayback({ server: serverOf, ask, post, tell }: JellyfinAccess): JellyfinPlayback {
  // The id is encoded, so that no character in it can change the path.
  const pathOf = (server: JellyfinServer, itemId: string) => `${userPath(server)}/Items/${encodeURIComponent(itemId)}`

  // Asks the server how the item can be played, with transcoding switched off, and builds the
  // address of the file itself. Used for titles and trailers alike.
  async function stream(server: JellyfinServer, itemId: string) {
    const item = encodeURIComponent(itemId)
    const answer = recordOf(
      await post(server, `/Items/${item}/PlaybackInfo`, {
        UserId: server.userId,
        IsPlayback: true,
        AutoOpenLiveStream: false,
        EnableDirectPlay: true,
        EnableDirectStream: true,
        EnableTranscoding: false,
      }),
    )
    // Only a plain false rules a source out; a server that says nothing about it is taken at yes.
    // The first source left wins.
    const source = recordsOf(answer.MediaSources).find(({ SupportsDirectPlay }) => SupportsDirectPlay !== false)
    const sourceId = wordsOf(source?.Id)
    // An error code counts even if sources came with it. Without a source id no address can be
    // built.
    if (!source || !sourceId || wordsOf(answer.ErrorCode)) {
      throw new MediaServerError('unplayable', 'direct-play-unavailable')
    }
    // A container may be a list of names: "mov,mp4,m4a" gives the extension "mov". Without a
    // container the address has no extension.
    const extension = wordsOf(source.Container)?.split(',')[0]?.toLowerCase()
    // The keys stand in the address because the player gets no headers to send.
    const query = formQuery({
      Static: 'true',
      MediaSourceId: sourceId,
      PlaySessionId: wordsOf(answer.PlaySessionId),
      ...addressKeys(server),
    })
    const url = `${server.baseUrl}/Videos/${item}/stream${extension ? `.${extension}` : ''}?${query}`
    return { url, format: formatOf(source) }
  }

  return {
    // Reads the entry first, for its type, position and watched mark. A series or season is
    // refused here, before the server is asked for a stream.
    async playback(connectionId, itemId): Promise<MediaPlayback> {
      const server = await serverOf(connectionId)
      const entry = recordOf(await ask(server, pathOf(server, itemId)))
      if (!PLAYABLE.includes(entry.Type)) throw new MediaServerError('unplayable', 'item-not-playable')
      const { url, format } = await stream(server, itemId)
      // For an unwatched title the mark is undefined and not false, so that it counts as a gap.
      return withoutGaps({
        url,
        headers: {},
        positionMs: positionOf(entry),
        watched: isWatched(entry) || undefined,
        format,
      })
    },

    async trailer(connectionId, itemId) {
      const server = await serverOf(connectionId)
      // Only the first local trailer is used, and a title without one gives null, which is no
      // error.
      const [trailer] = recordsOf(await ask(server, `${pathOf(server, itemId)}/LocalTrailers`))
      const id = wordsOf(trailer?.Id)
      if (!id) return null
      // Goes straight to the stream, without the check of the type that playback makes.
      const { url, format } = await stream(server, id)
      return { url, headers: {}, format }
    },

    async setWatched(connectionId, itemId, watched) {
      const server = await serverOf(connectionId)
      const path = `${userPath(server)}/PlayedItems/${encodeURIComponent(itemId)}`
      // The same path serves both ways: POST sets the mark and DELETE takes it away.
      await tell(server, path, undefined, watched ? 'POST' : 'DELETE')
    },

    // Emby is answered with null before any request for the item, as these pictures are read from
    // Jellyfin's Trickplay field.
    async previewFrames(connectionId, itemId) {
      const server = await serverOf(connectionId)
      if (server.provider === 'emby') return null
      const entry = recordOf(await ask(server, pathOf(server, itemId), { Fields: 'Trickplay' }))
      return trickplay(server, itemId, entry.Trickplay)
    },

    // Only 'stopped' ends the session at the server. Each other state is progress, with a pause
    // marked as such, and the duration handed in is not sent.
    async report(connectionId, itemId, { state, positionMs }) {
      const server = await serverOf(connectionId)
      await tell(server, `/Sessions/Playing/${state === 'stopped' ? 'Stopped' : 'Progress'}`, {
        ItemId: itemId,
        PositionTicks: ticksOf(positionMs),
        IsPaused: state === 'paused',
      })
    },
  }
}

/** "Video" is a home video. */
const PLAYABLE: unknown[] = ['Movie', 'Episode', 'Video']

/**
 * Describes the first video stream and every audio stream. Names are put in lower case, so that
 * "H264" and "h264" are one codec.
 */
function formatOf(source: JellyfinEntry): MediaFormat {
  const streams = recordsOf(source.MediaStreams)
  const video = recordOf(streams.find(({ Type }) => Type === 'Video'))
  return withoutGaps({
    container: lowerCase(source.Container),
    videoCodec: lowerCase(video.Codec),
    videoTag: lowerCase(video.CodecTag),
    profile: lowerCase(video.Profile),
    bitDepth: numberOf(video.BitDepth),
    height: numberOf(video.Height),
    // Stays when empty: a missing list means that the sound is unknown, and the player is then wary.
    audioCodecs: streams
      .filter(({ Type }) => Type === 'Audio')
      .map(({ Codec }) => lowerCase(Codec))
      .filter(isPresent),
  })
}

/**
 * Gives undefined for a value without words. It may stand below the functions that use it, since
 * they run only after the module has loaded.
 */
const lowerCase = (value: unknown) => wordsOf(value)?.toLowerCase()
