/*
 * Checks what the profile form's fields turn into: values to save, or the line to show instead.
 */
import { expect, test } from 'vitest'
import { profileValues } from './profileValues'

/**
 * The spaces around the name show that it is trimmed. Each row overrides only the fields it is
 * about.
 */
const ann = { name: ' Ann ', colour: null, kids: false, pin: '', again: '' }
const saved = { name: 'Ann', colour: null, kids: false }

// Both '12a4' fields agree, so the row gets past the comparison and reaches the digit check.
// '0420' stays text and keeps its zero.
test.each([
  { typed: {}, gives: saved },
  { typed: { name: '  ' }, gives: 'Add a name.' },
  { typed: { again: '1234' }, gives: 'The PINs don’t match.' },
  { typed: { pin: '12a4', again: '12a4' }, gives: 'A PIN is four digits.' },
  { typed: { pin: '12345', again: '12345' }, gives: 'A PIN is four digits.' },
  { typed: { pin: '0420', again: '0420' }, gives: { ...saved, pin: '0420' } },
])('a new profile with $typed', ({ typed, gives }) => {
  expect(profileValues({ ...ann, ...typed }, true)).toEqual(gives)
})
