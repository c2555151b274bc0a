/*
 * Runs the block store over a map in place of real files, so that a test can inspect keys, damage
 * texts or make a step fail. Programmes go in through a writer, become current when it finishes,
 * and come back as titles by channel for a range of hours. Several stores over one map play
 * successive runs of the app: the files stay, but what a store remembers of its own downloads does
 * not.
 */
import { expect, test, vi } from 'vitest'
import type { NativeFileStore } from '../platform/ports/fileStore'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import { createBlockGuideStore, createInMemoryGuideStore, type GuideStore } from './guideBlocks'
import type { Source } from './records'

const source: Source = { kind: 'xtream', baseUrl: 'http://a.b', username: 'joe', password: 'secret' }
const HEADER = 'guide-blocks:http://a.b|joe'
const DAY = Date.UTC(2024, 0, 2)
/**
 * Hour 0 is midnight UTC, where a twelve-hour block begins, so hours 0 to 12 fall in block DAY /
 * 43,200,000 and hours 12 to 24 in the next.
 */
const at = (hour: number) => DAY + hour * 3_600_000
const window = { fromMs: at(0), toMs: at(48) }
const times = { fetchedAtMs: at(1), window }
/**
 * Two channels share a guide id and one has none. The third id is stored with an escaped quote
 * before its comma, which cuts the reader's quick look at the id short and sends the line to the
 * full parse.
 */
const channels = [{ id: '1', guideId: 'a' }, { id: '2', guideId: 'a' }, { id: '3', guideId: 'say "hi",' }, { id: '4' }]

type Abilities = { append?: boolean; remove?: boolean }

/**
 * Without append the store writes each block whole at the end; without remove it overwrites a file
 * with empty text, which names counts as gone. A step put in failing throws until it is taken out.
 */
function createFiles({ append = true, remove = true }: Abilities = {}) {
  const texts = new Map<string, string>()
  const failing = new Set<string>()
  const check = (step: string) => {
    if (failing.has(step)) throw new Error(`${step} failed`)
  }
  const files: NativeFileStore = {
    async read(key) {
      check('read')
      return texts.get(key) ?? null
    },
    async write(key, text) {
      check('write')
      texts.set(key, text)
    },
    ...(append && {
      async append(key: string, text: string) {
        check('append')
        texts.set(key, (texts.get(key) ?? '') + text)
      },
    }),
    ...(remove && {
      async remove(key: string) {
        texts.delete(key)
      },
    }),
  }
  /** Without the notes on what may have to be removed. */
  const names = () =>
    [...texts].flatMap(([key, text]) => (text === '' || key === `${HEADER}:open` ? [] : [key.replace(HEADER, '')]))
  return { files, texts, failing, names }
}

/**
 * The clock stands still in these stores, so only the random part tells generations apart. The
 * count runs on across stores, giving 1/2, 1/3, 1/4 and so on, so a later run over the same files
 * gets new ids too.
 */
let runs = 0
const storeOver = (files: NativeFileStore) =>
  createBlockGuideStore(files, { turns: { ...TIMER_TURNS, now: () => at(1) }, random: () => 1 / (2 + runs++) })

async function save(store: GuideStore, programmes: [string, string, number, number][]) {
  const writer = store.begin(source)
  for (const [guideId, title, from, to] of programmes) {
    writer?.add(guideId, { title, startMs: at(from), endMs: at(to), description: `About ${title}` })
  }
  await writer?.finish(times)
}

const shown = async (store: GuideStore, from: number, to: number) => {
  const guide = await store.read(source, channels, { fromMs: at(from), toMs: at(to) })
  return (
    guide && Object.fromEntries([...guide.channels].map(([id, list]) => [id, list.map(({ title }) => title).join()]))
  )
}

test.each([
  { what: 'files', make: () => storeOver(createFiles().files) },
  { what: 'files that cannot grow or go', make: () => storeOver(createFiles({ append: false, remove: false }).files) },
  { what: 'memory', make: createInMemoryGuideStore },
])('a guide in $what gives back the hours asked for', async ({ make }) => {
  const store = make()
  expect(await store.read(source, channels, window)).toBeNull()
  // Noon runs from 11.5 to 12.5 and so is written to both blocks of the day, yet must come back
  // once. Late is added first to show that reading puts the list in order.
  await save(store, [
    ['a', 'Late', 20, 22],
    ['a', 'Noon', 11.5, 12.5],
    ['a', 'Morning', 10, 11.5],
    ['say "hi",', 'Quoted', 13, 14],
    ['other', 'Never', 10, 14],
  ])
  expect(await shown(store, 0, 24)).toEqual({ 1: 'Morning,Noon,Late', 2: 'Morning,Noon,Late', 3: 'Quoted' })
  expect(await shown(store, 12, 13)).toEqual({ 1: 'Noon', 2: 'Noon' })
  expect(await shown(store, 30, 40)).toEqual({})
  const guide = await store.read(source, channels, { fromMs: at(11), toMs: at(13) })
  expect(guide).toMatchObject({ ...times, loaded: { fromMs: at(11), toMs: at(13) } })
  expect(guide?.channels.get('1')?.[1]).toEqual({
    title: 'Noon',
    startMs: at(11.5),
    endMs: at(12.5),
    description: 'About Noon',
  })
  expect(await store.header(source)).toMatchObject(times)
})

test('a new guide replaces the old one and the file of earlier versions', async () => {
  const { files, texts, names } = createFiles()
  texts.set(
    'xtream:http://a.b|joe',
    `${JSON.stringify(times)}\n["4",[{"title":"Old","startMs":${at(1)},"endMs":${at(2)}}]]`,
  )
  const store = storeOver(files)
  // The old file goes by channel id, so channel 4 has a programme here although it has no guide
  // id.
  expect(await shown(store, 0, 12)).toEqual({ 4: 'Old' })
  await save(store, [['a', 'One', 11, 12]])
  expect(names().filter(name => name.endsWith(`${DAY / 43_200_000}`))).toHaveLength(1)
  expect(names()).toHaveLength(2)
  await save(store, [])
  expect(names()).toEqual([''])
  expect(await shown(store, 0, 12)).toEqual({})
})

test.each(['append', 'write'])('a failed %s keeps the guide there was', async step => {
  const { files, failing, names } = createFiles({ append: step === 'append' })
  const store = storeOver(files)
  await save(store, [['a', 'Old', 1, 2]])
  const before = names()
  const writer = store.begin(source)
  writer?.add('a', { title: 'New', startMs: at(1), endMs: at(2) })
  // The one line is too short for add to have written it out, so the block's first write comes
  // with finish and meets the failure.
  failing.add(step)
  await expect(writer?.finish(times)).rejects.toThrow(`${step} failed`)
  failing.clear()
  await writer?.abandon()
  expect(names()).toEqual(before)
  expect(await shown(store, 0, 12)).toEqual({ 1: 'Old', 2: 'Old' })
})

test('a missing block makes no half guide', async () => {
  const { files, texts } = createFiles()
  const store = storeOver(files)
  await save(store, [
    ['a', 'One', 1, 2],
    ['a', 'Two', 13, 14],
  ])
  // The header still names this block, so a range that touches it gives null, while hours 12 to 24
  // never open it.
  texts.delete([...texts.keys()].find(key => key.endsWith(`:${DAY / 43_200_000}`)) ?? '')
  expect(await shown(store, 0, 24)).toBeNull()
  expect(await shown(store, 12, 24)).toEqual({ 1: 'Two', 2: 'Two' })
})

test('what an interrupted download left is removed by the next run, and only that', async () => {
  const { files, names } = createFiles()
  const lastRun = storeOver(files)
  await save(lastRun, [['a', 'Kept', 1, 2]])
  const kept = names()
  // Each line has 48 characters, so 8000 of them make 384,000 for each of the two blocks, past the
  // 262,144 at which a block is written out.
  const interrupt = async (store: GuideStore) => {
    const writer = store.begin(source)
    // Enough for the first blocks to be written before the end.
    for (let n = 0; n < 8000; n += 1) writer?.add('a', { title: 'Interrupted', startMs: at(11), endMs: at(13) })
    await new Promise(resolve => setTimeout(resolve, 5))
    return writer
  }
  await interrupt(lastRun)
  expect(names().length).toBeGreaterThan(kept.length)

  const nextRun = storeOver(files)
  // A writer that never writes leaves no note and sweeps nothing. The sweep comes with the first
  // write of the next one, and spares the current guide and the downloads of its own run.
  nextRun.begin(source)
  const running = await interrupt(nextRun)
  const other = nextRun.begin(source)
  await other?.abandon()
  expect(await shown(nextRun, 0, 12)).toEqual({ 1: 'Kept', 2: 'Kept' })
  await running?.finish(times)
  expect(await shown(nextRun, 0, 24)).toEqual({ 1: 'Interrupted', 2: 'Interrupted' })
  expect(names().filter(name => name !== '')).toHaveLength(2)
})

test('a run that ended right after its guide became current keeps it', async () => {
  const { files, texts } = createFiles()
  await save(storeOver(files), [['a', 'Kept', 1, 2]])
  texts.set(`${HEADER}:open`, JSON.parse(texts.get(HEADER) ?? '').generation)
  const nextRun = storeOver(files)
  const writer = nextRun.begin(source)
  writer?.add('a', { title: 'New', startMs: at(1), endMs: at(2) })
  await writer?.abandon()
  await nextRun.begin(source)?.abandon()
  expect(await shown(nextRun, 0, 12)).toEqual({ 1: 'Kept', 2: 'Kept' })
})

test('a guide whose header was damaged leaves no files behind', async () => {
  const { files, texts, names } = createFiles()
  await save(storeOver(files), [['a', 'Lost', 1, 2]])
  // The old blocks can no longer be found through the header. The notes still hold their
  // generation, and the first write of the next download sweeps it.
  texts.set(HEADER, '{"fetchedAtMs":')
  const nextRun = storeOver(files)
  await save(nextRun, [['a', 'New', 13, 14]])
  expect(names()).toHaveLength(2)
  expect(await shown(nextRun, 12, 24)).toEqual({ 1: 'New', 2: 'New' })
})

test('a dropped guide leaves no file behind, and the next one is kept', async () => {
  const { files, names, texts } = createFiles()
  const store = storeOver(files)
  await save(store, [['a', 'Old', 1, 2]])
  await store.drop(source)
  // The bare keys are compared here, not names, so the notes must be gone as well.
  expect([...texts.keys()]).toEqual([])
  await save(store, [['a', 'New', 1, 2]])
  expect(names()).toHaveLength(2)
})

test('holds the reader back while the files are slow', async () => {
  const { files } = createFiles()
  let written = 0
  const slow: NativeFileStore = {
    ...files,
    async append() {
      await new Promise(done => setTimeout(done, 1))
      written += 1
    },
  }
  const writer = storeOver(slow).begin(source)
  // One line stays under the 262,144 of a flush and two pass it, so ten adds put about 2.5 million
  // characters on their way, below the 4,194,304 at which drain waits. Twenty make 5 million, and
  // drain then waits for all ten writes.
  const programme = { title: 'x'.repeat(250_000), startMs: at(1), endMs: at(2) }
  for (let n = 0; n < 10; n += 1) writer?.add('a', programme)
  await writer?.drain()
  expect(written).toBe(0)
  for (let n = 0; n < 10; n += 1) writer?.add('a', programme)
  await writer?.drain()
  expect(written).toBeGreaterThan(5)
})

test('other sources have no guide files', async () => {
  const store = storeOver(createFiles().files)
  const playlist: Source = { kind: 'm3u', playlist: 'a.b' }
  expect([store.begin(playlist), await store.header(playlist), await store.read(playlist, [], window)]).toEqual([
    null,
    null,
    null,
  ])
})

test('gives the thread back while it looks up thousands of channels', async () => {
  const { files } = createFiles()
  // Even an empty guide has a header, so the read takes the block route, and there are no lines
  // whose reading could add turns.
  await save(storeOver(files), [])
  let now = 0
  const nextTurn = vi.fn(async () => {})
  const store = createBlockGuideStore(files, { turns: { now: () => (now += 8), nextTurn } })
  const many = Array.from({ length: 640 }, (_, id) => ({ id: `${id}`, guideId: `${id}` }))
  await store.read(source, many, window)
  // Once before and once after reading, for every 64 channels.
  expect(nextTurn).toHaveBeenCalledTimes(20)
})
