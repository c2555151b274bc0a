// What notes and reports tell about an error or a call. Nothing here says which household it was.

import { MediaServerError } from '../media/errors'

/** By lower-camel names, with the unit as suffix. */
export type Facts = Record<string, string | number | boolean | null | undefined>

/** An error's own message stays out: it may hold an address. */
export function errorFacts(error: unknown): Facts {
  return { code: 'error', error: errorName(error) }
}

export function errorName(error: unknown): string {
  return error instanceof Error ? error.name : typeof error
}

export function mediaServerFacts(error: MediaServerError): Facts {
  const { code, kind, network, status } = error
  return { code, reason: kind, ...(network && { network }), ...(status !== undefined && { status }) }
}

export function mediaOrErrorFacts(error: unknown): Facts {
  return error instanceof MediaServerError ? mediaServerFacts(error) : errorFacts(error)
}

/** Which sort of media server a call or address is about. */
export function providerOf(args: readonly unknown[]): string | null {
  for (const text of args) {
    const provider = typeof text === 'string' && /^(?:kavri-media:\/\/)?(plex|jellyfin|emby)\b/i.exec(text)?.[1]
    if (provider) return provider.toLowerCase()
  }
  return null
}
