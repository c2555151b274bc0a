import { requestCategory } from '../../catalog/pageCache'
import type { CatalogView } from '../../catalog/view'
import { firstFilled } from './channelRows'
import { LIVE_FIRST_COUNT } from './paging'

/** Reads the channels that Live TV opens with ahead of time, so that they stand in its first picture. */
export function readFirstChannels(view: CatalogView): void {
  requestCategory(view, 'live', firstFilled(view.categories('live')), LIVE_FIRST_COUNT)
}
