/*
 * Checks what a paired television plays from: the source watched last, the provider's source after
 * a setup code, or one the viewer picks. Each test sets the answers of `world`, moves the clock to
 * let the start run, and follows `gettingReady`, `choosing` and `notice` in the store. Promises
 * that are answered by hand put late answers in a chosen order, which shows that a newer choice
 * wins over an older attempt.
 */
import { expect, test } from 'vitest'
import { settled } from '../../../test/handClock'
import { catalogOf, createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../../test/rootAtHand'
import { sameSource } from '../../household/sources'
import { type Catalog, type Source, SourceError } from '../../live/records'
import { screenFor } from '../routing/screen'

const [assigned, other, own] = [xtream('assigned'), xtream('other'), xtream('own')]
const household = { ...HOUSEHOLD, branding: { name: 'Acme' }, assignedSources: [assigned, other] }

function paired(chosen: Source | null = null) {
  // Without a chosen source this stores the text `null`, which reads back as no last source.
  const tv = rootAtHand(createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(chosen) }))
  tv.world.bootstrap = () => household
  return tv
}

test.each([
  { last: 'one of the household’s', chosen: other, opens: 'other', notice: null },
  { last: 'a source that was taken away', chosen: xtream('former'), opens: null, notice: null },
  { last: 'none', chosen: null, opens: null, notice: null },
  { last: 'one that is down', chosen: assigned, opens: null, notice: expect.stringContaining('took too long') },
])('after $last the start opens $opens', async ({ chosen, opens, notice }) => {
  const tv = paired(chosen)
  tv.world.catalog = source => {
    // `assigned` is down in every row, but only the last row has it as the source to reopen, so
    // only there does a notice appear.
    if (sameSource(source, assigned)) throw new SourceError('network', 'Silence.', 'timeout')
    return catalogOf('other')
  }
  await tv.clock.forward(0)
  expect(await tv.channels()).toEqual(opens ? [opens] : undefined)
  expect(tv.store.getState()).toMatchObject({ loading: false, choosing: opens === null, notice })
})

test('a provider’s setup code leads to its source without a question', async () => {
  const tv = rootAtHand()
  tv.world.bootstrap = () => ({ status: 'unpaired' })
  await tv.clock.forward(0)
  // Changed before the code is redeemed, so the first active configuration comes with a redeemed
  // pairing. The first of the two assigned sources is then prepared without asking.
  tv.world.bootstrap = () => household
  await tv.root.pairing.redeemSetupCode('ABCD2345')
  await tv.clock.forward(0)
  expect(tv.store.getState().gettingReady).toMatchObject({ name: 'Acme', source: assigned, state: { status: 'ready' } })
  tv.root.sourceChoice.startWatching()
  expect(tv.store.getState()).toMatchObject({ source: assigned, choosing: false, gettingReady: null })
})

test('a source that cannot be opened says why, and another can be chosen', async () => {
  const tv = paired()
  await tv.clock.forward(0)
  tv.world.catalog = () => Promise.reject(new SourceError('auth', 'No.'))
  // This resolves although the catalogue fails: `prepare` turns the error into the `failed` state
  // instead of throwing it.
  await tv.root.sourceChoice.prepare('Acme', assigned)
  const message = expect.stringContaining('didn’t accept the login')
  expect(tv.store.getState().gettingReady?.state).toEqual({ status: 'failed', message })
  tv.root.sourceChoice.backToChoices()
  tv.world.catalog = () => catalogOf('other')
  await tv.root.sourceChoice.prepare('Acme', other)
  expect(tv.store.getState().gettingReady).toMatchObject({ source: other, state: { status: 'ready' } })
})

test('an own source that answers late does not take the place of one chosen since', async () => {
  const tv = paired()
  await tv.clock.forward(0)
  let answerLate: (catalog: Catalog) => void = () => {}
  tv.world.catalog = source =>
    sameSource(source, own) ? new Promise(resolve => (answerLate = resolve)) : catalogOf('Assigned')
  // The `catch` is attached at once, so the rejection is handled whenever it comes. A quiet return
  // would give `undefined` and fail the check below.
  const late = tv.root.sourceChoice.connectOwn(own).catch(() => 'cancelled')
  // Lets the request for `own` get as far as `world.catalog`; before that, `answerLate` is still
  // the empty function.
  await settled()
  await tv.root.sourceChoice.prepare('Acme', assigned)
  answerLate(catalogOf('Own'))
  expect(await late).toBe('cancelled')
  expect(tv.store.getState().gettingReady).toMatchObject({ source: assigned })
  expect(await tv.services.chosenSource.get()).toEqual(assigned)
  expect(await tv.services.personalSources.list()).toEqual([])
})

test('a start without the network goes on to the last source by itself, past no other screen', async () => {
  const tv = paired(assigned)
  tv.world.bootstrap = () => Promise.reject(new TypeError('Network request failed'))
  let answer: (catalog: Catalog) => void = () => {}
  tv.world.catalog = () => new Promise(resolve => (answer = resolve))
  const screens = ['startup' as ReturnType<typeof screenFor>]
  // Looks at every store change and not just the end state, so a screen that showed for a moment
  // would be in the list too.
  tv.store.subscribe(state => {
    const [shown = 'startup'] = screens.slice(-1)
    const next = screenFor(state, shown)
    if (next !== shown) screens.push(next)
  })
  await tv.clock.forward(0)
  tv.store.setState({ startupDone: true })
  tv.world.bootstrap = () => household
  // The household's answer is in by now but the catalogue is still open, so the screen must not
  // change yet, not even to the choice of sources.
  await tv.clock.forward(20_000)
  expect(screens).toEqual(['startup', 'pairing'])
  answer(catalogOf('Assigned'))
  await tv.clock.forward(0)
  expect(screens).toEqual(['startup', 'pairing', 'stage'])
})
