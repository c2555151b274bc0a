// One visit to the screen that adds a media server: its state, and what runs while that state lasts.

import { createStore } from 'zustand/vanilla'
import type { createJsonLibraryChoice } from '../../household/libraryChoice'
import { serverHost } from '../jellyfin/address'
import type { MediaClient, MediaConnection, ServerChoice } from '../records'
import type { Wait } from '../request'
import { linkPlex, phoneHandoff, quickConnect } from './flows'
import {
  type AddServerEvent,
  type AddServerState,
  type AddServerWork,
  choicesOf,
  nextState,
  openedOn,
  worksOf,
} from './steps'

export type LibraryChoiceStore = Pick<ReturnType<typeof createJsonLibraryChoice>, 'load' | 'set'>

export type AddServerPorts = {
  client: MediaClient
  choice: LibraryChoiceStore
  /** A connected server whose libraries are to be chosen; without it one is added. */
  start?: MediaConnection
  onClose(): void
  /** The server's libraries are chosen. */
  onConnected(server: MediaConnection): void
  wait: Wait
  /** A clock that only grows. */
  elapsed(): number
}

/** What stands beside the text fields for whoever would rather type on a phone. */
export type PhoneLink = { url: string | null; notice: string | null }

const NO_LINK: PhoneLink = { url: null, notice: null }

export type AddServerSession = ReturnType<typeof createAddServerSession>

/**
 * Keeps two stores: `state` changes only through `send`, while `phone` is written by the handoff
 * work alone. No work runs until `open` is called.
 */
export function createAddServerSession(ports: AddServerPorts) {
  const { client, choice, start } = ports
  const state = createStore<AddServerState>()(() => openedOn(start))
  const phone = createStore<PhoneLink>()(() => NO_LINK)
  // One controller for each piece of work, under its key from `worksOf`. An entry stays after its
  // work has settled, so finished work isn't begun again while the state still has that key.
  const running = new Map<string, AbortController>()
  let isOpen = false

  function send(event: AddServerEvent): void {
    // `true` replaces the state instead of merging into it, so `nextState` has to answer a
    // complete one.
    state.setState(nextState(state.getState(), event), true)
    // Before `open` and after `end`, an event still changes the state but starts nothing.
    if (isOpen) follow()
  }

  /** Ends the work that the state no longer has, and begins what is new in it. */
  function follow(): void {
    const wanted = worksOf(state.getState())
    for (const [key, stop] of running) {
      if (wanted.has(key)) continue
      // The entry goes before the abort, because abort listeners run at once and should find the
      // map up to date.
      running.delete(key)
      stop.abort()
    }
    for (const [key, work] of wanted) {
      if (running.has(key)) continue
      const stop = new AbortController()
      // Entered before the work starts: a work runs synchronously up to its first await, and if it
      // sends an event by then, `follow` is entered again and would start it a second time.
      running.set(key, stop)
      works[work](stop.signal)
    }
  }

  /** Runs a sign-in; a failure after its end is nobody's. */
  async function unlessEnded<Answer>(
    signal: AbortSignal,
    run: () => Promise<Answer>,
    type: 'failed' | 'login-failed',
  ): Promise<Answer | null> {
    try {
      // The `await` matters. Returning the bare promise would let a rejection slip past this
      // catch.
      return await run()
    } catch (error) {
      if (!signal.aborted) send({ type, error })
      return null
    }
  }

  const works: Record<AddServerWork, (signal: AbortSignal) => Promise<void>> = {
    async plex(signal) {
      const onCode = (code: string) => send({ type: 'code', code })
      const approved = await unlessEnded(signal, () => linkPlex(client, { signal, onCode }), 'failed')
      // null means that the link was ended, or that its failure has already been sent.
      if (!approved) return
      const { id, servers } = approved
      send({ type: 'approved', id, servers })
      // Completes the link here only if there is exactly one choice. One server with two addresses
      // makes two choices, so the work stops and `pick` does the completing.
      const [only, ...others] = choicesOf(servers)
      if (!only || others.length > 0) return
      const { serverId, baseUrl } = only
      const server = await unlessEnded(signal, () => client.complete(id, { serverId, baseUrl }), 'failed')
      // `client.complete` is given no signal, so an answer that comes after the end has to be
      // dropped here.
      if (server && !signal.aborted) send({ type: 'signed-in', server })
    },

    async quick(signal) {
      const onCode = (code: string) => send({ type: 'code', code })
      const typed = typedServer()
      const server = await unlessEnded(signal, () => quickConnect(client, typed, { signal, onCode }), 'login-failed')
      if (server) send({ type: 'signed-in', server })
    },

    async handoff(signal) {
      // This is what takes the link away when the work is ended from outside: `offerLink` returns
      // on an aborted signal without calling `onLink(null)`.
      signal.addEventListener('abort', () => phone.setState(NO_LINK))
      const server = await phoneHandoff(client, {
        signal,
        wait: ports.wait,
        elapsed: ports.elapsed,
        // Without `true` this merges, so setting the url leaves the notice as it is, and the other
        // way round.
        onLink: url => phone.setState({ url }),
        onNotice: notice => phone.setState({ notice }),
        onFailed: error => send({ type: 'failed', error }),
      })
      if (server) send({ type: 'signed-in', server })
    },

    async libraries(signal) {
      const { step } = state.getState()
      if (step.kind !== 'libraries') return
      const { id } = step.server
      // Both are needed for the ticks, so a failure of either one fails the step.
      const listed = await unlessEnded(signal, () => Promise.all([client.libraries(id), choice.load()]), 'failed')
      if (!listed || signal.aborted) return
      const [libraries, chosen] = listed
      // `chosen` is left out when nothing is stored for this server, and all its libraries then
      // start ticked. A stored empty list is truthy and is still passed on.
      send({ type: 'libraries', libraries, ...(chosen[id] && { chosen: chosen[id] }) })
    },
  }

  function typedServer(): { baseUrl: string; name: string } {
    const { address } = state.getState()
    return { baseUrl: address.trim(), name: serverHost(address) ?? '' }
  }

  // Takes no signal, unlike the works: once begun, a password login or a Plex pick is reported
  // whatever step the viewer has moved to.
  async function signIn(run: () => Promise<MediaConnection>, type: 'failed' | 'login-failed'): Promise<void> {
    try {
      send({ type: 'signed-in', server: await run() })
    } catch (error) {
      send({ type, error })
    }
  }

  async function save(): Promise<void> {
    const { step, busy: wasBusy } = state.getState()
    send({ type: 'save' })
    // `wasBusy` was read before the event and catches a save already under way. The second look at
    // `busy` tells whether the state accepted this one; with nothing ticked it does not, and
    // nothing is stored.
    if (step.kind !== 'libraries' || !step.libraries || wasBusy || !state.getState().busy) return
    const { server, libraries, ticked } = step
    try {
      await choice.set(
        server.id,
        libraries.map(({ id }) => id).filter(id => ticked.includes(id)),
      )
    } catch {
      send({ type: 'save-failed' })
      return
    }
    // Reached only once the choice is stored, so a failed save leaves the visit open for another
    // try.
    ports.onConnected(server)
    if (start) ports.onClose()
    else send({ type: 'saved' })
  }

  return {
    state,
    phone,
    isEditing: start !== undefined,
    send,
    save,
    close: ports.onClose,

    /** Begins the work of the first step. */
    open(): void {
      isOpen = true
      follow()
    },

    end(): void {
      // Cleared first, so that events sent by work still winding down can't start anything new.
      isOpen = false
      for (const stop of running.values()) stop.abort()
      running.clear()
    },

    /** "Continue", or the keyboard's own button. */
    goOn(): void {
      const { busy: wasBusy } = state.getState()
      send({ type: 'continue' })
      const { step, busy, provider, username, password } = state.getState()
      // Signs in only if this very press made the state busy. It needs the look before the event
      // as well as the one after, or a second press would send the login again.
      if (step.kind !== 'password' || wasBusy || !busy) return
      // Not awaited, since `signIn` turns a rejection into an event itself.
      signIn(() => client.signIn({ provider, ...typedServer(), username: username.trim(), password }), 'login-failed')
    },

    pick({ serverId, baseUrl }: ServerChoice): void {
      const { step, busy } = state.getState()
      if (step.kind !== 'plex-pick' || busy) return
      send({ type: 'picked' })
      // `step` was read before `picked` was sent, so the link's id is at hand whatever that event
      // does to the step.
      signIn(() => client.complete(step.id, { serverId, baseUrl }), 'failed')
    },

    back(): void {
      const { step } = state.getState()
      // With `start`, Back closes from every step and drops unsaved ticks. A new server is already
      // signed in by the time its libraries show, so there Back saves the ticked ones instead of
      // undoing anything.
      if (step.kind === 'connected' || step.kind === 'choose' || start) ports.onClose()
      else if (step.kind !== 'libraries') send({ type: 'back' })
      else if (step.libraries && step.libraries.length > 0) save()
      else {
        // There is nothing to choose. The sign-in stays, and all that the server may list later will show.
        ports.onConnected(step.server)
        ports.onClose()
      }
    },
  }
}
