// Servers' credentials are a part of their artwork's addresses. They stay out of the database, and are added anew to
// what is shown.

export type SignArtwork = (url: string) => string

const MARKS = ['X-Plex-Token=', 'api_key=', 'ApiKey=']
const NAMES = MARKS.join('|')
const IN_ADDRESS = new RegExp(`([?&])(?:(?:${NAMES})[^&#]*&?)+`, 'g')
// Here a value ends with its text, too.
const IN_JSON = new RegExp(`([?&])(?:(?:${NAMES})(?:[^&#"\\\\]|\\\\.)*&?)+`, 'g')

export function withoutToken(address: string): string {
  return withoutTokens(address, IN_ADDRESS)
}

/** The same for every address in a JSON text at once: going through it value by value takes the TV several times as long. */
export function sealed(json: string): string {
  return withoutTokens(json, IN_JSON)
}

export function sealedJson(value: unknown): string {
  return sealed(JSON.stringify(value))
}

function withoutTokens(text: string, tokens: RegExp): string {
  if (!MARKS.some(mark => text.includes(mark))) return text
  return text.replace(tokens, (found: string, before: string, at: number) => {
    const next = text.charAt(at + found.length)
    const isFollowed = found.endsWith('&') && next !== '' && next !== '#' && next !== '"'
    return isFollowed ? before : ''
  })
}

/** Stored JSON as it is shown. */
export function parseSigned(json: string, sign: SignArtwork): unknown {
  return JSON.parse(json, (_, value) => (typeof value === 'string' && value.startsWith('http') ? sign(value) : value))
}
