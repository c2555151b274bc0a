// The source behind demo mode: invented channels, films and series that need no provider and no network.

import type {
  Catalog,
  CatchUpItem,
  Category,
  Guide,
  NowNext,
  Playable,
  Season,
  SeriesDetail,
  SeriesItem,
  Source,
  TimeRange,
  TitleFacts,
} from '../records'
import { demoBackdropUri, demoChannelUrl, demoEpisodeUrl, demoMovieUrl, demoPosterUri } from './address'
import { CHANNEL_CATEGORIES, CHANNELS, demoProgrammes } from './channels'
import {
  type DemoFilm,
  type DemoSeries,
  demoEpisodeName,
  demoSlug,
  MOVIE_CATEGORIES,
  MOVIES,
  SERIES,
  SERIES_CATEGORIES,
} from './titles'

/**
 * The kind is all there is to it: the loader's methods take a source but do not read it.
 */
export const DEMO_SOURCE: Source = { kind: 'demo' }

type GuideStep = { phase: 'downloading' } | { phase: 'reading'; fraction: number }

const HOUR_MS = 3_600_000

/**
 * The clock can be replaced to hold the time still. The catalogue is kept per loader, so a second
 * loader answers with a different object.
 */
export function createDemoSourceLoader(clock: () => number = Date.now) {
  // One object for good: a reload that answers the same catalogue counts as no change.
  let catalog: Catalog | undefined
  return {
    async validate(_source: Source): Promise<void> {},

    async loadCatalog(_source: Source): Promise<Catalog> {
      // Nothing is awaited between the check and the assignment, so calls made at the same time
      // still share one catalogue.
      catalog ??= demoCatalog()
      return catalog
    },

    async loadSeries(_source: Source, seriesId: string): Promise<SeriesDetail> {
      const series = SERIES.find(({ name }) => demoSlug(name) === seriesId)
      // An unknown id does not reject: it answers with the id as the name and no seasons.
      return series ? { name: series.name, seasons: seasonsOf(series) } : { name: seriesId, seasons: [] }
    },

    async loadNowNext(_source: Source, streamIds: readonly string[]): Promise<Record<string, NowNext>> {
      // Read once, so that the channels of one answer agree on the moment.
      const now = clock()
      // Unknown ids are left out of the answer altogether, so callers have to expect missing keys.
      const known = streamIds.flatMap(id => {
        const channel = channelOf(id)
        return channel === null ? [] : [[id, nowNext(channel, now)] as const]
      })
      return Object.fromEntries(known)
    },

    async loadCatchUp(_source: Source, _streamId: string): Promise<CatchUpItem[]> {
      return []
    },

    async loadGuide(
      _source: Source,
      channels: readonly { id?: string }[],
      window: TimeRange,
      progress?: (step: GuideStep) => void,
    ): Promise<Guide> {
      // The guide is made in one go between the two reports, so the fraction jumps straight to 1.
      progress?.({ phase: 'downloading' })
      const guide: Guide = { fetchedAtMs: clock(), window, channels: new Map() }
      for (const { id } of channels) {
        const channel = channelOf(id)
        // Kept under the id as the caller wrote it, not under the number made from it. Entries
        // without an id or with an unknown one are skipped.
        if (id !== undefined && channel !== null) guide.channels.set(id, demoProgrammes(channel, window))
      }
      progress?.({ phase: 'reading', fraction: 1 })
      return guide
    },
  }
}

/**
 * The empty id is turned away first, as Number('') is 0 and would pass for the first channel. Text
 * such as 'x' becomes NaN, which has no place in the list.
 */
function channelOf(id: string | undefined): number | null {
  if (!id) return null
  const channel = Number(id)
  return CHANNELS[channel] ? channel : null
}

function nowNext(channel: number, now: number): NowNext {
  // At 12:10 this reaches from 09:10 to 00:10. A programme begun before that has its start cut to
  // 09:10 but is still found as the current one.
  const programmes = demoProgrammes(channel, { fromMs: now - 3 * HOUR_MS, toMs: now + 12 * HOUR_MS })
  // The end is exclusive, so at the moment of a change just the new programme matches.
  const current = programmes.findIndex(({ startMs, endMs }) => startMs <= now && now < endMs)
  return {
    now: programmes[current]?.title ?? null,
    next: programmes[current + 1]?.title ?? null,
    programmes,
  }
}

function demoCatalog(): Catalog {
  // The id is the place in CHANNELS, which channelOf turns back into a number. The category is
  // there for the grouping below and is taken off again.
  const channels = CHANNELS.map((channel, index): Playable & { category: string } => ({
    category: channel.category.name,
    name: channel.name,
    id: String(index),
    guideId: `demo.${index}`,
    descriptor: { url: demoChannelUrl(index), live: true },
  }))
  return {
    live: CHANNEL_CATEGORIES.map(({ name }) => ({
      name,
      items: channels.filter(({ category }) => category === name).map(({ category: _, ...channel }) => channel),
    })),
    vod: listed(MOVIE_CATEGORIES, MOVIES, film),
    series: listed(SERIES_CATEGORIES, SERIES, seriesItem),
  }
}

/**
 * Keeps the order of both lists. A category without titles stays, with no items, while a title
 * whose category is not listed drops out.
 */
function listed<Title extends DemoFilm, Item>(
  categories: readonly string[],
  titles: readonly Title[],
  itemOf: (title: Title) => Item,
): Category<Item>[] {
  return categories.map(name => ({ name, items: titles.filter(({ category }) => category === name).map(itemOf) }))
}

/**
 * One slug serves as id, in the video address and in the poster address. Lookups compare it with
 * demoSlug of the name and take the first match, so two films must not share one.
 */
function film(title: DemoFilm): Playable {
  const slug = demoSlug(title.name)
  return {
    name: title.name,
    id: slug,
    descriptor: { url: demoMovieUrl(slug) },
    artworkUrl: demoPosterUri(slug),
    metadata: facts(title),
  }
}

/**
 * Has no descriptor, since a series is not played itself; its seriesId leads to the episodes
 * through loadSeries.
 */
function seriesItem(title: DemoSeries): SeriesItem {
  const slug = demoSlug(title.name)
  return { name: title.name, seriesId: slug, artworkUrl: demoPosterUri(slug), metadata: facts(title) }
}

/**
 * The backdrop is addressed by the full name, the text a poster's look is also worked out from, so
 * both get the same palette and motif.
 */
function facts({ name, year, overview, genres, minutes }: DemoFilm): TitleFacts {
  return { year, overview, genres, runtimeMinutes: minutes, backdropUrl: demoBackdropUri(name) }
}

function seasonsOf(series: DemoSeries): Season[] {
  const slug = demoSlug(series.name)
  // Seasons are counted from 0 here and from 1 in names, ids and addresses: the second season of
  // harbor-lights opens with harbor-lights-2-1. The artwork text keeps the 0-based season, which
  // does no more than vary the drawing.
  return series.seasons.map((count, season) => ({
    name: `Season ${season + 1}`,
    episodes: Array.from({ length: count }, (_, index) => ({
      name: demoEpisodeName(season, index),
      id: `${slug}-${season + 1}-${index + 1}`,
      episode: index + 1,
      descriptor: { url: demoEpisodeUrl(slug, season + 1, index + 1) },
      artworkUrl: demoBackdropUri(`${series.name}${season}${index + 1}`),
      metadata: { runtimeMinutes: series.minutes, overview: series.overview },
    })),
  }))
}
