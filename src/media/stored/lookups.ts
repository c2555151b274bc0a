// The posters of single titles, which My Channels' editor asks the stored libraries for.

import type { CatalogStore } from '../../catalog/db/store'
import { type MediaItemRef, titleKey } from '../itemRef'
import type { SignArtwork } from './credentials'
import type { MediaResult } from './load'

/** Addresses of posters by `titleKey`, ready to load. null when a newer load has replaced the lists. */
export async function mediaPosters(
  { media }: Pick<CatalogStore, 'media'>,
  { catalog, shelves }: Pick<MediaResult, 'catalog' | 'shelves'>,
  refs: readonly MediaItemRef[],
  sign: SignArtwork,
): Promise<Map<string, string> | null> {
  const serverIds = new Map(catalog.servers.map(({ id, serverId }) => [id, serverId]))
  const generations = shelves
    .flatMap(({ items, episodes }) => [items.generation, episodes?.generation ?? 0])
    .filter(generation => generation > 0)
  const release = await media.hold(generations)
  if (!release) return null
  try {
    const found = new Map<string, string>()
    const ids = [...new Set(refs.map(({ itemId }) => itemId))]
    for (const { connectionId, id, artworkUrl } of await media.posters(generations, ids)) {
      const serverId = serverIds.get(connectionId)
      if (serverId !== undefined) found.set(titleKey({ serverId, itemId: id }), sign(artworkUrl))
    }
    return found
  } finally {
    release()
  }
}

type LoadPosters = (refs: MediaItemRef[]) => Promise<ReadonlyMap<string, string> | null>

/** Answers one poster at a time, and asks for those wanted in one turn together. */
export function posterReader(load: LoadPosters): (ref: MediaItemRef) => Promise<string | undefined> {
  const asked = new Map<string, Promise<string | undefined>>()
  let gathering: { refs: MediaItemRef[]; found: Promise<ReadonlyMap<string, string> | null> } | null = null

  function gather() {
    const refs: MediaItemRef[] = []
    const found = Promise.resolve()
      .then(() => {
        gathering = null
        return load(refs)
      })
      .catch(() => null)
    return { refs, found }
  }

  return ref => {
    const key = titleKey(ref)
    const known = asked.get(key)
    if (known) return known
    gathering ??= gather()
    gathering.refs.push(ref)
    const poster = gathering.found.then(posters => posters?.get(key))
    asked.set(key, poster)
    return poster
  }
}
