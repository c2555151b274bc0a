// What a profile played last.

import { xtreamAddress } from '../live/address'
import { DEMO_VIDEO_URL } from '../live/demo/address'
import type { CatalogKind, Source } from '../live/records'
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
  episode?: { show: string; seriesId?: string; season?: number; number: number }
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
    async remove(url: string): Promise<void> {
      await change(stored => stored.filter(({ descriptor }) => descriptor.url !== url))
    },
    clear: () => set([]),
  }
}

/**
 * What was watched, as it shows beside another source. Providers number their channels alike, so a channel's id would
 * find a stranger's programme there. A new password changes the address, but not where it begins.
 */
export function besideSource(source: Source, recent: Recent): Recent {
  const { channelId, ...rest } = recent
  const home = source.kind === 'demo' ? DEMO_VIDEO_URL : source.kind === 'xtream' && addressOf(source.baseUrl)
  return channelId === undefined || (home && recent.descriptor.url.startsWith(home)) ? recent : rest
}

function addressOf(typed: string): string | undefined {
  const address = xtreamAddress(typed)
  return address && `${address.baseUrl}/`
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
  const { show, seriesId, season, number } = stored
  return { show, ...(isText(seriesId) && { seriesId }), ...(typeof season === 'number' && { season }), number }
}
