// One stream from the moment it is asked for until it ends or another takes its place. It tells the app when it waits,
// when its picture runs, where it is and why it stopped, whichever engine plays it.

import { videoOf } from '../../../transportStream'
import { canDecodeVideo } from './codecs'
import { type Engine, type EngineStart, mediaFailure, type StopPayload } from './engine'
import { startFile } from './fileEngine'
import { frameRateOf } from './frameRate'
import { startHls } from './hlsEngine'
import { type OpenStream, openStream, readAll } from './opening'
import { playlistOf } from './recordedTransport'
import { startTransport } from './transportEngine'

export type PlayerEvent = 'onPlaybackStopped' | 'onPlaybackBuffering' | 'onPlaybackTimeline'
export type PlayerEmit = (event: PlayerEvent, payload: object) => void

export type Load = {
  end(): void
  pause(): void
  resume(): void
  seek(ms: number): void
  audio(id: string): void
  subtitle(id: string): void
  mute(muted: boolean): void
  /** No picture runs just now. */
  isWaiting(): boolean
}

const TIMELINE_MS = 400

export function startLoad(
  video: HTMLVideoElement,
  url: string,
  positionMs: number,
  headers: Record<string, string>,
  emit: PlayerEmit,
): Load {
  const opening = new AbortController()
  let engine: Engine | undefined
  let isPaused = false
  let startSeconds = positionMs / 1000
  let isWaiting: boolean | undefined
  let chosenAudio: string | undefined
  let chosenSubtitle: string | undefined
  const sound = soundOf(video)
  const frameRate = frameRateOf(video)

  const onStop = (payload: StopPayload) => emit('onPlaybackStopped', payload)
  const setWaiting = (next: boolean) => {
    if (next === isWaiting) return
    isWaiting = next
    emit('onPlaybackBuffering', { buffering: next })
    if (!next) sendTimeline()
  }
  const isShowing = () =>
    !video.seeking &&
    video.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA &&
    (video.videoWidth > 0 || engine?.hasOnlySound() === true)
  const settle = () => {
    if (isShowing()) setWaiting(false)
  }
  const sendTimeline = () =>
    emit('onPlaybackTimeline', {
      positionMs: Math.round(video.currentTime * 1000),
      durationMs: Number.isFinite(video.duration) ? Math.round(video.duration * 1000) : null,
      audioTracks: engine?.audioTracks() ?? [],
      subtitleTracks: engine?.subtitleTracks() ?? [],
      stream: {
        width: video.videoWidth || null,
        height: video.videoHeight || null,
        droppedFrames: video.getVideoPlaybackQuality().droppedVideoFrames,
        ...engine?.stats(),
        frameRate: engine?.stats().frameRate ?? frameRate(),
      },
    })

  // The app's listeners expect no event inside their own call of `play`.
  queueMicrotask(() => setWaiting(true))
  video.addEventListener('waiting', () => setWaiting(true))
  video.addEventListener('seeking', () => setWaiting(true))
  video.addEventListener('seeked', settle)
  video.addEventListener('playing', settle)
  // The picture of a stream that was paused while it loaded stands still, but it is there.
  video.addEventListener('canplay', () => isPaused && settle())
  video.addEventListener('ended', () => onStop({ reason: 'ended' }))
  const timer = setInterval(() => {
    if (video.paused) return
    if (isWaiting) settle()
    else sendTimeline()
  }, TIMELINE_MS)

  const begin = async () => {
    const stream = await openStream(url, headers, opening.signal)
    const startEngine = await engineFor(stream)
    // Something else may be asked for by now.
    opening.signal.throwIfAborted()
    engine = startEngine({ video, url: stream.url, headers, startSeconds, onStop })
    if (chosenAudio !== undefined) engine.selectAudio(chosenAudio)
    if (chosenSubtitle !== undefined) engine.selectSubtitle(chosenSubtitle)
    if (!isPaused) sound.run()
  }
  const engineFor = async (stream: OpenStream): Promise<(start: EngineStart) => Engine> => {
    if (stream.kind === 'playlist') {
      const text = new TextDecoder().decode(await readAll(stream))
      return start => startHls({ url: stream.url, text }, start)
    }
    if (stream.kind === 'file') {
      void stream.rest.cancel()
      // Asked for by its own address again: where it leads may be good for one request only.
      return start => startFile(stream.start, { ...start, url })
    }
    const codec = videoOf(stream.start)
    if (codec && !canDecodeVideo(codec)) throw { reason: 'unsupported', codec } satisfies StopPayload
    const pieces = await playlistOf(stream, headers, opening.signal)
    if (!pieces) return start => startTransport(stream, start)
    void stream.rest.cancel()
    return start => startHls({ url: stream.url, text: pieces }, start)
  }
  begin().catch(error => {
    opening.abort()
    onStop(error?.reason ? error : mediaFailure(0))
  })

  return {
    end() {
      clearInterval(timer)
      opening.abort()
      engine?.close()
      video.remove()
      // Without this the browser goes on loading, and keeps its decoder, until memory runs short.
      video.removeAttribute('src')
      video.load()
    },
    pause() {
      isPaused = true
      video.pause()
    },
    resume() {
      isPaused = false
      if (engine) sound.run()
    },
    seek(ms) {
      startSeconds = ms / 1000
      // Before the media has loaded, the element keeps the place and goes there once it can.
      if (engine) video.currentTime = startSeconds
    },
    audio(id) {
      chosenAudio = id
      engine?.selectAudio(id)
    },
    subtitle(id) {
      chosenSubtitle = id
      engine?.selectSubtitle(id)
    },
    mute: sound.mute,
    isWaiting: () => isWaiting !== false,
  }
}

function soundOf(video: HTMLVideoElement) {
  let isMuted = false
  let isHushed = false
  const apply = () => {
    video.muted = isMuted || isHushed
  }
  return {
    mute(muted: boolean) {
      isMuted = muted
      apply()
    },
    run() {
      video.play().catch((error: DOMException) => {
        if (error.name !== 'NotAllowedError') return
        // Browsers let a page sound only after its first key. The picture needs not wait for it.
        isHushed = true
        apply()
        video.play().catch(() => {})
        const allow = () => {
          isHushed = false
          apply()
        }
        addEventListener('keydown', allow, { once: true })
      })
    },
  }
}
