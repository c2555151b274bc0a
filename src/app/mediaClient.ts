/*
 * Builds the single MediaClient through which the app reaches media servers, by handing four
 * clients to a router: one over the control plane, one each for Plex and Jellyfin on the device,
 * and a relay. The control plane client and the relay share one address and one device identity.
 */
import { createJellyfinOnDevice } from '../media/jellyfin/client'
import { createPlexOnDevice } from '../media/plex/client'
import { createMediaServerClient } from '../media/proxy'
import type { MediaClient } from '../media/records'
import { createMediaRelay } from '../media/relay/relay'
import { routeMediaClients } from '../media/router'
import { CONTROL_PLANE_URL, PLEX_ACCOUNT_URL } from '../platform/build'
import { createMediaHttp, openServerSocket } from '../platform/ports/mediaHttp'
import { nativeRandomHex } from '../platform/ports/secretStore'
import type { TextPort } from '../platform/stores/ports'

type Ports = {
  secret(key: string): TextPort
  deviceId(): Promise<string | null>
  deviceSecret(): Promise<string>
}

/** The one way to every media server of the household. */
export function createHouseholdMediaClient({ secret, ...device }: Ports): MediaClient {
  // By its type, device holds just deviceId and deviceSecret: secret was taken out, so the stores
  // go to the Plex and Jellyfin clients alone.
  const controlPlane = { apiUrl: CONTROL_PLANE_URL, ...device }
  const http = createMediaHttp()
  return routeMediaClients(
    createMediaServerClient(controlPlane),
    createPlexOnDevice({ store: secret('media-plex'), http, socket: openServerSocket, accountUrl: PLEX_ACCOUNT_URL }),
    createJellyfinOnDevice({ store: secret('media-jellyfin'), http }),
    createMediaRelay({ ...controlPlane, random: nativeRandomHex }),
  )
}
