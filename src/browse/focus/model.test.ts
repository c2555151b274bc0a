/*
 * Drives the focus model by hand: time passes only through wait, and queued requests run only
 * through frame. requestTVFocus is a spy that moves nothing, so a test plays the platform's part
 * by calling seen.
 */
import { expect, test, vi } from 'vitest'
import { createFocusMirror } from './mirror'
import { ARM_REFUSE_MS, createFocusModel } from './model'

function screen() {
  const mirror = createFocusMirror()
  let now = 0
  let frames: (() => void)[] = []
  const model = createFocusModel({
    mirror,
    elapsed: () => now,
    nextFrame(run) {
      frames.push(run)
      return () => {
        frames = frames.filter(frame => frame !== run)
      }
    },
    onRegistered() {},
  })
  const node = () => ({ requestTVFocus: vi.fn() })
  return {
    mirror,
    model,
    node,
    wait: (ms: number) => {
      now += ms
    },
    frame() {
      // The queue is swapped out before it runs, because a request queues the next one; otherwise
      // one call would run through all the retries.
      const due = frames
      frames = []
      for (const run of due) run()
    },
    framesLeft: () => frames.length,
  }
}

test('asks again each frame until the platform obeys, and then stops', () => {
  const { model, node, frame, framesLeft, mirror } = screen()
  const row = node()
  model.register('item:a', row)
  model.arm('item:a')
  frame()
  frame()
  // Once from arm itself and once for each of the two frames.
  expect(row.requestTVFocus).toHaveBeenCalledTimes(3)
  expect(model.seen('item:a')).toBe(true)
  expect(framesLeft()).toBe(0)
  expect(model.armed()).toBeNull()
  expect(mirror.get()).toBe('item:a')
})

test('refuses strays for a moment after each request', () => {
  const { model, node, wait, mirror } = screen()
  model.register('item:a', node())
  model.arm('item:a')
  // At 299 ms the stray is still refused; at 300 the window is over.
  wait(ARM_REFUSE_MS - 1)
  expect(model.seen('item:stray')).toBe(false)
  expect(mirror.get()).toBeNull()
  wait(1)
  expect(model.seen('item:stray')).toBe(true)
})

test('a key right after focus was sent to where it already is counts', () => {
  const { model, node, mirror } = screen()
  const row = node()
  model.register('item:a', row)
  model.seen('item:a')
  // The focus is already there, so arm settles at once and drops the refusal window; the next key
  // counts with no time passed.
  model.arm('item:a')
  expect(row.requestTVFocus).not.toHaveBeenCalled()
  expect(model.seen('item:next')).toBe(true)
  expect(mirror.get()).toBe('item:next')
})

test('a row that appears long after focus was sent there takes it at once', () => {
  const { model, node, frame, wait } = screen()
  model.arm('item:late')
  // Ten frames outlast the six retries. The key is still waited for, so registering its node asks
  // without another frame.
  for (let count = 0; count < 10; count += 1) frame()
  wait(5_000)
  const row = node()
  model.register('item:late', row)
  expect(row.requestTVFocus).toHaveBeenCalledOnce()
})

test('a covered screen takes no focus and asks for none until it shows again', () => {
  const { model, node, frame } = screen()
  const row = node()
  model.register('item:a', row)
  model.setCovered(true)
  model.arm('item:a')
  frame()
  expect(row.requestTVFocus).not.toHaveBeenCalled()
  expect(model.seen('item:a')).toBe(false)
  // Uncovering alone asks for nothing; the key stayed armed, and askAgain takes it up.
  model.setCovered(false)
  model.askAgain()
  expect(row.requestTVFocus).toHaveBeenCalledOnce()
})
