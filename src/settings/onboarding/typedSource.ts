import { playlistAddress, xtreamAddress } from '../../live/address'
import type { Source } from '../../live/records'

export type LoginKind = 'xtream' | 'm3u'

/** What the own-playlist form holds. The texts of one kind stay while the other is shown. */
export type TypedLogin = { kind: LoginKind; server: string; username: string; password: string; playlist: string }

/** The source that was typed, as far as it makes sense: what is wrong with it the provider's answer will tell. */
export function typedSource({ kind, server, username, password, playlist }: TypedLogin): Source {
  if (kind === 'm3u') return { kind, playlist: playlistAddress(playlist) ?? playlist.trim() }
  // People paste the whole playlist link that their provider sent them, login included.
  const address = xtreamAddress(server)
  return {
    kind,
    baseUrl: address?.baseUrl ?? server.trim(),
    username: username || address?.username || '',
    password: password || address?.password || '',
  }
}
