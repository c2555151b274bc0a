/*
 * Checks how words are cut into steps and which lines are refused; planning needs no television
 * for that.
 */
import { expect, test } from 'vitest'
import { planSteps } from './steps'

const lines = (...words: string[]) => planSteps(words).map(step => step.line)

test('each step takes its own words', () => {
  // A text may equal a step's name, as "press" after wait does, but pair leaves "shot" to be the
  // next step.
  expect(
    lines('wait', 'press', 'press', 'down*3', 'ok', 'pair', 'shot', 'a.png', 'pair', 'xtream', 'hold', 'right', '800'),
  ).toEqual(['wait press', 'press down*3 ok', 'pair', 'shot a.png', 'pair xtream', 'hold right 800'])
})

test.each([
  [['presss', 'ok'], 'There is no step "presss".'],
  [['press', 'rigth'], 'The remote has no key "rigth".'],
  [['press', 'down*x'], '"x" is no number.'],
  [['press', 'wait', 'A'], 'Write it as: press'],
  [['wait'], 'Write it as: wait "TEXT"'],
  [['toString'], 'There is no step "toString".'],
])('%j is refused before anything starts: %s', (words, line) => {
  expect(() => planSteps(words)).toThrow(line)
})
