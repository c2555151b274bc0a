// What the household marked with the heart. One list for every profile; each entry remembers its source, except titles
// of media servers, which are the same whichever source is open.

import { withoutPassword } from '../live/address'
import { hash } from '../live/random'
import { CATALOG_KINDS, type CatalogKind, type Source } from '../live/records'
import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { isFilledText, isOneOf, isRecord, isText, listOf } from '../platform/stores/shapes'
import { isMediaUrl } from './titleUrl'

export type Favorite = {
  /** May hold a playlist's address with its login: it goes into no log and no test id. */
  sourceKey: string
  itemId: string
  name: string
  kind: CatalogKind
  artworkUrl?: string
  descriptor?: { url: string }
  /** Behind the PIN. Kept here, because its source may not be the open one when it is played. */
  adult?: true
}

/** A favourite whose provider lists it under another id now. */
export type Renumbered = { favorite: Favorite; itemId: string }

/** An item as the lists and the player show it. */
export type FavoriteItem = {
  kind: CatalogKind
  id?: string
  name: string
  url?: string
  artworkUrl?: string
  adult?: boolean
}

export type Favorites = ReturnType<typeof createJsonFavorites>

export function createJsonFavorites(port: TextPort) {
  const { load, change } = createJsonStore<Favorite[]>(port, stored => listOf(stored).flatMap(favoriteOf))
  return {
    /** Newest first. */
    list: load,
    toggle: (favorite: Favorite) =>
      change(stored =>
        favoriteSaved(stored, favorite)
          ? stored.filter(entry => !sameFavorite(entry, favorite))
          : [{ ...favorite }, ...stored],
      ),
    remove: (urls: readonly string[]) =>
      change(stored => {
        const left = stored.filter(({ descriptor }) => !descriptor || !urls.includes(descriptor.url))
        return left.length === stored.length ? stored : left
      }),
    /** Takes over the names, artwork and addresses that the catalogue has now. */
    refresh: (snapshots: readonly Favorite[]) =>
      change(stored => {
        const current = stored.map(entry => {
          const fresh = snapshots.find(snapshot => sameFavorite(snapshot, entry))
          return fresh ? { ...fresh, sourceKey: entry.sourceKey, itemId: entry.itemId, kind: entry.kind } : entry
        })
        // Every start asks for this. What says the same already, or can't be understood, is left as it lies.
        return JSON.stringify(current) === JSON.stringify(stored) ? stored : current
      }),
    /** For a provider that came back under another address: its hearts go with it. Both are keys of `favoriteSourceKey`. */
    moveSource: (formerKey: string, sourceKey: string) =>
      change(stored => {
        const isMoved = (entry: Favorite) => entry.sourceKey === formerKey
        return stored.some(isMoved)
          ? oneEach(stored.map(entry => (isMoved(entry) ? { ...entry, sourceKey } : entry)))
          : stored
      }),
    /** All at once: two channels may have changed places. */
    renumber: (renumbered: readonly Renumbered[]) =>
      change(stored => {
        // By name, too: what was looked up twice at once must not change places twice.
        const idNow = (entry: Favorite) =>
          renumbered.find(({ favorite }) => favorite.name === entry.name && sameFavorite(favorite, entry))?.itemId
        if (stored.every(entry => idNow(entry) === undefined)) return stored
        return oneEach(stored.map(entry => ({ ...entry, itemId: idNow(entry) ?? entry.itemId })))
      }),
  }
}

/** What was moved may have been marked there anew. */
function oneEach(favorites: readonly Favorite[]): Favorite[] {
  return favorites.filter((entry, index) => favorites.findIndex(other => sameFavorite(other, entry)) === index)
}

function favoriteOf(stored: unknown): Favorite[] {
  if (!isRecord(stored)) return []
  const { sourceKey, itemId, name, kind, artworkUrl, descriptor, adult } = stored
  if (!isFilledText(sourceKey) || !isFilledText(itemId) || !isText(name) || !isOneOf(CATALOG_KINDS, kind)) {
    return []
  }
  const url = isRecord(descriptor) ? descriptor.url : undefined
  // Playlists were once told apart with the password in their link.
  return [{ sourceKey: withoutPassword(sourceKey), itemId, name, kind, ...extras(artworkUrl, url, adult) }]
}

function extras(
  artworkUrl: unknown,
  url: unknown,
  adult: unknown,
): Pick<Favorite, 'artworkUrl' | 'descriptor' | 'adult'> {
  return {
    ...(isFilledText(artworkUrl) && { artworkUrl }),
    ...(isFilledText(url) && { descriptor: { url } }),
    ...(adult === true && { adult }),
  }
}

/** null for an item that has nothing to be found by again. */
export function makeFavorite(source: Source, item: FavoriteItem): Favorite | null {
  const mediaTitle = [item.url, item.id].find(text => text !== undefined && isMediaUrl(text))
  // Playlists number their channels anew with every change; only the address stays.
  const itemId = mediaTitle ?? (source.kind === 'm3u' ? item.url : item.id)
  if (!itemId) return null
  const sourceKey = mediaTitle ? 'media' : favoriteSourceKey(source)
  return { sourceKey, itemId, name: item.name, kind: item.kind, ...extras(item.artworkUrl, item.url, item.adult) }
}

export function favoriteSaved(favorites: readonly Favorite[], favorite: Favorite): boolean {
  return favorites.some(entry => sameFavorite(entry, favorite))
}

export function isMediaFavorite(favorite: Favorite): boolean {
  return mediaTitleOf(favorite) !== undefined
}

export function sameFavorite(a: Favorite, b: Favorite): boolean {
  if (a.kind !== b.kind) return false
  const mediaTitle = mediaTitleOf(a)
  if (mediaTitle !== undefined) return mediaTitle === mediaTitleOf(b)
  return a.sourceKey === b.sourceKey && a.itemId === b.itemId
}

function mediaTitleOf(favorite: Favorite): string | undefined {
  return [favorite.itemId, favorite.descriptor?.url].find(text => text !== undefined && isMediaUrl(text))
}

/** The password is no part of it: a household that changes it keeps its favourites. */
export function favoriteSourceKey(source: Source): string {
  switch (source.kind) {
    case 'xtream':
      return `xtream:${source.baseUrl}|${source.username}`
    case 'm3u':
      return `m3u:${/^https?:\/\//.test(source.playlist) ? withoutPassword(source.playlist) : textKey(source)}`
    default:
      return source.kind
  }
}

// Every step through the channels asks for it, and a TV takes a tenth of a second to read a long list.
const textKeys = new WeakMap<Source, string>()

function textKey(source: Source & { kind: 'm3u' }): string {
  const key = textKeys.get(source) ?? hash(source.playlist).toString(16).padStart(8, '0')
  textKeys.set(source, key)
  return key
}
