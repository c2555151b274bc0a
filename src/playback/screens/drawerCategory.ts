import type { CatalogView } from '../../catalog/view'
import type { Category, Playable } from '../../live/records'

/** A large live category read by pages, beginning with the one that holds the playing channel. */
export type PagedLiveCategory = {
  name: string
  size: number
  adult?: true
  view: CatalogView
  index: number
  /** The playing channel's place in the category. */
  playingAt: number
  first: { page: number; items: Playable[] }
}

/** The live category that a playing channel was found in. */
export type DrawerCategory = { index: number; name: string; category: Category<Playable> | PagedLiveCategory }

export const DRAWER_PAGE = 40

export function isPaged(category: DrawerCategory['category']): category is PagedLiveCategory {
  return 'view' in category
}
