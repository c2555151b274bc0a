/*
 * Offers all that the app asks of an Xtream panel: login check, catalogue, series, short guides,
 * archive and full guide. A request goes out only after a login; catalogue, series and archive log
 * in each time, while the guides do so once per login. Addresses come from one helper module and
 * bodies go to parsers, so what remains here is the order of calls and two memories, kept per
 * client: connection limits and passed logins.
 */
import type { ReadTurns } from '../../platform/ports/readTurns'
import {
  type Catalog,
  type CatalogLoading,
  type CatchUpItem,
  type Guide,
  type NowNext,
  type SeriesDetail,
  SourceError,
  type TimeRange,
} from '../records'
import { isSuccess, type SourceRequests } from '../sourceHttp'
import { type GuideChannel, type GuideOptions, type GuideProgress, guideFromXmltv } from '../xmltv'
import { apiAddress, guideAddress, loginKey, streamFolder, type XtreamSource } from './addresses'
import { loadXtreamCatalog } from './catalog'
import { catchUpFromBody, nowNextFromBody } from './listings'
import { rejected, validateXtream, type XtreamAccount } from './login'
import { seriesDetailFromInfo } from './series'

const SHORT_GUIDE_LIMIT = '8'

export function createXtreamClient(requests: SourceRequests, turns: ReadTurns) {
  // Keyed by loginKey, so a changed password starts without a limit. An account that states no
  // maximum writes nothing.
  const connections = new Map<string, number>()
  /** Logins that guides need not test again: a screen asks for short guides with every step of the focus. */
  const passed = new Set<string>()

  async function logIn(source: XtreamSource): Promise<XtreamAccount> {
    const account = await validateXtream(requests, source)
    if (account.maxConnections !== undefined) connections.set(loginKey(source), account.maxConnections)
    return account
  }

  // The key is added after the login succeeds, so a refused or failed login is tried again with
  // the next guide.
  async function logInOnce(source: XtreamSource): Promise<void> {
    const key = loginKey(source)
    if (passed.has(key)) return
    await logIn(source)
    passed.add(key)
  }

  // Drops the status, so the parsers judge by the body alone.
  const bodyOf = async (address: string) => (await requests.request(address)).body

  return {
    // Asks the panel nothing: the answer is undefined until a login through this client has stated
    // a maximum.
    maxConnections(source: XtreamSource): number | undefined {
      try {
        return connections.get(loginKey(source))
      } catch {
        // An address that is none has no account either.
        return undefined
      }
    },

    async validate(source: XtreamSource): Promise<void> {
      await logIn(source)
    },

    // The login comes first because the account's live extension becomes part of every channel
    // address.
    async loadCatalog(source: XtreamSource, loading: CatalogLoading): Promise<Catalog> {
      return loadXtreamCatalog(requests, source, await logIn(source), turns, loading)
    },

    async loadSeries(source: XtreamSource, seriesId: string): Promise<SeriesDetail> {
      await logIn(source)
      const body = await bodyOf(apiAddress(source, 'get_series_info', { series_id: seriesId }))
      return seriesDetailFromInfo(body, streamFolder(source, 'series'))
    },

    async loadNowNext(source: XtreamSource, streamIds: readonly string[]): Promise<Record<string, NowNext>> {
      // Besides sparing the login, this keeps shortGuides from an empty list, where it would throw
      // an undefined failure.
      if (streamIds.length === 0) return {}
      await logInOnce(source)
      // Promise.all keeps the order, so each body stands at the index of its stream id. One failed
      // request rejects the whole call, unlike a body that cannot be read.
      const bodies = await Promise.all(
        streamIds.map(id => bodyOf(apiAddress(source, 'get_short_epg', { stream_id: id, limit: SHORT_GUIDE_LIMIT }))),
      )
      return shortGuides(streamIds, bodies)
    },

    async loadCatchUp(source: XtreamSource, streamId: string): Promise<CatchUpItem[]> {
      await logIn(source)
      const body = await bodyOf(apiAddress(source, 'get_simple_data_table', { stream_id: streamId }))
      return catchUpFromBody(body, streamId, streamFolder(source, 'timeshift'))
    },

    async loadGuide(
      source: XtreamSource,
      channels: readonly GuideChannel[],
      window: TimeRange,
      progress: (event: GuideProgress) => void,
      options: GuideOptions,
    ): Promise<Guide> {
      await logInOnce(source)
      // Reported before the request, so that a slow panel already shows as downloading.
      progress({ phase: 'downloading' })
      return requests.requestLarge(guideAddress(source), async (status, reader) => {
        // A login that passed earlier can still be refused here, and that is told apart from other
        // failures.
        if (status === 401 || status === 403) throw rejected()
        if (!isSuccess(status)) throw new SourceError('network', 'Guide could not be loaded.')
        // Reported again now that the answer has begun, with its size if the reader knows one.
        progress(reader.size === undefined ? { phase: 'downloading' } : { phase: 'downloading', chars: reader.size })
        return guideFromXmltv(reader, channels, window, progress, options, turns)
      })
    },
  }
}

/** One channel's broken listings cost only that channel, unless no channel has better ones. */
function shortGuides(streamIds: readonly string[], bodies: readonly string[]): Record<string, NowNext> {
  const read: [string, NowNext][] = []
  let failure: unknown
  streamIds.forEach((id, index) => {
    try {
      read.push([id, nowNextFromBody(bodies[index] ?? '')])
    } catch (cause) {
      // Anything but a SourceError is not about the panel's data, so it is not swallowed.
      if (!(cause instanceof SourceError)) throw cause
      failure = cause
    }
  })
  // With three ids and one broken body the result holds two entries. With all three broken the
  // last failure is thrown.
  if (read.length === 0) throw failure
  return Object.fromEntries(read)
}
