// The texts here were made with another library. They must never change: what households have sealed is read with them.

import { expect, test } from 'vitest'
import type { Source } from '../../live/records'
import { categoryName, controlKeys, normalAddress } from './keys'
import { NO_CONTROLS, withLock } from './record'
import { openControls, sealControls } from './seal'

const ANN: Source = { kind: 'xtream', baseUrl: 'HTTP://TV.Example:8080/', username: ' ann ', password: 'secret' }
const ADULTS = 'Für Erwachsene 🔞'
const SEALED =
  'AAECAwQFBgcICQoLP5bZ2eHYCadFi9B+PnKjLFNcKUXcgiKvV+DTj/xx22vEzrauK2u6WgFXKVfhgEDbkCPiYzDK+ojo6jrNca6tLu4NamHZCPtp/yUn1+Y+4oqz8W1aOZmhwje3vWqYChEjbhRLGDTsG5WhdhA='

test.each<{ source: Source; lookupId: string; syncs: boolean }>([
  { source: ANN, lookupId: '07644707f89ec6928ef829836a665c4f20f443f3f4c7cf3386e656dde9200034', syncs: true },
  {
    source: { kind: 'demo' },
    lookupId: 'b16ba92faf26668d1c05c814ba9649e1a062d71aaf8c2355b9fbb976cd71fbe2',
    syncs: false,
  },
  {
    source: { kind: 'm3u', playlist: '#EXTM3U\n' },
    lookupId: '90eabe7203d097819060389d33b17a4628393c655a1ecba0fe9e79ed5225c28f',
    syncs: false,
  },
])('a source of kind $source.kind keeps its lookup id', async ({ source, lookupId, syncs }) => {
  // Only these two fields are compared; the keys themselves are covered by the fixed ids and the
  // sealed text below.
  expect(await controlKeys(source)).toMatchObject({ lookupId, syncs })
})

test('a category’s id depends on its kind', async () => {
  const nameKey = (await controlKeys(ANN))?.nameKey ?? new Uint8Array()
  // The kind is hashed in front of the name, so the same name gives unrelated ids for live and
  // vod. The first 16 bytes of the digest make 22 characters without padding.
  expect(categoryName(nameKey, 'live', ADULTS)).toBe('g62a-P1MhIQPtcq0EDrS1g')
  expect(categoryName(nameKey, 'vod', ADULTS)).toBe('LkNelBQ9P35pCjCQy3GbbA')
})

test('a record is sealed the same way on every television, and opens again', async () => {
  const key = (await controlKeys(ANN))?.key ?? new Uint8Array()
  const record = withLock(NO_CONTROLS, 'g62a-P1MhIQPtcq0EDrS1g', 'locked', 1_700_000_000_000)
  // The nonce is fixed at the bytes 0 to 11 so that the result can be compared with a stored text.
  // Outside a test it must be new for every seal.
  expect(
    sealControls(
      record,
      key,
      Uint8Array.from({ length: 12 }, (_, index) => index),
    ),
  ).toBe(SEALED)
  expect(openControls(SEALED, key)).toEqual(record)
})

// These fail at different points: the decoder throws on missing padding or a foreign character,
// another first byte changes the nonce so the tag no longer fits, and 16 characters give 12 bytes,
// fewer than the 28 that nonce and tag need.
test.each([
  { what: 'without its padding', text: SEALED.slice(0, -1) },
  { what: 'with another byte', text: `B${SEALED.slice(1)}` },
  { what: 'with a character that is no Base64', text: `-${SEALED.slice(1)}` },
  { what: 'too short for a tag', text: 'AAECAwQFBgcICQoL' },
  { what: 'empty', text: '' },
])('a sealed text $what does not open', async ({ text }) => {
  const key = (await controlKeys(ANN))?.key ?? new Uint8Array()
  expect(openControls(text, key)).toBeNull()
})

test('a playlist’s own text is hashed whole, however it is cut', async () => {
  // A pair that lies across two pieces would give another text if it was cut in half.
  const playlist = `${'x'.repeat(16_383)}🔞${'é'.repeat(20_000)}`
  const whole = await controlKeys({ kind: 'm3u', playlist })
  // A clock that jumps at random makes the pauses between pieces fall anywhere, and the digest
  // must not depend on them.
  const sliced = await controlKeys(
    { kind: 'm3u', playlist },
    { now: () => Math.random() * 1e6, nextTurn: async () => {} },
  )
  expect(sliced?.lookupId).toBe(whole?.lookupId)
  // Pasted text isn't trimmed before it is hashed, so a single blank at the end makes it another
  // source.
  expect(whole?.lookupId).not.toBe((await controlKeys({ kind: 'm3u', playlist: `${playlist} ` }))?.lookupId)
})

// Without a scheme there is no telling host from path, so the whole address is lowercased; with
// one, the path keeps its letter case.
test.each([
  [' HTTPS://User@TV.Example/Path/A// ', 'https://user@tv.example/Path/A'],
  ['TV.Example/Path/', 'tv.example/path'],
  ['Http://TV.Example', 'http://tv.example'],
])('%s is known as %s', (typed, known) => {
  expect(normalAddress(typed)).toBe(known)
})

test('an address with a blank inside counts as pasted text', async () => {
  // The pattern allows no blank inside an address, but blanks and line breaks around it are
  // trimmed first and the scheme may be in capitals.
  expect(await controlKeys({ kind: 'm3u', playlist: 'http://tv.example/a b.m3u' })).toMatchObject({ syncs: false })
  expect(await controlKeys({ kind: 'm3u', playlist: ' HTTP://tv.example/a.m3u\n' })).toMatchObject({ syncs: true })
  expect(await controlKeys({ kind: 'media' })).toBeNull()
})
