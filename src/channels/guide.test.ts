import { expect, test } from 'vitest'
import { episodes, film, libraryOf, mediaCatalog, series } from '../../test/mediaLibrary'
import { channelGuide, channelInfo, channelTuneIn, channelUpNext } from './guide'
import type { Slot } from './lineup'

const catalog = mediaCatalog([
  libraryOf([film('A', 45, { overview: 'About A', contentRating: 'PG' }), film('B', 60)]),
  libraryOf([series('Bears', { contentRating: 'TV-Y' })], episodes('Bears', [1], 20)),
])
const at = (hour: number, minute = 0) => Date.UTC(2026, 0, 1, hour, minute)

function slot(kind: Slot['kind'], startMs: number, endMs: number, itemId?: string, more: Partial<Slot> = {}): Slot {
  return { channelId: 'one', startMs, endMs, kind, ...(itemId ? { item: { serverId: 's1', itemId } } : {}), ...more }
}

const evening = [
  slot('programme', at(20), at(20, 14), 'A'),
  slot('commercial', at(20, 14), at(20, 18), 'clip'),
  slot('programme', at(20, 18), at(20, 45), 'A', { part: true, fromMs: 14 * 60_000 }),
  slot('commercial', at(20, 45), at(20, 47), 'clip'),
  slot('commercial', at(20, 47), at(20, 48), 'clip'),
  slot('up-next', at(20, 48), at(20, 50)),
  slot('bonus', at(20, 50), at(21), 'Bears-1-1'),
  slot('programme', at(21), at(22), 'B'),
  slot('programme', at(22), at(22, 30), 'gone'),
  slot('up-next', at(22, 30), at(23)),
  slot('programme', at(23), at(23, 30), 'Bears-1-1'),
]

test('an entry lasts until the next programme, with its breaks and what follows it', () => {
  expect(channelGuide(evening, catalog)).toEqual([
    { title: 'A', startMs: at(20), endMs: at(21), description: 'About A' },
    { title: 'B', startMs: at(21), endMs: at(22) },
    { title: 'Bears: Part 1', startMs: at(23), endMs: at(23, 30) },
  ])
})

test('between two programmes the viewer learns what plays, and can still watch the last one from its start', () => {
  expect(channelInfo(evening, catalog, at(20, 55))).toMatchObject({
    programme: { title: 'A' },
    watchFromStart: { url: 'kavri-media://c1/A', resumeMs: 0 },
    filler: { kind: 'bonus', title: 'Bears: Part 1' },
  })
  expect(channelInfo(evening, catalog, at(20, 46))?.filler).toEqual({ kind: 'commercial' })
  expect(channelInfo(evening, catalog, at(21))).not.toHaveProperty('filler')
  expect(channelInfo(evening, catalog, at(22, 10))).toBeNull()
})

test('what is on is played from where it is, but kids wait through commercials', () => {
  expect(channelTuneIn(evening, catalog, at(20, 20))).toEqual({
    url: 'kavri-media://c1/A',
    key: 'kavri-channel://one',
    resumeMs: 16 * 60_000,
  })
  expect(channelTuneIn(evening, catalog, at(20, 46))).toMatchObject({ resumeMs: 60_000 })
  expect(channelUpNext(evening, catalog, at(20, 46))).toBeNull()
  expect(channelTuneIn(evening, catalog, at(20, 46), { kids: true })).toBeNull()
  expect(channelUpNext(evening, catalog, at(20, 46), { kids: true })).toEqual({
    untilMs: at(20, 50),
    title: 'Bears: Part 1',
  })
  expect(channelTuneIn(evening, { ...catalog, servers: [] }, at(20, 20))).toBeNull()
  expect(channelTuneIn(evening, catalog, at(23, 30))).toBeNull()
})

test('kids wait through what the libraries don’t rate for them, or no longer have, and read nothing of it', () => {
  const kids = { kids: true }
  expect(channelGuide(evening, catalog, kids).map(({ title, endMs }) => [title, endMs])).toEqual([
    ['A', at(23)],
    ['Bears: Part 1', at(23, 30)],
  ])
  expect(channelUpNext(evening, catalog, at(21, 10), kids)).toEqual({ untilMs: at(23), title: 'Bears: Part 1' })
  expect(channelTuneIn(evening, catalog, at(22, 10), kids)).toBeNull()
  const bonus = [...evening.slice(0, 1), slot('bonus', at(20, 14), at(21), 'B')]
  expect(channelInfo(bonus, catalog, at(20, 30), kids)?.filler).toEqual({ kind: 'bonus' })
})
