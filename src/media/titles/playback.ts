import { parseMediaUrl, titleUrl, trailerKey } from '../../household/titleUrl'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { TitleWatch } from '../../live/records'
import { WATCHED_AT } from '../../playback/watched'
import { MediaServerError } from '../errors'
import type { MediaClient, PlaybackReport } from '../records'

/** A title's address turned into a stream of its server. Whatever is no title of a media server stays as it is. */
export async function resolvePlayback(
  client: Pick<MediaClient, 'playback' | 'trailer'>,
  descriptor: PlaybackDescriptor,
): Promise<PlaybackDescriptor> {
  const title = parseMediaUrl(descriptor.url)
  if (!title) return descriptor
  if (descriptor.trailer) {
    const trailer = await client.trailer(title.connectionId, title.itemId)
    if (!trailer) throw new MediaServerError('gone', 'provider-not-found')
    return { ...trailer, resumeMs: 0, key: trailerKey(descriptor.url) }
  }
  const { positionMs, watched, ...stream } = await client.playback(title.connectionId, title.itemId)
  // This television may still hold a place in a film that was marked as watched, here or elsewhere.
  const resumeMs = descriptor.resumeMs ?? positionMs ?? (watched ? 0 : undefined)
  return { ...stream, key: descriptor.url, ...(resumeMs !== undefined && { resumeMs }) }
}

/** How far a title has been watched, going by the last report of its playback. */
export function watchFromReport({
  connectionId,
  itemId,
  positionMs,
  durationMs,
}: Pick<PlaybackReport, 'connectionId' | 'itemId' | 'positionMs' | 'durationMs'>): {
  url: string
  watch: TitleWatch
} | null {
  if (durationMs === null || !(durationMs > 0)) return null
  const progress = Math.min(1, positionMs / durationMs)
  return { url: titleUrl(connectionId, itemId), watch: progress >= WATCHED_AT ? { watched: true } : { progress } }
}
