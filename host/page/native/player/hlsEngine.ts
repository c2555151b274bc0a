// HTTP live streaming: channels, catch-up programmes and what media servers transcode.

import Hls, { type ErrorData, type LoaderCallbacks, type LoaderConfiguration, type PlaylistLoaderContext } from 'hls.js'
import type { Track } from '../../../../src/playback/adapter'
import { headersFor } from '../../../service/headerRules'
import { videoOf } from '../../../transportStream'
import { canDecodeVideo, codecName, isVideoCode } from './codecs'
import { type Engine, type EngineStart, httpFailure, mediaFailure, networkFailure, type StopPayload } from './engine'

/**
 * SDR is told as null, just like a range that isn't listed here.
 */
const RANGES = { SDR: null, PQ: 'HDR10', HLG: 'HLG' } as const
/**
 * Keeps the two sorts of subtitle ids apart: "0" is the playlist's first track, "captions:0" the
 * first inside the picture.
 */
const CAPTIONS = 'captions:'

export type Playlist = { url: string; text: string }

/** `playlist` is already here. What it names is loaded as it is needed. */
export function startHls(playlist: Playlist, start: EngineStart): Engine {
  // `sound` and `subtitles` hold the chosen ids, since a choice may come before the engine knows
  // its tracks. They are applied at once and again whenever its lists change. Empty means that
  // nothing is chosen.
  const { video, url, headers, startSeconds, onStop } = start
  let sound = ''
  let subtitles = ''
  let hasRecovered = false
  const hls = new Hls({
    // Live channels start at their newest part, everything else at its beginning.
    startPosition: startSeconds > 0 ? startSeconds : -1,
    backBufferLength: 60,
    // Headers can be set only on an opened request. Which ones go along is decided for each
    // address, as pieces may lie on another server than the stream.
    xhrSetup(request, address) {
      request.open('GET', address, true)
      for (const [name, value] of headersFor(Object.entries(headers), url, address))
        request.setRequestHeader(name, value)
    },
    pLoader: playlistLoader(playlist),
  })
  // From errors that aren't fatal the engine recovers by itself.
  hls.on(Hls.Events.ERROR, (_event, error) => {
    if (!error.fatal) return
    const payload = stopFor(error, playlist.text)
    // Damaged pieces are common, and most are behind the player once it starts anew.
    if (error.type === Hls.ErrorTypes.MEDIA_ERROR && payload.reason === 'failed' && !hasRecovered) {
      // Once for each stream: a second fatal media error is told as a stop, or a broken stream
      // could go round for ever.
      hasRecovered = true
      hls.recoverMediaError()
    } else onStop(payload)
  })
  // A playlist need not name its codecs, and the engine would only say that it found nothing.
  const lookForVideo = (_event: string, { payload }: { payload: ArrayBuffer }) => {
    // undefined means that this piece didn't settle it, so the next one is looked at too. Any
    // other answer ends the search.
    const codec = videoOf(new Uint8Array(payload))
    if (codec !== undefined) hls.off(Hls.Events.FRAG_LOADED, lookForVideo)
    if (codec && !canDecodeVideo(codec)) onStop({ reason: 'unsupported', codec })
  }
  hls.on(Hls.Events.FRAG_LOADED, lookForVideo)
  let channels: number | null = null
  let hasOnlySound = false
  hls.on(Hls.Events.BUFFER_CODECS, (_event, { audio, video }) => {
    // Sound may be announced by itself, so an event without video isn't enough: no level may name
    // a video codec either.
    hasOnlySound = !video && !hls.levels.some(level => level.videoCodec)
    channels = audio?.metadata?.channelCount ?? channels
  })
  hls.on(Hls.Events.AUDIO_TRACKS_UPDATED, () => queueMicrotask(playSound))
  // The viewer's choice decides, not the playlist's default.
  hls.subtitleDisplay = false
  // Right after the event the engine takes its own choice.
  hls.on(Hls.Events.SUBTITLE_TRACKS_UPDATED, () => queueMicrotask(showSubtitles))
  hls.loadSource(playlist.url)
  hls.attachMedia(video)

  return {
    // An id is the track's place in the engine's list, which `playSound` and `showSubtitles` turn
    // back into a number.
    audioTracks: () => hls.audioTracks.map((track, at) => trackOf(`${at}`, track)),
    subtitleTracks: () => [
      ...hls.subtitleTracks.map((track, at) => trackOf(`${at}`, track)),
      ...captions(video).map((track, at) => trackOf(`${CAPTIONS}${at}`, { name: track.label, lang: track.language })),
    ],
    selectAudio(id) {
      sound = id
      playSound()
    },
    selectSubtitle(id) {
      subtitles = id
      showSubtitles()
    },
    hasOnlySound: () => hasOnlySound,
    stats() {
      // `currentLevel` is -1 until a level plays. `level` is then undefined, and what is read from
      // it becomes null.
      const level = hls.levels[hls.currentLevel]
      const sort = (codec?: string) => codec?.split('.')[0] ?? null
      return {
        frameRate: level?.frameRate || null,
        observedBitrate: hls.bandwidthEstimate || null,
        indicatedBitrate: level?.bitrate || null,
        videoCodec: sort(level?.videoCodec),
        audioCodec: sort(level?.audioCodec),
        audioChannels: channels,
        dynamicRange: RANGES[(level?.videoRange ?? 'SDR') as keyof typeof RANGES] ?? null,
      }
    },
    close: () => hls.destroy(),
  }

  function playSound() {
    // `Number('')` is 0, so without the first check no choice would pick the first track. An id
    // that the list doesn't have leaves the engine's own choice.
    if (sound !== '' && hls.audioTracks[Number(sound)]) hls.audioTrack = Number(sound)
  }

  function showSubtitles() {
    // "captions:1" gives caption 1 and turns the playlist's subtitles off. "2" gives caption -1
    // and subtitle track 2. An empty text gives -1 for both, so nothing shows.
    const caption = subtitles.startsWith(CAPTIONS) ? Number(subtitles.slice(CAPTIONS.length)) : -1
    hls.subtitleDisplay = subtitles !== '' && caption < 0
    hls.subtitleTrack = hls.subtitleDisplay ? Number(subtitles) : -1
    for (const [at, track] of captions(video).entries()) track.mode = at === caption ? 'showing' : 'hidden'
  }
}

/** Captions inside the picture's own data: they show up once the first have come. */
function captions(video: HTMLVideoElement): TextTrack[] {
  return [...video.textTracks].filter(track => track.kind === 'captions')
}

type NamedTrack = { name?: string; lang?: string; default?: boolean; characteristics?: string }

function trackOf(id: string, { name, lang, default: isDefault, characteristics }: NamedTrack): Track {
  // An empty name counts as none. "captions:1" with neither name nor language becomes "Track 2".
  const label = name || lang || `Track ${Number(id.replace(CAPTIONS, '')) + 1}`
  // Other roles can only be guessed from the name, and the app does that for every player.
  const role = characteristics?.includes('describes-video') ? { role: 'description' as const } : {}
  return { id, name: label, ...(lang && { language: lang }), ...(isDefault && { default: true as const }), ...role }
}

/**
 * The status is looked at first, because a refused request is a network error too and would lose
 * its number.
 */
function stopFor({ type, details, response, mimeType, networkDetails }: ErrorData, playlist: string): StopPayload {
  const status = response?.code ?? 0
  if (status >= 400) return httpFailure(status)
  if (type === Hls.ErrorTypes.NETWORK_ERROR) return networkFailure((networkDetails as { errno?: number } | null)?.errno)
  if (details === Hls.ErrorDetails.MANIFEST_INCOMPATIBLE_CODECS_ERROR) {
    // The tallest picture that the playlist offers: 1080 for 1280x720 and 1920x1080. Without any
    // size it is 0, and the height is left out.
    const height = Math.max(0, ...[...playlist.matchAll(/RESOLUTION=\d+x(\d+)/g)].map(([, lines]) => Number(lines)))
    // `CODECS="mp4a.40.2,avc1.64001f"` gives "avc1.64001f", which is told as "h264".
    const codec = [...playlist.matchAll(/CODECS="([^"]+)"/g)]
      .flatMap(([, list]) => list?.split(',') ?? [])
      .find(isVideoCode)
    return { reason: 'unsupported', codec: codecName(codec ?? 'unknown'), ...(height > 0 && { height }) }
  }
  // From "video/mp4;codecs=hvc1.1.6.L120.B0" this takes the part after "=", told as "hevc".
  const refused = /codecs=([^;,]+)/.exec(mimeType ?? '')?.[1]
  if (details === Hls.ErrorDetails.BUFFER_ADD_CODEC_ERROR && refused) {
    return { reason: 'unsupported', codec: codecName(refused) }
  }
  return mediaFailure(0)
}

/** Gives the first playlist at once, and loads all later ones. */
function playlistLoader(first: Playlist) {
  // Shared by all loaders made from this class, so only the first load of the stream is answered
  // from memory.
  let isNext = true
  const Loader = Hls.DefaultConfig.loader
  return class OpenedLoader extends Loader {
    override load(
      context: PlaylistLoaderContext,
      config: LoaderConfiguration,
      callbacks: LoaderCallbacks<PlaylistLoaderContext>,
    ) {
      if (!isNext) return super.load(context, config, callbacks as never)
      isNext = false
      const now = performance.now()
      // The inherited loader would fill these in as it loads. Here nothing is loaded, so they are
      // set by hand before the engine gets them.
      Object.assign(this.stats, { loaded: first.text.length, total: first.text.length })
      Object.assign(this.stats.loading, { start: now, first: now, end: now })
      queueMicrotask(() =>
        callbacks.onSuccess({ url: first.url, data: first.text, code: 200 }, this.stats, context, null),
      )
    }
  } as never
}
