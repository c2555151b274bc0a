// What people type or paste when asked for their provider's address.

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
  if (!value) return undefined
  try {
    return decodeURIComponent(value)
  } catch {
    // A password with a plain percent sign in it.
    return value
  }
}
