/*
 * Checks in what order connecting loads, saves and chooses a source, and what a cancellation or a
 * full disk does to the later steps. The three collaborators are stubs, so a test sees exactly
 * which were reached.
 */
import { expect, test } from 'vitest'
import type { Source } from './records'
import { createSourceSetup } from './setup'

const source: Source = { kind: 'm3u', playlist: 'http://a.b' }

test.each([
  { when: 'before anything', abortAt: 'start', steps: [] },
  { when: 'while the catalogue loads', abortAt: 'load', steps: ['load'] },
  { when: 'while the source is saved', abortAt: 'save', steps: ['load', 'save'] },
  { when: 'never', abortAt: '', steps: ['load', 'save', 'set'] },
  { when: 'never, for an assigned source', abortAt: '', personal: false, steps: ['load', 'set'] },
])('cancelled $when', async ({ abortAt, steps, personal = true }) => {
  const stop = new AbortController()
  const done: string[] = []
  // The name is noted before the abort, so a step cancelled midway is still listed and the one
  // after it is not. The load step's name also serves as the catalogue that `connect` returns.
  const step = (name: string) => async () => {
    done.push(name)
    if (name === abortAt) stop.abort()
    return name
  }
  const setup = createSourceSetup({
    loader: { loadCatalog: step('load') },
    personalSources: { save: step('save') },
    chosenSource: { set: step('set') },
  })
  if (abortAt === 'start') stop.abort()
  const connected = setup.connect(source, { personal, signal: stop.signal })
  if (abortAt) await expect(connected).rejects.toMatchObject({ kind: 'network', message: 'Source loading cancelled.' })
  else expect(await connected).toBe('load')
  expect(done).toEqual(steps)
})

// A failure to note the chosen source is swallowed, so the assigned one still returns its
// catalogue. An own source fails earlier, at saving, and the error must arrive as kind "storage".
test('on a full disk an assigned source plays all the same, and an own one says that it could not be kept', async () => {
  const full = () => Promise.reject(new Error('ENOSPC: no space left on device, write'))
  const setup = createSourceSetup({
    loader: { loadCatalog: async () => 'catalogue' },
    personalSources: { save: full },
    chosenSource: { set: full },
  })
  expect(await setup.connect(source, { personal: false })).toBe('catalogue')
  await expect(setup.connect(source, { personal: true })).rejects.toMatchObject({ kind: 'storage' })
})
