/*
 * Runs syncControls against a household kept in memory, and the controls store against files in a
 * Map. The household refuses a write whose version is out of date, and its beforeWrite hook lets a
 * test slip a change in between a read and the write that follows. The keys and the nonce counter
 * are shared by the tests.
 */
import { expect, test } from 'vitest'
import { controlKeys } from './keys'
import { type Controls, NO_CONTROLS, withLock } from './record'
import { openControls, sealControls } from './seal'
import { createControlsStore } from './store'
import { type ControlsRemote, StaleControls, syncControls } from './sync'

/**
 * controlKeys may answer nothing; rejecting then stops the run here, and leaves `keys` typed as
 * present.
 */
const keys = await controlKeys({ kind: 'xtream', baseUrl: 'http://tv.example', username: 'ann', password: '' }).then(
  made => made ?? Promise.reject(new Error('The source has keys.')),
)
const news = withLock(NO_CONTROLS, 'news', 'locked', 1)
const films = withLock(NO_CONTROLS, 'films', 'locked', 2)
let drawn = 0
/**
 * Counts up, so that two seals in a row differ in their nonce: twelve bytes of 1, then twelve of
 * 2.
 */
const nonce = async () => new Uint8Array(12).fill(++drawn)

/** The control plane's side: one record, written only by whoever saw its latest version. */
function household(record: Controls | null = null, key = keys.key) {
  const side: {
    writes: number
    kept: { version: number; ciphertext: string } | null
    beforeWrite(): void
    record(): Controls | null
    remote: ControlsRemote
  } = {
    writes: 0,
    kept: record && { version: 4, ciphertext: sealControls(record, key, new Uint8Array(12)) },
    beforeWrite() {},
    // Opens with the real key, whatever key sealed the first record.
    record: () => side.kept && openControls(side.kept.ciphertext, keys.key),
    remote: {
      get: async () => side.kept,
      async put(_id, { version, ciphertext }) {
        side.writes += 1
        // Runs before the version check, so what the hook changes can make this very write stale.
        side.beforeWrite()
        // An empty household counts as version 0, which is what syncControls sends when it read
        // nothing.
        if (version !== (side.kept?.version ?? 0)) throw new StaleControls()
        side.kept = { version: version + 1, ciphertext }
      },
    },
  }
  return side
}

test.each([
  { when: 'neither side knows anything', record: null, local: NO_CONTROLS, writes: 0 },
  { when: 'the household knows the same', record: news, local: news, writes: 0 },
  { when: 'the household knows more', record: news, local: NO_CONTROLS, writes: 0 },
  { when: 'only this television knows', record: null, local: news, writes: 1 },
  { when: 'each knows something', record: films, local: news, writes: 1 },
])('writes $writes times when $when', async ({ record, local, writes }) => {
  const side = household(record)
  const { controls } = await syncControls({ remote: side.remote, nonce, keys, local })
  expect(side.writes).toBe(writes)
  // In the first row nothing was ever stored, hence the fallback.
  expect(side.record() ?? NO_CONTROLS).toEqual(controls)
})

test('a write that another television overtook is merged and made again', async () => {
  const side = household(films)
  side.beforeWrite = () => {
    // The count has already gone up, so the hook acts on the first write and lets the second
    // through.
    if (side.writes > 1) return
    side.kept = household(withLock(films, 'kids', 'shown', 3)).kept
    // A new household starts at version 4, the same as the pending write, which would then pass
    // and lose "kids". With 9 it is refused, and the next try sends 9.
    if (side.kept) side.kept.version = 9
  }
  await syncControls({ remote: side.remote, nonce, keys, local: news })
  expect(Object.keys(side.record()?.locks ?? {}).sort()).toEqual(['films', 'kids', 'news'])
})

test('gives up after three refused writes', async () => {
  const side = household(films)
  // The version moves on before each check: 4 is sent against 5, then 5 against 6, then 6 against
  // 7.
  side.beforeWrite = () => {
    if (side.kept) side.kept = { ...side.kept, version: side.kept.version + 1 }
  }
  await expect(syncControls({ remote: side.remote, nonce, keys, local: news })).rejects.toThrow(StaleControls)
  expect(side.writes).toBe(3)
})

test('a record that another key sealed is replaced', async () => {
  const side = household(films, new Uint8Array(32))
  await syncControls({ remote: side.remote, nonce, keys, local: news })
  // The films lock is gone: what can't be opened is not merged.
  expect(side.record()).toEqual(news)
})

test('an edit made before the file could be read joins what the file holds', async () => {
  const files = new Map([['category-controls:id', JSON.stringify(films)]])
  let fails = true
  const store = createControlsStore({
    read: async key => (fails ? Promise.reject(new Error('busy')) : (files.get(key) ?? null)),
    write: async (key, text) => void files.set(key, text),
  })
  expect(await store.get('id')).toBe(NO_CONTROLS)
  // Unlike get, set lets the failed read through, so the edit isn't written over a file nobody has
  // seen.
  await expect(store.set('id', news)).rejects.toThrow('busy')
  fails = false
  await store.set('id', news)
  expect(Object.keys((await store.get('id')).locks)).toEqual(['films', 'news'])
})
