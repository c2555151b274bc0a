// Which source the TV plays from, and the ones the household added on it.

import type { Source } from '../live/records'
import { randomId } from '../platform/randomId'
import { createJsonStore } from '../platform/stores/jsonStore'
import { mapped } from '../platform/stores/mapped'
import type { TextPort } from '../platform/stores/ports'
import { isFilledText, isRecord, isText, listOf } from '../platform/stores/shapes'
import { favoriteSourceKey } from './favorites'

/**
 * A source that was added on this TV. `insteadOf` notes which logins of its provider the site named that are older than this
 * one. Without it nothing is known of that: an older version kept it, or another one was typed since.
 */
export type StoredSource = { id: string; source: Source; insteadOf?: readonly Source[] }

export type ChosenSource = ReturnType<typeof createJsonChosenSource>
export type PersonalSources = ReturnType<typeof createJsonPersonalSources>
export type DeviceSession = ReturnType<typeof createJsonDeviceSession>

export function createJsonChosenSource(port: TextPort) {
  const { load, set } = createJsonStore<Source | null>(port, asSource)
  return { get: load, set, clear: () => set(null) }
}

export function createJsonPersonalSources(port: TextPort) {
  const { load, change } = createJsonStore<readonly StoredSource[]>(port, stored =>
    listOf(stored).flatMap(entry => {
      if (!isRecord(entry) || !isFilledText(entry.id)) return []
      const { id, insteadOf } = entry
      const source = asSource(entry.source)
      if (!source) return []
      return [
        { id, source, ...(Array.isArray(insteadOf) && { insteadOf: insteadOf.flatMap(one => asSource(one) ?? []) }) },
      ]
    }),
  )
  /** What a full disk did not take holds for this run, as long as nobody writes another list. */
  let unwritten: { over: string; list: readonly StoredSource[] } | null = null
  const latest = (stored: readonly StoredSource[]) =>
    unwritten && unwritten.over === JSON.stringify(stored) ? unwritten.list : stored

  return {
    /** Oldest first. */
    list: async () => latest(await load()),
    /** Answers the entry that holds the source; one that is listed already keeps its id, and gets the password of now. */
    async save(source: Source): Promise<StoredSource> {
      const fresh = { id: randomId('src'), source }
      const listed = (entry: StoredSource) => sameSource(entry.source, source)
      const isThis = ofSameProvider(source)
      const renewed = (entry: StoredSource) => isThis(entry.source)
      const sources = await change(stored => {
        if (stored.some(listed)) return stored
        if (!stored.some(renewed)) return [...stored, fresh]
        return stored.map(entry => (renewed(entry) ? { ...entry, source } : entry))
      })
      return sources.find(listed) ?? fresh
    },
    /** Notes what decides between two logins: see `withLoginsHeard`. Answers the list. */
    async hear(assigned: readonly Source[], opened: Source | null): Promise<readonly StoredSource[]> {
      const heard = (stored: readonly StoredSource[]) => withLoginsHeard(latest(stored), assigned, opened)
      return change(heard).catch(async () => {
        const stored = await load()
        unwritten = { over: JSON.stringify(stored), list: heard(stored) }
        return unwritten.list
      })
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

/** What the list notes once a login was opened, or the site has named others. */
export function withLoginsHeard(
  personal: readonly StoredSource[],
  assigned: readonly Source[],
  opened: Source | null,
): readonly StoredSource[] {
  return mapped(personal, entry => {
    const { source, insteadOf, ...rest } = entry
    const isThis = ofSameProvider(source)
    const others = assigned.filter(named => isThis(named) && !sameSource(named, source))
    const isOpened = opened !== null && isThis(opened)
    const isRetyped = isOpened && !isAmong([source, ...others], opened)
    if (isRetyped) return insteadOf ? { ...rest, source } : entry
    // The one opened, if it is the site's, and a password that the site went back to are newer words than this login.
    const older = isOpened
      ? others.filter(named => !sameSource(named, opened))
      : insteadOf?.filter(former => isAmong(others, former) || !assigned.some(isThis))
    const isSame = older?.length === insteadOf?.length && older?.every(named => isAmong(insteadOf ?? [], named))
    return !older || isSame ? entry : { ...entry, insteadOf: older }
  })
}

/**
 * The household's sources with the logins that count. Of two for one provider that is the newer word: what was opened here
 * counts until the site names another.
 */
export function sourcesOfNow(assigned: readonly Source[], personal: readonly StoredSource[]): Source[] {
  const named = assigned.filter(source => !personal.some(({ insteadOf }) => insteadOf && isAmong(insteadOf, source)))
  const opened = personal.filter(({ source, insteadOf }) => insteadOf && !named.some(ofSameProvider(source)))
  const unnoted = personal.filter(({ insteadOf }) => !insteadOf).reverse()
  return [...named, ...[...opened, ...unnoted].map(({ source }) => source)]
}

const isAmong = (sources: readonly Source[], source: Source) => sources.some(other => sameSource(other, source))

/** Whatever the password. */
function ofSameProvider(source: Source): (other: Source) => boolean {
  const key = favoriteSourceKey(source)
  return other => favoriteSourceKey(other) === key
}

/** The chosen source, as long as the household still has it, with the password that it has now. */
export function offeredSource(
  chosen: Source | null,
  assigned: readonly Source[],
  personal: readonly StoredSource[],
  extra: readonly Source[],
): Source | null {
  if (!chosen || chosen.kind === 'media') return chosen
  const offered = [...sourcesOfNow(assigned, personal), ...extra]
  return offered.find(source => sameSource(source, chosen)) ?? offered.find(ofSameProvider(chosen)) ?? null
}
