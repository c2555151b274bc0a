/*
 * Answers whether a title has a trailer and marks titles as watched or unwatched. A mark goes to
 * the server first, then to onMarks, and last comes a fresh continue list for onContinue.
 */
import type { LibraryChoice } from '../../household/libraryChoice'
import { parseMediaUrl } from '../../household/titleUrl'
import type { ContinueItem, MediaClient, MediaTitles, WatchMarks } from '../records'
import { loadMediaContinue } from './continueWatching'
import { mediaTitleAt } from './series'

export type MediaTitlesPorts = {
  client: Pick<MediaClient, 'trailer' | 'setWatched' | 'connections' | 'continueWatching'>
  chosen(): Promise<LibraryChoice>
  /** The continue list shown now. */
  kept?(): readonly ContinueItem[]
  onMarks(marks: WatchMarks): void
  onContinue(items: ContinueItem[]): void
}

export function createMediaTitles({
  client,
  chosen,
  kept = () => [],
  onMarks,
  onContinue,
}: MediaTitlesPorts): MediaTitles {
  return {
    // Addresses that aren't media titles and servers that fail both count as having no trailer.
    async hasTrailer(url) {
      const title = parseMediaUrl(url)
      if (!title) return false
      return client.trailer(title.connectionId, title.itemId).then(
        trailer => trailer !== null,
        () => false,
      )
    },

    async setWatched(url, watched, others = []) {
      const { connectionId, itemId } = mediaTitleAt(url)
      await client.setWatched(connectionId, itemId, watched)
      // Reached only once the server has taken the mark, so a failure there changes nothing on
      // screen. Unwatched is passed as an empty record, and the other addresses get the same mark
      // without a call to the server.
      onMarks(new Map([url, ...others].map(marked => [marked, watched ? { watched: true } : {}])))
      try {
        onContinue(await loadMediaContinue(client, { chosen: await chosen(), kept: kept() }))
      } catch {
        // The title is marked; the row follows with the next refresh.
      }
    },
  }
}
