import { expect, test } from 'vitest'
import type { PlaybackModule } from '../../platform/native'
import { createModuleMultiviewAdapter, type SlotReport } from './adapter'

const rect = { x: 1, y: 2, width: 3, height: 4 }
const channel = { url: 'http://tv.example/1', live: true as const, headers: { Referer: 'a' } }

function player(fields: Partial<PlaybackModule>) {
  const calls: unknown[][] = []
  let tell: (payload: unknown) => void = () => {}
  const adapter = createModuleMultiviewAdapter(
    { multiPlay: (...call: unknown[]) => calls.push(call), ...fields } as unknown as PlaybackModule,
    (_, handler) => {
      tell = handler
      return () => {}
    },
  )
  return { calls, adapter, tell: (payload: unknown) => tell(payload) }
}

test.each([
  [3, 3],
  [2.5, 2],
  [10, 4],
  [1, 4],
  ['3', 4],
  [undefined, 4],
])('a device that names %j slots has %i', (most, slots) => {
  expect(player({ maxMultiviewSlots: most as number }).adapter.maxSlots).toBe(slots)
})

test('a device without slots is left alone, and one that can’t take a picture over says so', () => {
  const without = player({ multiPlay: undefined, multiAdoptPrimary: () => expect.unreachable() } as never).adapter
  expect(without.supported).toBe(false)
  expect(without.adoptPrimary('slot-1', channel, false, rect)).toBe(false)
  expect(player({}).adapter.adoptPrimary('slot-1', channel, false, rect)).toBe(false)
})

test('the player gets the stream and its place, and only known reports come back', () => {
  const { adapter, calls, tell } = player({})
  adapter.play('slot-1', channel, true, rect)
  expect(calls).toEqual([['slot-1', channel.url, 'stream', channel.headers, true, 1, 2, 3, 4]])
  const heard: SlotReport[] = []
  adapter.onSlotState(report => heard.push(report))
  for (const payload of [null, { state: 'playing' }, { slotId: 'slot-1', state: 'ended' }]) tell(payload)
  tell({ slotId: 'slot-1', state: 'error', extra: 1 })
  expect(heard).toEqual([{ slotId: 'slot-1', state: 'error' }])
})
