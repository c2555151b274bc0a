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

const both: Said = { locks: ['Sports'], hides: { ann: ['News'] } }

test.each([
  { when: 'it came in its place', has: { locks: ['Sports'], ann: ['News'] } },
  { when: 'it may be another provider', isGuess: true, has: { locks: ['Sports'], ann: [] } },
  {
    when: 'only the password in its link is new',
    isGuess: true,
    sources: { from: link('old'), to: link('new') },
    has: { locks: ['Sports'], ann: ['News'] },
  },
])(
  'what the household locked and hid goes on at the next source, where $when',
  async ({ isGuess, sources = {}, has }) => {
    expect(await inherited(both, {}, sources, isGuess)).toEqual({ ben: [], ...has })
  },
)
