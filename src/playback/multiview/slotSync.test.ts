/*
 * Runs the slot sync against a recording player and a clock moved by hand, with the real state
 * functions and rectangles in between. A change goes through the screen helper to the sync, which
 * calls the adapter; a report goes the other way and comes back as a change of status. The tests
 * read the recorded calls as short texts, and reading empties the record, so each expectation
 * covers only what happened since the last one.
 */
import { beforeEach, expect, test } from 'vitest'
import { handClock } from '../../../test/handClock'
import type { MultiviewPlaybackAdapter, SlotReport } from './adapter'
import {
  addMultiviewChannel,
  createMultiviewState,
  focusMultiviewSlot,
  type MultiviewChannel,
  type MultiviewState,
  promoteMultiviewSlot,
  removeMultiviewSlot,
  setMultiviewSlotStatus,
  swapMultiviewSlot,
} from './model'
import { computeMultiviewRects } from './rects'
import { createSlotSync } from './slotSync'

const channel = (name: string): MultiviewChannel => ({
  id: name,
  name,
  adult: false,
  descriptor: { url: name, live: true },
})

/** The screen's part: it holds the state and hands it over after each change. */
function screen(adopts = false) {
  const clock = handClock()
  let calls: string[] = []
  let report: (report: SlotReport) => void = () => {}
  const sounds = (muted: boolean) => (muted ? 'silent' : 'loud')
  const adapter: MultiviewPlaybackAdapter = {
    maxSlots: 4,
    supported: true,
    adoptPrimary: () => true,
    play: (id, { url }, muted) => calls.push(`play ${id} ${url} ${sounds(muted)}`),
    present: (id, { x }) => calls.push(`place ${id} ${x}`),
    setMuted: (id, muted) => calls.push(`${sounds(muted)} ${id}`),
    stop: id => calls.push(`stop ${id}`),
    stopAll: () => calls.push('stop all'),
    // Keeps the sync's listener so that a test can speak as the player. Unsubscribing puts an
    // empty one back, and later reports go nowhere.
    onSlotState(callback) {
      report = callback
      return () => {
        report = () => {}
      }
    },
  }
  let state = createMultiviewState(channel('one'))
  const sync = createSlotSync(
    {
      adapter,
      after: clock.after,
      // A status changes the state and so leads to another show, even while a report is still
      // being handled. That must not start the stream again, which holds as long as the slot keeps
      // the same channel object.
      onStatus: (id, status) => change(held => setMultiviewSlotStatus(held, id, status)),
    },
    adopts ? state.slots[0] : undefined,
  )
  function change(next: (held: MultiviewState) => MultiviewState): void {
    state = next(state)
    sync.show(state, computeMultiviewRects(state.slots.length, state.layout, 1920, 1080))
  }
  // The first showing, with the state unchanged: it starts the first channel, or only places it
  // when it was adopted.
  change(held => held)
  return {
    clock,
    sync,
    change,
    tell: (slotId: string, told: SlotReport['state']) => report({ slotId, state: told }),
    status: () => state.slots.map(({ status }) => status).join(' '),
    /** What the player was told since the last question. */
    told(): string[] {
      const now = calls
      calls = []
      return now
    },
    // Empties the whole record, not just the plays, so calls of other kinds are gone for a later
    // told().
    plays: () => calls.splice(0).filter(call => call.startsWith('play')),
  }
}

let tv: ReturnType<typeof screen>
beforeEach(() => {
  tv = screen()
  // Drops the opening play of slot-1, which would otherwise show up in the first expectation of
  // each test.
  tv.told()
})

test('a picture that was taken over is placed, never started', () => {
  expect(screen(true).told()).toEqual(['place slot-1 0', 'loud slot-1'])
  expect(screen().told()).toEqual(['play slot-1 one loud'])
})

test('sound, order and layout start nothing anew; another channel does, and so does the same one again', () => {
  tv.change(held => addMultiviewChannel(held, channel('two')))
  // The new tile takes the sound, so slot-1 is muted as it moves from the full screen to x = 20.
  expect(tv.told()).toEqual(['place slot-1 20', 'silent slot-1', 'play slot-2 two loud'])
  tv.change(held => focusMultiviewSlot(held, 'slot-1'))
  expect(tv.told()).toEqual(['place slot-1 20', 'loud slot-1', 'place slot-2 966', 'silent slot-2'])
  tv.change(held => promoteMultiviewSlot(held, 'slot-2'))
  expect(tv.plays()).toEqual([])
  // An equal channel but a new object. The sync compares by identity, which is how picking the
  // same channel again restarts it.
  tv.change(held => swapMultiviewSlot(held, 'slot-1', channel('one')))
  expect(tv.plays()).toEqual(['play slot-1 one silent'])
  tv.change(held => removeMultiviewSlot(held, 'slot-1'))
  expect(tv.told()).toContain('stop slot-1')
})

test('a stream that fails is opened again twice, and then the viewer is told', async () => {
  tv.tell('slot-1', 'error')
  expect(tv.status()).toBe('loading')
  // One millisecond short of the first delay of 800; the next step completes it.
  await tv.clock.forward(799)
  expect(tv.plays()).toEqual([])
  await tv.clock.forward(1)
  expect(tv.plays()).toEqual(['play slot-1 one loud'])
  // A wheel alone is no picture yet.
  tv.tell('slot-1', 'buffering')
  // Buffering has not reset the count, so this second failure waits the longer 2000.
  tv.tell('slot-1', 'error')
  await tv.clock.forward(1999)
  expect(tv.plays()).toEqual([])
  await tv.clock.forward(1)
  expect(tv.plays()).toHaveLength(1)
  // Both delays are used up, so the third failure sets the status to error at once and schedules
  // nothing.
  tv.tell('slot-1', 'error')
  expect(tv.status()).toBe('error')
  await tv.clock.forward(60_000)
  expect(tv.plays()).toEqual([])
})

test.each([
  { what: 'a picture', mend: () => tv.tell('slot-1', 'playing') },
  { what: 'the viewer’s own try', mend: () => tv.sync.reload('slot-1') },
  { what: 'another channel', mend: () => tv.change(held => swapMultiviewSlot(held, 'slot-1', channel('two'))) },
])('$what brings the two tries back', async ({ mend }) => {
  // Uses up both tries. Without the mending that follows, the next error would be final.
  for (const delayMs of [800, 2000]) {
    tv.tell('slot-1', 'error')
    await tv.clock.forward(delayMs)
  }
  mend()
  // Two of the mends start a stream themselves. Those calls are dropped so that only the retry is
  // counted below.
  tv.told()
  tv.tell('slot-1', 'error')
  await tv.clock.forward(800)
  expect(tv.plays()).toHaveLength(1)
})

test('a try is about the tile as it is by then', async () => {
  tv.change(held => addMultiviewChannel(held, channel('two')))
  tv.tell('slot-1', 'error')
  tv.tell('slot-2', 'error')
  // When slot-1 failed, slot-2 had the sound. The retry reads the state when its time comes, so it
  // opens slot-1 loud; removing slot-2 cancels the other retry.
  tv.change(held => focusMultiviewSlot(held, 'slot-1'))
  tv.change(held => removeMultiviewSlot(held, 'slot-2'))
  tv.told()
  await tv.clock.forward(5000)
  expect(tv.plays()).toEqual(['play slot-1 one loud'])
  // What a removed slot still has to tell is about nobody.
  tv.tell('slot-2', 'error')
  await tv.clock.forward(5000)
  expect(tv.told()).toEqual([])
})

test('nothing plays on, or starts again, once the screen has gone', async () => {
  tv.tell('slot-1', 'error')
  tv.told()
  // A retry is pending here. Ending cancels it before everything is stopped, so even 5000 ms later
  // nothing has been played.
  tv.sync.end()
  await tv.clock.forward(5000)
  expect(tv.told()).toEqual(['stop all'])
})
