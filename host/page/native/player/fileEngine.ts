// Files that the browser plays by itself.

import { serviceToken } from '../../net'
import { canDecodeVideo, codecName } from './codecs'
import { type Engine, type EngineStart, httpFailure, mediaFailure, networkFailure, type StopPayload } from './engine'

/** Containers that the browser has no reader for, by their first bytes as hex digits. */
const FOREIGN: [container: string, start: RegExp][] = [
  ['avi', /^52494646.{8}41564920/],
  ['wmv', /^3026b275/],
  ['mpg', /^000001ba/],
  ['rm', /^2e524d46/],
]

const HEADER_BYTES = 256 * 1024
const latin = new TextDecoder('latin1')

export function startFile(start: Uint8Array, { video, url, headers, startSeconds, onStop }: EngineStart): Engine {
  const stop = new AbortController()
  const explain = async () => {
    const reason = await whyNot(url, headers, start, stop.signal).catch(() => undefined)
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

  return {
    audioTracks: () => [],
    subtitleTracks: () => [],
    selectAudio() {},
    selectSubtitle() {},
    hasOnlySound: () => hasOnlySound,
    stats: () => ({}),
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
  const codec = isBoxed(start) ? await boxedCodec(read) : matroskaCodec(latin.decode(await read(0)))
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

const isBoxed = (start: Uint8Array) => latin.decode(start.subarray(4, 8)) === 'ftyp'

/** MP4 is made of boxes. The one that describes the tracks may stand at the end, behind the pictures. */
async function boxedCodec(read: (from: number) => Promise<Uint8Array>) {
  let from = 0
  for (let box = 0; box < 20; box++) {
    const bytes = await read(from)
    if (bytes.length < 16) return undefined
    const view = new DataView(bytes.buffer, bytes.byteOffset)
    const size = view.getUint32(0) === 1 ? Number(view.getBigUint64(8)) : view.getUint32(0)
    if (latin.decode(bytes.subarray(4, 8)) === 'moov') return videoEntry(bytes)
    if (size < 8) return undefined
    from += size
  }
  return undefined
}

// The list of sample descriptions: its head, then entries of size, code, and for video at fixed places width and height.
function videoEntry(moov: Uint8Array) {
  const text = latin.decode(moov)
  for (let at = text.indexOf('stsd'); at >= 0; at = text.indexOf('stsd', at + 4)) {
    const code = text.slice(at + 16, at + 20)
    const isVideo = text.lastIndexOf('vmhd', at) > text.lastIndexOf('smhd', at)
    const height = ((moov[at + 46] ?? 0) << 8) | (moov[at + 47] ?? 0)
    if (isVideo) return { name: codecName(code), height }
  }
  return undefined
}

const MATROSKA: Record<string, string> = {
  'V_MPEG4/ISO/AVC': 'h264',
  'V_MPEGH/ISO/HEVC': 'hevc',
  V_MPEG2: 'mpeg2video',
  V_MPEG1: 'mpeg1video',
  V_AV1: 'av1',
  V_VP8: 'vp8',
  V_VP9: 'vp9',
  'V_MS/VFW/FOURCC': 'mpeg4',
}

function matroskaCodec(header: string) {
  const code = /V_[A-Z0-9]+(?:\/[A-Z0-9]+)*/.exec(header)?.[0] ?? ''
  const known = Object.keys(MATROSKA).find(name => code.startsWith(name))
  return known ? { name: MATROSKA[known] ?? known, height: undefined } : undefined
}
