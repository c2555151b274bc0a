// Talks from the television to Jellyfin and Emby servers.

import { elapsed } from '../../platform/elapsed'
import type { MediaHttp } from '../../platform/ports/mediaHttp'
import type { TextPort } from '../../platform/stores/ports'
import { formQuery } from '../formQuery'
import type { MediaClient } from '../records'
import { waitByTimer } from '../request'
import { addressKeys, createJellyfinAccess } from './access'
import { createJellyfinLibraries, type JellyfinLibraries } from './libraries'
import { createJellyfinPlayback, type JellyfinPlayback } from './playback'
import { createJellyfinSignIn, type JellyfinSignIn, QUICK_PREFIX, type SignInPorts } from './signIn'

/** How the ids of its connections and sign-ins begin. */
export const JELLYFIN_PREFIXES = ['jellyfin:', 'emby:', QUICK_PREFIX]

/**
 * The waiting and the clock may be left out. The tests pass their own, to let time run without
 * real pauses.
 */
export type JellyfinSettings = { store: TextPort; http: MediaHttp } & Partial<SignInPorts>

export type JellyfinClient = JellyfinSignIn &
  JellyfinLibraries &
  JellyfinPlayback &
  Pick<MediaClient, 'watch' | 'signArtwork'>

/**
 * The settings are spread last, so a given wait or elapsed replaces the default. One given as
 * undefined would hide it too.
 */
export function createJellyfinOnDevice(settings: JellyfinSettings): JellyfinClient {
  const ports = { wait: waitByTimer, elapsed, ...settings }
  // All parts share this one access, so a sign-in is at once known to the libraries and the
  // playback.
  const access = createJellyfinAccess(ports)
  return {
    ...createJellyfinSignIn(access, ports),
    ...createJellyfinLibraries(access),
    ...createJellyfinPlayback(access),

    // These servers tell nobody by themselves.
    watch: () => () => {},

    // Reads the logins once and returns a function that needs no waiting. A server added later is
    // unknown to it until a new one is made.
    async signArtwork() {
      const { servers } = await access.logins.get()
      return url => {
        // The slash ends the match at the whole address: a server at port 80 must not have its key
        // put on an address at port 8096.
        const server = servers.find(({ baseUrl }) => url.startsWith(`${baseUrl}/`))
        if (!server || /[?&](?:api_key|ApiKey)=/.test(url)) return url
        return `${url}${url.includes('?') ? '&' : '?'}${formQuery(addressKeys(server))}`
      }
    },
  }
}
