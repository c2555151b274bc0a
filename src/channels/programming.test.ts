/*
 * Checks that schedules survive the trip through their stored text, and that text which is damaged
 * or of an unknown shape reads as nothing stored. A fake file stands below the store, counting
 * reads and refusing writes on demand.
 */
import { expect, test } from 'vitest'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import type { Programming, Slot } from './lineup'
import { createJsonProgrammingStore } from './programming'

const KEY = 'my-channels-programming'
/**
 * The line break and the comma test the format, which puts each channel on a line of its own: JSON
 * escapes the break, so it can't split that line.
 */
const slot: Slot = { channelId: 'a', startMs: 1, endMs: 2, kind: 'programme', item: { serverId: 's\n', itemId: 'i,' } }
const programming: Programming = { untilMs: 5, breaksInside: true, channels: { a: [slot, slot], 'b"': [], c: [slot] } }

function filesWith(text: string | null) {
  const files = { text, reads: 0, failing: false }
  const port = {
    async read() {
      files.reads += 1
      return files.text
    },
    async write(key: string, next: string) {
      if (files.failing || key !== KEY) throw new Error('full')
      files.text = next
    },
  }
  // Each call makes a store that holds nothing yet, like a restart over the same file.
  return { files, store: () => createJsonProgrammingStore(port, TIMER_TURNS) }
}

test('what was stored is read back, in one read for all who ask at once', async () => {
  const { files, store } = filesWith(null)
  expect(await store().get()).toBeNull()
  await store().set(programming)
  expect(JSON.parse(files.text ?? '')).toEqual({ version: 2, programming })
  files.reads = 0
  const restarted = store()
  expect(await Promise.all([restarted.get(), restarted.get()])).toEqual([programming, programming])
  expect(await restarted.get()).toEqual(programming)
  expect(files.reads).toBe(1)
})

test('a write that fails changes nothing', async () => {
  // Indented text has only braces on its first and last lines, so the reader falls back to parsing
  // it whole.
  const { files, store } = filesWith(JSON.stringify({ version: 1, programming }, null, 2))
  const opened = store()
  files.failing = true
  await expect(opened.set({ untilMs: 9, channels: {} })).rejects.toThrow('full')
  expect(await opened.get()).toEqual(programming)
})

test.each([
  { why: 'another version', stored: { version: 3, programming } },
  {
    why: 'one bad slot',
    stored: { version: 2, programming: { untilMs: 5, channels: { a: [{ ...slot, part: false }] } } },
  },
  { why: 'no horizon', stored: { version: 2, programming: { channels: {} } } },
  { why: 'no schedules', stored: { version: 2, programming: null } },
  { why: 'no JSON', stored: undefined },
])('$why reads as nothing stored', async ({ stored }) => {
  // Undefined has no JSON text, so the last case gets one that is cut short.
  const text = JSON.stringify(stored) ?? '{"version":2,\n"programming":'
  expect(await filesWith(text).store().get()).toBeNull()
})

test('damage to one line is damage to all', async () => {
  const { files, store } = filesWith(null)
  await store().set(programming)
  // Only the first match is replaced, so the lines of the other channels stay readable.
  files.text = (files.text ?? '').replace('"startMs":1', '"startMs":')
  expect(await store().get()).toBeNull()
})
