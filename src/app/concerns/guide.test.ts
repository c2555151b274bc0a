import { expect, test, vi } from 'vitest'
import { handClock } from '../../../test/handClock'
import { answered } from '../../catalog/answer'
import type { CatalogView } from '../../catalog/view'
import type { Guide, Programme, Source, TimeRange } from '../../live/records'
import { createAppStore } from '../state/appState'
import { createGuide, heldRange } from './guide'

const HOUR_MS = 3_600_000
const XTREAM: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'u', password: 'p' }
const hours = (from: number, to: number): TimeRange => ({ fromMs: from * HOUR_MS, toMs: to * HOUR_MS })
const show = (title: string, from: number, to: number): Programme => ({
  title,
  startMs: from * HOUR_MS,
  endMs: to * HOUR_MS,
})

function guideOf(channels: Record<string, Programme[]>, loaded: TimeRange | undefined, fetchedAtMs = 1): Guide {
  return { fetchedAtMs, window: hours(0, 168), channels: new Map(Object.entries(channels)), ...(loaded && { loaded }) }
}

function household() {
  const clock = handClock()
  const view = { guideChannels: () => answered([{ id: '7', guideId: 'seven' }]) } as unknown as CatalogView
  const store = createAppStore({ source: XTREAM, view })
  const writer = { add: vi.fn(), drain: async () => {}, finish: vi.fn(async () => {}), abandon: vi.fn(async () => {}) }
  const blocks = {
    begin: () => writer,
    header: async () => null,
    read: vi.fn(async (): Promise<Guide | null> => null),
    async drop() {},
  }
  const loader = {
    loadGuide: vi.fn(async (_s, _c, window: TimeRange, _p, options): Promise<Guide> => {
      options?.spill('seven', show('News', 1, 2))
      return { fetchedAtMs: clock.now(), window, channels: new Map(), loaded: heldRange(clock.now()) }
    }),
    loadNowNext: vi.fn(async () => ({ 7: { now: 'News', next: 'Film' } })),
  }
  const guide = createGuide({
    store,
    loader,
    guideBlocks: blocks,
    guideDays: { get: async () => 3, set: async () => {} },
    clock,
  })
  return { clock, view, store, writer, blocks, loader, guide }
}

test('a download tells how many channels have a guide and for how many days', async () => {
  const { guide, store, view, writer } = household()
  expect(await guide.start(XTREAM, view)).toBe(true)
  expect(store.getState().guideStatus).toEqual({ status: 'ready', channels: 1, days: 3 })
  expect(store.getState().heldGuide?.source).toBe(XTREAM)
  expect(writer.finish).toHaveBeenCalledOnce()
})

test('a download that a newer one overtook changes nothing and leaves no files', async () => {
  const { guide, store, view, writer, loader } = household()
  let finishFirst: (guide: Guide) => void = () => {}
  loader.loadGuide.mockImplementationOnce(() => new Promise(resolve => (finishFirst = resolve)))
  const first = guide.start(XTREAM, view)
  await vi.waitFor(() => expect(loader.loadGuide).toHaveBeenCalledOnce())
  await guide.start(XTREAM, view)
  const { heldGuide } = store.getState()
  finishFirst(guideOf({}, undefined))
  expect(await first).toBe(true)
  expect(writer.abandon).toHaveBeenCalledOnce()
  expect(store.getState().heldGuide).toBe(heldGuide)
})

test('a failed download keeps the guide that was there and says so', async () => {
  const { guide, store, view, loader } = household()
  await guide.start(XTREAM, view)
  const { heldGuide } = store.getState()
  loader.loadGuide.mockRejectedValueOnce(new Error('cut off'))
  expect(await guide.start(XTREAM, view)).toBe(false)
  expect(store.getState()).toMatchObject({ guideStatus: { status: 'none' }, heldGuide })
})

test('the held hours are read on before they run out', async () => {
  const { guide, clock, view, blocks, store } = household()
  await guide.start(XTREAM, view)
  const fetchedAtMs = store.getState().heldGuide?.guide.fetchedAtMs
  blocks.read.mockImplementation(async () => ({
    ...guideOf({}, heldRange(clock.now())),
    fetchedAtMs: fetchedAtMs ?? 0,
  }))
  await clock.forward(7 * HOUR_MS)
  guide.topUp()
  expect(blocks.read).not.toHaveBeenCalled()
  await clock.forward(2 * HOUR_MS)
  guide.topUp()
  await clock.forward(0)
  expect(store.getState().heldGuide?.guide.loaded).toEqual(heldRange(clock.now()))
})

test('a channel without stored programmes shows the provider’s now and next', async () => {
  const { guide, clock } = household()
  const now = clock.now()
  expect(await guide.channelProgrammes('7')).toEqual([
    { title: 'News', startMs: now, endMs: now + HOUR_MS },
    { title: 'Film', startMs: now + HOUR_MS, endMs: now + 2 * HOUR_MS },
  ])
})
