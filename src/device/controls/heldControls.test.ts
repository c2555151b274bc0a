import { expect, test } from 'vitest'
import type { Source } from '../../live/records'
import { createHeldControls } from './heldControls'
import { hiddenFor, lockOf, withHidden, withLock } from './record'
import { createControlsStore } from './store'
import { categoryId } from './viewing'

const provider = (baseUrl: string): Source => ({ kind: 'xtream', baseUrl, username: 'ann', password: 'pw' })
const link = (password: string): Source => ({ kind: 'm3u', playlist: `http://tv.example/?password=${password}` })
const categories = ['News', 'Sports', 'Films'].map(name => ({ kind: 'live' as const, name }))

type Said = { locks?: string[]; hides?: Record<string, string[]> }
type Case = {
  when: string
  before?: Said
  own?: Said
  sources?: { from?: Source; to?: Source }
  isGuess?: boolean
  has: { locks?: string[]; ann?: string[]; ben?: string[] }
}

/** What `to` has after `from` is gone. */
async function inherited(
  before: Said,
  own: Said,
  { from = provider('http://old'), to = provider('http://new') },
  isGuess?: boolean,
) {
  const files = new Map<string, string>()
  const held = createHeldControls({
    categoryControls: createControlsStore({
      read: async key => files.get(key) ?? null,
      write: async (key, text) => void files.set(key, text),
    }),
    sync: () => null,
    after: () => () => {},
    onChange() {},
  })
  for (const [source, { locks = [], hides = {} }] of [
    [from, before],
    [to, own],
  ] as const) {
    await held.prepare(source)
    const { keys } = held.of(source) ?? expect.fail()
    const id = (name: string) => categoryId(keys, 'live', name)
    for (const name of locks) held.edit(keys, record => withLock(record, id(name), 'locked', 1))
    for (const [viewer, names] of Object.entries(hides)) {
      for (const name of names) held.edit(keys, record => withHidden(record, viewer, id(name), true, 1))
    }
  }
  await held.inherit(to, from, categories, isGuess)
  const { keys, record } = held.of(to) ?? expect.fail()
  const named = (holds: (id: string) => boolean) =>
    categories.flatMap(({ kind, name }) => (holds(categoryId(keys, kind, name)) ? [name] : []))
  return {
    locks: named(id => lockOf(record, id, false)),
    ann: named(id => hiddenFor(record, 'ann', id)),
    ben: named(id => hiddenFor(record, 'ben', id)),
  }
}

test.each<Case>([
  { when: 'it came in its place', has: { locks: ['Sports'], ann: ['News'] } },
  { when: 'it may be another provider', isGuess: true, has: { locks: ['Sports'] } },
  {
    when: 'only the password in its link is new',
    isGuess: true,
    sources: { from: link('old'), to: link('new') },
    own: { hides: { ann: ['Films'] } },
    has: { locks: ['Sports'], ann: ['News', 'Films'] },
  },
  {
    when: 'some had hidden something of it already',
    before: { hides: { ann: ['News'], ben: ['News'] } },
    own: { hides: { ann: ['Films'] } },
    has: { ann: ['Films'], ben: ['News'] },
  },
  {
    when: 'it had the same lock already',
    own: { locks: ['Sports'] },
    has: { locks: ['Sports'], ann: ['News'] },
  },
  {
    when: 'another television had brought some of the locks before the last was set',
    before: { locks: ['Sports', 'Films'] },
    own: { locks: ['Sports'] },
    has: { locks: ['Sports', 'Films'] },
  },
  {
    when: 'it was another subscription with locks of its own',
    before: { hides: { ann: ['News'] } },
    own: { locks: ['Films'] },
    has: { locks: ['Films'] },
  },
])('what was locked and hidden of a source that is gone, at the next one: $when', async row => {
  const { before = { locks: ['Sports'], hides: { ann: ['News'] } }, own = {}, sources = {}, isGuess, has } = row
  expect(await inherited(before, own, sources, isGuess)).toEqual({ locks: [], ann: [], ben: [], ...has })
})
