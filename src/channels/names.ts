// The names of automatic channels, and which of them have a logo drawn for them.

import type { Season } from '../catalog/seasons'

/**
 * Selects the column in the tables below, and the wording with it: the same decade is 'Movies' for
 * one and 'TV' for the other.
 */
export type Media = 'movie' | 'series'
/**
 * A new group needs an entry in KIDS_GROUP_NAMES, which the compiler demands.
 */
export type KidsGroup = 'cartoons' | 'family-movies' | 'animated'

/**
 * Readonly because the lists are shared; channelNames hands out copies or newly built names.
 */
type Names = readonly string[]

/**
 * The key is a plain string, so the compiler does not notice a misspelt genre; the lookup just
 * finds no names. The order within a list is the order in which names are tried. Each name also
 * becomes a slug in CHANNEL_LOGOS, so adding one here promises a packaged logo. Names must differ
 * in letters or digits, not only in signs: 'Realm+' gives 'realm' and 'Realm TV' gives 'realm-tv',
 * but a plain 'Realm' would share the first slug.
 */
export const GENRE_NAMES: Readonly<Record<string, Readonly<Record<Media, Names>>>> = {
  Action: {
    movie: ['Surge TV', 'Blast Network', 'Velocity+'],
    series: ['Strike TV', 'Combat Zone', 'Blaze Network'],
  },
  Comedy: {
    movie: ['Chuckle TV', 'Wit Network', 'Jester+'],
    series: ['Laugh Central', 'Funny TV', 'Sitcom Classics'],
  },
  Drama: {
    movie: ['Prestige TV', 'Opus Network', 'Crown+'],
    series: ['Drama Central', 'The Story Network', 'Summit Channel'],
  },
  Horror: {
    movie: ['Fright Network', 'Nocturnal TV', 'Dread+'],
    series: ['Chiller TV', 'Scream Channel'],
  },
  'Sci-Fi': {
    movie: ['Orbit TV', 'Nebula+', 'Quasar Network'],
    series: ['Stellar TV', 'Nova Channel', 'Quantum Network'],
  },
  Thriller: {
    movie: ['Grip TV', 'Tension+', 'Edge Network'],
    series: ['Suspense Channel', 'Edge TV', 'Tension Network'],
  },
  Animation: {
    movie: ['Inkwell TV', 'Cel+', 'Toon+'],
    series: ['Toon Central', 'Cartoon+', 'Animated Network'],
  },
  Family: {
    movie: ['Hearth TV', 'Gather Network', 'Roots+'],
    series: ['Family Channel', 'Together TV', 'Home Network'],
  },
  Documentary: {
    movie: ['Lens+', 'Spotlight TV', 'Uncut Network'],
    series: ['Discover Channel', 'Insight TV', 'The Lens'],
  },
  Romance: {
    movie: ['Velvet TV', 'Charm+', 'Blossom Network'],
    series: ['Hearts Channel', 'Swoon TV', 'Roses Network'],
  },
  Crime: {
    movie: ['Cipher TV', 'The Yard', 'Witness Network'],
    series: ['True Crime TV', 'The Precinct', 'Case Files Network'],
  },
  Fantasy: {
    movie: ['Realm+', 'Arcane TV', 'Mythos Network'],
    series: ['Realm TV', 'Mythos Channel', 'Beyond Network'],
  },
  Western: {
    movie: ['Frontier TV', 'Range+', 'Mesa Network'],
    series: ['Wild West TV', 'Frontier Channel', 'Prairie Network'],
  },
  War: {
    movie: ['Valor TV', 'Frontline+', 'Tactical Network'],
    series: ['Combat TV', 'Valor Channel', 'Frontline Network'],
  },
}

/** Each stands behind the name of its decade. */
export const DECADE_NAMES: Readonly<Record<Media, Names>> = {
  movie: ['Movies', 'Movie Vault'],
  series: ['TV', 'Throwback TV'],
}

/** For decades that have no logos of their own. */
export const CLASSIC_NAMES: Readonly<Record<Media, Names>> = {
  movie: ['Classic Cinema', 'Silver Screen'],
  series: ['Television Vault', 'Legacy TV'],
}

/**
 * Used as they stand, with no genre or decade added, so each finds its logo by its whole slug.
 */
export const MARATHON_NAMES: Names = ['Binge Boulevard', 'Episode One', 'Serial Spotlight', 'Prime Episodes']

/**
 * The genre and decade lists for children reuse some of these names. '90s Toon Jr.' finds its logo
 * only because 'Toon Jr.' is listed here, so renaming an entry can take the logo from the longer
 * names too.
 */
export const KIDS_GROUP_NAMES: Readonly<Record<KidsGroup, Names>> = {
  cartoons: ['Toon Jr.', 'Kidz Channel', 'Junior TV'],
  'family-movies': ['Whimsy TV', 'Family Hour', 'Treehouse Network'],
  animated: ['Pebble+', 'Playhouse Network'],
}

/** A genre follows these. */
export const KIDS_GENRE_NAMES: Names = ['Junior TV', 'Kidz Channel', 'Toon Central']

/** Each stands behind the name of its decade. */
export const KIDS_DECADE_NAMES: Readonly<Record<Media, Names>> = {
  movie: ['Family Hour', 'Family Channel'],
  series: ['Toon Jr.', 'Toon Central'],
}

/**
 * Keyed by Season, so the compiler asks for names as soon as a season is added. Ten seasons with
 * three names each supply 30 slugs.
 */
export const HOLIDAY_NAMES: Readonly<Record<Season, Names>> = {
  'new-years': ['Countdown Cinema', 'Auld Lang Screen', 'Fresh Start Flicks'],
  valentines: ['Cupid Cinema', 'Lovebird Lounge', 'Heartstrings TV'],
  'st-patricks': ['Lucky Reel', 'Shamrock Screen', 'Clover Channel'],
  easter: ['Egg Hunt Cinema', 'Bunny Trail Movies', 'Easter Parade'],
  'mothers-day': ['Secret Garden TV', 'Springtime Screen', 'Pastel Picture House'],
  'fathers-day': ['Saturday Matinee', 'Backlot Cinema', 'Weekend Watch'],
  'fourth-of-july': ['Firecracker Films', 'Stars and Reels', 'Freedom Flicks'],
  halloween: ['Pumpkin Prime', 'Haunt Hub', 'Candy Corn Cinema'],
  thanksgiving: ['Turkey Time TV', 'Harvest Cinema', 'Family Feast Flicks'],
  christmas: ['Yuletide Cinema', 'Mistletoe Movies', 'North Pole Network'],
}

/** The decades whose names have logos. */
export const FIRST_LOGO_DECADE = 1950
/**
 * Included in the range, and a whole number of tens after the first. Moving it on by one decade
 * adds four slugs to CHANNEL_LOGOS, two for movies and two for series, each of which needs a logo.
 */
export const LAST_LOGO_DECADE = 2020
