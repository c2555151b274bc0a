// Trailers that live on a video site: the control plane turns a video's id into an address that plays for a while.

import { parseYoutubeId } from '../live/youtubeId'
import { createDeviceGet, type DeviceGetOptions } from './deviceGet'
import { createKeptAnswers } from './keptAnswers'

const SCHEME = 'kavri-yt-trailer://'

export function youtubeTrailerUrl(idOrAddress: string): string {
  const id = parseYoutubeId(idOrAddress)
  if (!id) throw new Error('Invalid YouTube trailer id')
  return `${SCHEME}${id}`
}

/**
 * Gives null both for an address of another scheme and for one whose remainder doesn't parse as an
 * id.
 */
export function youtubeTrailerIdOf(address: string): string | null {
  return address.startsWith(SCHEME) ? (parseYoutubeId(address.slice(SCHEME.length)) ?? null) : null
}

export type TrailerResolution = { url: string; expiresAt: number; cached?: boolean }
export type TrailerResolver = { resolve(idOrAddress: string): Promise<TrailerResolution> }

const TIME_LIMIT_MS = 50_000
const DEFAULT_LIFE_MS = 600_000
/** An address about to run out would stop in the middle of the trailer. */
const MARGIN_MS = 60_000
const MOST_KEPT = 32

/**
 * `now` is split off from the device options and serves both the kept answers and the fallback
 * expiry. An answer without an expiry gets 600 s from now, less the margin of 60 s, so it is held
 * for 540 s.
 */
export function createHttpTrailerResolver(options: DeviceGetOptions & { now?(): number }): TrailerResolver {
  const { now = Date.now, ...device } = options
  const get = createDeviceGet(device)
  const answers = createKeptAnswers<TrailerResolution>({
    holdsUntil: ({ expiresAt }) => expiresAt - MARGIN_MS,
    now,
    most: MOST_KEPT,
  })

  async function ask(id: string): Promise<TrailerResolution> {
    // An empty answer means the device isn't paired, which is told apart from an answer with a
    // failing status.
    const answer = await get(`/api/trailer?v=${encodeURIComponent(id)}`, TIME_LIMIT_MS)
    if (!answer) throw new Error('Device not paired')
    if (!answer.ok) throw new Error(`Trailer lookup failed (${answer.status})`)
    const { url, expiresAt, cached } = answer.body
    // The body is unchecked JSON, so anything but an http or https address is refused before it
    // can be kept or played.
    if (typeof url !== 'string' || !/^https?:\/\//i.test(url)) throw new Error('Trailer response missing playable URL')
    return {
      url,
      expiresAt: typeof expiresAt === 'number' && Number.isFinite(expiresAt) ? expiresAt : now() + DEFAULT_LIFE_MS,
      ...(typeof cached === 'boolean' && { cached }),
    }
  }

  return {
    async resolve(idOrAddress) {
      // The parsed id is the key, so different spellings of one video share an answer.
      const id = parseYoutubeId(idOrAddress)
      if (!id) throw new Error('Invalid trailer id')
      return answers(id, () => ask(id))
    },
  }
}
