import { expect, test } from 'vitest'
import {
  addMultiviewChannel,
  checkConnectionBudget,
  createMultiviewState,
  focusMultiviewSlot,
  type MultiviewChannel,
  type MultiviewState,
  promoteMultiviewSlot,
  removeMultiviewSlot,
  setMultiviewSlotStatus,
  swapMultiviewSlot,
  toggleMultiviewAudioLock,
} from './model'

const channel = (name: string, sourceKey = 'own'): MultiviewChannel => ({
  id: name,
  name,
  sourceKey,
  adult: false,
  descriptor: { url: `http://tv.example/${name}`, live: true },
})

/** So many slots, the last of them focused and heard. */
function slots(count: number): MultiviewState {
  let state = createMultiviewState(channel('1'))
  for (let number = 2; number <= count; number++) state = addMultiviewChannel(state, channel(`${number}`))
  return state
}

/** "1 *2 3" with the focused slot starred, then who is heard, then the layout. */
function told({ slots, focusedSlotId, activeAudioSlotId, audioLocked, layout }: MultiviewState): string {
  const list = slots.map(({ id }) => `${id === focusedSlotId ? '*' : ''}${id.slice(5)}`).join(' ')
  return `${list} | ${activeAudioSlotId?.slice(5)}${audioLocked ? ' locked' : ''} | ${layout}`
}

const locked = (count: number, slotId: string) => toggleMultiviewAudioLock(slots(count), slotId)

test.each<[string, MultiviewState, string]>([
  ['the second stands beside the first', slots(2), '1 *2 | 2 | grid'],
  ['with a third one becomes the big one', slots(3), '1 2 *3 | 3 | hero'],
  ['four are alike', slots(4), '1 2 3 *4 | 4 | grid'],
  ['there is no fifth', slots(5), '1 2 3 *4 | 4 | grid'],
  [
    'the next takes a removed one’s place',
    removeMultiviewSlot(focusMultiviewSlot(slots(3), 'slot-2'), 'slot-2'),
    '1 *3 | 3 | grid',
  ],
  ['after the last the one before it', removeMultiviewSlot(slots(4), 'slot-4'), '1 2 *3 | 3 | hero'],
  ['removing another leaves focus and sound', removeMultiviewSlot(slots(3), 'slot-1'), '2 *3 | 3 | grid'],
  [
    'sound that was locked is free with its slot',
    removeMultiviewSlot(locked(3, 'slot-1'), 'slot-1'),
    '2 *3 | 2 | grid',
  ],
  [
    'numbers are never used twice',
    addMultiviewChannel(removeMultiviewSlot(slots(3), 'slot-2'), channel('4')),
    '1 3 *4 | 4 | hero',
  ],
  [
    'locked sound stays while the focus moves',
    focusMultiviewSlot(locked(2, 'slot-1'), 'slot-2'),
    '1 *2 | 1 locked | grid',
  ],
  ['unlocked it comes to the focus', toggleMultiviewAudioLock(locked(2, 'slot-1'), 'slot-1'), '1 *2 | 2 | grid'],
  ['without a slot the focused one is meant', toggleMultiviewAudioLock(locked(2, 'slot-1')), '1 *2 | 2 locked | grid'],
  ['a promoted one leads', promoteMultiviewSlot(slots(4), 'slot-3'), '*3 1 2 4 | 3 | hero'],
  ['a promoted one leaves locked sound', promoteMultiviewSlot(locked(2, 'slot-1'), 'slot-2'), '*2 1 | 1 locked | hero'],
])('%s', (_, state, expected) => {
  expect(told(state)).toBe(expected)
})

test('what changes nothing answers the same state', () => {
  const state = slots(4)
  expect(addMultiviewChannel(state, channel('5'))).toBe(state)
  expect(focusMultiviewSlot(state, 'slot-4')).toBe(state)
  expect(setMultiviewSlotStatus(state, 'slot-1', 'loading')).toBe(state)
  for (const change of [removeMultiviewSlot, focusMultiviewSlot, promoteMultiviewSlot, toggleMultiviewAudioLock])
    expect(change(state, 'slot-9')).toBe(state)
})

test('a swap for the channel that plays there is a change too: its stream shall open anew', () => {
  const state = setMultiviewSlotStatus(slots(2), 'slot-1', 'playing')
  const [slot] = swapMultiviewSlot(state, 'slot-1', state.slots[0]?.channel ?? channel('')).slots
  expect(slot?.status).toBe('loading')
  expect(slot?.channel).not.toBe(state.slots[0]?.channel)
})

test.each([
  [1, 2],
  [7.9, 4],
  [3.5, 3],
])('a device with %f slots gets %i', (most, slots) => {
  expect(createMultiviewState(channel('1'), most).maxSlots).toBe(slots)
})

test.each([
  { when: 'the limit is reached', limit: 2, allowed: false, used: 2 },
  { when: 'one of them gives way', limit: 2, except: 'slot-1', allowed: true, used: 1 },
  { when: 'the provider names no limit', limit: null, allowed: true, used: 2 },
  { when: 'it names none that makes sense', limit: 0, allowed: true, used: 2 },
  { when: 'the channel is another source’s', limit: 2, source: 'other', allowed: true, used: 0 },
])('one more stream when $when: $allowed', ({ limit, except, source = 'own', allowed, used }) => {
  expect(checkConnectionBudget(slots(2).slots, source, limit, except)).toMatchObject({ allowed, used })
})
