// The name and year that a title is known by, without what providers write around them:
// "UK: Quiet Harbor (1995) 4K" is "Quiet Harbor" of 1995.

export type TitleQuery = { name: string; kind: 'movie' | 'series'; year?: number }

export function identityName(query: TitleQuery): { name: string; year?: number } {
  let name = withoutQualityTags(query.name.replace(REGION, '').trim())
  const written = yearAt(name)
  if (written) name = name.slice(0, written.at).trim()
  if (query.kind === 'series') name = withoutSeason(name)
  const year = isPlausibleYear(query.year) ? query.year : written?.year
  return year === undefined ? { name } : { name, year }
}

const REGION = /^[a-z]{2,3}\s*[:|]\s*/i

/** A year at the end, in brackets or after a space, and where what belongs to it begins. */
export function yearAt(text: string): { at: number; year: number } | null {
  // Asked of every title of a catalogue: the last character settles most of them.
  const last = text.slice(-1)
  if (last !== ')' && !(last >= '0' && last <= '9')) return null
  const [written] = YEAR.exec(text.slice(-6)) ?? []
  return written ? { at: text.length - written.length, year: Number(written.slice(1, 5)) } : null
}

const YEAR = /\((?:19|20)[0-9]{2}\)$|\s(?:19|20)[0-9]{2}$/

// Only the last few characters are looked at: names are outside text, and a pattern over a whole one could take for ever.
function withoutQualityTags(name: string): string {
  let rest = name
  while (rest !== '' && 'kKdDrRpP]'.includes(rest.slice(-1))) {
    const tag = /\[?(?:4K|UHD|FHD|HD|SD|HDR|1080p|2160p|720p)\]?$/i.exec(rest.slice(-LONGEST_TAG))
    if (!tag) break
    rest = rest.slice(0, -tag[0].length).trim()
  }
  return rest
}

const LONGEST_TAG = '[1080p]'.length

function withoutSeason(name: string): string {
  const mark = /\sS[0-9]{1,2}(?:E[0-9]{1,3})?$/i.exec(name.slice(-LONGEST_SEASON_MARK))
  return mark ? name.slice(0, -mark[0].length).trim() : name
}

const LONGEST_SEASON_MARK = ' S01E001'.length

function isPlausibleYear(year: number | undefined): year is number {
  return typeof year === 'number' && year > 1800 && year < 2200
}
