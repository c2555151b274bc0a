// The address by which favourites, recents, playback keys and channel slots name a title of a media server.

const SCHEME = 'kavri-media://'
const TRAILER_SCHEME = 'kavri-trailer://'

export function titleUrl(connectionId: string, itemId: string): string {
  return `${SCHEME}${encodeURIComponent(connectionId)}/${encodeURIComponent(itemId)}`
}

/** What a title's trailer plays under: no server hears of it, and it leaves no resume position on the title. */
export function trailerKey(url: string): string {
  return TRAILER_SCHEME + url.slice(SCHEME.length)
}

export function isMediaUrl(text: string): boolean {
  return text.startsWith(SCHEME)
}

export function parseMediaUrl(url: string): { connectionId: string; itemId: string } | null {
  if (!isMediaUrl(url)) return null
  const [connectionId, itemId, ...more] = url.slice(SCHEME.length).split('/')
  if (connectionId === undefined || itemId === undefined || more.length > 0) return null
  try {
    return { connectionId: decodeURIComponent(connectionId), itemId: decodeURIComponent(itemId) }
  } catch {
    return null
  }
}
