// Reads stored settings and timers. One damaged field must not cost the others, nor one damaged timer the rest.

import { withoutPassword } from '../live/address'
import { isFiniteNumber, isOneOf, isRecord, isText, listOf, type PlainRecord } from '../platform/stores/shapes'
import {
  DEFAULT_DVR_SETTINGS,
  DVR_REPEATS,
  DVR_STATUSES,
  type DvrSchedule,
  type DvrSettings,
  type DvrStorage,
} from './records'

/**
 * Gives a place only when what it can't do without is there: a path, a host with a share, or a web
 * address. Otherwise the result is null, even if other fields are sound.
 */
export function parseStorage(value: unknown): DvrStorage | null {
  if (!isRecord(value)) return null
  const label = filled(value.label)
  if (value.kind === 'local') {
    const path = filled(value.path)
    return path ? compact({ kind: 'local', path, label }) : null
  }
  const login = { username: exact(value.username), password: exact(value.password) }
  if (value.kind === 'smb') {
    const host = filled(value.host)
    // Only slashes at the ends go: "/tv/shows/" becomes "tv/shows". "//" becomes empty and is
    // refused by the check below.
    const share = filled(value.share)?.replace(/^\/+|\/+$/g, '')
    return host && share ? compact({ kind: 'smb', host, share, path: filled(value.path), ...login, label }) : null
  }
  const url = value.kind === 'webdav' ? filled(value.url) : undefined
  // The scheme may be in capitals, and the address keeps its case. Slashes at its end are cut, so
  // one typed with them and one without are stored alike.
  return url && /^https?:\/\//i.test(url)
    ? compact({ kind: 'webdav', url: url.replace(/\/+$/, ''), ...login, label })
    : null
}

export function parseDvrSettings(value: unknown): DvrSettings {
  // A copy, so that setting a field on the result can't alter the shared defaults.
  if (!isRecord(value)) return { ...DEFAULT_DVR_SETTINGS }
  // The two switches lean opposite ways when absent or damaged: enabled needs exactly true, while
  // autoResume is off only for exactly false.
  return {
    enabled: value.enabled === true,
    storage: parseStorage(value.storage),
    padStartMin: Math.min(30, minutes(value.padStartMin, DEFAULT_DVR_SETTINGS.padStartMin)),
    padEndMin: Math.min(60, minutes(value.padEndMin, DEFAULT_DVR_SETTINGS.padEndMin)),
    maxStorageGb: limit(value.maxStorageGb, 10_000),
    keepDays: limit(value.keepDays, 3650),
    autoResume: value.autoResume !== false,
  }
}

export function parseDvrSchedules(value: unknown): DvrSchedule[] {
  // A timer that can't be read turns into an empty list, which flatMap drops, and the others keep
  // their order.
  return listOf(value).flatMap(entry => parseSchedule(entry) ?? [])
}

export function parseSchedule(value: unknown): DvrSchedule | null {
  if (!isRecord(value)) return null
  // These eight have no sensible fallback, so one that is missing or of the wrong kind costs the
  // whole timer. Every field further down is repaired or left out instead.
  const { id, sourceId, channelId, channelName, streamUrl, title, startMs, endMs } = value
  if (!isText(id) || !isText(sourceId) || !isText(channelId) || !isText(channelName)) return null
  if (!isText(streamUrl) || !isText(title) || !isFiniteNumber(startMs) || !isFiniteNumber(endMs)) return null
  // Fields that come out undefined are dropped by compact, but a null keepCount stays. The
  // paddings have no upper bound here, unlike in the settings. A retryCount that rounds to 0 is
  // left out, and a timer without a creation time takes its start.
  return compact<DvrSchedule>({
    id,
    // Playlists were once told apart with the password in their link.
    sourceId: withoutPassword(sourceId),
    channelId,
    channelName,
    channelLogo: isText(value.channelLogo) ? value.channelLogo : undefined,
    streamUrl,
    streamHeaders: textsOf(value.streamHeaders),
    adult: value.adult === true ? true : undefined,
    guarded: value.guarded === true ? true : undefined,
    title,
    seriesTitle: filled(value.seriesTitle),
    description: isText(value.description) ? value.description : undefined,
    startMs,
    endMs,
    delayMin: number(value.delayMin),
    padStartMin: minutes(value.padStartMin, DEFAULT_DVR_SETTINGS.padStartMin),
    padEndMin: minutes(value.padEndMin, DEFAULT_DVR_SETTINGS.padEndMin),
    repeat: isOneOf(DVR_REPEATS, value.repeat) ? value.repeat : 'once',
    keepCount: limit(value.keepCount, Number.MAX_SAFE_INTEGER),
    status: isOneOf(DVR_STATUSES, value.status) ? value.status : 'scheduled',
    sourceLost: value.sourceLost === true ? true : undefined,
    recordingId: isText(value.recordingId) ? value.recordingId : undefined,
    error: isText(value.error) ? value.error : undefined,
    retryCount: isFiniteNumber(value.retryCount) ? Math.max(0, Math.round(value.retryCount)) || undefined : undefined,
    nextRetryAtMs: number(value.nextRetryAtMs),
    lastInterruptedAtMs: number(value.lastInterruptedAtMs),
    interruptedReason: filled(value.interruptedReason),
    createdAtMs: number(value.createdAtMs) ?? startMs,
  })
}

function textsOf(value: unknown): Record<string, string> | undefined {
  if (!isRecord(value)) return undefined
  // Entries that aren't text are dropped one by one. If none is left the result is undefined, so
  // no empty record is stored.
  const texts = Object.entries(value).filter((entry): entry is [string, string] => isText(entry[1]))
  return texts.length > 0 ? Object.fromEntries(texts) : undefined
}

function filled(value: unknown): string | undefined {
  // Trimmed text, where a blank one counts as absent: " nas " gives "nas" and " " gives undefined.
  return (isText(value) && value.trim()) || undefined
}

/** Logins are kept as typed: a blank may belong to them. */
function exact(value: unknown): string | undefined {
  return (isText(value) && value) || undefined
}

function number(value: unknown): number | undefined {
  return isFiniteNumber(value) ? value : undefined
}

/**
 * Rounds first and then lifts to 0, so 2.6 gives 3 and -3 gives 0. The fallback is only for what
 * isn't a finite number. Upper bounds are the caller's to set.
 */
function minutes(value: unknown, fallback: number): number {
  return isFiniteNumber(value) ? Math.max(0, Math.round(value)) : fallback
}

function limit(value: unknown, most: number): number | null {
  // The test for 1 comes before the rounding, so 0.6 gives null and not 1. With a cap of 3650,
  // 5000 gives 3650.
  return isFiniteNumber(value) && value >= 1 ? Math.min(most, Math.round(value)) : null
}

/** Absent fields leave no trace, so that equal records have equal texts. */
export function compact<Value extends object>(value: { [Field in keyof Value]: Value[Field] | undefined }): Value {
  // Only undefined is dropped; null, false and 0 stay. The order of the fields is kept, so equal
  // texts also need the fields named in the same order.
  return Object.fromEntries(Object.entries(value as PlainRecord).filter(([, field]) => field !== undefined)) as Value
}
