import { isStreamOf, streamOfNow } from '../live/address'
import type { Source } from '../live/records'
import { favoriteSourceKey } from './favorites'

/** What the household keeps of a provider, to be played again. */
type Kept = { sourceKey?: string; descriptor?: { url: string } }

/**
 * As it plays with the login that its source has now, which may be another one than is open. What was kept without its
 * source tells it by its address.
 */
export function withLoginOfNow<Entry extends Kept>(sources: readonly Source[], entry: Entry): Entry {
  const url = entry.descriptor?.url
  if (url === undefined) return entry
  const { sourceKey } = entry
  const source = sources.find(each =>
    sourceKey === undefined ? isStreamOf(each, url) : sourceKey === favoriteSourceKey(each),
  )
  if (!source) return entry
  const now = streamOfNow(source, url)
  if (now === url && sourceKey !== undefined) return entry
  return { ...entry, descriptor: { url: now }, sourceKey: favoriteSourceKey(source) }
}
