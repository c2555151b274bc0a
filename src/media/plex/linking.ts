// Links a Plex account: the viewer types a code at Plex, which then names the account's servers and what opens them.

import { isPresent, keyOf, numberOf, recordOf, recordsOf, textOf } from '../../platform/read'
import { MediaServerError } from '../errors'
import { formQuery } from '../formQuery'
import type { ApprovedServer, MediaClient } from '../records'
import type { MediaCall, Wait } from '../request'
import { connectionIdOf, PLEX_LINK_PREFIX, type PlexAccess, type PlexServer } from './access'

const PROBE_LIMIT_MS = 4000
const POLL_PAUSE_MS = 3000
const CODE_LIFETIME_S = 900
const ACCOUNT_FAILURE = 'plex-unavailable'

type FoundServer = ApprovedServer & { token: string }
/**
 * `until` is measured on elapsed() and must not be compared with now(). `servers` is filled in
 * once the code is approved, and complete() can choose only from it.
 */
type PendingLink = { pinId: string; code: string; until: number; servers?: FoundServer[] }

export type PlexLinking = Pick<
  MediaClient,
  'connections' | 'startPlexLink' | 'waitForApproval' | 'complete' | 'disconnect'
>

export type LinkingPorts = {
  /** Where the Plex account service answers. */
  accountUrl: string
  wait: Wait
  now(): number
  elapsed(): number
}

export function createPlexLinking(access: PlexAccess, { accountUrl, wait, now, elapsed }: LinkingPorts): PlexLinking {
  const { requests, headers, logins } = access
  // Held in memory only: after a restart an unfinished link is unknown, and the viewer needs a new
  // code.
  const pending = new Map<string, PendingLink>()

  // The token is taken out of the options and sent as a header. Headers and failure code come
  // last, so a caller can't replace them.
  const askAccount = async (path: string, { token, ...call }: Partial<MediaCall> & { token?: string } = {}) =>
    requests.read(accountUrl + path, { ...call, headers: await headers(token), failure: ACCOUNT_FAILURE })

  async function serversOf(accountToken: string): Promise<FoundServer[]> {
    const resources = recordsOf(
      await askAccount('/api/v2/resources?includeHttps=1&includeRelay=1', { token: accountToken }),
    )
    const found = await Promise.all(
      resources.map(async resource => {
        const id = textOf(resource.clientIdentifier)
        const token = textOf(resource.accessToken)
        const addresses = rankedAddresses(resource.connections)
        // Plex lists what a device provides with commas between. Splitting finds the whole word,
        // so players and other devices of the account are passed over.
        const isServer = textOf(resource.provides)?.split(',').includes('server')
        if (!isServer || !id || !token || addresses.length === 0) return undefined
        return { id, name: textOf(resource.name) ?? id, baseUrls: await reachable(addresses, token), token }
      }),
    )
    return found.filter(isPresent)
  }

  /** The best address that answers. With none, the viewer picks: the server may only be asleep. */
  async function reachable(addresses: string[], token: string): Promise<string[]> {
    const call = { headers: await headers(token), limitMs: PROBE_LIMIT_MS, again: false }
    // All addresses are tried at once, and a failed probe becomes false, so one dead address can't
    // sink the rest. The whole check lasts as long as its slowest probe.
    const answers = await Promise.all(
      addresses.map(address =>
        requests.read(`${address}/identity`, call).then(
          () => true,
          () => false,
        ),
      ),
    )
    // Rank decides, not speed: if home fails and both the outside address and the relay answer,
    // the outside one is taken even if the relay was quicker.
    const best = addresses.find((_, index) => answers[index])
    return best ? [best] : addresses
  }

  return {
    async connections() {
      return (await logins.get()).servers.map(connectionOf)
    },

    async startPlexLink() {
      const pin = recordOf(await askAccount('/api/v2/pins', { method: 'POST' }))
      const pinId = keyOf(pin.id)
      const code = textOf(pin.code)
      if (!pinId || !code) throw new MediaServerError('unavailable', 'invalid-provider-response')
      // Plex gives seconds. Without a figure, 900 of them make 900,000 ms.
      const lifetimeMs = (numberOf(pin.expiresIn) ?? CODE_LIFETIME_S) * 1000
      const id = PLEX_LINK_PREFIX + pinId
      pending.set(id, { pinId, code, until: elapsed() + lifetimeMs })
      // The caller gets a time of day to show, while the polling loop goes by the elapsed time
      // kept above.
      return { id, code, expiresAt: now() + lifetimeMs }
    },

    // Works only for a link begun by this client and not yet completed or run out; any other id
    // fails as expired without a request.
    async waitForApproval(id, signal) {
      const link = pending.get(id)
      if (!link) throw new MediaServerError('unavailable', 'authorization-expired')
      const path = `/api/v2/pins/${encodeURIComponent(link.pinId)}?${formQuery({ code: link.code })}`
      // Asks first and pauses afterwards, so a code typed beforehand is found at once. With 900 s
      // and a pause of 3 s there are at most 300 asks.
      while (elapsed() < link.until) {
        const accountToken = textOf(recordOf(await askAccount(path, { missing: 'authorization-expired' })).authToken)
        if (accountToken) {
          link.servers = await serversOf(accountToken)
          // Tokens stay behind in the pending link, which is kept because complete() needs them.
          return { servers: link.servers.map(({ token: _, ...server }) => server) }
        }
        await wait(POLL_PAUSE_MS)
        // Looked at only after a pause, so even a signal aborted beforehand lets one request go
        // out. The link remains pending and can be awaited again.
        if (signal?.aborted) throw new MediaServerError('unavailable', 'stopped')
      }
      pending.delete(id)
      throw new MediaServerError('unavailable', 'authorization-expired')
    },

    async complete(id, choice) {
      const found = pending
        .get(id)
        ?.servers?.find(server => server.id === choice?.serverId && server.baseUrls.includes(choice.baseUrl))
      if (!found || !choice) throw new MediaServerError('unavailable', 'invalid-server-selection')
      const server: PlexServer = { id: found.id, name: found.name, baseUrl: choice.baseUrl, token: found.token }
      await logins.change(({ clientId, servers }) => ({
        clientId,
        servers: [...servers.filter(other => other.id !== server.id), server],
      }))
      // Dropped only after the logins are changed: if that fails, the viewer can choose again
      // without a new code.
      pending.delete(id)
      return connectionOf(server)
    },

    async disconnect(connectionId) {
      await logins.change(({ clientId, servers }) => ({
        clientId,
        servers: servers.filter(server => connectionIdOf(server) !== connectionId),
      }))
    },
  }
}

const connectionOf = (server: PlexServer) => ({
  id: connectionIdOf(server),
  provider: 'plex',
  name: server.name,
  serverId: server.id,
})

/** Addresses at home first, then from outside, then through Plex's relay, which is slow. */
export function rankedAddresses(connections: unknown): string[] {
  // Relay is checked before local, so an address flagged as both still ranks last. Sorting is
  // stable and keeps Plex's order among equals.
  const rank = ({ local, relay }: Record<string, unknown>) => (relay === true ? 2 : local === true ? 0 : 1)
  const addresses = recordsOf(connections)
    // Tokens travel in the addresses of pictures and films.
    .filter(({ uri }) => textOf(uri)?.startsWith('https://'))
    .sort((a, b) => rank(a) - rank(b))
    .map(({ uri }) => String(uri).replace(/\/+$/, ''))
  return [...new Set(addresses)]
}
