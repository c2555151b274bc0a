// What a household hides and locks of one source. Records are never changed in place and never lose an entry: of two
// televisions that edited, the later change wins, and that only works while "shown again" is kept as well.

import { isFiniteNumber, isOneOf, isRecord } from '../../platform/stores/shapes'

export type LockEntry = { state: 'locked' | 'shown'; at: number }
export type HideEntry = { hidden: boolean; at: number }
type Entries<Entry> = Readonly<Record<string, Entry>>

export type Controls = {
  v: 1
  /** By category id. A lock holds for every viewer. */
  locks: Entries<LockEntry>
  /** By viewer, then by category id. */
  hides: Readonly<Record<string, Entries<HideEntry>>>
}

/** What a viewer gets for one category. */
export type CategoryDecision = { hidden: boolean; locked: boolean }

/** Stands for a record that was never written, couldn't be read, or is still to come. */
export const NO_CONTROLS: Controls = Object.freeze({ v: 1, locks: Object.freeze({}), hides: Object.freeze({}) })

/** Reads what storage or another television gave. Unsound entries go, the others stay. */
export function readControls(value: unknown): Controls | null {
  if (!isRecord(value) || value.v !== 1 || !isRecord(value.locks) || !isRecord(value.hides)) return null
  return {
    v: 1,
    locks: soundEntries(value.locks, lockEntry),
    hides: Object.fromEntries(
      Object.entries(value.hides).flatMap(([profileId, hides]) =>
        isRecord(hides) ? [[profileId, soundEntries(hides, hideEntry)]] : [],
      ),
    ),
  }
}

function soundEntries<Entry>(stored: Record<string, unknown>, read: (entry: unknown) => Entry | null): Entries<Entry> {
  return Object.fromEntries(
    Object.entries(stored).flatMap(([id, value]) => {
      const entry = read(value)
      return entry ? [[id, entry]] : []
    }),
  )
}

function lockEntry(value: unknown): LockEntry | null {
  if (!isRecord(value) || !isFiniteNumber(value.at) || !isOneOf(['locked', 'shown'], value.state)) return null
  return { state: value.state, at: value.at }
}

function hideEntry(value: unknown): HideEntry | null {
  if (!isRecord(value) || !isFiniteNumber(value.at) || typeof value.hidden !== 'boolean') return null
  return { hidden: value.hidden, at: value.at }
}

/** At equal times the stricter entry wins, so that two televisions that merge in either order agree. */
export function mergeControls(a: Controls, b: Controls): Controls {
  const profileIds = new Set([...Object.keys(a.hides), ...Object.keys(b.hides)])
  return {
    v: 1,
    locks: merged(a.locks, b.locks, entry => entry.state === 'locked'),
    hides: Object.fromEntries(
      Array.from(profileIds, id => [id, merged(a.hides[id] ?? {}, b.hides[id] ?? {}, entry => entry.hidden)]),
    ),
  }
}

function merged<Entry extends { at: number }>(
  a: Entries<Entry>,
  b: Entries<Entry>,
  isStrict: (entry: Entry) => boolean,
): Entries<Entry> {
  const result: Record<string, Entry> = { ...a }
  for (const [id, entry] of Object.entries(b)) {
    const held = result[id]
    if (!held || entry.at > held.at || (entry.at === held.at && isStrict(entry))) result[id] = entry
  }
  return result
}

export function sameControls(a: Controls, b: Controls): boolean {
  return a === b || sortedText(a) === sortedText(b)
}

function sortedText(value: unknown): string {
  return JSON.stringify(value, (_key, member) =>
    isRecord(member) ? Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1))) : member,
  )
}

export function withLock(record: Controls, id: string, state: LockEntry['state'], at: number): Controls {
  return { ...record, locks: { ...record.locks, [id]: { state, at: afterEntry(record.locks[id], at) } } }
}

export function withHidden(record: Controls, profileId: string, id: string, hidden: boolean, at: number): Controls {
  const own = record.hides[profileId]
  return {
    ...record,
    hides: { ...record.hides, [profileId]: { ...own, [id]: { hidden, at: afterEntry(own?.[id], at) } } },
  }
}

/** What is said of categories under other ids. `ids` leads from those to these; of what it doesn't name, nothing is left. */
export function underIds({ locks, hides }: Controls, ids: ReadonlyMap<string, string>): Controls {
  const moved = <Entry>(entries: Entries<Entry>): Entries<Entry> =>
    Object.fromEntries(
      Object.entries(entries).flatMap(([id, entry]) => {
        const other = ids.get(id)
        return other === undefined ? [] : [[other, entry]]
      }),
    )
  return {
    v: 1,
    locks: moved(locks),
    hides: Object.fromEntries(Object.entries(hides).map(([profileId, own]) => [profileId, moved(own)])),
  }
}

// Televisions correct their clock after boot. With an earlier time than the entry it replaces, an edit would be undone by
// the next merge.
function afterEntry(replaced: { at: number } | undefined, at: number): number {
  return replaced ? Math.max(at, replaced.at + 1) : at
}

/** `fallback` is what holds for a category that nobody locked or unlocked. */
export function lockOf(record: Controls, id: string, fallback: boolean): boolean {
  const entry = record.locks[id]
  return entry ? entry.state === 'locked' : fallback
}

export function hiddenFor(record: Controls, profileId: string | null, id: string): boolean {
  return profileId !== null && record.hides[profileId]?.[id]?.hidden === true
}

export type Viewing = {
  profileId: string | null
  /** Adult categories are locked whatever the household said about them. */
  guarded: boolean
}

export function categoryState(
  record: Controls,
  { profileId, guarded }: Viewing,
  id: string,
  adult: boolean,
): CategoryDecision {
  return {
    hidden: hiddenFor(record, profileId, id),
    locked: (guarded && adult) || lockOf(record, id, adult),
  }
}
