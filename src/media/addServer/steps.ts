// The way through adding a media server: which step follows which event, and what each step has under way.

import { MediaServerError, mediaErrorLine } from '../errors'
import { serverHost } from '../jellyfin/address'
import type { ApprovedServer, MediaConnection, MediaLibrary, ServerChoice } from '../records'

export type LoginProvider = 'jellyfin' | 'emby'

/** One address of a Plex server. */
export type PlexChoice = ServerChoice & { name: string }

export type AddServerStep =
  /** `provider` is the one that has the focus. */
  | { kind: 'choose'; provider: 'plex' | LoginProvider }
  | { kind: 'plex'; code: string | null }
  | { kind: 'plex-pick'; id: string; choices: PlexChoice[] }
  | { kind: 'address' }
  | { kind: 'method' }
  | { kind: 'quick'; code: string | null }
  | { kind: 'username' }
  | { kind: 'password' }
  /** `libraries` is null while they load, and after that has failed. */
  | { kind: 'libraries'; server: MediaConnection; libraries: MediaLibrary[] | null; ticked: readonly string[] }
  | { kind: 'connected'; server: MediaConnection }

export type StepKind = AddServerStep['kind']

export type AddServerState = {
  step: AddServerStep
  error: string | null
  /** A sign-in or a save is under way. */
  busy: boolean
  provider: LoginProvider
  address: string
  username: string
  password: string
  /** Raised by "Try again", which starts the step's work anew. */
  attempt: number
}

export type AddServerEvent =
  | { type: 'provider'; provider: 'plex' | LoginProvider }
  | { type: 'method'; method: 'quick' | 'username' }
  | { type: 'typed'; text: string }
  /** "Continue" under a text field. */
  | { type: 'continue' }
  | { type: 'code'; code: string }
  | { type: 'approved'; id: string; servers: ApprovedServer[] }
  | { type: 'picked' }
  | { type: 'signed-in'; server: MediaConnection }
  | { type: 'failed'; error: unknown }
  | { type: 'login-failed'; error: unknown }
  | { type: 'libraries'; libraries: MediaLibrary[]; chosen?: readonly string[] }
  | { type: 'toggle'; id: string }
  | { type: 'save' }
  | { type: 'saved' }
  | { type: 'save-failed' }
  | { type: 'retry' }
  | { type: 'back' }

const NO_ADDRESS = 'http://'

const LINES = {
  noPlexServer: 'Plex found no server with a public https:// address. Turn on Remote Access in Plex, then start again.',
  address: 'Enter the server’s full address, like http://192.168.1.20:8096.',
  username: 'Enter the username you use for this server.',
  libraries: 'Pick at least one library.',
  save: 'Couldn’t save your choice. Try again.',
}

/** Failures that only another address can mend. */
const ADDRESS_ERROR_CODES = [
  'invalid-server-url',
  'server-address-forbidden',
  'server-unavailable',
  'invalid-provider-response',
  'provider-response-too-large',
]

/** With a connected server, only its libraries are chosen. */
export function openedOn(start?: MediaConnection): AddServerState {
  return {
    step: start ? librariesOf(start) : { kind: 'choose', provider: 'plex' },
    error: null,
    busy: false,
    provider: 'jellyfin',
    address: NO_ADDRESS,
    username: '',
    password: '',
    attempt: 0,
  }
}

export function nextState(state: AddServerState, event: AddServerEvent): AddServerState {
  const { step, busy } = state
  switch (event.type) {
    case 'provider':
      return event.provider === 'plex'
        ? at(state, { kind: 'plex', code: null })
        : at({ ...openedOn(), provider: event.provider, attempt: state.attempt }, { kind: 'address' })

    case 'method':
      return at(state, event.method === 'quick' ? { kind: 'quick', code: null } : { kind: 'username' })

    case 'typed':
      return { ...state, error: null, [fieldOf(step.kind)]: event.text }

    case 'continue':
      return busy ? state : continued(state)

    case 'code':
      return step.kind === 'plex' || step.kind === 'quick' ? { ...state, step: { ...step, code: event.code } } : state

    case 'approved': {
      const choices = choicesOf(event.servers)
      if (choices.length === 0) return { ...state, error: LINES.noPlexServer }
      return choices.length === 1 ? state : at(state, { kind: 'plex-pick', id: event.id, choices })
    }

    case 'picked':
      return { ...state, error: null, busy: true }

    case 'signed-in':
      return at({ ...state, busy: false }, librariesOf(event.server))

    case 'failed':
      return { ...state, busy: false, error: mediaErrorLine(event.error) }

    case 'login-failed': {
      const { error } = event
      const isAddress = error instanceof MediaServerError && ADDRESS_ERROR_CODES.includes(error.code)
      return {
        ...state,
        busy: false,
        step: isAddress ? { kind: 'address' } : step,
        error: mediaErrorLine(error),
      }
    }

    case 'libraries': {
      if (step.kind !== 'libraries') return state
      const libraries = event.libraries.filter(({ kind }) => kind !== 'other')
      const ids = libraries.map(({ id }) => id)
      const { chosen } = event
      return { ...state, step: { ...step, libraries, ticked: chosen ? ids.filter(id => chosen.includes(id)) : ids } }
    }

    case 'toggle': {
      if (step.kind !== 'libraries') return state
      const { ticked } = step
      const isTicked = ticked.includes(event.id)
      const next = isTicked ? ticked.filter(id => id !== event.id) : [...ticked, event.id]
      return { ...state, error: null, step: { ...step, ticked: next } }
    }

    case 'save':
      if (step.kind !== 'libraries' || !step.libraries || busy) return state
      return step.ticked.length === 0 ? { ...state, error: LINES.libraries } : { ...state, busy: true }

    case 'saved':
      return step.kind === 'libraries'
        ? at({ ...state, busy: false }, { kind: 'connected', server: step.server })
        : { ...state, busy: false }

    case 'save-failed':
      return { ...state, busy: false, error: LINES.save }

    case 'retry': {
      const anew = step.kind === 'plex' || step.kind === 'quick' ? { ...step, code: null } : step
      return { ...at(state, anew), attempt: state.attempt + 1 }
    }

    case 'back':
      // A sign-in under way goes on, and still counts when it succeeds.
      return at({ ...state, busy: false }, stepBefore(state))
  }
}

export function choicesOf(servers: readonly ApprovedServer[]): PlexChoice[] {
  return servers.flatMap(({ id, name, baseUrls }) => baseUrls.map(baseUrl => ({ serverId: id, name, baseUrl })))
}

function at(state: AddServerState, step: AddServerStep): AddServerState {
  return { ...state, step, error: null }
}

function librariesOf(server: MediaConnection): AddServerStep {
  return { kind: 'libraries', server, libraries: null, ticked: [] }
}

function continued(state: AddServerState): AddServerState {
  const { step, provider, address, username } = state
  switch (step.kind) {
    case 'address':
      if (serverHost(address) === null) return { ...state, error: LINES.address }
      return at(state, { kind: provider === 'jellyfin' ? 'method' : 'username' })
    case 'username':
      return username.trim() === '' ? { ...state, error: LINES.username } : at(state, { kind: 'password' })
    case 'password':
      return { ...state, error: null, busy: true }
    default:
      return state
  }
}

export function fieldOf(kind: StepKind): 'address' | 'username' | 'password' {
  return kind === 'address' || kind === 'username' ? kind : 'password'
}

function stepBefore({ step, provider }: AddServerState): AddServerStep {
  switch (step.kind) {
    case 'plex':
    case 'plex-pick':
      return { kind: 'choose', provider: 'plex' }
    case 'address':
      return { kind: 'choose', provider }
    case 'method':
      return { kind: 'address' }
    case 'quick':
      return { kind: 'method' }
    case 'username':
      return { kind: provider === 'jellyfin' ? 'method' : 'address' }
    case 'password':
      return { kind: 'username' }
    default:
      return step
  }
}

export type AddServerWork = 'plex' | 'quick' | 'handoff' | 'libraries'

const HANDOFF_STEPS: readonly StepKind[] = ['address', 'method', 'quick', 'username', 'password']

/** What goes on while the state is this, each with a key: another key has the same work start anew. */
export function worksOf({ step, attempt }: AddServerState): Map<string, AddServerWork> {
  const works = new Map<string, AddServerWork>()
  if (step.kind === 'plex' || step.kind === 'quick') works.set(`${step.kind} ${attempt}`, step.kind)
  if (step.kind === 'libraries') works.set(`libraries ${step.server.id} ${attempt}`, 'libraries')
  // One link for the phone, however far the viewer has typed meanwhile.
  if (HANDOFF_STEPS.includes(step.kind)) works.set('handoff', 'handoff')
  return works
}
