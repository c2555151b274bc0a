// What a profile played last.

import type { CatalogKind } from '../live/records'
import { createJsonStore } from '../platform/stores/jsonStore'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { isOneOf, isRecord, isText, listOf } from '../platform/stores/shapes'

export type Recent = {
  name: string
  /** The address plays the entry, and tells it apart from the others. */
  descriptor: { url: string }
  kind: CatalogKind
  adult: boolean
  artworkUrl?: string
  /** A live channel's id, for its guide and catch-up. */
  channelId?: string
  posterUrl?: string
  episode?: { show: string; season?: number; number: number }
}

export type Recents = ReturnType<typeof createJsonRecents>

const MAX_RECENTS = 20

export function createJsonRecents(port: TextPort) {
  const { load, set, change } = createJsonStore<Recent[]>(port, stored => listOf(stored).flatMap(recentOf))
  return {
    /** Newest first. */
    list: load,
    async record(recent: Recent): Promise<void> {
      await change(stored =>
        [storedForm(recent), ...stored.filter(({ descriptor }) => descriptor.url !== recent.descriptor.url)].slice(
          0,
          MAX_RECENTS,
        ),
      )
    },
    clear: () => set([]),
  }
}

export function createInMemoryRecents(): Recents {
  return createJsonRecents(createMemoryPort())
}

// An item that plays carries more than this, login headers among it.
function storedForm({ name, descriptor, kind, adult, artworkUrl, channelId, posterUrl, episode }: Recent): Recent {
  return {
    name,
    descriptor: { url: descriptor.url },
    kind,
    adult,
    ...(artworkUrl !== undefined && { artworkUrl }),
    ...(channelId !== undefined && { channelId }),
    ...(posterUrl !== undefined && { posterUrl }),
    ...(episode !== undefined && { episode }),
  }
}

function recentOf(stored: unknown): Recent[] {
  if (!isRecord(stored) || !isRecord(stored.descriptor)) return []
  const { name, kind, adult, artworkUrl, channelId, posterUrl } = stored
  const { url } = stored.descriptor
  if (!isText(name) || !isText(url) || !isOneOf(['live', 'vod', 'series'], kind) || typeof adult !== 'boolean')
    return []
  const episode = episodeOf(stored.episode)
  return [
    {
      name,
      descriptor: { url },
      kind,
      adult,
      ...(isText(artworkUrl) && { artworkUrl }),
      ...(isText(channelId) && { channelId }),
      ...(isText(posterUrl) && { posterUrl }),
      ...(episode && { episode }),
    },
  ]
}

function episodeOf(stored: unknown): Recent['episode'] {
  if (!isRecord(stored) || !isText(stored.show) || typeof stored.number !== 'number') return undefined
  const { show, season, number } = stored
  return { show, ...(typeof season === 'number' && { season }), number }
}
