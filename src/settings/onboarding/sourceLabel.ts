import type { Source } from '../../live/records'

/** The short name of a source that no operator has named. */
export function sourceLabel(source: Source): string {
  switch (source.kind) {
    case 'xtream':
      return hostOf(source.baseUrl) ?? 'Xtream'
    case 'm3u':
      return hostOf(source.playlist) ?? 'Playlist'
    case 'demo':
      return 'Kavri demo'
    case 'media':
      return 'Media servers only'
  }
}

/** The host of an address with its port. A login in front of it stays out, also one with an "@" in its password. */
function hostOf(text: string): string | undefined {
  return /^https?:\/\/(?:[^/?#\s]*@)?([^/?#\s@]+)/i.exec(text.trim())?.[1]
}
