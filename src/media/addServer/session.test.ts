/*
 * Runs visits to the add-server session against a partial fake client, a clock moved by hand and a
 * library choice kept in memory. `visit` builds and opens a session; the tests then send events or
 * call its methods as a screen would. Between those calls they let promises settle, or leave that
 * out on purpose to catch a request still under way. What they check is the step, the error, the
 * phone link and the calls that went out.
 */
import { expect, test, vi } from 'vitest'
import { handClock, settled } from '../../../test/handClock'
import { createJsonLibraryChoice } from '../../household/libraryChoice'
import { createMemoryPort } from '../../platform/stores/ports'
import { MediaServerError } from '../errors'
import type { MediaClient, MediaConnection } from '../records'
import { createAddServerSession } from './session'
import type { AddServerEvent } from './steps'

const den: MediaConnection = { id: 'plex:den', provider: 'plex', name: 'Den' }
const films = { id: 'films', name: 'Films', kind: 'movie' as const }
const shows = { id: 'shows', name: 'Shows', kind: 'series' as const }

/** Waits as long as its signal lets it, as every wait for another device does. */
const untilEnded = (_: string, signal?: AbortSignal) =>
  new Promise<never>((_resolve, reject) => {
    // Rejecting lets the flow finish: `offerLink` finds the signal aborted in its catch and
    // cancels the link in its `finally`. A promise left pending would hold it there for good.
    signal?.addEventListener('abort', () => reject(new MediaServerError('unavailable', 'stopped')))
  })

/**
 * `answers` is spread over the defaults, so a test names only the calls it cares about. With the
 * defaults, a phone link stays open until its work is ended.
 */
function visit(answers: Partial<MediaClient> = {}, start?: MediaConnection) {
  const clock = handClock()
  const closed = vi.fn()
  const connected = vi.fn()
  const choice = createJsonLibraryChoice(createMemoryPort())
  const client = {
    startHandoff: async () => ({ id: 'slot', url: 'https://site/handoff', expiresAt: 0 }),
    waitForHandoff: untilEnded,
    cancelHandoff: vi.fn(),
    // The middle entry is of kind `other`, and the test of ticked libraries expects it to be
    // missing from the step.
    libraries: async () => [films, { ...films, id: 'home', kind: 'other' }, shows],
    ...answers,
  } as Partial<MediaClient> as MediaClient
  const session = createAddServerSession({
    client,
    choice,
    onClose: closed,
    onConnected: connected,
    elapsed: clock.elapsed,
    // Pauses between phone links run on the test's clock, so a minute of retries takes no real
    // minute.
    wait: ms => new Promise(resolve => clock.after(ms, resolve)),
    ...(start && { start }),
  })
  session.open()
  return {
    session,
    clock,
    closed,
    connected,
    choice,
    client,
    step: () => session.state.getState().step,
    error: () => session.state.getState().error,
    // The events go out back to back, and promises settle only after the last one.
    async send(...events: AddServerEvent[]) {
      for (const event of events) session.send(event)
      await settled()
    },
  }
}

const plex = (addresses: string[][]): Partial<MediaClient> => ({
  startPlexLink: async () => ({ id: 'plex-link:1', code: 'ABCD' }),
  waitForApproval: async () => ({
    servers: addresses.map((baseUrls, index) => ({ id: `${index}`, name: `Server ${index}`, baseUrls })),
  }),
  complete: vi.fn(async () => den),
})

// What counts is the number of addresses, not of servers. One address is completed without asking,
// two addresses of a single server still ask, and two servers with no address end in an error.
test.each([
  { servers: [['https://a']], step: 'libraries', error: null },
  { servers: [['https://a', 'https://b']], step: 'plex-pick', error: null },
  { servers: [[], []], step: 'plex', error: expect.stringContaining('Remote Access') },
])('a Plex account with the servers $servers leads to $step', async ({ servers, step: kind, error: line }) => {
  const { send, step, error } = visit(plex(servers))
  await send({ type: 'provider', provider: 'plex' })
  expect([step().kind, error()]).toEqual([kind, line])
})

test('a second OK on a Plex server does not complete the link twice', async () => {
  const { send, session, client, step } = visit(plex([['https://a'], ['https://b']]))
  await send({ type: 'provider', provider: 'plex' })
  session.pick({ serverId: '1', baseUrl: 'https://b' })
  // Nothing settles between the two calls, so this one must be stopped by the busy state that the
  // first has already set, before `client.complete` is reached.
  session.pick({ serverId: '1', baseUrl: 'https://b' })
  await settled()
  expect(client.complete).toHaveBeenCalledTimes(1)
  expect(step().kind).toBe('libraries')
})

test('only ticked libraries are saved, in their order, and a server without a choice starts with all', async () => {
  const { send, session, choice, connected, step, error, closed } = visit({}, den)
  await settled()
  expect(step()).toMatchObject({ libraries: [films, shows], ticked: ['films', 'shows'] })
  await send({ type: 'toggle', id: 'films' }, { type: 'toggle', id: 'shows' })
  await session.save()
  expect(error()).toBe('Pick at least one library.')
  // Ticked in reverse, yet stored as films, shows: `save` walks the server's list and keeps what
  // is ticked, so the order of ticking is lost.
  await send({ type: 'toggle', id: 'shows' }, { type: 'toggle', id: 'films' })
  await session.save()
  expect(await choice.get()).toEqual({ 'plex:den': ['films', 'shows'] })
  // `den` was passed as `start`, so saving also closes the visit. For a newly added server `save`
  // sends `saved` instead.
  expect([connected.mock.calls, closed.mock.calls.length]).toEqual([[[den]], 1])
})

const typed = (text: string): AddServerEvent => ({ type: 'typed', text })

/**
 * Stops on the password step, just before the press that signs in. Each text has spaces around it
 * to show what is trimmed: the address and the user name are, the password is not, since its
 * spaces may belong to it.
 */
async function toPassword(tv: ReturnType<typeof visit>) {
  await tv.send({ type: 'provider', provider: 'emby' }, typed(' http://box:8096 '))
  tv.session.goOn()
  await tv.send(typed(' ann '))
  tv.session.goOn()
  await tv.send(typed(' secret '))
}

test('what was typed signs in once, and a failure leads to what can mend it', async () => {
  const signIn = vi.fn<MediaClient['signIn']>(async () => den)
  const tv = visit({ signIn })
  await toPassword(tv)
  signIn.mockRejectedValueOnce(new MediaServerError('reconnect', 'provider-auth-required'))
  tv.session.goOn()
  // Pressed while the first request is still out, so it must do nothing. Hence two calls in the
  // end for three presses on the password step.
  tv.session.goOn()
  await settled()
  expect([tv.step().kind, tv.error()]).toEqual(['password', expect.stringContaining('didn’t accept')])
  signIn.mockRejectedValueOnce(new MediaServerError('unavailable', 'server-unavailable'))
  tv.session.goOn()
  await settled()
  expect([tv.step().kind, tv.error()]).toEqual(['address', expect.stringContaining('didn’t answer')])
  // The name `box` is the host of the typed address without its port, as `typedServer` takes it
  // from `serverHost`.
  expect(signIn.mock.calls).toHaveLength(2)
  expect(signIn.mock.calls[0]).toEqual([
    { provider: 'emby', name: 'box', baseUrl: 'http://box:8096', username: 'ann', password: ' secret ' },
  ])
})

test.each([
  { when: 'no host', text: 'http://', line: 'Enter the server’s full address' },
  { when: 'a host', text: 'http://box', line: null },
])('an address with $when', async ({ text, line }) => {
  const { send, session, error } = visit()
  await send({ type: 'provider', provider: 'emby' }, typed(text))
  session.goOn()
  // A null `line` passes straight through `&&`, so the second case expects no error at all.
  expect(error()).toEqual(line && expect.stringContaining(line))
})

test('Back leaves a sign-in under way, which still counts', async () => {
  let answer = (_: MediaConnection) => {}
  // `answer` takes over the promise's resolve, so the test decides when the server replies, here
  // after Back.
  const tv = visit({ signIn: () => new Promise(resolve => (answer = resolve)) })
  await toPassword(tv)
  tv.session.goOn()
  tv.session.back()
  expect(tv.step().kind).toBe('username')
  // A password sign-in has no signal to abort, so its late answer is still sent as `signed-in` and
  // moves the visit on from the user name step.
  answer(den)
  await settled()
  expect(tv.step().kind).toBe('libraries')
})

test.each([
  { when: 'fails to load', libraries: () => Promise.reject(new Error('off')) },
  { when: 'is empty', libraries: async () => [] },
])('Back leaves a new server whose library list $when, and keeps it', async ({ libraries }) => {
  const tv = visit({ ...plex([['https://a']]), libraries })
  await tv.send({ type: 'provider', provider: 'plex' })
  expect(tv.step().kind).toBe('libraries')
  // With no list, or an empty one, there is nothing to save. Back therefore reports the server as
  // connected and closes, and the stored choices stay empty.
  tv.session.back()
  expect([tv.connected.mock.calls, tv.closed.mock.calls.length]).toEqual([[[den]], 1])
  expect(await tv.choice.get()).toEqual({})
})

test('one link for the phone lasts while the viewer types, and goes with the steps it stands beside', async () => {
  const startHandoff = vi.fn(async () => ({ id: 'slot', url: 'https://site/handoff', expiresAt: 0 }))
  const { send, session, client } = visit({ startHandoff })
  await send({ type: 'provider', provider: 'jellyfin' }, typed('http://box'))
  session.goOn()
  await send({ type: 'method', method: 'username' })
  expect(session.phone.getState().url).toBe('https://site/handoff')
  expect(startHandoff).toHaveBeenCalledTimes(1)
  // Three steps back leave the address step, where the link is no longer wanted. The url is gone
  // at once, because the abort listener runs synchronously; the cancelling needs the promises to
  // settle first.
  for (const _ of ['username', 'method', 'address']) session.back()
  expect(session.phone.getState().url).toBeNull()
  await settled()
  expect(client.cancelHandoff).toHaveBeenCalledWith('slot')
})

// These links fail at once. The first two codes ask for no pause, so the least pause of 3000 ms
// applies: asked at 0, 3, 6 and so on to 60 seconds, which makes 21. `slow-down` comes without a
// retry time and waits the default 60,000 ms, so it is asked for at 0 and 60 seconds.
// `unauthenticated` isn't a passing failure and ends the offers after one.
test.each([
  { code: 'authorization-expired', asked: 21, notice: null, error: null },
  { code: 'handoff-unreadable', asked: 21, notice: null, error: expect.stringContaining('couldn’t read') },
  { code: 'slow-down', asked: 2, notice: expect.stringContaining('Too many tries'), error: null },
  { code: 'unauthenticated', asked: 1, notice: expect.stringContaining('Add this TV'), error: null },
])(
  'a phone link that ends with $code is asked for $asked times a minute',
  async ({ code, asked, notice, error: line }) => {
    const startHandoff = vi.fn(async () => ({ id: 'slot', url: 'https://site/handoff', expiresAt: 0 }))
    const { send, clock, session, error } = visit({
      startHandoff,
      waitForHandoff: async () => Promise.reject(new MediaServerError('unavailable', code)),
    })
    await send({ type: 'provider', provider: 'emby' })
    await clock.forward(60_000)
    expect(startHandoff).toHaveBeenCalledTimes(asked)
    expect([session.phone.getState().notice, error()]).toEqual([notice, line])
  },
)
