// A channel's own listings: what comes next, and what can be watched again.

import { parsedJson } from '../parsedJson'
import { guideProgramme, orderedProgrammes } from '../programmes'
import { type CatchUpItem, type NowNext, type Programme, SourceError } from '../records'
import { asRow, numberField, type Row } from './fields'
import { listingText } from './listingText'

export function nowNextFromBody(body: string): NowNext {
  const listings = asRow(parsedJson(body))?.epg_listings
  if (!Array.isArray(listings)) throw new SourceError('parse', 'Xtream short EPG was not JSON.')
  const titleAt = (index: number) => listingText(asRow(listings[index])?.title) ?? null
  const shortGuide: NowNext = { now: titleAt(0), next: titleAt(1) }
  const programmes = orderedProgrammes(listings.flatMap(listing => programmeOf(asRow(listing)) ?? []))
  if (programmes.length > 0) shortGuide.programmes = programmes
  return shortGuide
}

/** No date comes after it, and writing one out fails. */
const LAST_SECOND = 8.64e12

function programmeOf(listing: Row | undefined): Programme | undefined {
  const title = listingText(listing?.title)
  const start = numberField(listing?.start_timestamp)
  const stop = numberField(listing?.stop_timestamp)
  if (title === undefined || start === undefined || stop === undefined || stop > LAST_SECOND) return undefined
  return guideProgramme(title, start * 1000, stop * 1000, listingText(listing?.description))
}

/** `folder` is what archived programmes play from. */
export function catchUpFromBody(body: string, streamId: string, folder: string): CatchUpItem[] {
  const answer = parsedJson(body)
  if (answer === undefined) throw new SourceError('parse', 'Xtream archive was not JSON.')
  const listings = asRow(answer)?.epg_listings
  if (!Array.isArray(listings)) return []
  return listings.flatMap(item => {
    const listing = asRow(item)
    const name = listingText(listing?.title)
    const start = panelTime(listing?.start)
    const end = panelTime(listing?.end)
    if (numberField(listing?.has_archive) !== 1 || !name || !start?.hasSeconds || !end || end.ms <= start.ms) return []
    const minutes = Math.round((end.ms - start.ms) / 60_000)
    return [{ name, descriptor: { url: `${folder}${minutes}/${start.stamp}/${encodeURIComponent(streamId)}.m3u8` } }]
  })
}

/** The panel's own local time, which its archive addresses repeat digit for digit. */
function panelTime(value: unknown) {
  if (typeof value !== 'string') return undefined
  const parts = /^(\d{4}-\d\d-\d\d) (\d\d):(\d\d)(:\d\d)?$/.exec(value.trim())
  if (!parts) return undefined
  const [, day, hour, minute, seconds = ''] = parts
  const time = `${day}T${hour}:${minute}${seconds || ':00'}`
  const ms = Date.parse(`${time}Z`)
  // Engines differ on the 30th of February; only a real date comes back as it was written.
  if (Number.isNaN(ms) || !new Date(ms).toISOString().startsWith(time)) return undefined
  return { ms, stamp: `${day}:${hour}-${minute}`, hasSeconds: seconds !== '' }
}
