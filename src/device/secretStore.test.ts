/*
 * Drives the secret store with an in-memory store and a scripted random source. The tests cover
 * sharing one draw between callers, replacing stored text that is no valid secret, trying again
 * after a failed draw, and the hash itself.
 */
import { describe, expect, test } from 'vitest'
import { createDeviceSecretStore, sha256Hex } from './secretStore'

const SECRET = '0123456789abcdef'.repeat(4)

/**
 * `read` gives the last text written, or `stored` before any write, so a second secret store built
 * on the same ports finds what the first one kept.
 */
function ports(stored: string | null = null, draws: string[] = [SECRET]) {
  const writes: string[] = []
  const store = {
    read: async () => writes.at(-1) ?? stored,
    write: async (text: string) => {
      writes.push(text)
    },
  }
  return { store, writes, draws, random: async () => draws.shift() ?? 'none left' }
}

test('draws one secret for callers that come at once, and finds it again', async () => {
  // The second draw is bait: if each caller loaded for itself, the 'f' secret would turn up in the
  // results or in `writes`.
  const first = ports(null, [SECRET, 'f'.repeat(64)])
  const secrets = createDeviceSecretStore(first)
  expect(await Promise.all([secrets.secret(), secrets.secretHash(), secrets.secret()])).toEqual([
    SECRET,
    sha256Hex(SECRET),
    SECRET,
  ])
  expect(first.writes).toEqual([JSON.stringify(SECRET)])
  // This random source rejects, so the call can only succeed by reading the kept secret.
  expect(await createDeviceSecretStore({ ...first, random: () => Promise.reject() }).secret()).toBe(SECRET)
})

describe('replaces what is no secret', () => {
  // Each fails differently: nothing stored, a number, a bare secret that isn't JSON, capitals, 63
  // digits, and an array.
  test.each(['', '12', SECRET, JSON.stringify(SECRET.toUpperCase()), JSON.stringify(SECRET.slice(1)), '[]'])(
    '%s',
    async stored => {
      const kept = ports(stored, ['a'.repeat(64)])
      expect(await createDeviceSecretStore(kept).secret()).toBe('a'.repeat(64))
      expect(kept.writes).toEqual([JSON.stringify('a'.repeat(64))])
    },
  )
})

test('a short random is refused and not kept, and the next call draws again', async () => {
  // 62 hex digits are 31 bytes. The failed load must also be forgotten, or the second call would
  // get the same rejection again.
  const short = ports(null, ['a'.repeat(62), SECRET])
  const secrets = createDeviceSecretStore(short)
  await expect(secrets.secret()).rejects.toThrow('The secure random was not 32 bytes.')
  expect(short.writes).toEqual([])
  expect(await secrets.secret()).toBe(SECRET)
})

// The second text has characters of two, three and four UTF-8 bytes, so hashing anything but UTF-8
// would show.
test.each([
  ['abc', 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'],
  ['é€😀', 'df9226927fd572c1ee66eec85de1bb139497614899f36e4e90474cb71f6ef9d0'],
])('sha256Hex of %s', (text, digest) => {
  expect(sha256Hex(text)).toBe(digest)
})
