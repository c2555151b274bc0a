/*
 * Pins down what the demo shows: the channel names for a date in each month, the film on the first
 * channel at one fixed moment, and how the store holds a lineup in memory.
 */
import { expect, test } from 'vitest'
import { demoMediaCatalog } from '../media/demoServer'
import { createDemoLineupStore, demoLineup } from './demoLineup'
import { programming } from './layout'
import { tuneIn } from './slots'

test('the demo has the same eight channels in every season, with the same films on air', () => {
  for (let month = 0; month < 12; month++) {
    expect(demoLineup(new Date(2026, month, 12)).channels.map(({ name }) => name)).toEqual([
      'Grip TV',
      '2020s TV',
      '2020s Movies',
      '2010s Movies',
      'Drama Central',
      'Suspense Channel',
      'True Crime TV',
      'Pebble+',
    ])
  }
  // Month 11 is December, so this is 20:10 UTC on the 26th. An offset of ten minutes means that
  // the film began at 20:00.
  const nowMs = Date.UTC(2026, 11, 26, 20, 10)
  const [schedule] = programming(demoLineup(new Date(nowMs)), demoMediaCatalog(), [], nowMs, nowMs + 1).values()
  expect(tuneIn(schedule ?? [], nowMs)).toMatchObject({
    slot: { item: { itemId: 'the-extra-door' } },
    offsetMs: 10 * 60_000,
  })
})

test('what a viewer changes about the demo lasts until the app ends', async () => {
  const store = createDemoLineupStore()
  const lineup = await store.get()
  // `toBe` compares identity: the lineup is made once and then handed out again, not built anew on
  // each call.
  expect(await store.get()).toBe(lineup)
  const off = { ...demoLineup(new Date()), enabled: false }
  await store.set(off)
  expect(await store.get()).toBe(off)
})
