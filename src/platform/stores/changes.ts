// Joins a stored value with one that was built without knowing it.

import { isRecord } from './shapes'

/**
 * The stored value with the changes that lead from `known` to `wanted`. Fields that the caller left alone and list
 * entries that it never saw stay as they are stored.
 */
export function keepStored<Value>(stored: Value, known: Value, wanted: Value): Value {
  // Something made because there seemed to be nothing does not replace what is there after all.
  if (known === null && stored !== null) return stored
  return joined(stored, known, wanted) as Value
}

function joined(stored: unknown, known: unknown, wanted: unknown): unknown {
  if (JSON.stringify(known) === JSON.stringify(wanted)) return stored
  if (Array.isArray(stored) && Array.isArray(known) && Array.isArray(wanted)) return joinedLists(stored, known, wanted)
  // Records of another sort share no fields worth keeping, and an old login must not linger among new ones.
  if (isRecord(stored) && isRecord(known) && isRecord(wanted) && stored.kind === wanted.kind) {
    const fields = new Set([...Object.keys(stored), ...Object.keys(wanted)])
    return Object.fromEntries(
      [...fields]
        .map(field => [field, joined(stored[field], known[field], wanted[field])] as const)
        .filter(([, value]) => value !== undefined),
    )
  }
  return wanted
}

function joinedLists(stored: unknown[], known: unknown[], wanted: unknown[]): unknown[] {
  const before = new Map(known.map(entry => [identityOf(entry), entry]))
  const after = new Map(wanted.map(entry => [identityOf(entry), entry]))
  const listed = new Set(stored.map(identityOf))
  const kept = stored
    .filter(entry => !before.has(identityOf(entry)) || after.has(identityOf(entry)))
    .map(entry => {
      const id = identityOf(entry)
      return after.has(id) ? joined(entry, before.get(id), after.get(id)) : entry
    })
  const added = wanted.filter(entry => !before.has(identityOf(entry)) && !listed.has(identityOf(entry)))
  return [...kept, ...added]
}

function identityOf(entry: unknown): unknown {
  return isRecord(entry) && typeof entry.id === 'string' ? entry.id : JSON.stringify(entry)
}
