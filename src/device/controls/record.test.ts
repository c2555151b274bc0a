/*
 * Checks the rules by which records of locks and hides are edited, merged, compared, read from
 * storage and turned into a decision for one viewer. The edits return new records, so the tests
 * can share `locked` and `shown` without disturbing each other. Times are small made-up numbers,
 * since only their order counts.
 */
import { expect, test } from 'vitest'
import {
  type Controls,
  categoryState,
  mergeControls,
  NO_CONTROLS,
  readControls,
  sameControls,
  withHidden,
  withLock,
} from './record'

const locked = withLock(NO_CONTROLS, 'news', 'locked', 100)
/**
 * Both start from an empty record, so each keeps the time 100 as given and the two tie. Built on
 * `locked`, this one would get 101 and win.
 */
const shown = withLock(NO_CONTROLS, 'news', 'shown', 100)

test('the later change wins, and the stricter of two at once, in either order', () => {
  const later = withLock(NO_CONTROLS, 'news', 'shown', 101)
  const cases: [Controls, Controls, string][] = [
    [locked, shown, 'locked'],
    [locked, later, 'shown'],
  ]
  // Each pair is merged both ways round, because two televisions may each start from their own
  // record and must still agree.
  for (const [a, b, state] of cases) {
    expect(mergeControls(a, b).locks.news?.state).toBe(state)
    expect(mergeControls(b, a).locks.news?.state).toBe(state)
  }
  const hides = [true, false].map(hidden => withHidden(NO_CONTROLS, 'ann', 'news', hidden, 100))
  const [hidden = NO_CONTROLS, unhidden = NO_CONTROLS] = hides
  expect(mergeControls(hidden, unhidden).hides.ann?.news?.hidden).toBe(true)
  expect(mergeControls(unhidden, hidden).hides.ann?.news?.hidden).toBe(true)
})

test('a merge drops nothing, and order does not make records differ', () => {
  const ann = withHidden(locked, 'ann', 'kids', true, 5)
  const ben = withHidden(withLock(NO_CONTROLS, 'films', 'locked', 7), 'ben', 'kids', true, 6)
  const both = mergeControls(ann, ben)
  expect(Object.keys(both.locks)).toEqual(['news', 'films'])
  expect(Object.keys(both.hides)).toEqual(['ann', 'ben'])
  // The two merges insert their keys in opposite order, films before news in the second, so this
  // holds only because the comparison sorts keys at every level.
  expect(sameControls(both, mergeControls(ben, ann))).toBe(true)
  expect(sameControls(both, ann)).toBe(false)
})

test('an edit made by a clock that was set back still replaces the older one', () => {
  // The clock says 3 but the replaced entry says 100, so the new one is stamped 101, one past it,
  // and survives the merge with the older record.
  const edited = withLock(locked, 'news', 'shown', 3)
  expect(mergeControls(edited, locked).locks.news).toEqual({ state: 'shown', at: 101 })
  const unhidden = withHidden(withHidden(NO_CONTROLS, 'ann', 'news', true, 100), 'ann', 'news', false, 3)
  expect(unhidden.hides.ann?.news).toEqual({ hidden: false, at: 101 })
})

test('unsound entries go and the rest of a stored record stays', () => {
  const entry = { state: 'locked', at: 1 }
  const stored = {
    v: 1,
    locks: { a: { ...entry, by: 'ann' }, b: { state: 'open', at: 1 }, c: { state: 'shown', at: '1' }, d: null },
    hides: { ann: { a: { hidden: 'yes', at: 1 } }, ben: 7, eve: { a: { hidden: false, at: 2 } } },
    more: true,
  }
  // Entry a loses its extra field, while b, c and d go for a wrong state, a time that is text, and
  // null. A viewer whose only entry was unsound stays with an empty set; ben goes, as 7 holds no
  // entries.
  expect(readControls(stored)).toEqual({
    v: 1,
    locks: { a: entry },
    hides: { ann: {}, eve: { a: { hidden: false, at: 2 } } },
  })
  // A wrong version, or locks or hides that are missing or no record, rejects the whole value
  // instead of one entry.
  for (const unsound of [null, 'text', [], { ...stored, v: 2 }, { v: 1, hides: {} }, { v: 1, locks: {}, hides: 1 }]) {
    expect(readControls(unsound)).toBeNull()
  }
})

// An entry overrides the adult flag, except under `guarded`, which locks adult categories even
// when the record says shown.
test.each([
  { of: 'a plain category', record: NO_CONTROLS, adult: false, is: { hidden: false, locked: false } },
  { of: 'an adult one', record: NO_CONTROLS, adult: true, is: { hidden: false, locked: true } },
  { of: 'an adult one that was unlocked', record: shown, adult: true, is: { hidden: false, locked: false } },
  { of: 'the same, guarded', record: shown, adult: true, guarded: true, is: { hidden: false, locked: true } },
  { of: 'a plain one, guarded', record: shown, adult: false, guarded: true, is: { hidden: false, locked: false } },
  {
    of: 'one hidden for another viewer',
    record: withHidden(locked, 'ben', 'news', true, 1),
    adult: false,
    is: { hidden: false, locked: true },
  },
])('$of', ({ record, adult, guarded = false, is }) => {
  expect(categoryState(record, { profileId: 'ann', guarded }, 'news', adult)).toEqual(is)
})
