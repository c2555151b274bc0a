// Files that the browser plays by itself.

import { serviceToken } from '../../net'
import { canDecodeVideo } from './codecs'
import { type Engine, type EngineStart, httpFailure, mediaFailure, networkFailure, type StopPayload } from './engine'
import { tracksIn, videoCodecOf } from './fileHeader'

/** Containers that the browser has no reader for, by their first bytes as hex digits. */
const FOREIGN: [container: string, start: RegExp][] = [
  ['avi', /^52494646.{8}41564920/],
  ['wmv', /^3026b275/],
  ['mpg', /^000001ba/],
  ['rm', /^2e524d46/],
]

const HEADER_BYTES = 256 * 1024

export function startFile(start: Uint8Array, { video, url, headers, startSeconds, onStop }: EngineStart): Engine {
  const stop = new AbortController()
  const explain = async () => {
    const reason = await whyNot(url, headers, start, stop.signal).catch(error => (error?.reason ? error : undefined))
    if (!stop.signal.aborted) onStop(reason ?? mediaFailure(video.error?.code ?? 0))
  }
  video.addEventListener('error', () => {
    // Its own codes: 2 for a broken line, 3 for a damaged picture, 4 for what it cannot play or never got.
    if (video.error?.code === MediaError.MEDIA_ERR_NETWORK) onStop(networkFailure())
    else if (video.error?.code === MediaError.MEDIA_ERR_DECODE) onStop(mediaFailure(MediaError.MEDIA_ERR_DECODE))
    else void explain()
  })
  let hasOnlySound = false
  const checkPicture = async () => {
    // Of a film whose picture it cannot decode, the browser plays the sound and says nothing.
    if (video.videoWidth > 0) return
    const reason = await whyNot(url, headers, start, stop.signal).catch(() => undefined)
    if (reason) onStop(reason)
    else hasOnlySound = true
  }
  video.addEventListener('loadedmetadata', checkPicture)
  const asked = new URLSearchParams({ token: serviceToken, url, headers: JSON.stringify(Object.entries(headers)) })
  video.src = `/stream?${asked}`
  if (startSeconds > 0) video.currentTime = startSeconds

  // Known at once when the header stands first, as it does in films made for the web.
  const tracks = tracksIn(start)

  return {
    audioTracks: () => [],
    subtitleTracks: () => [],
    selectAudio() {},
    selectSubtitle() {},
    hasOnlySound: () => hasOnlySound,
    stats: () => ({
      videoCodec: tracks.find(track => track.kind === 'video')?.code ?? null,
      audioCodec: tracks.find(track => track.kind === 'audio')?.code ?? null,
    }),
    close: () => stop.abort(),
  }
}

/** Looks into the file's header for what kept the browser from playing it. */
async function whyNot(url: string, headers: Record<string, string>, start: Uint8Array, signal: AbortSignal) {
  const opening = Array.from(start.subarray(0, 12), byte => byte.toString(16).padStart(2, '0')).join('')
  const foreign = FOREIGN.find(([, pattern]) => pattern.test(opening))
  if (foreign) return { reason: 'unsupported', container: foreign[0] } satisfies StopPayload
  const read = async (from: number) => {
    const range = `bytes=${from}-${from + HEADER_BYTES - 1}`
    const answer = await fetch(url, { headers: { ...headers, Range: range }, signal })
    if (answer.status >= 400) throw httpFailure(answer.status)
    return new Uint8Array(await readSome(answer))
  }
  const codec = await videoCodecOf(start, read)
  if (codec && !canDecodeVideo(codec.name)) {
    const { name, height } = codec
    return { reason: 'unsupported', codec: name, ...(height && { height }) } satisfies StopPayload
  }
  return undefined
}

// A server that knows no ranges sends the whole film.
async function readSome(answer: Response): Promise<ArrayBuffer> {
  const reader = answer.body?.getReader()
  const all = new Uint8Array(HEADER_BYTES)
  let size = 0
  while (reader && size < HEADER_BYTES) {
    const { done, value } = await reader.read()
    if (done) break
    const part = value.subarray(0, HEADER_BYTES - size)
    all.set(part, size)
    size += part.length
  }
  void reader?.cancel()
  return all.buffer.slice(0, size)
}
