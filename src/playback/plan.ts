// Which of the player's engines takes a stream, and what to say when none can.

import type { MediaFormat, PlaybackDescriptor } from '../live/descriptor'
import type { UnsupportedStream } from './adapter'

export type DeviceProfile = {
  /** As messages call the device. */
  name: string
  /** What the platform's own player takes. */
  native: { containers: string[]; video: string[]; audio: string[]; refusedTags: string[] }
  /** Video codecs that the streaming engine decodes in hardware. */
  streamHardware: string[]
  /** Those it decodes in software, up to a picture height. */
  streamSoftware: { codec: string; maxHeight: number }[]
  streamCannot: string[]
  /** What to do with a codec in none of the lists: try it, or decide by the address. */
  unlisted: 'stream' | 'extension'
}

export type PlaybackPlan =
  | { kind: 'native' }
  | { kind: 'stream'; decode: 'hardware' | 'software' }
  | { kind: 'server-transcode' }
  | { kind: 'unsupported'; codec: string; height?: number }

export type PlayerEngine = 'native' | 'stream'

// Android TVs differ too much for a table: the player finds out what it can decode, and says so when it cannot.
export const ANDROID_TV: DeviceProfile = {
  name: 'Android TV',
  native: { containers: [], video: [], audio: [], refusedTags: [] },
  streamHardware: [],
  streamSoftware: [],
  streamCannot: [],
  unlisted: 'extension',
}

export function thisTv(): DeviceProfile {
  return ANDROID_TV
}

type StreamAddress = Pick<PlaybackDescriptor, 'url' | 'live'>

export function playbackPlan(
  format: MediaFormat | undefined,
  profile: DeviceProfile,
  request: StreamAddress,
  { transcode = false }: { transcode?: boolean } = {},
): PlaybackPlan {
  const codec = format?.videoCodec
  if (!format || !codec) return planByAddress(request)
  if (playsNatively(format, codec, profile.native)) return { kind: 'native' }
  if (profile.streamHardware.includes(codec)) return { kind: 'stream', decode: 'hardware' }

  const { height } = format
  const software = profile.streamSoftware.find(entry => entry.codec === codec)
  if (software && height !== undefined && height <= software.maxHeight) return { kind: 'stream', decode: 'software' }
  if (!software && !profile.streamCannot.includes(codec)) {
    return profile.unlisted === 'stream' ? { kind: 'stream', decode: 'software' } : planByAddress(request)
  }
  if (transcode) return { kind: 'server-transcode' }
  return { kind: 'unsupported', codec, ...(height !== undefined && { height }) }
}

function playsNatively(format: MediaFormat, codec: string, native: DeviceProfile['native']): boolean {
  const { container = '', videoTag, audioCodecs } = format
  return (
    container.split(',').some(name => native.containers.includes(name)) &&
    native.video.includes(codec) &&
    (videoTag === undefined || !native.refusedTags.includes(videoTag)) &&
    audioCodecs?.every(audio => native.audio.includes(audio)) === true
  )
}

function planByAddress(request: StreamAddress): PlaybackPlan {
  return playbackEngine(request) === 'native' ? { kind: 'native' } : { kind: 'stream', decode: 'hardware' }
}

const STREAM_FILES = /\.(?:ts|mkv|avi|m2ts|mts|vob|mpg|mpeg|webm|wmv|asf|flv|ogv|3gp)$/i

export function playbackEngine({ url, live }: StreamAddress): PlayerEngine {
  const [path = ''] = url.split('?', 1)
  return live === true || STREAM_FILES.test(path) ? 'stream' : 'native'
}

const CODEC_NAMES: Record<string, string> = {
  vc1: 'VC-1',
  mpeg2video: 'MPEG-2',
  mpeg4: 'MPEG-4',
  h264: 'H.264',
  hevc: 'HEVC',
  vp9: 'VP9',
  av1: 'AV1',
  'dovi-p5': 'Dolby Vision profile 5',
}

export function unsupportedMessage(profile: Pick<DeviceProfile, 'name'>, reason: UnsupportedStream): string {
  const opening = `This ${profile.name} can’t play`
  if (reason.codec === undefined) return `${opening} ${reason.container.toUpperCase()} files`
  const { codec, height } = reason
  const name = (Object.hasOwn(CODEC_NAMES, codec) && CODEC_NAMES[codec]) || codec.toUpperCase()
  if (height === undefined) return `${opening} ${name}`
  return `${opening} ${name} at ${height >= 2160 ? '4K' : `${height}p`}`
}
