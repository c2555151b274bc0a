// One media client for the whole app. The beginning of a connection's id tells who talks to its server.

import { MediaServerError } from './errors'
import { JELLYFIN_PREFIXES, type JellyfinClient } from './jellyfin/client'
import { PLEX_LINK_PREFIX, PLEX_PREFIX } from './plex/access'
import type { PlexClient } from './plex/client'
import type { MediaClient } from './records'
import { handoffThrough, type MediaRelay } from './relay/relay'

/**
 * Builds one client out of three. Calls about a connection are routed by its id, those about a
 * sign-in by a rule of their own, and some belong to a fixed client. Without a relay the handoff
 * methods still exist, but starting or waiting rejects.
 */
export function routeMediaClients(
  proxy: MediaClient,
  plex: PlexClient,
  jellyfin: JellyfinClient,
  relay?: MediaRelay,
): MediaClient {
  // The proxy takes whatever neither of the others claims, for example proxy-plex:1, which
  // contains plex but doesn't begin with it.
  const clientOf = (id: string) => (isPlex(id) ? plex : isJellyfin(id) ? jellyfin : proxy)
  // A sign-in is never the proxy's: an id that isn't jellyfin's goes to plex, so "anything" ends
  // there.
  const signInClientOf = (id: string) => (isJellyfin(id) ? jellyfin : plex)

  return {
    async connections() {
      // Both are asked at the same time, and one failure rejects the whole call, so a caller never
      // takes half a list for a complete one.
      const [one, other] = await Promise.all([plex.connections(), jellyfin.connections()])
      return [...one, ...other]
    },
    libraries: id => clientOf(id).libraries(id),
    items: (id, ...rest) => clientOf(id).items(id, ...rest),
    changes: (id, ...rest) => clientOf(id).changes(id, ...rest),
    // A client without ids and one that answers undefined both come out as null, so callers have a
    // single case to handle.
    ids: async (id, ...rest) => (await clientOf(id).ids?.(id, ...rest)) ?? null,
    watch(listener) {
      // The listener is registered with plex and jellyfin, not with the proxy, and the function
      // returned ends both registrations.
      const stops = [plex.watch(listener), jellyfin.watch(listener)]
      return () => {
        for (const stop of stops) stop()
      }
    },
    recent: (id, ...rest) => clientOf(id).recent(id, ...rest),
    children: (id, ...rest) => clientOf(id).children(id, ...rest),
    episodes: (id, ...rest) => clientOf(id).episodes(id, ...rest),
    continueWatching: id => clientOf(id).continueWatching(id),
    playback: (id, ...rest) => clientOf(id).playback(id, ...rest),
    report: (id, ...rest) => clientOf(id).report(id, ...rest),
    async keepAlive(id, itemId) {
      // For other connections this resolves without doing anything, so callers needn't check the
      // provider first.
      if (isPlex(id)) await plex.keepAlive(id, itemId)
    },
    setWatched: (id, ...rest) => clientOf(id).setWatched(id, ...rest),
    trailer: (id, ...rest) => clientOf(id).trailer(id, ...rest),
    async previewFrames(id, itemId) {
      return (await clientOf(id).previewFrames?.(id, itemId)) ?? null
    },
    imageHeaders: () => proxy.imageHeaders(),
    async signArtwork() {
      const [signPlex, signJellyfin] = await Promise.all([plex.signArtwork(), jellyfin.signArtwork()])
      // An address carries no connection id to choose by, so it passes through both signers,
      // jellyfin's receiving what plex's returned.
      return url => signJellyfin(signPlex(url))
    },
    startPlexLink: () => plex.startPlexLink(),
    waitForApproval: (id, signal) => signInClientOf(id).waitForApproval(id, signal),
    complete: (id, choice) => signInClientOf(id).complete(id, choice),
    startQuickConnect: server => jellyfin.startQuickConnect(server),
    signIn: login => jellyfin.signIn(login),
    disconnect: id => clientOf(id).disconnect(id),
    ...(relay ? handoffThrough(relay, login => jellyfin.signIn(login)) : WITHOUT_RELAY),
  }
}

/**
 * Matching is by the beginning only. A link that is still being approved counts as plex as well.
 */
const isPlex = (id: string) => id.startsWith(PLEX_PREFIX) || id.startsWith(PLEX_LINK_PREFIX)
const isJellyfin = (id: string) => JELLYFIN_PREFIXES.some(prefix => id.startsWith(prefix))

/**
 * Being async, it rejects rather than throws, so callers handle it like any failed request.
 */
const noRelay = async () => {
  throw new MediaServerError('unavailable', 'handoff-unavailable')
}

const WITHOUT_RELAY: Pick<MediaClient, 'startHandoff' | 'waitForHandoff' | 'cancelHandoff'> = {
  startHandoff: noRelay,
  waitForHandoff: noRelay,
  // Does nothing instead of failing, so cleaning up after a handoff that never started is
  // harmless.
  cancelHandoff() {},
}
