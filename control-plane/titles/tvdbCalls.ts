// How TheTVDB is asked: with a token that its key is exchanged for.

export const TVDB_API = 'https://api4.thetvdb.com/v4'
export const TVDB_ARTWORK = 'https://artworks.thetvdb.com'
export const TVDB_SITE = 'https://thetvdb.com'

export type TvdbOptions = {
  apiKey: string
  base?: string
  http?: (
    address: string,
    init: { method?: string; headers: Record<string, string>; body?: string; signal: AbortSignal },
  ) => Promise<{ status: number; json(): Promise<unknown> }>
  now?(): number
}

export type Row = Record<string, unknown>

/**
 * What differs between the users of these calls: how long they wait, how long they keep a token,
 * and which errors they throw.
 */
type Manner = {
  limitMs: number
  tokenKeptMs: number
  /** A token that is refused before its time is renewed once for the same question. */
  asksAgain: boolean
  failure(status: number): Error
  noToken(): Error
}

/** Answers the `data` of a path's answer. */
export function createTvdbCalls(
  { apiKey, base = TVDB_API, http = fetch, now = Date.now }: TvdbOptions,
  manner: Manner,
) {
  // Holds the promise and not the text, so that questions asked at the same time share one login.
  let token: { text: Promise<string>; untilMs: number } | undefined

  async function send(path: string, headers: Record<string, string>, body?: string): Promise<unknown> {
    // Each request has its own limit, so a login and the question after it may together take twice
    // as long.
    const signal = AbortSignal.timeout(manner.limitMs)
    const answer = await http(base + path, { headers, signal, ...(body !== undefined && { method: 'POST', body }) })
    // The status is put on the error because get recognises a refused token by its 401.
    if (answer.status < 200 || answer.status > 299)
      throw Object.assign(manner.failure(answer.status), { status: answer.status })
    return row(await answer.json()).data
  }

  async function logIn(): Promise<string> {
    const data = await send('/login', { 'Content-Type': 'application/json' }, JSON.stringify({ apikey: apiKey }))
    const text = row(data).token
    if (typeof text !== 'string' || text === '') throw manner.noToken()
    return text
  }

  function tokenNow(): Promise<string> {
    if (token && token.untilMs > now()) return token.text
    const text = logIn()
    token = { text, untilMs: now() + manner.tokenKeptMs }
    // A failed login isn't kept, so the next question tries again. The caller still sees the
    // failure, as it holds the same promise.
    text.catch(() => forget(text))
    return text
  }

  function forget(text: Promise<string>): void {
    // A late refusal of an old token must not throw away the new one that another question has
    // fetched meanwhile.
    if (token?.text === text) token = undefined
  }

  return async function get(path: string, again = manner.asksAgain): Promise<unknown> {
    const used = tokenNow()
    // Stands outside the try, so a login refused with 401 goes straight to the caller and isn't
    // repeated.
    const text = await used
    try {
      return await send(path, { Authorization: `Bearer ${text}` })
    } catch (error) {
      if ((error as { status?: number }).status !== 401) throw error
      forget(used)
      if (!again) throw error
      // Passing false allows this one repeat and no more.
      return get(path, false)
    }
  }
}

export function row(value: unknown): Row {
  // Anything that isn't an object becomes an empty row, so fields can be read from any answer
  // without a test.
  return typeof value === 'object' && value !== null ? (value as Row) : {}
}

/**
 * Elements that aren't objects become empty rows and keep their place.
 */
export const rows = (value: unknown): Row[] => (Array.isArray(value) ? value.map(row) : [])

export function text(value: unknown): string | undefined {
  // Gives the text trimmed; blank text counts as none.
  return (typeof value === 'string' && value.trim()) || undefined
}

/** The service writes ids and years as text in some answers and as numbers in others. */
export function digits(value: unknown): string | undefined {
  const written = typeof value === 'number' ? String(value) : text(value)
  // 1995 and " 1995 " both give "1995", while 12.5, -3 and "12a" give undefined.
  return written && /^[0-9]+$/.test(written) ? written : undefined
}
