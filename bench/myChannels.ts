// My Channels for a large household, from being switched on until all is stored: 50 channels of 2,000 films and 30,000
// episodes, with breaks inside. Then a day later, and reading the schedules as at the next start.

import type { Lineup } from '../src/channels/lineup'
import { createJsonProgrammingStore } from '../src/channels/programming'
import { refreshMyChannels } from '../src/channels/refresh'
import type { MediaItem } from '../src/media/records'
import { episodes, film, libraryOf, mediaCatalog, series } from '../test/mediaLibrary'
import type { Comparison, Meter } from './compare'

// The engine at hand is older than the TV's and lacks this one.
if (!('at' in Array.prototype)) {
  // A negative place counts from the end: -1 in a list of three reads index 2. Defined this way
  // the method is not enumerable, so for...in over an array does not come across it.
  Object.defineProperty(Array.prototype, 'at', {
    value(this: unknown[], place: number) {
      return this[place < 0 ? this.length + place : place]
    },
  })
}

/**
 * A fixed moment instead of the clock, so that every run plans from the same time.
 */
const NOW = Date.UTC(2026, 2, 3, 12, 10)
const DAY_MS = 24 * 60 * 60_000
const GENRES = [
  'Action',
  'Comedy',
  'Drama',
  'Horror',
  'Science Fiction',
  'Thriller',
  'Animation',
  'Family',
  'Crime',
  'War',
]
const RATINGS = ['G', 'PG', 'PG-13', 'R']

/**
 * The two genres always differ: index 0 gives places 0 and 3, index 1 gives 1 and 0. They could
 * meet only if 6 × index ended in 7, which an even number cannot.
 */
const genresOf = (index: number) => [GENRES[index % 10] ?? '', GENRES[(index * 7 + 3) % 10] ?? '']
const commercialLibraries = [{ serverId: 's1', libraryId: 'clips' }]

function largeLibrary() {
  const films = Array.from({ length: 2000 }, (_, index) =>
    film(`f${index}`, 75 + (index % 90), {
      title: `Film ${index}`,
      genres: genresOf(index),
      year: 1950 + (index % 76),
      contentRating: RATINGS[index % 4],
    }),
  )
  const shows = Array.from({ length: 600 }, (_, index) =>
    series(`s${index}`, { title: `Show ${index}`, genres: genresOf(index), year: 1970 + (index % 56) }),
  )
  // 600 shows with five seasons of ten make the 30,000 episodes. The length, 22 to 51, depends on
  // the show, so all episodes of one show share it.
  const parts = shows.flatMap(({ id }, index) => episodes(id, [10, 10, 10, 10, 10], 22 + (index % 30)))
  return mediaCatalog([libraryOf(films), libraryOf(shows, parts)])
}

const clips: MediaItem[] = Array.from({ length: 300 }, (_, index) => film(`a${index}`, 0.3 + (index % 25) / 10))
/**
 * Stands in for the media server. Its ids s1 and clips have to match commercialLibraries, and
 * nextOffset null says that the first page is the last.
 */
const client = {
  connections: async () => [{ id: 'c1', provider: 'plex', name: 'Den', serverId: 's1' }],
  libraries: async () => [{ id: 'clips', name: 'Clips', kind: 'other' as const, stamp: '1' }],
  items: async () => ({ items: clips, nextOffset: null }),
}

/**
 * Files and lineup live in this closure, so a second refresh or a read finds what the first one
 * stored.
 */
function household() {
  const files = new Map<string, string>()
  const port = {
    read: async (key: string) => files.get(key) ?? null,
    async write(key: string, text: string) {
      files.set(key, text)
    },
  }
  let lineup: Lineup | null = null
  return {
    files,
    refresh(meter: Pick<Meter, 'turns'>, nowMs: number, change?: Partial<Lineup>) {
      const lineups = {
        load: async () => lineup,
        async set(next: Lineup) {
          lineup = next
        },
      }
      // This cache never has anything and keeps nothing, so no refresh can take the clips from an
      // earlier one.
      const commercials = { client, cache: { read: async () => null, write: async () => {} } }
      // Each call makes a new store over the same files, so schedules have to come out of the
      // stored text, not out of an object left from before.
      const programmings = createJsonProgrammingStore(port, meter.turns)
      return refreshMyChannels({
        lineups,
        programmings,
        catalog,
        nowMs,
        turns: meter.turns,
        commercials,
        ...(change && { change }),
      })
    },
    read: (meter: Meter) => createJsonProgrammingStore(port, meter.turns).get(),
  }
}

let catalog = largeLibrary()
let home = household()
const SWITCHED_ON = { enabled: true, breaksInside: true, commercialLibraries }
/**
 * Turns that never wait, for work done in preparation and outside the meter.
 */
const now = { now: () => Date.now(), nextTurn: async () => {} }

async function switchedOn() {
  // Refresh reads the catalog variable when it is called, so the new library has to be in place
  // before it. The new household drops the files and lineup of the run before.
  catalog = largeLibrary()
  home = household()
  await home.refresh({ turns: now }, NOW, SWITCHED_ON)
}

export const comparisons: Comparison[] = [
  {
    title: 'Switching 50 of My Channels on',
    contenders: [
      {
        name: 'ours',
        async run(meter) {
          const lineup = await home.refresh(meter, NOW, SWITCHED_ON)
          return lineup?.channels.length ?? 0
        },
      },
    ],
  },
  {
    title: 'Carrying them on a day later',
    contenders: [
      {
        name: 'ours',
        prepare: switchedOn,
        // 1.1 days are 26.4 hours, a little over a full day. No change is passed, so the lineup
        // stored by the preparation is what gets carried on.
        run: async meter => (await home.refresh(meter, NOW + 1.1 * DAY_MS))?.channels.length ?? 0,
      },
    ],
  },
  {
    title: 'Reading their schedules at the next start',
    contenders: [
      {
        name: 'ours',
        prepare: switchedOn,
        // Counts the entries of all channels together, which also makes sure that the schedules
        // were really read.
        run: async meter => Object.values((await home.read(meter))?.channels ?? {}).flat().length,
      },
    ],
  },
]
