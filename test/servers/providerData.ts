// What an invented provider carries, at any size. The stand-in servers send it and the benches read it, so it is made
// row by row, the same on every run, and imports nothing.

export type ProviderSize = {
  channels: number
  films: number
  series: number
  days: number
  /** Live categories, in tens; ten when absent. */
  categories?: number
}

/** About what a household's provider has for one country. */
export const HOUSEHOLD: ProviderSize = { channels: 420, films: 600, series: 120, days: 7 }

/** What the largest providers send. */
export const HUGE: ProviderSize = { channels: 100_000, films: 60_000, series: 15_000, days: 2 }

export const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS

export type ProviderCategory = { category_id: string; category_name: string; parent_id: number }

// Names as providers write them: a country in front, capitals, a mark for adults.
const LIVE_CATEGORIES = [
  'UK | General',
  'UK | News',
  'UK | Sports HD',
  'UK | Kids',
  'US | Entertainment',
  'US | Sports',
  'DE | Vollprogramm',
  'FR | Généraliste',
  '24/7 Cinema',
  'XXX | Adults 18+',
]
const FILM_CATEGORIES = ['New Releases', 'Action', 'Comedy', 'Family', 'Documentaries', 'Christmas Films', 'Adult 18+']
const SERIES_CATEGORIES = ['Drama Series', 'Comedy Series', 'Kids Series', 'True Crime']

const named = (names: string[]): ProviderCategory[] =>
  names.map((name, index) => ({ category_id: String(index + 1), category_name: name, parent_id: 0 }))

export const liveCategories = named(LIVE_CATEGORIES)

export function manyLiveCategories(count: number): ProviderCategory[] {
  const round = (index: number) => Math.floor(index / LIVE_CATEGORIES.length) + 1
  return named(Array.from({ length: count }, (_, index) => `${pick(LIVE_CATEGORIES, index)} ${round(index)}`))
}
export const filmCategories = named(FILM_CATEGORIES)
export const seriesCategories = named(SERIES_CATEGORIES)

const NETWORKS = ['Harbour', 'Northlight', 'Canal Azur', 'Orbit', 'Lantern', 'Meridian', 'Kestrel', 'Tandem', 'Ufer']
const STRANDS = ['One', 'News', 'Sports 1', 'Kids', 'Arena', 'Stories', 'Zwei', 'Première', 'Cinema', 'Late']
const FIRST_WORDS = ['Silent', 'Last', 'Golden', 'Hidden', 'Broken', 'Distant', 'Burning', 'Little', 'Winter', 'Paper']
const SECOND_WORDS = [
  'Harbour',
  'Orchard',
  'Summer',
  'Witness',
  'Empire',
  'Señorita',
  'Lighthouse',
  'Promise',
  'Detective',
  'Christmas',
  'Road',
]
const GENRES = ['Action, Thriller', 'Comedy / Romance', 'Drama', 'Animation|Family', 'Documentary', 'Horror', 'Sci-Fi']
const SENTENCES = [
  'A keeper of an old lighthouse finds a letter that was never meant to be read.',
  'Two sisters return to the valley where they grew up, and to the people who stayed.',
  'When the night train stops between two stations, everyone on board has a reason to lie.',
  'The whole village says that nothing happened that winter; the photographs say otherwise.',
  'With the final a week away, the team has one keeper, no coach & a borrowed bus.',
]

const pick = <T>(list: readonly T[], index: number) => list[index % list.length] as T

function title(index: number): string {
  const rounds = Math.floor(index / (FIRST_WORDS.length * SECOND_WORDS.length))
  const name = `The ${pick(FIRST_WORDS, index)} ${pick(SECOND_WORDS, index)}`
  return rounds === 0 ? name : `${name} ${rounds + 1}`
}

const plot = (index: number, sentences: number) =>
  Array.from({ length: sentences }, (_, n) => pick(SENTENCES, index + n)).join(' ')

export function channelName(index: number): string {
  const round = Math.floor(index / (NETWORKS.length * STRANDS.length))
  const name = `${pick(NETWORKS, index)} ${pick(STRANDS, index)}`
  return `${round === 0 ? name : `${name} ${round + 1}`}${index % 3 === 0 ? ' HD' : ''}`
}

/** Every seventh pair of channels shares one guide, as a channel and its HD twin do. */
export const guideIdOf = (index: number) => `${index % 14 === 1 ? index - 1 : index}.example.tv`

/** Rows have the fields that panels send, used or not, and some have an oddity of a kind that panels really send. */
export function channelRow(index: number, artwork: string, categories = LIVE_CATEGORIES.length) {
  return {
    num: index + 1,
    name: channelName(index),
    stream_type: 'live',
    stream_id: index + 1,
    stream_icon: index % 11 === 5 ? '' : `${artwork}/logo/${index + 1}.svg`,
    epg_channel_id: index % 13 === 12 ? null : guideIdOf(index),
    added: '1700000000',
    is_adult: index % LIVE_CATEGORIES.length === 9 ? '1' : '0',
    category_id: String((index % categories) + 1),
    tv_archive: index % 2 === 0 ? 1 : 0,
    direct_source: '',
    tv_archive_duration: index % 2 === 0 ? '3' : 0,
  }
}

export function filmRow(index: number, artwork: string) {
  const name = title(index)
  const year = 1960 + ((index * 7) % 66)
  return {
    num: index + 1,
    name: `${name} (${year})`,
    stream_type: 'movie',
    stream_id: 1_000_000 + index,
    stream_icon: posterOf(index, artwork),
    rating: '6.8',
    added: '1700000000',
    category_id: String((index % FILM_CATEGORIES.length) + 1),
    container_extension: index % 5 === 0 ? '' : 'mp4',
    year: index % 4 === 0 ? '' : String(year),
    release_date: `${year}-05-01`,
    plot: plot(index, 3),
    genre: pick(GENRES, index),
    duration_secs: 4800 + (index % 50) * 60,
    backdrop_path: [`${artwork}/backdrop/${1_000_000 + index}.svg`],
    youtube_trailer: index % 9 === 0 ? 'a1B2c3D4e5F' : '',
  }
}

/** Some films never had a poster, some have lost it, and some have theirs on a server that takes its time. */
function posterOf(index: number, artwork: string): string {
  const id = 1_000_000 + index
  if (index % 23 === 9) return ''
  return `${artwork}/${index % 23 === 16 ? 'gone' : index % 23 === 20 ? 'slow' : 'poster'}/${id}.svg`
}

/** Series with something special about them. */
export const ODD_SERIES = { long: 4, failsOnce: 8, empty: 12 }

export function seriesRow(index: number, artwork: string) {
  return {
    num: index + 1,
    name: `${title(index * 3 + 1)}: The Series`,
    series_id: 2_000_000 + index,
    cover: `${artwork}/poster/${2_000_000 + index}.svg`,
    plot: plot(index, 2),
    genre: pick(GENRES, index + 2),
    releaseDate: `${1990 + (index % 35)}-09-01`,
    category_id: String((index % SERIES_CATEGORIES.length) + 1),
    backdrop_path: [],
    youtube_trailer: '',
  }
}

export function seriesInfo(index: number, artwork: string) {
  const row = seriesRow(index, artwork)
  const episodes: Record<string, unknown[]> = {}
  const isLong = index === ODD_SERIES.long
  const last = isLong ? 25 : index === ODD_SERIES.empty ? 0 : 1 + (index % 3)
  // Season 0 holds the specials.
  for (let season = isLong ? 0 : 1; season <= last; season += 1) {
    episodes[season] = Array.from({ length: 8 }, (_, n) => ({
      id: String(3_000_000 + index * 1000 + season * 10 + n),
      episode_num: n + 1,
      // Panels leave titles out where a file was never matched.
      title: n === 3 ? '' : `S${String(season).padStart(2, '0')}E0${n + 1} ${title(index + n)}`,
      container_extension: 'mp4',
      season,
      info: {
        plot: plot(index + n, 2),
        duration_secs: 2700,
        movie_image: `${artwork}/still/${index}-${season}-${n}.svg`,
      },
    }))
  }
  return { seasons: [], info: row, episodes }
}

/** A JSON list in pieces of a few hundred rows, so that a list of any length needs no memory. */
export function* jsonList(count: number, row: (index: number) => unknown): Generator<string> {
  let piece = '['
  for (let index = 0; index < count; index += 1) {
    piece += (index > 0 ? ',' : '') + JSON.stringify(row(index))
    if (piece.length > 65_536) {
      yield piece
      piece = ''
    }
  }
  yield `${piece}]`
}

export type Broadcast = { title: string; description: string; startMs: number; endMs: number }

/** A channel's programmes from the UTC day of `fromMs` on: half hours, hours and films, without gaps. */
export function broadcasts(channel: number, fromMs: number, days: number): Broadcast[] {
  const list: Broadcast[] = []
  const firstMs = Math.floor(fromMs / DAY_MS) * DAY_MS
  const untilMs = firstMs + days * DAY_MS
  for (let startMs = firstMs, n = 0; startMs < untilMs; n += 1) {
    const endMs = startMs + pick([1, 2, 1, 1, 4, 2, 3], n + channel) * (HOUR_MS / 2)
    list.push({ title: pick(SHOWS, n * 5 + channel), description: plot(n + channel, 1 + (n % 4)), startMs, endMs })
    startMs = endMs
  }
  return list
}

const SHOWS = [
  'Morning Harbour',
  'News & Weather',
  'The Long Way Home',
  'Kitchen Rivals',
  'Football: Northport v Kestrel City',
  "Grandma's Garden",
  'Élodie et la mer',
  'Night Train',
  'Late Edition',
]

const twoDigits = (value: number) => String(value).padStart(2, '0')

export function xmltvTime(ms: number, offsetMinutes = 0): string {
  const digits = new Date(ms + offsetMinutes * 60_000).toISOString().replace(/\D/g, '').slice(0, 14)
  const minutes = Math.abs(offsetMinutes)
  return `${digits} ${offsetMinutes < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}${twoDigits(minutes % 60)}`
}

const xmlSafe = (text: string) =>
  text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/'/g, '&#39;')

/** A guide file, a channel at a time. Channels differ in style: offsets, time stamps, CDATA, missing descriptions. */
export function* xmltv(size: ProviderSize, fromMs: number): Generator<string> {
  yield '<?xml version="1.0" encoding="utf-8" ?>\n<!DOCTYPE tv SYSTEM "xmltv.dtd">\n<tv generator-info-name="panel">\n'
  for (let channel = 0; channel < size.channels; channel += 1) {
    if (guideIdOf(channel) !== `${channel}.example.tv`) continue
    yield `<channel id="${guideIdOf(channel)}"><display-name>${xmlSafe(channelName(channel))}</display-name></channel>\n`
  }
  for (let channel = 0; channel < size.channels; channel += 1) {
    if (guideIdOf(channel) !== `${channel}.example.tv`) continue
    const offset = pick([0, 60, 0, -300], channel)
    let text = ''
    for (const { title, description, startMs, endMs } of broadcasts(channel, fromMs, size.days)) {
      const stamps = channel % 5 === 0 ? ` start_timestamp="${startMs / 1000}" stop_timestamp="${endMs / 1000}"` : ''
      const name = channel % 6 === 1 ? `<![CDATA[${title}]]>` : xmlSafe(title)
      text += `<programme start="${xmltvTime(startMs, offset)}" stop="${xmltvTime(endMs, offset)}"${stamps} channel="${guideIdOf(channel)}" >`
      text += `<title lang="en">${name}</title>`
      text += channel % 8 === 7 ? '</programme>\n' : `<desc>${xmlSafe(description)}</desc></programme>\n`
    }
    yield text
  }
  yield '</tv>\n'
}

/** A playlist as providers send it: a header with options, attributes in any number, and commas inside names. */
export function* playlist(channels: number, address: string): Generator<string> {
  yield `#EXTM3U url-tvg="${address}/xmltv.php" x-tvg-url="${address}/xmltv.php"\n`
  let piece = ''
  for (let index = 0; index < channels; index += 1) {
    const group = pick(LIVE_CATEGORIES, index)
    const id = index % 13 === 12 ? '' : guideIdOf(index)
    piece += `#EXTINF:-1 tvg-id="${id}" tvg-name="${channelName(index)}" tvg-logo="${address}/artwork/logo/${index + 1}.svg" group-title="${group}",${channelName(index)}\n${address}/live/viewer/viewer/${index + 1}.ts\n`
    if (piece.length > 65_536) {
      yield piece
      piece = ''
    }
  }
  yield piece
}
