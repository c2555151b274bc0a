// Which titles of the household's libraries a channel plays. That is a rule, worked out anew from the libraries as they are.

import { genreLabels } from '../catalog/genres'
import { remembered } from '../catalog/remembered'
import { atOnce, type Steps } from '../live/steps'
import { type MediaItemRef, titleKey } from '../media/itemRef'
import type { MediaCatalog, MediaItem } from '../media/records'
import { catalogItems } from '../media/titles/catalog'
import { type Knowledge, knowledgeOf } from './knowledge'
import type { Channel, ChannelContent } from './lineup'
import { sortedSteps } from './sorted'

/** Something that a channel can play. */
export type ChannelTitle = {
  ref: MediaItemRef
  /** `titleKey` of `ref`. */
  key: string
  item: MediaItem
  /** The series of an episode, if the catalogue has it. */
  show?: ChannelShow
}

export type ChannelShow = { ref: MediaItemRef; key: string; item: MediaItem }

/** What lies between two pauses. */
const STEP_TITLES = 500

const KIDS_RATINGS: readonly string[] = ['G', 'PG', 'TV-Y', 'TV-Y7', 'TV-G', 'TV-PG']

/** By connection id. A server without an id of its own is reached in ways that no stored channel could name again. */
export function serverIds({ servers }: Pick<MediaCatalog, 'servers'>): ReadonlyMap<string, string> {
  return new Map(servers.flatMap(({ id, serverId }) => (serverId ? [[id, serverId]] : [])))
}

export function playable(servers: ReadonlyMap<string, string>, items: readonly MediaItem[]): ChannelTitle[] {
  return atOnce(playableSteps(servers, items))
}

export function* playableSteps(
  servers: ReadonlyMap<string, string>,
  items: readonly MediaItem[],
): Steps<ChannelTitle[]> {
  const shows = new Map([...servers.keys()].map(id => [id, new Map<string, ChannelShow>()]))
  for (let at = 0; at < items.length; at++) {
    if (at % (10 * STEP_TITLES) === 0) yield
    const item = items[at] as MediaItem
    const serverId = item.kind === 'series' && servers.get(item.connectionId)
    if (serverId) shows.get(item.connectionId)?.set(item.id, { ...named(serverId, item.id), item })
  }
  const titles: ChannelTitle[] = []
  for (let at = 0; at < items.length; at++) {
    if (at % STEP_TITLES === 0) yield
    const item = items[at] as MediaItem
    const serverId = servers.get(item.connectionId)
    if (!serverId || !item.runtimeMs || item.runtimeMs <= 0 || !isPlayable(item)) continue
    const { ref, key } = named(serverId, item.id)
    const show = item.kind === 'episode' && item.seriesId ? shows.get(item.connectionId)?.get(item.seriesId) : undefined
    titles.push(show ? { ref, key, item, show } : { ref, key, item })
  }
  return titles
}

/** Season 0 holds trailers and specials. */
function isPlayable({ kind, seasonNumber }: MediaItem): boolean {
  return kind === 'movie' || (kind === 'episode' && seasonNumber !== 0)
}

function named(serverId: string, itemId: string): { ref: MediaItemRef; key: string } {
  const ref = { serverId, itemId }
  return { ref, key: titleKey(ref) }
}

export function catalogTitles(catalog: MediaCatalog): ChannelTitle[] {
  return atOnce(catalogTitleSteps(catalog))
}

export function* catalogTitleSteps(catalog: MediaCatalog): Steps<ChannelTitle[]> {
  const known = knowledgeOf(catalog)
  return known.titles ?? keep(known, 'titles', yield* playableSteps(serverIds(catalog), catalogItems(catalog)))
}

/** Every title by its key, in code units: the one order that doesn't depend on server, catalogue or language. */
export function* titlesByKeySteps(catalog: MediaCatalog): Steps<ChannelTitle[]> {
  const known = knowledgeOf(catalog)
  if (known.titlesByKey) return known.titlesByKey
  const titles = yield* catalogTitleSteps(catalog)
  return keep(known, 'titlesByKey', yield* sortedSteps(titles, (a, b) => (a.key < b.key ? -1 : a.key > b.key ? 1 : 0)))
}

/** What a stored reference stands for today. */
export function itemsByKey(catalog: MediaCatalog): ReadonlyMap<string, MediaItem> {
  return atOnce(itemsByKeySteps(catalog))
}

export function* itemsByKeySteps(catalog: MediaCatalog): Steps<ReadonlyMap<string, MediaItem>> {
  const known = knowledgeOf(catalog)
  if (known.items) return known.items
  const servers = serverIds(catalog)
  const items = new Map<string, MediaItem>()
  let seen = 0
  for (const item of catalogItems(catalog)) {
    if (seen % STEP_TITLES === 0) yield
    seen += 1
    const serverId = servers.get(item.connectionId)
    if (serverId) items.set(titleKey({ serverId, itemId: item.id }), item)
  }
  known.items ??= items
  return known.items
}

/** Another run may have got there first, between two steps of this one. */
function keep(known: Knowledge, list: 'titles' | 'titlesByKey', made: ChannelTitle[]): ChannelTitle[] {
  const kept = known[list] ?? made
  known[list] = kept
  return kept
}

export function contentPool(content: ChannelContent, titles: readonly ChannelTitle[]): ChannelTitle[] {
  return titles.filter(takes(content))
}

export function* contentPoolSteps(content: ChannelContent, titles: readonly ChannelTitle[]): Steps<ChannelTitle[]> {
  const isTaken = takes(content)
  const pool: ChannelTitle[] = []
  for (let at = 0; at < titles.length; at++) {
    if (at % STEP_TITLES === 0) yield
    const title = titles[at] as ChannelTitle
    if (isTaken(title)) pool.push(title)
  }
  return pool
}

export function* playsAnythingSteps(
  { content, blocks }: Pick<Channel, 'content' | 'blocks'>,
  catalog: MediaCatalog,
): Steps<boolean> {
  const tests = [content, ...blocks.map(block => block.content)].map(takes)
  const titles = yield* catalogTitleSteps(catalog)
  for (let at = 0; at < titles.length; at++) {
    if (at % STEP_TITLES === 0) yield
    if (tests.some(isTaken => isTaken(titles[at] as ChannelTitle))) return true
  }
  return false
}

/** The test of a content. Kept to one run: it remembers what it found about whole shows. */
export function takes(content: ChannelContent): (title: ChannelTitle) => boolean {
  const include = new Set(content.include?.map(titleKey))
  const exclude = new Set(content.exclude?.map(titleKey))
  const isWanted = passesFilters(content)
  const shows = new Map<ChannelShow, boolean>()
  const names = (keys: ReadonlySet<string>, { key, show }: ChannelTitle) =>
    keys.size > 0 && (keys.has(key) || (show !== undefined && keys.has(show.key)))
  return title => {
    if (content.kids && !passesForKids(title)) return false
    if (names(exclude, title)) return false
    if (names(include, title)) return true
    const { item, show } = title
    if (!show) return isWanted(item.kind, item)
    let isShowWanted = shows.get(show)
    if (isShowWanted === undefined) {
      isShowWanted = isWanted(item.kind, show.item)
      shows.set(show, isShowWanted)
    }
    return isShowWanted
  }
}

/** Genres and year are those of the show, where there is one. */
function passesFilters({ kinds, genres, decades }: ChannelContent) {
  const wanted = genres && new Set(genres.map(lowered))
  return (kind: MediaItem['kind'], { genres: names, year }: MediaItem): boolean => {
    if (!kinds && !wanted && !decades) return false
    if (kinds && !kinds.includes(kind === 'movie' ? 'movie' : 'series')) return false
    if (wanted && !(names?.length && genreTexts(names.join('\0')).some(text => wanted.has(text)))) return false
    return !decades || (year !== undefined && decades.includes(decadeOf(year)))
  }
}

export function decadeOf(year: number): number {
  return Math.floor(year / 10) * 10
}

const lowered = (text: string) => text.trim().toLowerCase()

// A whole library has few different lists of genres.
const genreTexts = remembered(5000, joined => {
  const names = joined.split('\0')
  return [...names, ...genreLabels(names)].map(lowered)
})

export function passesForKids({ item, show }: ChannelTitle): boolean {
  return isRatedForKids(item, show?.item)
}

/** Whether a scheduled title is for kids by the libraries of now, which may rate it otherwise, or have it no longer. */
export function isForKids(ref: MediaItemRef, catalog: MediaCatalog): boolean {
  const items = itemsByKey(catalog)
  const item = items.get(titleKey(ref))
  if (!item) return false
  const show = item.seriesId ? items.get(titleKey({ serverId: ref.serverId, itemId: item.seriesId })) : undefined
  return isRatedForKids(item, show)
}

/** A title that nobody rated may be anything. */
function isRatedForKids(item: MediaItem, show: MediaItem | undefined): boolean {
  const rating = item.contentRating ?? show?.contentRating
  return rating !== undefined && KIDS_RATINGS.includes(rating.trim().toUpperCase())
}
