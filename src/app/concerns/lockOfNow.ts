// Whether an item is locked, as the household's locks are when it starts. What a page, a list or a question remembers was
// true when it was made.

import { type Answer, answered, answerNow, thenAnswer } from '../../catalog/answer'
import type { CatalogView } from '../../catalog/view'
import { keptItems } from '../../device/controls/keptItems'
import { favoriteSourceKey } from '../../household/favorites'
import { withLoginOfNow } from '../../household/logins'
import type { PlayItem } from '../../playback/playItem'
import type { AppState } from '../state/appState'
import { guardedView, withRecordingLock } from '../state/derived/recording'
import { isFromLibrary, lockedView } from '../state/derived/shown'
import { sourcesOf } from '../state/derived/source'
import { guarded, mayAdult } from '../state/derived/viewer'

/** The item with its lock of now. What was locked as it was made, or isn't listed by the open source, stays as it was. */
export function withLockOfNow(state: AppState, item: PlayItem): Answer<PlayItem> {
  const recording = withRecordingLock(state, item)
  if (recording !== item || item.adult || isFromLibrary(item.descriptor.url)) return answered(recording)
  const { view } = state
  const locks = guarded(state) ? guardedView(state) : lockedView(state)
  if (!view || !locks || mayAdult(state) || isSurelyPlain(state, locks, item)) return answered(item)
  const title = { ...item, descriptor: { url: item.trailerOf ?? item.descriptor.url } }
  // Either may be older than the provider's new password: the item, or the catalogue.
  const titles = [title, withLoginOfNow(sourcesOf(state), title)]
  const found = thenAnswer(keptItems(view, locks, titles), now =>
    now.some(({ adult }) => adult) ? { ...item, adult: true } : item,
  )
  // What can't be looked up counts as locked: it may be a child who watches.
  return answerNow(found) ? found : found.catch(() => ({ ...item, adult: true }))
}

/** The categories alone may tell: stepping through channels must not wait for the database. */
function isSurelyPlain({ source }: AppState, locks: CatalogView, { kind, liveOrigin }: PlayItem): boolean {
  const categories = locks.categories(kind)
  if (!categories.some(({ adult }) => adult)) return true
  if (!source || liveOrigin?.sourceKey !== favoriteSourceKey(source)) return false
  const own = categories.filter(({ name }) => name === liveOrigin.name)
  return own.length > 0 && !own.some(({ adult }) => adult)
}
