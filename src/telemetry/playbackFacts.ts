// What a stream was, and why it stopped.

import { isMediaUrl } from '../household/titleUrl'
import type { PlaybackDescriptor } from '../live/descriptor'
import type { PlayerError, StopReason } from '../playback/adapter'
import type { Facts } from './facts'

export type StreamFacts = Facts

/** For the descriptor that starts playing. Says what the stream is like, never where it is. */
export function streamFacts({ url, key, live, format }: Omit<PlaybackDescriptor, 'resumeMs'>): StreamFacts {
  return {
    from: isMediaUrl(key ?? url) ? 'media-server' : 'source',
    live: live === true,
    ...(format?.container !== undefined && { container: format.container }),
    ...(format?.videoCodec !== undefined && { video: format.videoCodec }),
    ...(format?.height !== undefined && { height: format.height }),
  }
}

/** null when the stream ended as it should. */
export function stopFacts(reason: StopReason, error?: PlayerError): Facts | null {
  if (reason === 'ended' || reason === 'dismissed' || reason === 'left') return null
  if (typeof reason !== 'object') return { code: reason ?? 'stopped', ...(error && playerErrorFacts(error)) }
  if (reason.codec === undefined) return { code: 'unsupported-container', unsupportedContainer: reason.container }
  const { codec, height } = reason
  return { code: 'unsupported-codec', codec, ...(height !== undefined && { unsupportedHeight: height }) }
}

export function playerErrorFacts({ domain, code, under }: PlayerError): Facts {
  return {
    playerError: `${domain} ${code}`,
    ...(under && { underlyingError: `${under.domain} ${under.code}` }),
  }
}
