// Talks from the television to the Plex account service and to Plex servers.

import { elapsed } from '../../platform/elapsed'
import type { MediaHttp } from '../../platform/ports/mediaHttp'
import type { TextPort } from '../../platform/stores/ports'
import type { MediaClient } from '../records'
import { waitByTimer } from '../request'
import { createPlexAccess } from './access'
import { createPlexLibraries, type PlexLibraries } from './libraries'
import { createPlexLinking, type LinkingPorts, type PlexLinking } from './linking'
import { createPlexNotices, type OpenSocket } from './notices'
import { createPlexPlayback, type PlexPlayback } from './playback'

export type PlexSettings = {
  store: TextPort
  http: MediaHttp
  accountUrl: string
  socket: OpenSocket
} & Partial<LinkingPorts>

export type PlexClient = PlexLinking & PlexLibraries & PlexPlayback & Pick<MediaClient, 'watch' | 'signArtwork'>

export function createPlexOnDevice(settings: PlexSettings): PlexClient {
  // The settings are spread last, so a caller's clocks and wait replace the defaults, as the tests
  // do.
  const ports = { wait: waitByTimer, now: Date.now, elapsed, ...settings }
  const access = createPlexAccess(ports)
  return {
    ...createPlexLinking(access, ports),
    ...createPlexLibraries(access),
    ...createPlexNotices(access, ports.socket, ports.wait),
    ...createPlexPlayback(access),

    // Reads the logins once and returns a plain synchronous function. A server linked afterwards
    // is unknown to it until signArtwork() is called again.
    async signArtwork() {
      const { servers } = await access.logins.get()
      return url => {
        // The added slash keeps a base address ending in /den from claiming one that starts with
        // /dental.
        const server = servers.find(({ baseUrl }) => url === baseUrl || url.startsWith(`${baseUrl}/`))
        // Foreign addresses and those already signed pass through as they are, so no token reaches
        // another host and none is added twice.
        if (!server || /[?&]X-Plex-Token=/.test(url)) return url
        return `${url}${url.includes('?') ? '&' : '?'}X-Plex-Token=${encodeURIComponent(server.token)}`
      }
    },
  }
}
