// One household's films and series, as the stand-ins for all makes of media server have them.

const MINUTE_MS = 60_000
const DAY_MS = 86_400_000
/** The sample runs for two minutes. Servers take what is shorter than five for watched from the start. */
const FILM_MS = 6 * MINUTE_MS
/**
 * That is 330,000 ms, just above the five minutes at which the short-film rule would stop
 * applying.
 */
const EPISODE_MS = 5.5 * MINUTE_MS

export type LibraryKind = 'films' | 'series' | 'videos'

/**
 * One flat record serves every kind. Seasons and episodes point upwards by id, and nothing points
 * downwards, so children are found by searching all titles.
 */
export type Title = {
  id: number
  library: number
  kind: 'film' | 'video' | 'series' | 'season' | 'episode'
  name: string
  year?: number
  summary?: string
  genres?: string[]
  rating?: string
  durationMs?: number
  /** A season's or an episode's own. */
  number?: number
  /**
   * This is the number people see, while `season` and `series` below hold the ids of other titles.
   * It is 0 for specials and absent where the season is unknown.
   */
  seasonNumber?: number
  season?: number
  series?: number
  addedAt: number
  updatedAt: number
  withoutPicture?: true
  /** Its film lies in two files. */
  inParts?: true
  hasStills?: true
  /** Has a trailer in a file beside it. */
  hasTrailer?: true
}

/**
 * The revision rises by one with each title added, renamed or removed later on, but not with what
 * is watched.
 */
export type Library = { id: number; name: string; kind: LibraryKind; revision: number }

// Made with the first use: benches run in an engine that has none.
let collator: Intl.Collator | undefined

/**
 * "The Glass Ferry" sorts as "Glass Ferry" and "An Evening Without Clocks" as "Evening Without
 * Clocks". The article must be followed by a space, so "Another" would stay whole.
 */
const sortName = ({ name }: Title) => name.replace(/^(?:The|An?) /, '')

/** As all these servers sort: by the first word that isn't an article. */
export function byName(a: Title, b: Title): number {
  collator ??= new Intl.Collator()
  return collator.compare(sortName(a), sortName(b))
}

/**
 * More than zero plays means watched, and a position above zero means begun. The two are
 * independent: a watched film can be begun again.
 */
export type Watch = { positionMs: number; plays: number; playedAt: number }

const GENRES = ['Drama', 'Comedy', 'Thriller', 'Family', 'Documentary', 'Adventure']
const RATINGS = ['PG', 'PG-13', 'R', 'G']

/**
 * The third entry is laid over the generated facts and wins over them.
 */
const FILMS: [name: string, year: number, more?: Partial<Title>][] = [
  ['Harbour Lights', 2011, { hasStills: true, hasTrailer: true }],
  ['A Quiet Orchard', 1998],
  ['The Long Way Down', 2019, { inParts: true }],
  ['Nightjar', 2004, { withoutPicture: true }],
  ['Salt Roads', 2022],
  ['Winter at the Observatory', 1987],
  ['Copper & Ash', 2015],
  ['Zoë’s Map', 2020],
  ['Ninety-Nine Lanterns', 2009],
  ['The Cartographer’s Daughter', 2017],
  ['Low Tide', 2001],
  ['Paper Boats', 2023],
  ['An Evening Without Clocks', 1976],
  ['The Glass Ferry', 2013],
]

/** Episodes by season; a season 0 holds specials. */
const SERIES: [name: string, year: number, seasons: Record<number, number>][] = [
  ['Harbour Patrol', 2016, { 0: 1, 1: 4, 2: 3 }],
  ['The Lighthouse Kitchen', 2020, { 1: 3 }],
  ['Small Planets', 2008, { 1: 2 }],
]

const VIDEOS = ['Lake, summer', 'Grandma’s eightieth', 'First steps']

export type MediaLibrary = ReturnType<typeof createMediaLibrary>

/**
 * `films` more of them, made up, on top of the household's own. `evenings`: titles of true length, enough to fill
 * television channels, and a library of commercials.
 */
export function createMediaLibrary({
  now,
  films = 0,
  evenings = false,
}: {
  now(): number
  films?: number
  evenings?: boolean
}) {
  const libraries: Library[] = [
    { id: 1, name: 'Films', kind: 'films', revision: 1 },
    { id: 2, name: 'Series', kind: 'series', revision: 1 },
    { id: 3, name: 'Home videos', kind: 'videos', revision: 1 },
  ]
  // A Map keeps the order in which titles were put. `next` relies on it, since it takes episodes
  // in that order without sorting them.
  const titles = new Map<number, Title>()
  const watches = new Map<number, Watch>()
  const listeners = new Set<(title: Title) => void>()
  // Titles are dated one minute apart from here. A hundred days are 144,000 minutes, so even
  // 20,000 extra films still lie in the past.
  const start = now() - 100 * DAY_MS
  let lastId = 400

  // Returns the very object that is stored, so changing it later changes the library. Ids only
  // count up, the first being 401, and are not given out again after a removal.
  function put(title: Omit<Title, 'id' | 'addedAt' | 'updatedAt'> & { addedAt?: number }): Title {
    lastId += 1
    const addedAt = title.addedAt ?? start + (lastId - 400) * MINUTE_MS
    const made = { ...title, id: lastId, addedAt, updatedAt: addedAt }
    titles.set(lastId, made)
    return made
  }

  // The two genres always differ: index 1 gives Comedy and, by (1 * 3 + 1) % 6 = 4, Documentary.
  // `more` comes last so that it can replace any of these facts.
  const film = (name: string, year: number, index: number, more: Partial<Title> = {}) =>
    put({
      library: 1,
      kind: 'film',
      name,
      year,
      summary: `${name} follows two strangers who share one evening, and what it does to a whole town.`,
      genres: [GENRES[index % GENRES.length] ?? '', GENRES[(index * 3 + 1) % GENRES.length] ?? ''],
      rating: RATINGS[index % RATINGS.length],
      durationMs: FILM_MS,
      ...more,
    })

  for (const [index, [name, year, more]] of FILMS.entries()) film(name, year, index, more)
  for (const [index, [name, year, seasons]] of SERIES.entries()) {
    // The series has to be put before its seasons, and each season before its episodes, because
    // the children carry the parent's new id.
    const series = put({
      library: 2,
      kind: 'series',
      name,
      year,
      summary: `${name}: new people every week, the same kettle.`,
      genres: [GENRES[index] ?? ''],
      rating: 'PG',
    })
    const place = { library: 2, series: series.id }
    // Whole-number keys come out in ascending order and as strings, so specials are put first and
    // "0" has to become a number before it is tested.
    for (const [number, episodes] of Object.entries(seasons)) {
      const seasonNumber = Number(number)
      const season = put({
        ...place,
        kind: 'season',
        name: seasonNumber ? `Season ${number}` : 'Specials',
        number: seasonNumber,
      })
      for (let episode = 1; episode <= episodes; episode += 1) {
        const facts = {
          number: episode,
          seasonNumber,
          durationMs: EPISODE_MS,
          summary: `Part ${episode} of the story.`,
        }
        put({ ...place, ...facts, season: season.id, kind: 'episode', name: `${name} ${seasonNumber}.${episode}` })
      }
    }
    // Only the first series goes on to get a season without a number, holding one episode that has
    // neither a number nor a season number.
    if (index > 0) continue
    const season = put({ ...place, kind: 'season', name: 'Season Unknown' })
    put({ ...place, season: season.id, kind: 'episode', name: 'The lost reel', durationMs: EPISODE_MS })
  }
  for (const name of VIDEOS) put({ library: 3, kind: 'video', name, durationMs: FILM_MS })
  for (let index = 0; index < films; index += 1)
    film(`Film ${String(index + 1).padStart(5, '0')}`, 1950 + (index % 75), index)
  if (evenings) addEvenings()

  function addEvenings(): void {
    // This has to run before the features are added, as they already have their true length. Films
    // and home videos grow from 6 to 90 minutes, episodes from 5.5 to 82.5. Series and seasons
    // have no length and are passed over.
    for (const title of titles.values()) if (title.durationMs) title.durationMs *= 15
    for (let index = 0; index < 90; index += 1) {
      // Lengths run from 80 to 120 minutes in steps of five, then start over.
      const durationMs = (80 + (index % 9) * 5) * MINUTE_MS
      film(`Feature ${index + 1}`, 1980 + (index % 45), index, { durationMs })
    }
    const facts = { library: 2, genres: ['Family', 'Animation'], rating: 'TV-Y' }
    const series = put({ ...facts, kind: 'series', name: 'Button Mice', year: 2021 })
    const place = { library: 2, series: series.id, seasonNumber: 1 }
    const season = put({ ...place, kind: 'season', name: 'Season 1', number: 1 })
    for (let number = 1; number <= 70; number += 1) {
      const episode = { number, season: season.id, durationMs: 22 * MINUTE_MS }
      put({ ...place, ...episode, kind: 'episode', name: `Button Mice ${number}` })
    }
    libraries.push({ id: 4, name: 'Commercials', kind: 'videos', revision: 1 })
    // The commercials last from 20 to 97 seconds, each seven seconds longer than the one before.
    for (let index = 0; index < 12; index += 1) {
      put({ library: 4, kind: 'video', name: `Soap ${index + 1}`, durationMs: 20_000 + index * 7000 })
    }
  }

  // The array is new with each call, so callers may sort it in place. The titles in it are the
  // stored ones.
  const all = () => [...titles.values()]

  // Date and revision are set before the listeners run, so a listener already sees the new state.
  function changed(title: Title): void {
    title.updatedAt = now()
    const library = libraries.find(({ id }) => id === title.library)
    if (library) library.revision += 1
    for (const listener of listeners) listener(title)
  }

  // What can be played below a title: the episodes of a series or season, otherwise the title
  // itself. A season without episodes gives an empty list.
  const leavesOf = (title: Title) =>
    title.kind === 'series' || title.kind === 'season'
      ? all().filter(one => one.kind === 'episode' && (one.series === title.id || one.season === title.id))
      : [title]

  return {
    libraries,
    titles,
    all,
    inLibrary: (library: number) => all().filter(title => title.library === library),
    // Seasons of a series or episodes of a season, by number. Those without one go last: Specials
    // (0), 1, 2, then "Season Unknown".
    childrenOf: (id: number) =>
      all()
        .filter(one => (one.kind === 'season' && one.series === id) || (one.kind === 'episode' && one.season === id))
        .sort((a, b) => (a.number ?? 1e9) - (b.number ?? 1e9)),
    leavesOf,
    named(name: string): Title {
      const found = all().find(title => title.name === name)
      if (!found) throw new Error(`The library holds no “${name}”.`)
      return found
    },

    // The zeros for an untouched title are made up on the spot and not stored.
    watchOf: (id: number): Watch => watches.get(id) ?? { positionMs: 0, plays: 0, playedAt: 0 },
    // A series or season counts as watched once every episode has a play, specials included. One
    // without episodes counts as watched too.
    isWatched: (title: Title) => leavesOf(title).every(leaf => (watches.get(leaf.id)?.plays ?? 0) > 0),
    // Later spreads win: what was stored stays unless `watch` names it, so a new position keeps
    // the number of plays. `playedAt` becomes now unless it is given.
    watch(id: number, watch: Partial<Watch>): void {
      watches.set(id, { positionMs: 0, plays: 0, ...watches.get(id), playedAt: now(), ...watch })
    },
    // Unlike `watch`, this replaces the entry: the position goes back to zero and three plays
    // become one.
    mark(title: Title, watched: boolean): void {
      for (const { id } of leavesOf(title)) {
        watches.set(id, { positionMs: 0, plays: watched ? 1 : 0, playedAt: watched ? now() : 0 })
      }
    },
    /** Begun films and episodes, last played first. */
    begun: () =>
      all()
        .filter(({ id }) => (watches.get(id)?.positionMs ?? 0) > 0)
        .sort((a, b) => (watches.get(b.id)?.playedAt ?? 0) - (watches.get(a.id)?.playedAt ?? 0)),
    /** Of each series the episode after the last one watched. */
    next(): Title[] {
      return all()
        .filter(({ kind }) => kind === 'series')
        .flatMap(series => {
          // Drops specials (0) and episodes of an unknown season, so neither can be the last one
          // watched nor the next one offered.
          const episodes = leavesOf(series).filter(({ seasonNumber }) => seasonNumber)
          const last = episodes.findLastIndex(({ id }) => (watches.get(id)?.plays ?? 0) > 0)
          // With 1.4 of "Harbour Patrol" as the last one watched, at index 3, the slice from 4 to
          // 5 holds 2.1. After the final episode it is empty, and a series not yet started gives
          // nothing.
          return last < 0 ? [] : episodes.slice(last + 1, last + 2)
        })
    },

    addFilm(name: string, year: number): Title {
      const title = film(name, year, titles.size, { addedAt: now() })
      changed(title)
      return title
    },
    rename(title: Title, name: string): void {
      title.name = name
      changed(title)
    },
    remove(title: Title): void {
      // The title is gone from the map before the listeners hear of it, yet the object they get
      // still tells its id and library.
      titles.delete(title.id)
      changed(title)
    },
    // Returns the function that ends the subscription. The same function added twice is called
    // once for each change.
    onChange(listener: (title: Title) => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
