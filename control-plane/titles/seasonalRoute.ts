/*
 * Answers a request for a season's titles after three tests in turn: the season must exist (400),
 * the device must be active (403), and it must not have asked too often (429). Only then is the
 * lookup asked. The counts live in a map that belongs to the created route and is shared by its
 * requests. Devices are counted after they have proved themselves, so refused ids take no room in
 * it.
 */
import { isSeason, type Season } from '../../src/catalog/seasons'
import type { SeasonalTitles } from '../../src/media/seasonalTitles'

const WINDOW_MS = 60_000
const MOST_ASKED = 10
const MOST_DEVICES = 1000
const LONGEST_ID = 200

type Ports = {
  lookup: SeasonalTitles
  /** An id alone proves nothing: it travels in addresses. */
  bootstrap(deviceId: string, secret: string | null): Promise<{ status: string }>
  now?(): number
}

/** Answers which titles belong to a season, for active televisions that don't ask too often. */
export function createSeasonalTitlesRoute({ lookup, bootstrap, now = Date.now }: Ports) {
  const windows = new Map<string, { since: number; count: number }>()

  function asksTooOften(deviceId: string): boolean {
    const known = windows.get(deviceId)
    // The window starts with its first question and doesn't slide: one begun at 0 is replaced at
    // 60,000.
    const window = known && now() - known.since < WINDOW_MS ? known : { since: now(), count: 0 }
    window.count += 1
    windows.set(deviceId, window)
    // A Map keeps the order of first insertion, and setting a key again doesn't move it. So the
    // device that entered first goes, even if it asked just now.
    const [oldest] = windows.keys()
    if (windows.size > MOST_DEVICES && oldest !== undefined) windows.delete(oldest)
    return window.count > MOST_ASKED
  }

  return async (request: { url: string; headers: Headers }): Promise<Response> => {
    const season = seasonIn(request.url)
    if (!season) return Response.json({ error: 'invalid-season' }, { status: 400 })
    const deviceId = request.headers.get('X-Device-Id')
    const isActive =
      deviceId !== null &&
      deviceId !== '' &&
      deviceId.length <= LONGEST_ID &&
      (await bootstrap(deviceId, request.headers.get('X-Device-Secret')).catch(() => null))?.status === 'active'
    if (!isActive) return Response.json({ error: 'inactive-device' }, { status: 403 })
    if (asksTooOften(deviceId)) return Response.json({ error: 'slow-down' }, { status: 429 })
    const titles = await lookup.titles(season)
    return Response.json({ season, titles }, { headers: { 'Cache-Control': 'private, no-store' } })
  }
}

function seasonIn(url: string): Season | null {
  const [, value = ''] = /[?&]season=([^&#]*)/.exec(url) ?? []
  try {
    // Throws on broken encoding such as %E0, which then counts as no season.
    const season = decodeURIComponent(value)
    return isSeason(season) ? season : null
  } catch {
    return null
  }
}
