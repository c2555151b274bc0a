/*
 * Runs the remote's key handling together with the press handling on a simulated clock, and
 * compares the order of what listeners, focus, Back and the focused control are told. Each test
 * builds its own bench, sends keys down and up, and moves time by hand between them. Both parts
 * take their timers from the same bench, so a hold's repeats and its long press fall in one common
 * order.
 */
import { expect, test } from 'vitest'
import type { FocusNode } from '../focus/node'
import { createRemoteKeys } from './keys'
import { createPresses } from './presses'

/** A remote with a hand-moved clock; `log` is all that anybody was told, in order. */
function createBench() {
  const log: string[] = []
  let now = 0
  let timers: { at: number; step: () => void }[] = []
  const after = (ms: number, step: () => void) => {
    const timer = { at: now + ms, step }
    timers.push(timer)
    return () => {
      timers = timers.filter(each => each !== timer)
    }
  }
  const control = (name: string, onLongPress?: () => void) =>
    ({ element: {}, traits: { press: { onPress: () => void log.push(`press ${name}`), onLongPress } } }) as FocusNode
  // Read anew at each question, so a test moves the focus by assigning `on`.
  const focus = { on: control('play') }
  const bench = {
    log,
    control,
    focus,
    // Runs due timers one by one, earliest first, with the clock set to each one's own time. A
    // step that sets another timer is thus served within the same call: 360 ms from a key down
    // runs the repeats at 300 and 350, and leaves the one at 400.
    pass(ms: number) {
      const end = now + ms
      for (;;) {
        const next = timers.filter(each => each.at <= end).sort((a, b) => a.at - b.at)[0]
        if (!next) break
        now = next.at
        timers = timers.filter(each => each !== next)
        next.step()
      }
      now = end
    },
    keys: createRemoteKeys({
      emit: event => log.push(`${event.eventType}/${event.eventKeyAction}`),
      move: direction => log.push(`move ${direction}`),
      press: createPresses(() => focus.on, { after }),
      back: () => log.push('back'),
      after,
    }),
  }
  return bench
}

// The long event comes with the first repeat only: `left` held for 360 ms moves at 0, 300 and 350,
// but tells `longLeft/0` once. `channelUp` has no long form, so its repeat at 300 is another plain
// event.
test.each([
  { key: 'left', ms: 100, told: ['left/0', 'move left', 'left/1'], why: 'listeners first, then the focus moves' },
  {
    key: 'left',
    ms: 360,
    told: ['left/0', 'move left', 'longLeft/0', 'move left', 'move left', 'longLeft/1'],
    why: 'one long event and no plain release; the focus runs on',
  },
  { key: 'back', ms: 2000, told: ['back'], why: 'never a key event, never twice' },
  { key: 'channelUp', ms: 310, told: ['channelUp/0', 'channelUp/0', 'channelUp/1'], why: 'other keys just repeat' },
  { key: 'select', ms: 100, told: ['select/0', 'select/1', 'press play'], why: 'OK presses at release' },
  {
    key: 'select',
    ms: 900,
    told: ['select/0', 'longSelect/0', 'longSelect/1', 'press play'],
    why: 'without a long press of its own, the control is pressed however long OK was held',
  },
])('$key for $ms ms: $why', ({ key, ms, told }) => {
  const bench = createBench()
  bench.keys.down(key)
  // A second down without a release must change nothing, as the key is already held.
  bench.keys.down(key)
  bench.pass(ms)
  bench.keys.up(key)
  // A timer that outlived the release would add entries here.
  bench.pass(1000)
  expect(bench.log).toEqual(told)
})

test('a long press takes the place of the press, and comes while OK is still down', () => {
  const bench = createBench()
  bench.focus.on = bench.control('card', () => bench.log.push('hold card'))
  bench.keys.down('select')
  // 600 ms passes both limits: `longSelect/0` at 300, then the control's own long press at 500,
  // which is why it stands last.
  bench.pass(600)
  expect(bench.log.at(-1)).toBe('hold card')
  bench.keys.up('select')
  expect(bench.log).not.toContain('press card')
})

test('a release presses nothing when the press began on another control', () => {
  const bench = createBench()
  bench.keys.down('select')
  bench.focus.on = bench.control('delete')
  bench.keys.up('select')
  expect(bench.log).toEqual(['select/0', 'select/1'])
})

test('a control that is switched off while it is pressed lets go, and does nothing', () => {
  const bench = createBench()
  const { press } = bench.focus.on.traits
  bench.keys.down('select')
  // Changes the same object that the node holds, because the release reads the traits again.
  // `onPressOut` runs before the check for `disabled`, so the control still lets go.
  Object.assign(press ?? {}, { disabled: true, onPressOut: () => bench.log.push('let go') })
  bench.keys.up('select')
  expect(bench.log).toEqual(['select/0', 'select/1', 'let go'])
})

test('a key held while the window goes away ends, and presses nothing', () => {
  const bench = createBench()
  bench.keys.down('select')
  bench.keys.down('right')
  // Keys end in the order they went down, select before right, and the cancelled select skips
  // `onPress`.
  bench.keys.letGo()
  bench.pass(1000)
  expect(bench.log).toEqual(['select/0', 'right/0', 'move right', 'select/1', 'right/1'])
})
