// What makes a diagnostic safe to leave the TV. Stream addresses carry the household's logins and its servers' tokens,
// so every text that is sent or logged passes through here. Hostile text must not stall the remote: each rewrite takes
// time in proportion to the text.

const REDACTED = '[redacted]'

/** Under this domain every Plex server has a host name of its own, which names the household's server and its address. */
const PLEX_SERVER_DOMAIN = 'plex.direct'
const PLEX_SERVER = `[${PLEX_SERVER_DOMAIN}]`

const CREDENTIAL_KEYS_IN_TEXT = [
  'user',
  'username',
  'pass',
  'password',
  'pwd',
  'token',
  'apikey',
  'api-key',
  'api_key',
  'x-plex-token',
  'x-emby-token',
  'x-mediabrowser-token',
  'authorization',
  'accesstoken',
  'access-token',
  'access_token',
  'refreshtoken',
  'refresh-token',
  'refresh_token',
  // As Plex names a token and Jellyfin a password.
  'authtoken',
  'auth-token',
  'auth_token',
  'pw',
  'secret',
  'devicesecret',
  'device-secret',
  'device_secret',
]

// Too common in prose to look for in text, but as a record's whole key they leave no doubt.
const CREDENTIAL_KEYS = new Set([
  ...CREDENTIAL_KEYS_IN_TEXT,
  'x-device-secret',
  'auth',
  'sig',
  'signature',
  'key',
  'mac',
  'pin',
  'cookie',
  'set-cookie',
])

/** Levels below the top value that are still walked. */
const MAX_DEPTH = 8

export function scrubText(text: string): string {
  return redactPairs(hideAddresses(hidePlexServers(hideLoginPaths(hideEncodedUrls(scrubUrls(text))))))
}

/** A copy of any value in which every text is scrubbed and every credential is blanked. */
export function scrubDeep(value: unknown): unknown {
  const met = new Set<object>()
  function walk(part: unknown, depth: number): unknown {
    if (typeof part === 'string') return scrubText(part)
    if (typeof part !== 'object' || part === null) return part
    if (depth >= MAX_DEPTH || met.has(part)) return REDACTED
    met.add(part)
    if (Array.isArray(part)) return part.map(element => walk(element, depth + 1))
    return Object.fromEntries(
      Object.entries(part).map(([key, entry]) => [
        key,
        CREDENTIAL_KEYS.has(key.toLowerCase()) && holdsPlain(entry) ? REDACTED : walk(entry, depth + 1),
      ]),
    )
  }
  return walk(value, 0)
}

/** Headers that may come more than once are listed. */
function holdsPlain(value: unknown): boolean {
  return Array.isArray(value) ? value.some(isPlain) : isPlain(value)
}

function isPlain(value: unknown): boolean {
  return value !== null && value !== undefined && typeof value !== 'object'
}

// Addresses with a scheme

const ENDS_URL = `\\s"'<>\\\\)\\]}`
// A password is put into a path with its apostrophes and brackets as they are, so these end an address only where nothing
// of it follows.
const AMID_URL = `[')](?=[\\w%/])`
// Reads on from "://": a user part, a bracketed host and the rest. An earlier "[redacted]" belongs to the address although
// it ends in a bracket. No host is as long as the limit; without one, many unclosed brackets would each be searched to
// the end of the text.
const URL_REST = new RegExp(
  `(?:[^${ENDS_URL}/?#@]*(?:${AMID_URL}[^${ENDS_URL}/?#@]*)*@)?(?:\\[[^\\]\\s]{0,255}\\])?` +
    `[^${ENDS_URL}]*(?:(?:(?<=\\[redacted)\\]|${AMID_URL})[^${ENDS_URL}]*)*`,
  'iy',
)

function scrubUrls(text: string): string {
  let scrubbed = ''
  let done = 0
  // Found by its "://" and read backwards: matching a scheme forwards would try again at every dot of a long word.
  for (let mark = text.indexOf('://'); mark >= 0; mark = text.indexOf('://', Math.max(done, mark + 3))) {
    const start = schemeStart(text, done, mark)
    if (start === undefined) continue
    URL_REST.lastIndex = mark + 3
    const rest = URL_REST.exec(text)?.[0] ?? ''
    if (rest === '') continue
    scrubbed += text.slice(done, start) + scrubUrl(text.slice(start, mark), rest)
    done = mark + 3 + rest.length
  }
  return scrubbed + text.slice(done)
}

function schemeStart(text: string, from: number, end: number): number | undefined {
  let start = end
  while (start > from && /[a-z0-9+.-]/i.test(text.charAt(start - 1))) start--
  const scheme = text.slice(start, end)
  // An address glued to a word ("url_http://…") has a login to lose as well.
  const letter = start > 0 && /\w/.test(text.charAt(start - 1)) ? scheme.search(/[a-z]/i) : scheme.search(/\b[a-z]/i)
  const found = letter < 0 ? scheme.search(/[a-z]/i) : letter
  return found < 0 ? undefined : start + found
}

function scrubUrl(scheme: string, rest: string): string {
  // The app's own items and its script's lines hold no login, and tell what a report is about.
  if (/^kavri-/i.test(scheme) || (/^app$/i.test(scheme) && rest.startsWith('/'))) return `${scheme}://${rest}`
  const authorityEnd = rest.search(/[/?#]/)
  const authority = authorityEnd < 0 ? rest : rest.slice(0, authorityEnd)
  const tail = authorityEnd < 0 ? '' : rest.slice(authorityEnd)
  const server = authority.slice(authority.lastIndexOf('@') + 1)
  const hostEnd = server.startsWith('[') ? server.indexOf(']') + 1 : server.lastIndexOf(':')
  const host = hostEnd > 0 ? server.slice(0, hostEnd) : server
  const port = hostEnd > 0 ? server.slice(hostEnd) : ''
  return `${scheme}://${scrubHost(host.toLowerCase())}${port}${tail === '' || tail === '/' ? tail : `/${REDACTED}`}`
}

function scrubHost(host: string): string {
  if (host === PLEX_SERVER) return host
  if (host.startsWith('[')) return '[ip]'
  if (host.endsWith(`.${PLEX_SERVER_DOMAIN}`)) return PLEX_SERVER
  // The full stop or comma of the sentence round an address counts as part of its host.
  return host.replace(/^\d{1,3}(?:\.\d{1,3}){3}(?![\w-])(?!\.\w)/, '[ip]')
}

// Parts of addresses

/** An address inside JSON that escapes its slashes, as providers send it, or inside the query of another. */
const ENCODED_URL = /(:\\+\/\\+\/|%3A%2F%2F)(?:\\+\/|[^\s"'<>\\])*/gi

function hideEncodedUrls(text: string): string {
  return text.replace(ENCODED_URL, `$1${REDACTED}`)
}

/** Providers take the login as two folders of the path, and servers name a path without the address it belongs to. */
const LOGIN_PATH = /(\/(?:live|movie|series|timeshift)\/)[^\s/"'<>]+\/[^\s/"'<>]+\/[^\s"'<>]*/gi

function hideLoginPaths(text: string): string {
  return text.replace(LOGIN_PATH, `$1${REDACTED}`)
}

// Host names and addresses in running text

const PLEX_HOST = new RegExp(`(?<![\\w.-])(?:[a-z0-9-]+\\.)+${PLEX_SERVER_DOMAIN.replace('.', '\\.')}\\b`, 'gi')

function hidePlexServers(text: string): string {
  // Hardly any text names one, and looking for whole host names costs far more than this.
  return text.toLowerCase().includes(PLEX_SERVER_DOMAIN) ? text.replace(PLEX_HOST, PLEX_SERVER) : text
}

const BYTE = '(?:25[0-5]|2[0-4]\\d|1\\d\\d|\\d\\d?)'
// "Player/1.2.3.4" is a version, but the TV's own network errors write a bare address as "/192.168.1.5".
const IPV4 = new RegExp(`(?<![\\w.])(?<![^\\s([]/)(?:${BYTE}\\.){3}${BYTE}(?!\\w)(?!\\.\\d)`, 'g')

// Any run of hex digits and colons; times of day, MAC addresses and ports are among them.
const HEX_AND_COLONS = /\[?(?<![\w:.])[0-9a-f]{0,4}:[0-9a-f:]*[0-9a-f](?!\w)\]?/gi

function hideAddresses(text: string): string {
  return text.replace(IPV4, '[ip]').replace(HEX_AND_COLONS, run => (isIpv6(run) ? '[ip]' : run))
}

function isIpv6(run: string): boolean {
  return run.includes('::') || run.split(':').length >= 8
}

// Credentials written as a key and its value

const KEY = `(?:${CREDENTIAL_KEYS_IN_TEXT.join('|')})`
// Backslashes stand before the quotes of JSON inside JSON.
const SEPARATOR = `(?:\\\\{0,3}["'])?\\s*[=:]\\s*`
const CREDENTIAL = new RegExp(`\\b(${KEY})${SEPARATOR}`, 'gi')
const CREDENTIAL_HERE = new RegExp(`${KEY}${SEPARATOR}`, 'iy')
const BEARER = /bearer\s+/iy
const SCHEME_WORD = /[a-z][\w-]*[ \t]+/iy
const BASIC = /basic\b/iy
// The "=" that pads a Base64 text has no value after it.
const PARAMETER = /[\w-]+(?:\s+=\s*|=)(?:["'][^\s"',;)\]}]|[^\s"'=,;&)\]}])/y
const OPENING_LIST = /\[\s*\\{0,3}["']/y
const OPENING_QUOTE = /\\{0,3}["']/y
const UNQUOTED = /[^\s&,;"']+/y

function redactPairs(text: string): string {
  let redacted = ''
  let done = 0
  CREDENTIAL.lastIndex = 0
  for (let pair = CREDENTIAL.exec(text); pair; pair = CREDENTIAL.exec(text)) {
    const start = CREDENTIAL.lastIndex
    const end = credentialEnd(text, start, pair[1]?.toLowerCase() === 'authorization')
    if (end === start) continue
    redacted += text.slice(done, start) + REDACTED
    done = end
    CREDENTIAL.lastIndex = end
  }
  return redacted + text.slice(done)
}

function credentialEnd(text: string, start: number, isAuthorization: boolean): number {
  const afterWord = endOf(BEARER, text, start) ?? (isAuthorization ? endOfScheme(text, start) : undefined)
  // A word before another credential is the value itself: "password: bearer token: x" has two to lose.
  if (afterWord !== undefined && endOf(CREDENTIAL_HERE, text, afterWord) === undefined) {
    const end = valueEnd(text, afterWord)
    if (end > afterWord) return end
  }
  return valueEnd(text, start)
}

/** "Basic" and its like name how the value after them is written, unless they head a list of parameters. */
function endOfScheme(text: string, start: number): number | undefined {
  const end = endOf(SCHEME_WORD, text, start)
  if (end === undefined || endOf(BASIC, text, start) !== undefined) return end
  return endOf(PARAMETER, text, end) === undefined ? end : undefined
}

function valueEnd(text: string, start: number): number {
  // Taken as a whole, or a second scrubbing would also take the brace that follows it.
  if (text.startsWith(REDACTED, start)) return start + REDACTED.length
  if (endOf(OPENING_LIST, text, start) !== undefined) {
    const listEnd = text.indexOf(']', start)
    return listEnd < 0 ? lineEnd(text, start) : listEnd + 1
  }
  const quoted = endOf(OPENING_QUOTE, text, start)
  if (quoted === undefined) return endOf(UNQUOTED, text, start) ?? start
  const quote = text.slice(start, quoted)
  let closing = text.indexOf(quote, quoted)
  while (closing >= 0 && isEscaped(text, closing, quoted)) closing = text.indexOf(quote, closing + 1)
  if (closing >= 0) return closing + quote.length
  // Long messages are cut, and half a password is still a secret.
  return lineEnd(text, quoted)
}

function lineEnd(text: string, from: number): number {
  const end = text.indexOf('\n', from)
  return end < 0 ? text.length : end
}

function isEscaped(text: string, at: number, from: number): boolean {
  let start = at
  while (start > from && text.charAt(start - 1) === '\\') start--
  return (at - start) % 2 === 1
}

function endOf(pattern: RegExp, text: string, at: number): number | undefined {
  pattern.lastIndex = at
  return pattern.test(text) ? pattern.lastIndex : undefined
}
