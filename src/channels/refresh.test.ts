/*
 * Runs refreshMyChannels against small stores in memory, with the clock, the catalog and failing
 * writes in the test's hands. Each test sets up its own household, gets the channels going and
 * calls refresh again with another time, catalog, change or edit. What one call stored is what the
 * next one starts from, so the order of the calls is part of each case. Results are read from the
 * stores, the returned lineup and the reported phases. The sixty films of the shared library make
 * two channels, Valor TV and Whimsy TV, which the tests look up by name.
 */
import { expect, test } from 'vitest'
import { CONNECTION, film, libraryOf, mediaCatalog, series } from '../../test/mediaLibrary'
import type { MediaCatalog, MediaItem } from '../media/records'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import { newLineup } from './automatic'
import type { Lineup, Programming, Slot } from './lineup'
import { createJsonLineupStore } from './lineupStore'
import { createInMemoryProgrammingStore } from './programming'
import type { ChannelBuildState } from './progress'
import { type MyChannelsRefresh, refreshMyChannels } from './refresh'
import { isWholeProgramme, tuneIn } from './slots'

const HOUR = 60 * 60_000
const NOW = Date.UTC(2026, 2, 3, 12, 10)

const library = libraryOf([
  ...Array.from({ length: 30 }, (_, i) => film(`war ${i}`, 95, { genres: ['War'], year: 1985 })),
  ...Array.from({ length: 30 }, (_, i) => film(`toy ${i}`, 80, { genres: ['Animation'], contentRating: 'G' })),
])
const catalog = mediaCatalog([library])
/**
 * The library stays in this catalog, so its titles are still known and schedules can be laid out;
 * only the entry in `unavailable` makes the refresh hold back.
 */
const away: MediaCatalog = { ...catalog, unavailable: [{ name: 'Den', kind: 'unavailable' }] }

/** A household whose stores can fail at their next writes. */
function household() {
  const files = new Map<string, string>()
  // One counter covers both stores, so failAt names a write by its place in the whole call. Zero
  // never fails, because the count is raised before it is compared.
  const state = { writes: 0, failAt: 0, failsReading: false, progress: [] as ChannelBuildState[] }
  const write = () => {
    state.writes += 1
    if (state.writes === state.failAt) throw new Error('full')
  }
  const lineups = createJsonLineupStore({
    async read(key) {
      if (state.failsReading) throw new Error('busy')
      return files.get(key) ?? null
    },
    async write(key, text) {
      // Counting comes before the file changes, so a write that fails leaves the old text in
      // place.
      write()
      files.set(key, text)
    },
  })
  const memory = createInMemoryProgrammingStore()
  const programmings = {
    get: memory.get,
    async set(programming: Programming) {
      write()
      await memory.set(programming)
    },
  }
  const refresh = (more: Partial<MyChannelsRefresh> = {}) => {
    // A fresh record for each call, so phases() tells of the latest one alone. `more` is spread
    // last below and can replace the time or the catalog.
    state.progress = []
    return refreshMyChannels({
      lineups,
      programmings,
      catalog,
      nowMs: NOW,
      turns: TIMER_TURNS,
      onProgress: event => state.progress.push(event),
      ...more,
    })
  }
  return {
    state,
    lineups,
    programmings,
    refresh,
    // The schedule phase is reported at 0 and again after each batch. The Set folds such repeats
    // into one and keeps the order of first appearance.
    phases: () => [...new Set(state.progress.map(({ phase }) => phase))].join(' '),
  }
}

const idOf = (lineup: Lineup | null, name: string) => lineup?.channels.find(channel => channel.name === name)?.id ?? ''

test('switched on, the channels are found, laid out and stored; the next call has nothing to do', async () => {
  const { state, refresh, programmings, phases } = household()
  // Nothing is stored and no change asks for a lineup, so the call ends before any work.
  expect(await refresh()).toBeNull()
  const lineup = await refresh({ change: { enabled: true } })
  expect(lineup?.channels.map(({ name }) => name)).toEqual(['Valor TV', 'Whimsy TV'])
  expect(phases()).toBe('channels schedule done')
  expect(state.progress.at(-1)).toMatchObject({ count: 50, scheduled: 2 })
  expect((await programmings.get())?.untilMs).toBe(NOW + 72 * HOUR)
  // Of the 72 hours laid out, 52 are left after 20 hours, above the 48 that are required, so
  // nothing is written. After 25 hours 47 are left and the schedule is carried on. The channels
  // phase comes back in each call because two channels fall short of the 50 wanted.
  state.writes = 0
  await refresh({ nowMs: NOW + 20 * HOUR })
  expect([phases(), state.writes]).toEqual(['channels done', 0])
  await refresh({ nowMs: NOW + 25 * HOUR })
  expect(phases()).toBe('channels schedule done')
})

test.each([
  { why: 'a server is away', catalog: away, phases: 'unavailable' },
  {
    why: 'episodes are missing',
    catalog: mediaCatalog([{ ...libraryOf([series('x')]), library: { id: 's', name: 's', kind: 'series' } }]),
    phases: 'libraries',
  },
  { why: 'no library is loaded', catalog: null, phases: '' },
])('while $why the wish is kept and nothing is built', async ({ catalog, phases: expected }) => {
  const { lineups, programmings, refresh, phases } = household()
  await refresh({ change: { enabled: true, seriesCount: 5 }, catalog })
  expect(phases()).toBe(expected)
  // Changing one kind brings the other along: 5 for series and the 20 films the lineup had before
  // make a count of 25.
  expect(await lineups.get()).toMatchObject({ enabled: true, seriesCount: 5, movieCount: 20, count: 25, channels: [] })
  expect(await programmings.get()).toBeNull()
})

test('while a server is away the channels go on, but only when they would end or were edited', async () => {
  const { programmings, refresh } = household()
  const lineup = await refresh({ change: { enabled: true } })
  // 32 hours are left here, and with a server away 24 are enough, so the end stays where it was.
  // Ten hours later only 22 are left, and the schedule is carried on to 50 + 72 = 122 hours.
  await refresh({ nowMs: NOW + 40 * HOUR, catalog: away })
  expect((await programmings.get())?.untilMs).toBe(NOW + 72 * HOUR)
  await refresh({ nowMs: NOW + 50 * HOUR, catalog: away })
  expect((await programmings.get())?.untilMs).toBe(NOW + 122 * HOUR)
  const channelId = idOf(lineup, 'Valor TV')
  // The schedule reaches far enough, but it still holds a channel that is no longer live. That
  // mismatch alone makes the refresh lay out again while the server is away.
  await refresh({ nowMs: NOW + 51 * HOUR, catalog: away, edit: { channelId, kind: 'delete' } })
  expect(Object.keys((await programmings.get())?.channels ?? {})).toEqual([idOf(lineup, 'Whimsy TV')])
  await refresh({
    nowMs: NOW + 51 * HOUR,
    catalog: away,
    edit: { channelId: 'own', kind: 'create', name: 'Own', logo: '' },
  })
  const part = { kind: 'genre', genre: 'War' } as const
  // A new part changes what the channel plays, so the channel is marked as outdated and gets its
  // schedule without waiting for the server.
  await refresh({ nowMs: NOW + 51 * HOUR, catalog: away, edit: { channelId: 'own', kind: 'add', part } })
  expect((await programmings.get())?.channels.own).not.toEqual([])
})

test('fewer channels that were asked for while a server was away come when it is back', async () => {
  const { refresh, phases } = household()
  await refresh({ change: { enabled: true } })
  // With the server away nothing is filled, but the stored lineup keeps `unfilled`. The next call
  // depends on that mark: two channels are not fewer than the one wanted, so the count would not
  // show that anything is due.
  await refresh({ change: { count: 1 }, catalog: away })
  expect((await refresh())?.channels.map(({ name }) => name)).toEqual(['Whimsy TV'])
  await refresh()
  expect(phases()).toBe('done')
})

/**
 * An edit writes three times: the lineup with its outdated channels, then the schedules, then the
 * lineup with that mark removed.
 */
const fails = [1, 2, 3]

test.each(fails)('an edit whose write number %i fails is not lost, and the next call mends it', async failAt => {
  const { state, refresh, programmings } = household()
  const channelId = idOf(await refresh({ change: { enabled: true } }), 'Valor TV')
  const before = (await programmings.get())?.channels[channelId] ?? []
  const part = { kind: 'title', ref: { serverId: CONNECTION.serverId, itemId: 'toy 3' } } as const
  const edit = { channelId, kind: 'remove', part: { kind: 'genre', genre: 'War' } } as const
  Object.assign(state, { writes: 0, failAt })
  await expect(refresh({ edit })).rejects.toThrow('full')
  state.failAt = 0
  // The first write is the edit itself. What failed there was never stored, and the viewer does it again.
  if (failAt === 1) await refresh({ edit })
  // The second edit arrives while the first may still be waiting for its schedule. With War
  // removed and one title added, that title is all the channel has left to play.
  await refresh({ edit: { channelId, kind: 'add', part }, nowMs: NOW + 1000 })
  await refresh({ nowMs: NOW + 2000 })

  const after = (await programmings.get())?.channels[channelId] ?? []
  // The slot on air keeps its place and its end; the new schedule starts behind it.
  expect(after[0]).toEqual(before[0])
  // War films run 95 minutes, so a slot that starts more than three hours on lies behind the one
  // on air. Slots without an item are skipped.
  const later = after.slice(after.findIndex(({ startMs }) => startMs > NOW + 3 * HOUR))
  expect(new Set(later.flatMap(({ item }) => item?.itemId ?? []))).toEqual(new Set(['toy 3']))
  // Once mended, the lineup carries no mark and the schedule fits it, so a further call leaves
  // both stores alone.
  state.writes = 0
  await refresh({ nowMs: NOW + 3000 })
  expect(state.writes).toBe(0)
})

test('an edit that is stored when the app stops still reaches the schedule', async () => {
  const { state, refresh, programmings, lineups } = household()
  const channelId = idOf(await refresh({ change: { enabled: true } }), 'Valor TV')
  const part = { kind: 'title', ref: { serverId: CONNECTION.serverId, itemId: 'toy 3' } } as const
  // Write 1 stores the edit together with the outdated channel, and write 2, the schedules, fails.
  // The mark is then the only trace that the old schedule no longer fits.
  Object.assign(state, { writes: 0, failAt: 2 })
  await expect(refresh({ edit: { channelId, kind: 'add', part } })).rejects.toThrow('full')
  expect((await lineups.get())?.outdated).toEqual([channelId])
  const old = await programmings.get()
  await refresh()
  expect((await lineups.get())?.outdated).toBeUndefined()
  expect((await programmings.get())?.channels[channelId]).not.toEqual(old?.channels[channelId])
})

test('a lineup that cannot be read is never taken for none', async () => {
  const { state, refresh, lineups } = household()
  const lineup = await refresh({ change: { enabled: true } })
  state.failsReading = true
  // Were the failed read taken for an empty store, this change would start a new lineup and
  // overwrite the channels of the old one.
  await expect(refresh({ change: { order: 'binge' } })).rejects.toThrow('busy')
  state.failsReading = false
  expect(await lineups.get()).toEqual(lineup)
})

test('another order restarts the channels without one of their own, after what is on air', async () => {
  const { refresh, programmings, lineups } = household()
  // With some seeds the new run would begin with the film that is on air, and starts a film earlier.
  await lineups.set(newLineup('an evening', NOW))
  const first = await refresh({ change: { enabled: true } })
  const own = idOf(first, 'Whimsy TV')
  // An order of its own takes Whimsy TV out of the restart that a change of the lineup's order
  // causes. Valor TV has none and follows the lineup.
  const ordered = await refresh({ edit: { channelId: own, kind: 'order', order: 'random' } })
  const onAir = tuneIn((await programmings.get())?.channels[idOf(first, 'Valor TV')] ?? [], NOW)
  const binge = await refresh({ change: { order: 'binge' } })
  const startOf = (lineup: Lineup | null, name: string) => lineup?.channels.find(each => each.name === name)?.createdAt
  expect(startOf(binge, 'Whimsy TV')).toBe(startOf(ordered, 'Whimsy TV'))
  // A restart moves createdAt to the point where the new schedule takes over, which here is later
  // than now because a film is still running.
  expect(startOf(binge, 'Valor TV')).toBeGreaterThan(NOW)
  expect(tuneIn((await programmings.get())?.channels[idOf(first, 'Valor TV')] ?? [], NOW)).toEqual(onAir)
})

test('breaks inside programmes come to every channel but those for kids', async () => {
  const { refresh, programmings } = household()
  const lineup = await refresh({ change: { enabled: true } })
  const clips = Array.from({ length: 40 }, (_, i) => ({ ...film(`clip ${i}`, 1) }))
  const commercials = {
    client: {
      connections: async () => [CONNECTION],
      libraries: async () => [{ id: 'clips', name: 'Clips', kind: 'other' as const }],
      items: async () => ({ items: clips, nextOffset: null }),
    },
    cache: { read: async () => null, write: async () => {} },
  }
  const commercialLibraries = [{ serverId: CONNECTION.serverId, libraryId: 'clips' }]
  // New commercial libraries outdate the schedules of all live channels, so both get commercials.
  // The switch for breaks inside is judged channel by channel and passes over those that kids can
  // see.
  await refresh({ change: { commercialLibraries, breaksInside: true }, commercials })
  const schedules = (await programmings.get())?.channels ?? {}
  // A slot that is a piece of a split programme counts as 'part', whatever its kind.
  const kindsOf = (name: string) => schedules[idOf(lineup, name)]?.map(({ kind, part }) => (part ? 'part' : kind))
  expect(kindsOf('Valor TV')).toContain('part')
  expect(kindsOf('Whimsy TV')).toContain('commercial')
  expect(kindsOf('Whimsy TV')).not.toContain('part')
})

const den2 = { ...CONNECTION, id: 'c2', serverId: 's2' }
/**
 * The titles and the library both have to name the second connection, or they would count as the
 * first server's.
 */
const onSecond = (titles: MediaItem[]) => ({
  ...libraryOf(titles.map(title => ({ ...title, connectionId: 'c2' }))),
  connectionId: 'c2',
})
const genre = (name: string, count: number, minutes: number, more: Partial<MediaItem> = {}) =>
  Array.from({ length: count }, (_, i) => film(`${name} ${i}`, minutes, { genres: [name], ...more }))

test('a schedule counts up to the first title that the libraries no longer have', async () => {
  const { refresh, programmings } = household()
  const channelId = idOf(await refresh({ change: { enabled: true } }), 'Valor TV')
  const slotsNow = async () => (await programmings.get())?.channels[channelId] ?? []
  const before = await slotsNow()
  // The fifth whole programme is taken away, so there are programmes ahead of it that must
  // survive. The boundary is the first slot showing that title, in case it runs more than once.
  const goneId = before.filter(isWholeProgramme)[4]?.item?.itemId
  const goneMs = before.find(({ item }) => item?.itemId === goneId)?.startMs ?? 0
  const without = { ...library, items: library.items.filter(({ id }) => id !== goneId) }

  // A server that is off, and was never read since the start, says nothing about its titles.
  await refresh({ catalog: { ...away, libraries: [] } })
  expect(await slotsNow()).toEqual(before)

  await refresh({ catalog: mediaCatalog([without]) })
  const after = await slotsNow()
  // Only whole programmes are compared, so other slots ahead of the missing title are not held to
  // be equal.
  const isBefore = (slot: Slot) => isWholeProgramme(slot) && slot.startMs < goneMs
  expect(after.filter(isBefore)).toEqual(before.filter(isBefore))
  expect(after.map(({ item }) => item?.itemId)).not.toContain(goneId)
  expect(after.at(-1)?.endMs).toBeGreaterThanOrEqual(NOW + 72 * HOUR)
})

test('what a media server took along comes back with it, and makes room for others meanwhile', async () => {
  const first = libraryOf([...genre('War', 30, 95), ...genre('Comedy', 30, 60)])
  const second = onSecond([...genre('Animation', 30, 80, { contentRating: 'G' }), ...genre('War', 30, 95)])
  const both = mediaCatalog([first, second], { servers: [CONNECTION, den2], connections: 2 })
  const later = NOW + 5 * HOUR
  const names = (lineup: Lineup | null) => lineup?.channels.map(({ name }) => name)
  // Both runs start from the same seed and make their later calls at the same time, so a
  // difference in the result can only come from the catalogs they were given.
  const evening = async (catalogs: MediaCatalog[]) => {
    const { refresh, programmings, lineups } = household()
    await lineups.set({ ...newLineup('two servers', NOW), count: 2 })
    const channels = [names(await refresh({ catalog: both }))]
    for (const catalog of catalogs) channels.push(names(await refresh({ catalog, nowMs: later })))
    const schedules = Object.values((await programmings.get())?.channels ?? {})
    // The first layout ends 72 hours after NOW, and one made five hours later can reach further.
    // Stopping at 70 compares a stretch that both runs cover.
    const isToCome = (slot: Slot) => isWholeProgramme(slot) && slot.startMs > later && slot.startMs < NOW + 70 * HOUR
    return { channels, toCome: schedules.map(slots => slots.filter(isToCome)) }
  }
  const undisturbed = await evening([both])
  // With the first library alone no server is reported as unavailable, so the lineup is filled
  // again without the second. War is on both servers and Valor TV stays, while Whimsy TV makes
  // room for Chuckle TV until its films return.
  const { channels, toCome } = await evening([mediaCatalog([first]), both])
  expect(channels).toEqual([
    ['Valor TV', 'Whimsy TV'],
    ['Valor TV', 'Chuckle TV'],
    ['Valor TV', 'Whimsy TV'],
  ])
  expect(toCome).toEqual(undisturbed.toCome)
})
