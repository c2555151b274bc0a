// The one error of every media-server operation, with the sentence that the viewer reads.

import { deviceWords } from '../household/deviceWords'

/** "reconnect" and "gone" end a connection or title, "unplayable" a title on this TV; "unavailable" may pass. */
export type MediaServerErrorKind = 'reconnect' | 'gone' | 'unplayable' | 'unavailable'

export type MediaServerErrorFacts = {
  /** Only when the request got no answer. */
  network?: 'timeout' | 'dropped'
  /** The HTTP status, only when the server answered. */
  status?: number
}

const MESSAGES = {
  'invalid-server-url': 'Enter the server’s full address, like http://192.168.1.20:8096.',
  'server-address-forbidden':
    'Use your server’s public https:// address. A home-network address (like 192.168…) can’t be reached yet.',
  'invalid-server-selection': 'That server address changed. Start again.',
  'server-identity-mismatch': 'That address answered as a different server. Pick another address.',
  'authorization-expired': 'The code ran out of time. Start again.',
  'authorization-limit': 'Too many sign-ins are waiting. Try again in a few minutes.',
  'connection-limit': 'You can connect up to ten media servers. Disconnect one first.',
  'provider-auth-required': 'The server didn’t accept that login. Check it and try again.',
  'server-unavailable': 'The server didn’t answer. Check that it’s on and reachable from the internet.',
  'invalid-provider-response': 'The server sent something unexpected. Check the address.',
  'provider-response-too-large': 'The server sent something unexpected. Check the address.',
  'slow-down': 'Too many tries. Wait a minute and try again.',
  unauthenticated: 'Add this TV to your account on the site, then try again.',
  network: 'Couldn’t reach Kavri. Check the TV’s connection and try again.',
  'plex-unavailable': 'Couldn’t reach Plex. Check the TV’s connection and try again.',
  'provider-not-found': 'That title isn’t on the server any more.',
  'direct-play-unavailable': 'This title can’t play directly on this TV.',
  stopped: 'Waiting stopped.',
  'media-unavailable': 'Kavri can’t add media servers right now. Try again in a few minutes.',
  'handoff-unreadable': 'The TV couldn’t read what your phone sent. Scan the new code and try again.',
  'handoff-unavailable': 'Couldn’t get a code for your phone. Type it here with the remote, or try again in a minute.',
  'handoff-no-account': 'To finish on your phone, add this TV to your account first. Or type it here with the remote.',
}

export class MediaServerError extends Error {
  override readonly name = 'MediaServerError'
  readonly kind: MediaServerErrorKind
  /** What failed, more finely than `kind`; most codes have a message of their own. */
  readonly code: string
  readonly retryAfterMs?: number
  readonly network?: 'timeout' | 'dropped'
  readonly status?: number

  constructor(kind: MediaServerErrorKind, code: string, retryAfterMs?: number, facts: MediaServerErrorFacts = {}) {
    super(messageOf(code))
    this.kind = kind
    this.code = code
    // Reports list an error's own fields, so what is unknown leaves none behind.
    if (retryAfterMs !== undefined) this.retryAfterMs = retryAfterMs
    if (facts.network !== undefined) this.network = facts.network
    if (facts.status !== undefined) this.status = facts.status
  }
}

function messageOf(code: string): string {
  return Object.hasOwn(MESSAGES, code) ? MESSAGES[code as keyof typeof MESSAGES] : 'Something went wrong. Try again.'
}

/** The catalogue database failed under the media libraries. It ends a whole load, whichever server was being read. */
export class MediaStoreError extends Error {
  override readonly name = 'MediaStoreError'
  readonly reason: unknown

  constructor(reason: unknown) {
    super('media store failed')
    this.reason = reason
  }
}

/** How a failure is told to the viewer: what no media client raised may pass. */
export function failureKindOf(error: unknown): MediaServerErrorKind {
  return error instanceof MediaServerError ? error.kind : 'unavailable'
}

/** Why something about a media server did not work. */
export function mediaErrorLine(error: unknown): string {
  return error instanceof MediaServerError ? deviceWords.mediaServerMessage(error) : 'Something went wrong. Try again.'
}
