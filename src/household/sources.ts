// Which source the TV plays from, and the ones the household added on it.

import type { Source } from '../live/records'
import { randomId } from '../platform/randomId'
import { createJsonStore } from '../platform/stores/jsonStore'
import { mapped } from '../platform/stores/mapped'
import type { TextPort } from '../platform/stores/ports'
import { isFilledText, isRecord, isText, listOf } from '../platform/stores/shapes'
import { favoriteSourceKey } from './favorites'

/**
 * A source that was added on this TV. Of its provider's logins it is the one opened last where it has `insteadOf`: what
 * else the site named then. Older versions didn't note it.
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
  const { load, change } = createJsonStore<StoredSource[]>(port, stored =>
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
    /** Notes what decides between two logins: see `withLoginsHeard`. Answers the list. */
    async hear(assigned: readonly Source[], opened: Source | null): Promise<readonly StoredSource[]> {
      const heard = (stored: StoredSource[]) => withLoginsHeard(stored, assigned, opened)
      // On a full disk the television knows it for now.
      return change(heard).catch(async () => heard(await load()))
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

/** After a login was opened, or the site has named others. */
function withLoginsHeard(personal: StoredSource[], assigned: readonly Source[], opened: Source | null): StoredSource[] {
  return mapped(personal, entry => {
    const { insteadOf, ...unnoted } = entry
    const isThis = ofSameProvider(entry.source)
    const others = assigned.filter(named => isThis(named) && !sameSource(named, entry.source))
    if (opened && isThis(opened)) {
      if (!sameSource(opened, entry.source)) return insteadOf ? unnoted : entry
      return isSameList(others, insteadOf) ? entry : { ...entry, insteadOf: others }
    }
    if (!insteadOf || !assigned.some(isThis)) return entry
    // A password that the site goes back to is a new word, too.
    const left = insteadOf.filter(former => others.some(named => sameSource(named, former)))
    return left.length === insteadOf.length ? entry : { ...entry, insteadOf: left }
  })
}

function isSameList(sources: readonly Source[], others: readonly Source[] | undefined): boolean {
  return (
    sources.length === others?.length && sources.every((source, at) => others[at] && sameSource(source, others[at]))
  )
}

/**
 * The household's sources with the logins that count: of two for one provider the newer word. What was opened here counts
 * until the site names another.
 */
export function sourcesOfNow(assigned: readonly Source[], personal: readonly StoredSource[]): Source[] {
  const opened = personal.flatMap(({ source, insteadOf }) => {
    const known = insteadOf && [source, ...insteadOf]
    const isNews = (named: Source) => !known?.some(other => sameSource(other, named))
    return known && !assigned.filter(ofSameProvider(source)).some(isNews) ? [source] : []
  })
  const others = personal.flatMap(({ source, insteadOf }) => (insteadOf ? [] : [source]))
  return [...assigned.map(source => opened.find(ofSameProvider(source)) ?? source), ...opened, ...others.reverse()]
}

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
