/*
 * Checks how lensMove chooses between staying, jumping and sliding, and that withFrame hands back
 * its old table when a layout repeats itself. Both are plain functions, so no component is drawn.
 */
import { expect, test } from 'vitest'
import { withFrame } from './lensFrames'
import { type LensState, lensMove, UNPLACED_LENS } from './lensMove'

const frame = { x: 120, y: 0, width: 90, height: 40 }
/**
 * A lens at rest on a focused row. Most cases change one field of it, so that the field alone
 * decides the move.
 */
const resting: LensState = { placed: true, at: 'today', sliding: false, shown: true }

test.each([
  { when: 'the choices are not laid out yet', lens: resting, to: { focused: true }, move: 'none' },
  {
    when: 'it is placed for the first time',
    lens: UNPLACED_LENS,
    to: { at: 'today', frame, focused: true },
    move: 'jump',
  },
  {
    when: 'the focus steps to another choice',
    lens: resting,
    to: { at: 'monday', frame, focused: true },
    move: 'slide',
  },
  { when: 'its own choice changes its width', lens: resting, to: { at: 'today', frame, focused: true }, move: 'jump' },
  {
    when: 'a choice without a key changes its width',
    lens: { ...resting, at: undefined },
    to: { frame, focused: true },
    move: 'slide',
  },
  {
    when: 'the target moves during a slide',
    lens: { ...resting, sliding: true },
    to: { at: 'today', frame, focused: true },
    move: 'slide',
  },
  {
    when: 'the focus enters the row',
    lens: { ...resting, shown: false },
    to: { at: 'monday', frame, focused: true },
    move: 'jump',
  },
  {
    when: 'the focus leaves during a slide',
    lens: { ...resting, sliding: true },
    to: { at: 'monday', frame, focused: false },
    move: 'jump',
  },
] as const)('when $when: $move', ({ lens, to, move }) => {
  const next = lensMove(lens, to)
  expect(next.move).toBe(move)
  // The returned state is the lens of the next call, so it has to say whether a slide is under
  // way: a target that moves then is followed by another slide, even on the same choice.
  expect(next.sliding).toBe(move === 'slide')
})

test('a layout that changes nothing keeps the table, so that the row is not drawn again', () => {
  const frames = withFrame({}, 'today', frame)
  // The copy is a new object with equal numbers, which shows that the four fields are compared and
  // not the identity. toBe then asks for the very same table.
  expect(withFrame(frames, 'today', { ...frame })).toBe(frames)
  expect(withFrame(frames, 'today', { ...frame, width: 91 })).toEqual({ today: { ...frame, width: 91 } })
})
