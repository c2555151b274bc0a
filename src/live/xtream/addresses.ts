import { xtreamAddress } from '../address'
import { type Source, SourceError } from '../records'

export type XtreamSource = Extract<Source, { kind: 'xtream' }>

/** Panels compare whole addresses in their caches, so the parameters keep this order. */
export function apiAddress(source: XtreamSource, action?: string, parameters: Record<string, string> = {}): string {
  const login = `username=${encodeURIComponent(source.username)}&password=${encodeURIComponent(source.password)}`
  const pairs = Object.entries(action ? { action, ...parameters } : parameters)
  const rest = pairs.map(([name, value]) => `&${encodeURIComponent(name)}=${encodeURIComponent(value)}`)
  return `${baseAddress(source)}/player_api.php?${login}${rest.join('')}`
}

export function guideAddress(source: XtreamSource): string {
  const login = `username=${encodeURIComponent(source.username)}&password=${encodeURIComponent(source.password)}`
  return `${baseAddress(source)}/xmltv.php?${login}`
}

/** What a stream's own part of its address is put behind. Made once a catalogue, not once a title. */
export function streamFolder(source: XtreamSource, sort: 'live' | 'movie' | 'series' | 'timeshift'): string {
  const { username, password } = source
  return `${baseAddress(source)}/${sort}/${encodeURIComponent(username)}/${encodeURIComponent(password)}/`
}

/** A changed password is another login. */
export function loginKey(source: XtreamSource): string {
  return JSON.stringify([baseAddress(source), source.username, source.password])
}

function baseAddress(source: XtreamSource): string {
  const address = xtreamAddress(source.baseUrl)
  if (!address) throw new SourceError('parse', 'Xtream base URL is malformed.')
  return address.baseUrl
}
