/*
 * Types strings of keys into the PIN reducer and compares what comes out, first for checking a PIN
 * and then for choosing one. Each key is applied to the entry the last one left, and only the last
 * key's `submit` is seen.
 */
import { expect, test } from 'vitest'
import { newPinEntry, type PinPress, pinStep } from './pinEntry'

/** Digits, "c" for Clear, "d" for delete, "." for Continue and "!" for an answer. */
function typed(create: boolean, keys: string) {
  const named: Record<string, PinPress> = {
    c: { type: 'clear' },
    d: { type: 'delete' },
    '.': { type: 'submit' },
    '!': { type: 'answered' },
  }
  // A key without a name in the table counts as a digit. `submit` isn't carried along, so '12345'
  // ends without one: the fifth digit is ignored, yet it takes the place of the 'soon' that the
  // fourth gave.
  return Array.from(keys).reduce((step, key) => pinStep(step.entry, named[key] ?? { type: 'digit', digit: key }), {
    entry: newPinEntry(create),
  } as ReturnType<typeof pinStep>)
}

test.each([
  { keys: '123', digits: '123', submit: undefined },
  { keys: '1234', digits: '1234', submit: 'soon' },
  { keys: '12345', digits: '1234', submit: undefined },
  { keys: '12.', digits: '12', submit: { pin: '12' } },
  { keys: '1234d', digits: '123', submit: undefined },
  { keys: '1234c', digits: '', submit: undefined },
  { keys: '1234!5', digits: '5', submit: undefined },
])('a check after $keys', ({ keys, digits, submit }) => {
  const step = typed(false, keys)
  expect({ digits: step.entry.digits, submit: step.submit }).toEqual({ digits, submit })
})

// In '1234.12.' the first submit moves 1234 to `first`; the second finds 12 there instead and
// starts over with `mismatch` set. Delete keeps that flag, so the message stays, while a new digit
// clears it.
test.each([
  { keys: '12.', digits: '12', first: null, mismatch: false },
  { keys: '1234.', digits: '', first: '1234', mismatch: false },
  { keys: '1234.1235.', digits: '', first: null, mismatch: true },
  { keys: '1234.12.', digits: '', first: null, mismatch: true },
  { keys: '1234.1235.d', digits: '', first: null, mismatch: true },
  { keys: '1234.1235.9', digits: '9', first: null, mismatch: false },
  { keys: '1234.1234.', digits: '1234', first: '1234', mismatch: false, submit: { pin: '1234' } },
])('a first PIN after $keys', ({ keys, digits, first, mismatch, submit }) => {
  // The whole entry is compared, and `submit` is expected only where a row names it.
  expect(typed(true, keys)).toEqual({
    entry: { create: true, digits, first, mismatch },
    ...(submit && { submit }),
  })
})
