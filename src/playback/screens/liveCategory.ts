// Finds the live category that a playing channel belongs to: the one it was tuned from, where it still is.

import { type Answer, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogView } from '../../catalog/view'
import { favoriteSourceKey } from '../../household/favorites'
import { isMediaUrl } from '../../household/titleUrl'
import type { Playable, Source } from '../../live/records'
import type { LiveOrigin, PlayItem } from '../playItem'
import { DRAWER_PAGE, type DrawerCategory, type PagedLiveCategory } from './drawerCategory'

type Tuned = Pick<PlayItem, 'kind' | 'descriptor' | 'channelId' | 'liveOrigin'>

/** Providers repeat addresses and ids, so a channel with an id is known by both. */
export function sameChannel(playing: Pick<PlayItem, 'descriptor' | 'channelId'>, row: Playable): boolean {
  // The address has to match in any case. The id then narrows it down: with a channelId, a row
  // with the same address but another id, or none, is refused.
  if (row.descriptor.url !== playing.descriptor.url) return false
  return !playing.channelId || row.id === playing.channelId
}

/**
 * Fits both an array and an object keyed by category number. A number without an entry gives
 * undefined, and drawerPlace passes over it.
 */
type Categories = { readonly [index: number]: { name: string; adult?: boolean } | undefined }

/**
 * Which of the categories that hold the channel is meant, among those that the viewer may see. null when it left the one
 * it was tuned from.
 */
export function drawerPlace(
  candidates: readonly number[],
  categories: Categories,
  { origin, unlocked }: { origin: LiveOrigin | undefined; unlocked: boolean },
): number | null {
  // Everything below chooses from this list, so a locked adult category can't be reached by way of
  // the origin either.
  const open = candidates.filter(index => categories[index] && (unlocked || !categories[index].adult))
  if (!origin) return open[0] ?? null
  const isOrigin = (index: number) => categories[index]?.name === origin.name
  // Number and name must both agree, because the number alone may now stand for another category.
  // If they don't, the first open category with the origin's name is taken.
  if (open.includes(origin.category) && isOrigin(origin.category)) return origin.category
  return open.find(isOrigin) ?? null
}

/**
 * Answers null for anything but a live channel, for media addresses and for a channel tuned from
 * another source. Categories that the view holds are searched directly; otherwise the view is
 * asked for the listings of the address and one page is read.
 */
export function liveDrawerCategory(
  view: CatalogView,
  source: Source,
  playing: Tuned | null,
  unlocked: boolean,
): Answer<DrawerCategory | null> {
  if (playing?.kind !== 'live' || isMediaUrl(playing.descriptor.url)) return answered(null)
  const { liveOrigin: origin } = playing
  if (origin && origin.sourceKey !== favoriteSourceKey(source)) return answered(null)

  const held = view.heldCategories?.('live')
  if (held) {
    // A category counts once here, however many of its rows match the channel.
    const candidates = held.flatMap((category, index) =>
      category.items.some(row => sameChannel(playing, row)) ? [index] : [],
    )
    const index = drawerPlace(candidates, held, { origin, unlocked })
    const category = index === null ? undefined : held[index]
    return answered(index !== null && category ? { index, name: category.name, category } : null)
  }

  return thenAnswer(view.listings('live', playing.descriptor.url), listings => {
    const kept = listings.filter(({ item }) => sameChannel(playing, item))
    const categories = view.categories('live')
    const candidates = kept.map(({ category }) => category)
    const index = drawerPlace(candidates, categories, { origin, unlocked })
    // The first matching listing in the chosen category supplies the playing channel's position,
    // which decides the page to read.
    const place = kept.find(({ category }) => category === index)
    if (index === null || !place) return answered<DrawerCategory | null>(null)
    return thenAnswer(pagedLiveCategory(view, index, place.position), category => ({
      index,
      name: category.name,
      category,
    }))
  })
}

export async function pagedLiveCategory(
  view: CatalogView,
  index: number,
  playingAt: number,
): Promise<PagedLiveCategory> {
  // With 40 rows to a page, position 38 is on page 0 and position 41 on page 1, which is read from
  // offset 40.
  const page = Math.floor(playingAt / DRAWER_PAGE)
  const items = await pageOf(view, index, page)
  // Looked up after the page has arrived. If the view has no such category, the name is empty and
  // the size is that of the page just read.
  const category = view.categories('live')[index]
  return {
    name: category?.name ?? '',
    size: category?.size ?? items.length,
    ...(category?.adult && { adult: true }),
    view,
    index,
    playingAt,
    first: { page, items },
  }
}

/**
 * Held weakly by view, so the pages can go together with a view that nothing else uses.
 */
const pagesRead = new WeakMap<CatalogView, Map<string, Promise<Playable[]>>>()

/** Each page is read once, so that surfing from channel to channel mostly reads nothing. */
function pageOf(view: CatalogView, index: number, page: number): Promise<Playable[]> {
  const pages = pagesRead.get(view) ?? new Map<string, Promise<Playable[]>>()
  pagesRead.set(view, pages)
  const key = `${index}:${page}`
  const known = pages.get(key)
  if (known) return known
  const reading = view.page('live', index, page * DRAWER_PAGE, DRAWER_PAGE)
  // The promise is stored before it settles, so callers that ask meanwhile share one read.
  pages.set(key, reading)
  // A failed read is forgotten so that the next call tries again. The caller still sees the
  // failure, as it gets the same promise.
  reading.catch(() => pages.delete(key))
  return reading
}
