// What people type or paste when asked for their provider's address, and the login in the addresses that come from there.

import type { Source } from './records'

/** The address of a playlist, or undefined when the text is a pasted playlist or no address at all. */
export function playlistAddress(text: string): string | undefined {
  const typed = text.trim()
  if (typed.includes('\n') || typed.includes('\r')) return undefined
  const address = withScheme(typed)
  return address && ADDRESS_PARTS.test(address) ? address : undefined
}

export type XtreamAddress = { baseUrl: string; username?: string; password?: string }

/** A server's base address, and the login where a whole playlist link was pasted in its place. */
export function xtreamAddress(text: string): XtreamAddress | undefined {
  const parts = ADDRESS_PARTS.exec(withScheme(text.trim()) ?? '')
  if (!parts) return undefined
  const [, scheme = '', authority = '', path = '', query = ''] = parts
  const folder = withoutEndSlashes(withoutEndSlashes(path).replace(/\/(?:player_api|get|xmltv|panel_api)\.php$/i, ''))
  const address: XtreamAddress = { baseUrl: `${scheme.toLowerCase()}://${authority}${folder}` }
  const pairs = query.slice(1).split('&')
  const username = queryValue(pairs, 'username')
  const password = queryValue(pairs, 'password')
  if (username) address.username = username
  if (password) address.password = password
  return address
}

/**
 * What an address is known by, also after the household renewed its password: to compare it, and to keep something under
 * it. It plays no longer: keep what is to be played as it came, and put the login in when it starts.
 */
export function withoutPassword(url: string): string {
  return url.replace(ARCHIVE_PASSWORD, '$1$2').replace(STREAM_PASSWORD, '$1$2').replace(QUERY_PASSWORD, '$1')
}

/** An address that was kept, with the login that the source has now. One of another server stays as it is. */
export function withLogin(source: Source, url: string): string {
  const login = loginIn(source, url)
  return login ? `${login.before}${encodeURIComponent(login.password)}/${login.after}` : url
}

/**
 * The address of a stream that was kept, as it plays now. The streams of some playlists have passwords of their own: where
 * those are now, only the catalogue tells.
 */
export function streamOfNow(source: Source, url: string): string {
  return source.kind === 'xtream' ? withLogin(source, url) : url
}

/**
 * An address that came with one password, with the one that took its place. Other addresses stay: the streams of some
 * playlists have passwords of their own.
 */
export function withRenewedLogin(former: Source, renewed: Source, url: string): string {
  return withLogin(former, url) === url ? withLogin(renewed, url) : url
}

/** The stream of a provider that the household gave up, at the one that came in its place. Providers keep their numbers. */
export function atSuccessor(former: Source, source: Source, url: string): string {
  const stream = loginIn(former, url)
  const login = source.kind === 'xtream' && loginOf(source)
  if (!stream || !login) return url
  const { baseUrl, username, password } = login
  return `${baseUrl}/${stream.folder}${encodeURIComponent(username)}/${encodeURIComponent(password)}/${stream.after}`
}

/** Whether the address asks the source's server, as its user. Most playlists have no login to tell it by. */
export function isStreamOf(source: Source, url: string): boolean {
  return loginIn(source, url) !== null
}

/** What stands around the password in one of the source's own addresses, and the source's password. */
function loginIn(
  source: Source,
  url: string,
): { before: string; password: string; after: string; folder: string } | null {
  const login = loginOf(source)
  const [, scheme = '', authority = '', path = ''] = ADDRESS_PARTS.exec(url) ?? []
  const [, , ownAuthority = '', folder = ''] = ADDRESS_PARTS.exec(login?.baseUrl ?? '') ?? []
  // A playlist names the port that its link left out, or another one for its streams.
  const isOwn = source.kind === 'm3u' ? hostOf(authority) === hostOf(ownAuthority) : authority === ownAuthority
  if (!login || !isOwn || !path.startsWith(`${folder}/`)) return null

  const start = `${scheme}://${authority}${folder}/`.length
  const names = url.slice(start).split('/')
  // Beside "/live/ann/secret/12.ts" there is "/ann/secret/12" in playlists.
  const user = names.length > 3 && STREAM_FOLDERS.includes(names[0] ?? '') ? 1 : 0
  if (names.length < user + 3 || decoded(names[user] ?? '') !== login.username) return null
  const before = `${url.slice(0, start)}${names.slice(0, user + 1).join('/')}/`
  return {
    before,
    password: login.password,
    after: names.slice(user + 2).join('/'),
    folder: user === 1 ? `${names[0]}/` : '',
  }
}

const STREAM_FOLDERS = ['live', 'movie', 'series', 'timeshift']

/** Between a user and a numbered stream. Other servers have folders of these names, too. */
const STREAM_PASSWORD = /(\/(?:live|movie|series)\/[^/?#]+\/)[^/?#]*(\/\d+(?:\.\w+)?)$/i
/** Before the minutes and the start of a programme of the archive. */
const ARCHIVE_PASSWORD = /(\/timeshift\/[^/?#]+\/)[^/?#]*(\/\d+\/[^/?#]+\/[^/?#]+)$/i
const QUERY_PASSWORD = /([?&]password=)[^&#]*/i

function loginOf(source: Source): { baseUrl: string; username: string; password: string } | undefined {
  if (source.kind !== 'xtream' && source.kind !== 'm3u') return undefined
  // A playlist's own text can be long, and every channel asks.
  if (source.kind === 'm3u' && !/^https?:/i.test(source.playlist)) return undefined
  const address = xtreamAddress(source.kind === 'xtream' ? source.baseUrl : source.playlist)
  const { username, password } = source.kind === 'xtream' ? source : (address ?? {})
  return address && username && password ? { baseUrl: address.baseUrl, username, password } : undefined
}

/** Without login and port. */
const hostOf = (authority: string) => authority.toLowerCase().replace(/^.*@/, '').replace(/:\d+$/, '')

/** Scheme, authority, path, query and fragment. */
const ADDRESS_PARTS = /^(https?):\/\/([^/?#\s]+)([^?#\s]*)(\?[^#\s]*)?(?:#\S*)?$/i

/** A dotted name, localhost or an address in brackets, then a port and a path if any. */
const BARE_HOST = /^(?:[\w-]+(?:\.[\w-]+)+|localhost|\[[0-9a-f:.]+\])(?::\d{1,5})?(?:[/?#]\S*)?$/i

function withScheme(text: string): string | undefined {
  if (!text || /\s/.test(text)) return undefined
  const scheme = /^([a-z][a-z0-9+.-]*):\/\//i.exec(text)?.[1]
  if (scheme) return /^https?$/i.test(scheme) ? text : undefined
  return BARE_HOST.test(text) ? `http://${text}` : undefined
}

function withoutEndSlashes(path: string): string {
  let end = path.length
  while (path.charAt(end - 1) === '/') end -= 1
  return path.slice(0, end)
}

function queryValue(pairs: string[], name: string): string | undefined {
  const value = pairs.find(pair => pair === name || pair.startsWith(`${name}=`))?.slice(name.length + 1)
  return value ? decoded(value) : undefined
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // A password with a plain percent sign in it.
    return text
  }
}
