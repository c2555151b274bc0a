import { cachedEntryFor, type EntryCache } from '../../live/entries'
import type { Guide } from '../../live/records'

/** What is on now, for a line under the channel's name. */
export function currentProgrammeTitle(
  cache: EntryCache,
  guide: Guide | null,
  channelId: string | undefined,
  nowMs: number,
): string | null {
  if (!guide || !channelId) return null
  return cachedEntryFor(cache, guide, channelId, nowMs)?.now?.trim() || null
}
