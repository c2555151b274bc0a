// Signs in to Jellyfin and Emby servers, by password or with a code that the viewer confirms at the server.

import { randomId } from '../../platform/randomId'
import { recordOf, wordsOf } from '../../platform/read'
import { MediaServerError } from '../errors'
import { formQuery } from '../formQuery'
import type { MediaClient, MediaConnection } from '../records'
import type { Wait } from '../request'
import { connectionIdOf, type JellyfinAccess, type JellyfinProvider, type JellyfinServer } from './access'
import { serverAddress } from './address'

/**
 * Keeps the ids of unfinished sign-ins apart from those of connections, which begin with the
 * provider.
 */
export const QUICK_PREFIX = 'jellyfin-quick:'

/**
 * Counted on the client's clock. With a pause of 3,000 ms between polls, a code is asked about 200
 * times at most.
 */
const CODE_LIFETIME_MS = 600_000
const POLL_PAUSE_MS = 3000

/** Every media server has a way to sign in: what doesn't know it is none. */
const NO_SERVER = { missing: 'invalid-provider-response' }
/**
 * While a code is in use the server is known to have the service, so a missing answer means that
 * the code is gone, not that the address is wrong.
 */
const CODE_FORGOTTEN = { missing: 'authorization-expired' }

/**
 * The end is a reading of elapsed, not a date. The secret is what the server is asked with; the
 * viewer's code is not kept.
 */
type QuickConnect = { baseUrl: string; name: string; secret: string; until: number; isApproved: boolean }

export type JellyfinSignIn = Pick<
  MediaClient,
  'connections' | 'signIn' | 'startQuickConnect' | 'waitForApproval' | 'complete' | 'disconnect'
>

export type SignInPorts = { wait: Wait; elapsed(): number }

export function createJellyfinSignIn(access: JellyfinAccess, { wait, elapsed }: SignInPorts): JellyfinSignIn {
  const { requests, headers, logins } = access
  // Lives in memory only: after a restart a code that was begun can no longer be completed.
  const pending = new Map<string, QuickConnect>()

  // The last step of both ways to sign in. It turns the server's answer into a stored login and
  // gives back the public part of it.
  async function keep(
    provider: JellyfinProvider,
    baseUrl: string,
    name: string,
    answer: unknown,
  ): Promise<MediaConnection> {
    const { AccessToken, User, ServerId } = recordOf(answer)
    const user = recordOf(User)
    const token = wordsOf(AccessToken)
    const userId = wordsOf(user.Id)
    // The server's id may stand in the answer or only with its user, and either will do.
    const id = wordsOf(ServerId) ?? wordsOf(user.ServerId)
    // Checked before anything is stored, so an incomplete answer leaves the earlier logins as they
    // were.
    if (!token || !userId || !id) throw new MediaServerError('unavailable', 'invalid-provider-response')
    const server: JellyfinServer = { provider, id, name, baseUrl, userId, token }
    // The new login replaces one with the same connection id and goes to the end of the list. The
    // user is no part of that id, so another user at the same server takes the place of the first.
    // The device id is passed on unchanged.
    await logins.change(({ deviceId, servers }) => ({
      deviceId,
      servers: [...servers.filter(other => connectionIdOf(other) !== connectionIdOf(server)), server],
    }))
    return connectionOf(server)
  }

  async function initiate(baseUrl: string): Promise<unknown> {
    const url = `${baseUrl}/QuickConnect/Initiate`
    const call = { ...NO_SERVER, headers: await headers('jellyfin') }
    try {
      // The await is needed: without it a refused request would leave the function before the
      // catch could see it.
      return await requests.read(url, { ...call, method: 'POST' })
    } catch (error) {
      // Servers before version 10.9 start it with a GET.
      if (error instanceof MediaServerError && error.status === 405) return requests.read(url, call)
      throw error
    }
  }

  return {
    async connections() {
      return (await logins.get()).servers.map(connectionOf)
    },

    async signIn({ provider, name, baseUrl, username, password }) {
      // Checked first, so that an unusable address fails without a request.
      const address = checkedAddress(baseUrl)
      const body = { Username: username, Pw: password }
      const call = { ...NO_SERVER, method: 'POST' as const, headers: await headers(provider), body }
      return keep(provider, address, name, await requests.read(`${address}/Users/AuthenticateByName`, call))
    },

    async startQuickConnect({ baseUrl, name }) {
      const address = checkedAddress(baseUrl)
      const answer = recordOf(await initiate(address))
      const secret = wordsOf(answer.Secret)
      const code = wordsOf(answer.Code)
      if (!secret || !code) throw new MediaServerError('unavailable', 'invalid-provider-response')
      const id = QUICK_PREFIX + randomId('kavri')
      // The time runs from the moment the server has answered, not from the viewer's request.
      const until = elapsed() + CODE_LIFETIME_MS
      pending.set(id, { baseUrl: address, name, secret, until, isApproved: false })
      return { id, code }
    },

    // Polls until the server reports approval, the time is up or the signal is aborted. It signs
    // nobody in: complete does that with the same id.
    async waitForApproval(id, signal) {
      const request = pending.get(id)
      if (!request) throw new MediaServerError('unavailable', 'authorization-expired')
      const url = `${request.baseUrl}/QuickConnect/Connect?${formQuery({ secret: request.secret })}`
      // The question comes before the pause, so a code already confirmed returns at once.
      while (elapsed() < request.until) {
        const answer = recordOf(await requests.read(url, { ...CODE_FORGOTTEN, headers: await headers('jellyfin') }))
        if (answer.Authenticated === true) {
          // The mark stays with the pending sign-in, and complete accepts nothing without it.
          request.isApproved = true
          return { servers: [] }
        }
        await wait(POLL_PAUSE_MS)
        // An abort is noticed when the pause is over, not during it. The pending entry stays, so
        // the same id can be waited for again while its time lasts.
        if (signal?.aborted) throw new MediaServerError('unavailable', 'stopped')
      }
      pending.delete(id)
      throw new MediaServerError('unavailable', 'authorization-expired')
    },

    async complete(id) {
      const request = pending.get(id)
      // An unknown id and one that isn't approved yet give the same error, but the latter stays
      // pending.
      if (!request?.isApproved) throw new MediaServerError('unavailable', 'authorization-expired')
      const { baseUrl, name, secret } = request
      const answer = await requests.read(`${baseUrl}/Users/AuthenticateWithQuickConnect`, {
        ...CODE_FORGOTTEN,
        method: 'POST',
        headers: await headers('jellyfin'),
        body: { Secret: secret },
      })
      // Dropped only once the server has answered, so that a failed request can be tried again
      // with the same id.
      pending.delete(id)
      return keep('jellyfin', baseUrl, name, answer)
    },

    async disconnect(connectionId) {
      // Read before the list is changed, because the sign-out below still needs the login. An
      // unknown id fails here.
      const server = await access.server(connectionId)
      // Forgetting comes before the sign-out, so the connection is gone from the list even while a
      // silent server is being waited for.
      await logins.change(({ deviceId, servers }) => ({
        deviceId,
        servers: servers.filter(other => connectionIdOf(other) !== connectionId),
      }))
      // The server may be long gone, which must not keep it in the list.
      await access.tell(server, '/Sessions/Logout', {}).catch(() => {})
    },
  }
}

/**
 * Gives the address in its tidied form, which is also the one that gets stored.
 */
function checkedAddress(text: string): string {
  const address = serverAddress(text)
  if (!address) throw new MediaServerError('unavailable', 'invalid-server-url')
  return address
}

/**
 * What the rest of the app gets to see of a login: the token, the user's id and the address stay
 * behind.
 */
const connectionOf = (server: JellyfinServer): MediaConnection => ({
  id: connectionIdOf(server),
  provider: server.provider,
  name: server.name,
  serverId: server.id,
})
