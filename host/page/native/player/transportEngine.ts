// Raw transport streams, as IPTV channels send them without end, and FLV.

import mpegts from 'mpegts.js'
import { videoOf } from '../../../transportStream'
import { type Engine, type EngineStart, httpFailure, mediaFailure, networkFailure } from './engine'
import type { OpenStream } from './opening'

type Loader = InstanceType<typeof mpegts.BaseLoader>
type OnError = (type: string, detail: string, info: { code?: unknown }) => void

const CONNECTING = 1
const READING = 2
const FAILED = 3
const COMPLETE = 4

// Broken lines are everyday, and `onError` hears of them. In the console they would read like faults of the app.
mpegts.LoggingControl.enableError = false

export function startTransport(stream: OpenStream, { video, headers, startSeconds, onStop }: EngineStart): Engine {
  const isLive = stream.length === undefined
  const player = mpegts.createPlayer(
    { type: stream.kind === 'flash' ? 'flv' : 'mse', url: stream.url, isLive },
    {
      customLoader: loaderOf(stream, headers),
      // The channel shall appear with its first picture.
      enableStashBuffer: false,
      lazyLoad: !isLive,
      autoCleanupSourceBuffer: true,
    },
  )
  const onError: OnError = (type, detail, info) => {
    const code = Number.isInteger(info?.code) ? Number(info.code) : 0
    if (detail === mpegts.ErrorDetails.NETWORK_STATUS_CODE_INVALID) onStop(httpFailure(code))
    else if (type === mpegts.ErrorTypes.NETWORK_ERROR) onStop(networkFailure(code))
    // Sound that the browser cannot decode costs the sound, not the picture.
    else if (detail === mpegts.ErrorDetails.MEDIA_MSE_ERROR && code === DOMException.NOT_SUPPORTED_ERR)
      dropSound(player)
    else onStop(mediaFailure(code))
  }
  player.on(mpegts.Events.ERROR, onError)
  player.attachMediaElement(video)
  if (startSeconds > 0 && !isLive) player.currentTime = startSeconds
  player.load()

  return {
    audioTracks: () => [],
    subtitleTracks: () => [],
    selectAudio() {},
    selectSubtitle() {},
    hasOnlySound: () => videoOf(stream.start) === null,
    stats() {
      const info = player.mediaInfo as Partial<Record<string, unknown>>
      const { speed = 0 } = player.statisticsInfo as { speed?: number }
      const sort = (codec: unknown) => (typeof codec === 'string' ? (codec.split('.')[0] ?? null) : null)
      return {
        frameRate: Number(info.fps) || null,
        observedBitrate: speed > 0 ? speed * 8 * 1000 : null,
        videoCodec: sort(info.videoCodec),
        audioCodec: sort(info.audioCodec),
        audioChannels: Number(info.audioChannelCount) || null,
      }
    },
    close: () => player.destroy(),
  }
}

type Inside = { _player_engine?: { _mse_controller?: { _pendingSegments?: { audio: { push(): number } } } } }

// The engine would keep all sound that found no decoder, for as long as the channel is on, and never come to an end.
function dropSound(player: object) {
  const waiting = (player as Inside)._player_engine?._mse_controller?._pendingSegments
  if (waiting) waiting.audio = Object.assign([], { push: () => 0 })
}

/** Hands the engine the answer that is already open. It asks anew only when it goes to another place in a file. */
function loaderOf(stream: OpenStream, headers: Record<string, string>) {
  let isFresh = true
  return class OpenedLoader extends mpegts.BaseLoader {
    #stop = new AbortController()

    constructor() {
      super('opened-loader')
    }

    override open(_source: unknown, range: { from: number; to: number }) {
      const loader = this as unknown as Loader
      loader._status = CONNECTING
      this.#load(loader, range.from).then(
        end => {
          loader._status = COMPLETE
          if (!this.#stop.signal.aborted) loader.onComplete?.(range.from, end - 1)
        },
        error => {
          loader._status = FAILED
          if (this.#stop.signal.aborted) return
          const status = error?.status
          const type = status ? 'HttpStatusCodeInvalid' : 'Exception'
          loader.onError?.(type as never, { code: status ?? error?.cause?.errno ?? 0, msg: '' })
        },
      )
    }

    override abort() {
      this.#stop.abort()
    }

    async #load(loader: Loader, from: number): Promise<number> {
      const { signal } = this.#stop
      let reader = stream.rest
      let at = from
      const hand = (bytes: Uint8Array<ArrayBuffer>) => {
        loader._status = READING
        // The engine keeps the buffer itself, so it must hold these bytes and no others.
        const own = bytes.length === bytes.buffer.byteLength ? bytes : bytes.slice()
        const place = at
        at += own.length
        loader.onDataArrival?.(own.buffer, place, at - from)
      }
      if (isFresh && from === 0) {
        isFresh = false
        if (stream.length) loader.onContentLengthKnown?.(stream.length)
        hand(stream.start)
      } else {
        void stream.rest.cancel()
        const answer = await fetch(stream.url, { headers: { ...headers, Range: `bytes=${from}-` }, signal })
        if (!answer.ok || !answer.body) throw { status: answer.status }
        reader = answer.body.getReader() as typeof reader
      }
      // Whoever ended the stream before us has already cut the line, which this would report as a failure.
      signal.addEventListener('abort', () => void reader.cancel().catch(() => {}))
      for (let next = await reader.read(); !next.done && !signal.aborted; next = await reader.read()) hand(next.value)
      return at
    }
  }
}
