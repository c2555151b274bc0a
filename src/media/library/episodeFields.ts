// What a shelf knows about its library's episodes. All of it is absent where nobody has asked for them.

import type { MediaShelf } from '../records'

export type EpisodeFields<List> = Pick<
  MediaShelf<List>,
  'episodes' | 'episodesStamp' | 'episodesAt' | 'episodesCheckedAt'
>

export function episodeFieldsOf<List>(shelf: MediaShelf<List> | null): EpisodeFields<List> {
  // Without a list its stamp and times mean nothing, so they are dropped with it.
  if (!shelf || shelf.episodes === undefined) return {}
  const { episodes, episodesStamp, episodesAt, episodesCheckedAt } = shelf
  return {
    episodes,
    ...(episodesStamp !== undefined && { episodesStamp }),
    ...(episodesAt !== undefined && { episodesAt }),
    ...(episodesCheckedAt !== undefined && { episodesCheckedAt }),
  }
}

/**
 * Lists are compared by identity, so a new list with equal entries counts as a change. This relies
 * on merges that answer the old list when nothing changed.
 */
export function hasSameEpisodes<List>(a: MediaShelf<List>, b: MediaShelf<List>): boolean {
  return (
    a.episodes === b.episodes &&
    a.episodesStamp === b.episodesStamp &&
    a.episodesAt === b.episodesAt &&
    a.episodesCheckedAt === b.episodesCheckedAt
  )
}

export function withoutEpisodes<List>(shelf: MediaShelf<List>): MediaShelf<List> {
  // Fields are named one by one, so an optional field added to MediaShelf is lost here until it is
  // listed too.
  const { connectionId, library, recent, items, loadedAt, checkedAt } = shelf
  return { connectionId, library, recent, items, loadedAt, checkedAt }
}
