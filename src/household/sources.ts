// Which source the TV plays from, and the ones the household added on it.

import type { Source } from '../live/records'
import { randomId } from '../platform/randomId'
import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { isFilledText, isRecord, isText, listOf } from '../platform/stores/shapes'
import { favoriteSourceKey } from './favorites'

/** A source that was added on this TV. */
export type StoredSource = { id: string; source: Source }

export type ChosenSource = ReturnType<typeof createJsonChosenSource>
export type PersonalSources = ReturnType<typeof createJsonPersonalSources>
export type DeviceSession = ReturnType<typeof createJsonDeviceSession>

export function createJsonChosenSource(port: TextPort) {
  const { load, set } = createJsonStore<Source | null>(port, asSource)
  return { get: load, set, clear: () => set(null) }
}

export function createJsonPersonalSources(port: TextPort) {
  const { load, change } = createJsonStore<StoredSource[]>(port, stored =>
    listOf(stored).flatMap(entry => {
      const source = isRecord(entry) ? asSource(entry.source) : null
      return source && isRecord(entry) && isFilledText(entry.id) ? [{ id: entry.id, source }] : []
    }),
  )
  return {
    /** Oldest first. */
    list: load,
    /** Answers the entry that holds the source; one that is listed already keeps its id, and gets the password of now. */
    async save(source: Source): Promise<StoredSource> {
      const fresh = { id: randomId('src'), source }
      const listed = (entry: StoredSource) => sameSource(entry.source, source)
      const key = favoriteSourceKey(source)
      const renewed = (entry: StoredSource) => favoriteSourceKey(entry.source) === key
      const sources = await change(stored => {
        if (stored.some(listed)) return stored
        if (!stored.some(renewed)) return [...stored, fresh]
        return stored.map(entry => (renewed(entry) ? { ...entry, source } : entry))
      })
      return sources.find(listed) ?? fresh
    },
    async remove(id: string): Promise<void> {
      await change(stored => (stored.some(entry => entry.id === id) ? stored.filter(entry => entry.id !== id) : stored))
    },
  }
}

/** The device id that the control plane gave this TV. */
export function createJsonDeviceSession(port: TextPort) {
  const { load, set } = createJsonStore<string | null>(port, stored => (isFilledText(stored) ? stored : null))
  return { get: load, set, clear: () => set(null) }
}

/** Reads outside input. Only known fields are carried over. */
export function asSource(value: unknown): Source | null {
  if (!isRecord(value)) return null
  const { kind, baseUrl, username, password, playlist } = value
  if (kind === 'xtream' && isText(baseUrl) && isText(username) && isText(password)) {
    return { kind, baseUrl, username, password }
  }
  if (kind === 'm3u' && isText(playlist)) return { kind, playlist }
  return kind === 'demo' || kind === 'media' ? { kind } : null
}

export function sameSource(a: Source, b: Source): boolean {
  if (a.kind === 'xtream' && b.kind === 'xtream') {
    return a.baseUrl === b.baseUrl && a.username === b.username && a.password === b.password
  }
  if (a.kind === 'm3u' && b.kind === 'm3u') return a.playlist === b.playlist
  return a.kind === b.kind
}

/** The chosen source, as long as the household still has it, with the password that it has now. */
export function offeredSource(
  chosen: Source | null,
  assigned: readonly Source[],
  personal: readonly StoredSource[],
  extra: readonly Source[],
): Source | null {
  if (!chosen || chosen.kind === 'media') return chosen
  const offered = [...assigned, ...personal.map(entry => entry.source), ...extra]
  const same = offered.find(source => sameSource(source, chosen))
  if (same) return same
  const key = favoriteSourceKey(chosen)
  return offered.find(source => favoriteSourceKey(source) === key) ?? null
}
