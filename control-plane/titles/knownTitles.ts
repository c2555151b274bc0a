// What is known here about invented films and series, while no key for the real service is at hand. Among them is all
// that goes wrong with real ones.

import type { CastMember, TitleMetadata } from '../../src/media/metadata'

/** A trailer's address can't be had. */
export const BROKEN_TRAILER = 'broken-trlr'
/** Nobody ever answers about this one. */
export const ENDLESS_TRAILER = 'endless-trl'

/**
 * An entry must have an overview. What else it leaves out, knownTitles fills in.
 */
type Known = Partial<TitleMetadata> & { overview: string }

/**
 * Ten first names and seven last names share no divisor, so a name comes back only after 70
 * people, and a cast of 30 has no doubles.
 */
const FIRST_NAMES = ['Ada', 'Bruno', 'Cleo', 'Dario', 'Edda', 'Farid', 'Greta', 'Hugo', 'Ines', 'Jonas']
const LAST_NAMES = ['Aldermoor', 'Brightwater', 'Calloway', 'Dunmore', 'Eastwick', 'Fenwright', 'Greyling']
const ROLES = ['Captain Marrow', 'The stranger', '', 'Aunt Philomena of the Lower Lighthouse', 'Pip']

/**
 * The key is the name a title is found by, and also its title unless the entry brings its own, as
 * "Night Tenant" does.
 */
const TITLES: Record<string, Known> = {
  'Saltwind Run': {
    overview: 'Three siblings, one leaking trawler, and a sea that nobody may cross.',
    cast: people(30),
    trailerId: 'saltwind-r1',
  },
  'Night Tenant': { title: 'Ночной жилец', overview: 'The rent is paid in memories.', cast: people(3) },
  'The Glass Moon': { backdropUrl: '/titles/gone.svg', overview: 'Under the moon there is a sea.', cast: people(8) },
  'Winter Station': {
    overview: 'The last train before the holidays doesn’t come.',
    cast: people(12),
    holidays: ['christmas'],
  },
  'Plan B Wedding': { overview: 'Everything is ready but the groom.', trailerId: BROKEN_TRAILER },
  'The Extra Door': { overview: 'The plan of the house shows one door fewer.', trailerId: ENDLESS_TRAILER },
  'Glass Harbor': { overview: 'A diver finds the town that the sea took.', cast: people(6) },
  'The Clockmakers': { overview: 'Four clockmakers, one tower, no hurry.', cast: [] },
  'Harbor Lights': {
    overview: 'A harbour town, three generations, and what lies under the pier.',
    cast: people(9),
    seasons: [1, 2].map(number => ({ number, posterUrl: picture('poster', `Harbor Lights ${number}`) })),
    trailerId: 'harborlight',
  },
  'The Golden Christmas': {
    overview: 'A star falls into the village pond.',
    cast: people(5),
    trailerId: 'goldenxmas1',
  },
  'The Silent Harbour': { overview: 'For one night no ship sounds its horn.', cast: people(14) },
  'The Last Orchard: The Series': {
    overview: 'Six apple trees, and everyone who wants them.',
    cast: people(7),
    seasons: [{ number: 1, posterUrl: picture('poster', 'The Last Orchard 1') }],
  },
}

/** By name; pictures are drawn by the control plane at this address. */
export function knownTitles(address: string): Record<string, TitleMetadata> {
  // Only paths that begin with a slash get the address in front; full addresses and undefined pass
  // unchanged.
  const at = (path: string | undefined) => (path?.startsWith('/') ? address + path : path)
  return Object.fromEntries(
    Object.entries(TITLES).map(([name, known]) => {
      // The pictures are taken out here because they need a fallback: a title without its own gets
      // one drawn from its name.
      const { cast = [], seasons = [], posterUrl, backdropUrl } = known
      // The order of the spread decides. Entries override the defaults above it, and the fields
      // below it override the entry, so that their pictures carry the address. "The Glass Moon"
      // keeps its own backdrop path, which sendPicture answers with 404.
      const title: TitleMetadata = {
        title: name,
        attributionUrl: address,
        genres: [],
        holidays: [],
        ...known,
        cast: cast.map(person => ({ ...person, ...(person.imageUrl && { imageUrl: at(person.imageUrl) }) })),
        seasons: seasons.map(season => ({ ...season, ...(season.posterUrl && { posterUrl: at(season.posterUrl) }) })),
        posterUrl: at(posterUrl ?? picture('poster', name)),
        backdropUrl: at(backdropUrl ?? picture('backdrop', name)),
      }
      return [name, title]
    }),
  )
}

function people(count: number): CastMember[] {
  return Array.from({ length: count }, (_, index) => {
    // Index 0 is Ada Aldermoor and index 10 is Ada Dunmore, since 10 % 7 is 3. Every cast starts
    // from index 0, so titles share their first people.
    const name = `${FIRST_NAMES[index % FIRST_NAMES.length]} ${LAST_NAMES[index % LAST_NAMES.length]}`
    // Roles repeat after five. An empty one is left out of the person altogether.
    const role = ROLES[index % ROLES.length]
    // Some have no picture, as in life.
    return { name, ...(role && { role }), ...(index % 4 !== 3 && { imageUrl: picture('person', name) }) }
  })
}

function picture(kind: 'poster' | 'backdrop' | 'person', words: string): string {
  // Encoding keeps the words within one path segment: "Plan B Wedding" becomes
  // Plan%20B%20Wedding.svg.
  return `/titles/${kind}/${encodeURIComponent(words)}.svg`
}
