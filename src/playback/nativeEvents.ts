// Reads what the host's player reports. Its payloads come from another world and are taken field by field.

import { isFilledText, isOneOf, isRecord, isText, listOf } from '../platform/stores/shapes'
import { type PlayerError, type StopReason, type StreamStats, type Timeline, TRACK_ROLES, type Track } from './adapter'

export type NativeStop = { reason: StopReason; error?: PlayerError }

/**
 * Gives a reason, an error or neither. A failure has no reason of its own, only an error if one
 * can be read; a payload of unknown shape or with an unknown reason still counts as a stop, with
 * the reason undefined.
 */
export function stopOf(payload: unknown): NativeStop {
  if (!isRecord(payload)) return { reason: undefined }
  const { reason, codec, container } = payload
  if (reason === 'failed') return { reason: undefined, error: playerErrorOf(payload) }
  if (isOneOf(['ended', 'dismissed', 'left', 'local-network-blocked'], reason)) return { reason }
  if (reason !== 'unsupported') return { reason: undefined }
  // The codec goes before the container: given both av1 and mkv, only av1 is reported. A height is
  // added only when it is above zero.
  if (isText(codec)) {
    const height = aboveZero(payload.height)
    return { reason: { kind: 'unsupported', codec, ...(height !== null && { height }) } }
  }
  return { reason: isText(container) ? { kind: 'unsupported', container } : undefined }
}

/** Without a whole number for its code there is no error to tell of. */
export function playerErrorOf({
  domain,
  code,
  underDomain,
  underCode,
}: Record<string, unknown>): PlayerError | undefined {
  // The code must be a number already: 404 passes, the text '404' does not. The cause underneath
  // follows the same rule, but without a whole code only that part is left out.
  if (!isInteger(code)) return undefined
  return {
    domain: domainOf(domain),
    code,
    ...(isInteger(underCode) && { under: { domain: domainOf(underDomain), code: underCode } }),
  }
}

// Reports carry the domain as it is, so free text must not pass for one.
function domainOf(value: unknown): string {
  // One letter, then up to 63 letters, digits, dots, underscores or hyphens. 'HTTP' passes; an
  // address fails on its colon and slashes and becomes 'unknown', which keeps a user name or
  // password inside it out of reports.
  return isText(value) && /^[A-Za-z][A-Za-z0-9._-]{0,63}$/.test(value) ? value : 'unknown'
}

export type NativeBuffering = { buffering?: boolean; retriedAfter?: PlayerError }

/**
 * A field is present only when the payload had it in the right shape, so the caller can tell
 * buffering that ended (false) from buffering not mentioned. A failure without a whole code gives
 * undefined, which the adapter does not pass on.
 */
export function bufferingOf(payload: unknown): NativeBuffering {
  if (!isRecord(payload)) return {}
  const { buffering, failure } = payload
  return {
    ...(typeof buffering === 'boolean' && { buffering }),
    ...(isRecord(failure) && { retriedAfter: playerErrorOf(failure) }),
  }
}

/** null when the player did not say where it is. */
export function timelineOf(payload: unknown): Timeline | null {
  // The position is the one field a timeline cannot do without. Others that are missing or
  // malformed become null, an empty list or an absent key, and the rest of the report is kept.
  if (!isRecord(payload) || typeof payload.positionMs !== 'number') return null
  const { positionMs, durationMs, audioTracks, subtitleTracks, stream } = payload
  return {
    positionMs,
    durationMs: typeof durationMs === 'number' ? durationMs : null,
    audioTracks: listOf(audioTracks).flatMap(trackOf),
    subtitleTracks: listOf(subtitleTracks).flatMap(trackOf),
    ...(isRecord(stream) && { stream: streamStatsOf(stream) }),
  }
}

/**
 * Returns a list of one or none, so that flatMap drops an unusable track without disturbing its
 * neighbours. Id and name are required; language, default and role are added only when they hold
 * something usable, never as undefined.
 */
function trackOf(value: unknown): Track[] {
  if (!isRecord(value) || !isText(value.id) || !isText(value.name)) return []
  const { id, name, language, role } = value
  return [
    {
      id,
      name,
      ...(isFilledText(language) && { language }),
      ...(value.default === true && { default: true }),
      ...(isOneOf(TRACK_ROLES, role) && { role }),
    },
  ]
}

/**
 * Each figure is judged by itself, so one bad value costs only its own field. Sizes and rates must
 * be above zero, while counts may be zero: no dropped frames is an answer, a width of zero is not.
 */
function streamStatsOf(stream: Record<string, unknown>): StreamStats {
  return {
    width: aboveZero(stream.width),
    height: aboveZero(stream.height),
    frameRate: aboveZero(stream.frameRate),
    observedBitrate: aboveZero(stream.observedBitrate),
    indicatedBitrate: aboveZero(stream.indicatedBitrate),
    audioChannels: aboveZero(stream.audioChannels),
    dynamicRange: oneOf(['HDR10', 'HLG', 'Dolby Vision'], stream.dynamicRange),
    videoCodec: isText(stream.videoCodec) ? stream.videoCodec : null,
    audioCodec: isText(stream.audioCodec) ? stream.audioCodec : null,
    decoder: oneOf(['hw', 'sw'], stream.decoder),
    droppedFrames: notBelowZero(stream.droppedFrames),
    startSeek: oneOf(['time', 'bytes'], stream.startSeek),
    startJumps: notBelowZero(stream.startJumps),
  }
}

/**
 * Zero, negative numbers, NaN, infinity and numbers given as text all become null, so a caller has
 * a single case for unknown.
 */
function aboveZero(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null
}

/**
 * NaN gives null here too, since comparing it with zero is false.
 */
function notBelowZero(value: unknown): number | null {
  return typeof value === 'number' && value >= 0 ? value : null
}

/**
 * The words are matched exactly: 'hdr10' is not 'HDR10' and gives null. The const type parameter
 * keeps the literal words in the result's type without a cast at each call.
 */
function oneOf<const Word extends string>(words: readonly Word[], value: unknown): Word | null {
  return isOneOf(words, value) ? value : null
}

/**
 * Number.isInteger converts nothing and accepts any value, but it does not narrow the type; this
 * wrapper does, so a checked code can be used as a number.
 */
function isInteger(value: unknown): value is number {
  return Number.isInteger(value)
}
