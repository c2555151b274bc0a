// Which title a listed item is. Categories list one title several times; everything that counts, pages or looks up
// titles asks here, so that a title is the same title everywhere.

import type { CatalogKind, Playable, SeriesItem, TitleFacts } from '../live/records'

export type CatalogItem = Playable | SeriesItem

/** What makes two listings of one kind the same title: a series' id, a channel's or movie's address. */
export function titleId(kind: CatalogKind, item: CatalogItem): string {
  return kind === 'series' ? (item as SeriesItem).seriesId : (item as Playable).descriptor.url
}

/** The provider's own reference of the title. */
export function titleRef(kind: CatalogKind, item: CatalogItem): string | null {
  return (kind === 'series' ? (item as SeriesItem).seriesId : (item as Playable).id) || null
}

export function titleYear(item: { metadata?: TitleFacts }): number | null {
  return finite(item.metadata?.year)
}

export function titleMinutes(item: { metadata?: TitleFacts }): number | null {
  return finite(item.metadata?.runtimeMinutes)
}

// Stored rows may hold the year as text.
function finite(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null
}
