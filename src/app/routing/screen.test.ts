/*
 * Checks which screen screenFor picks, one table row for each situation. A row gives only the
 * state that matters to it, which is laid over a store that has finished starting, and names the
 * screen it expects.
 */
import { expect, test } from 'vitest'
import type { CatalogView } from '../../catalog/view'
import type { Bootstrap } from '../../device/client'
import { type AppState, createAppStore } from '../state/appState'
import { type Screen, screenFor } from './screen'

/**
 * An active device with nothing assigned; rows add to it or replace it.
 */
const bootstrap: Bootstrap = { status: 'active', branding: {}, profiles: [], assignedSources: [] }
/**
 * The empty view is enough, because screenFor asks only whether there is one.
 */
const open = { source: { kind: 'demo' }, view: {} as CatalogView } as const
const preparing = { name: '', source: open.source, state: { status: 'loading' } } as const

test.each<{ when: string; state: Partial<AppState>; from?: Screen; shows: Screen }>([
  { when: 'the start is under way', state: { bootstrap, ...open, loading: true }, shows: 'startup' },
  { when: 'the start-up screen still leaves', state: { bootstrap, ...open, startupDone: false }, shows: 'startup' },
  { when: 'a household just typed the code', state: { bootstrap, ...open, connected: true }, shows: 'connected' },
  { when: 'a source is open', state: { bootstrap, ...open }, shows: 'stage' },
  { when: 'nobody owns this TV', state: { bootstrap: { status: 'unpaired' } }, shows: 'pairing' },
  { when: 'an unknown status came', state: { bootstrap: { status: 'paused' } as never, ...open }, shows: 'pairing' },
  { when: 'the viewer has to choose', state: { bootstrap, choosing: true }, shows: 'choose-source' },
  {
    when: 'a chosen source loads',
    state: { bootstrap, choosing: true, gettingReady: preparing },
    shows: 'getting-ready',
  },
  // The choice would flash by, and a press on it would replace the source that is about to show.
  { when: 'the network came back and the last source opens', state: { bootstrap }, from: 'pairing', shows: 'pairing' },
])('$when: $shows', ({ state, from = 'startup', shows }) => {
  // The row's state is spread last, so it can put loading or startupDone back. The from value
  // matters only where screenFor keeps the screen already shown, as in the last row.
  const store = createAppStore({ loading: false, startupDone: true, ...state })
  expect(screenFor(store.getState(), from)).toBe(shows)
})
