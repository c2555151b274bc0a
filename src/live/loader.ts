// One loader for every kind of source. What each kind does stands in its own file.

import { type ReadTurns, TIMER_TURNS } from '../platform/ports/readTurns'
import type { SourceHttp } from '../platform/ports/sourceHttp'
import { createDemoSourceLoader } from './demo/source'
import { loadM3u } from './m3u'
import {
  CATALOG_KINDS,
  type Catalog,
  type CatalogLoading,
  type CatchUpItem,
  type Guide,
  type NowNext,
  type SeriesDetail,
  type Source,
  SourceError,
  type TimeRange,
} from './records'
import { createSourceRequests } from './sourceHttp'
import type { GuideChannel, GuideOptions, GuideProgress } from './xmltv'
import { createXtreamClient } from './xtream/client'

/**
 * Taken from the function, so a method added there is part of the type at once.
 */
export type SourceLoader = ReturnType<typeof createSourceLoader>

/**
 * Sends each call to the client for the source's kind. The clients are made once and live as long
 * as the loader, so what a panel's login told, such as its number of connections, holds for later
 * calls on the same loader.
 */
export function createSourceLoader(http: SourceHttp, turns: ReadTurns = TIMER_TURNS) {
  const requests = createSourceRequests(http)
  const xtream = createXtreamClient(requests, turns)
  const demo = createDemoSourceLoader()

  return {
    /** How many streams the account may play at once, as far as its last login said. */
    maxConnections(source: Source): number | undefined {
      return source.kind === 'xtream' ? xtream.maxConnections(source) : undefined
    },

    async validate(source: Source): Promise<void> {
      if (source.kind === 'xtream') return xtream.validate(source)
      if (source.kind === 'demo') return demo.validate(source)
      // Reads and parses the whole playlist and drops the result, so one without channels rejects
      // here too. A media source passes without a check.
      if (source.kind === 'm3u') await loadM3u(requests, source.playlist, turns)
    },

    async loadSeries(source: Source, seriesId: string): Promise<SeriesDetail> {
      if (source.kind === 'xtream') return xtream.loadSeries(source, seriesId)
      if (source.kind === 'demo') return demo.loadSeries(source, seriesId)
      // Both m3u and media end here, and in an async method the throw becomes a rejected promise.
      throw new SourceError('parse', 'M3U Sources have no series.')
    },

    /** `onKind` takes live, vod and series in turn, and each is then empty in the answer. Demo titles always come whole. */
    async loadCatalog(source: Source, loading: CatalogLoading = {}): Promise<Catalog> {
      switch (source.kind) {
        case 'xtream':
          return xtream.loadCatalog(source, loading)
        case 'demo':
          return demo.loadCatalog(source)
        case 'media':
          return { live: [], vod: [], series: [] }
        case 'm3u': {
          const { onKind } = loading
          // A group can gain channels until the last line, so the playlist is read to its end
          // before anything is handed over. If that fails, onKind is never called.
          const catalog = await loadM3u(requests, source.playlist, turns)
          if (!onKind) return catalog
          // Each call is waited for before the next, and vod and series are handed over though
          // they are empty. If one rejects, the rest are not made and the load rejects with it.
          for (const kind of CATALOG_KINDS) await onKind(kind, catalog[kind])
          return { live: [], vod: [], series: [] }
        }
      }
    },

    /** By stream id; ids that the provider told nothing about are absent. */
    async loadNowNext(source: Source, streamIds: readonly string[]): Promise<Record<string, NowNext>> {
      if (source.kind === 'xtream') return xtream.loadNowNext(source, streamIds)
      // For m3u and media this is an empty record, given without a request.
      return source.kind === 'demo' ? demo.loadNowNext(source, streamIds) : {}
    },

    async loadCatchUp(source: Source, streamId: string): Promise<CatchUpItem[]> {
      if (source.kind === 'xtream') return xtream.loadCatchUp(source, streamId)
      return source.kind === 'demo' ? demo.loadCatchUp(source, streamId) : []
    },

    async loadGuide(
      source: Source,
      channels: readonly GuideChannel[],
      window: TimeRange,
      progress: (event: GuideProgress) => void = () => {},
      options: GuideOptions = {},
    ): Promise<Guide> {
      if (source.kind === 'xtream') return xtream.loadGuide(source, channels, window, progress, options)
      if (source.kind === 'demo') return demo.loadGuide(source, channels, window, progress)
      // An empty guide of the usual shape for m3u and media: the window comes back as it was asked
      // for, and progress is never called.
      return { fetchedAtMs: turns.now(), window, channels: new Map() }
    },
  }
}
