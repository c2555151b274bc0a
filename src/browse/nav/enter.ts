/*
 * Picks the key that gets focus when a destination opens without the rail. Each destination is
 * looked up in its own data, and null tells the caller that there is nothing to focus.
 */
import { RECORDINGS_ENTRY_KEY } from '../../dvr/recordings/lists'
import { addedMovieKey, addedSeriesKey, HOME_HERO_KEY } from '../home/homeRows'
import { type ContentKey, liveCategoryKey, myChannelKey, posterKey } from '../keys'
import { kindOf, type Library } from '../library/library'
import type { CatalogBrowseProps } from '../types'
import type { Destination } from './state'

/** Where a destination is entered when there is no rail to come from; null where it has nothing to offer. */
export function firstContentKey(
  destination: Destination,
  { catalog, recents, recentlyAdded, myChannels }: CatalogBrowseProps,
  { view }: Library,
): ContentKey | null {
  switch (destination) {
    case 'home': {
      const [movie] = recentlyAdded?.movies ?? []
      const [series] = recentlyAdded?.series ?? []
      // What was watched comes first, then the newest lists: a movie if there is one, else a
      // series.
      return recents.length > 0 ? HOME_HERO_KEY : movie ? addedMovieKey(movie) : series ? addedSeriesKey(series) : null
    }
    case 'live': {
      // Empty categories are skipped but still counted: sizes 0, 0, 5 give category 2, its true
      // place in the catalogue.
      const category = catalog.categories('live').findIndex(({ size }) => size > 0)
      return category < 0 ? null : liveCategoryKey(category)
    }
    case 'movies':
    case 'series': {
      // Rows are counted in the library's view, not in `catalog` as for live.
      const row = view.categories(kindOf(destination)).findIndex(({ size }) => size > 0)
      return row < 0 ? null : posterKey(destination, row, 0)
    }
    case 'my-channels': {
      const [channel] = myChannels?.channels ?? []
      return channel ? myChannelKey(channel.id) : null
    }
    case 'recordings':
      return RECORDINGS_ENTRY_KEY
    default:
      return null
  }
}
