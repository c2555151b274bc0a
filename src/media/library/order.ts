// The order in which a media library lists its titles and episodes. Servers send their lists in it, and what they report
// as new later is put into its place by the same rules.

import type { MediaItem } from '../records'

let collator: Intl.Collator | undefined

/** Where a new title goes among the titles of an ordered list: after all that compare equal or smaller. */
export function titlePlace(count: number, titleAt: (index: number) => string, title: string): number {
  return placeOf(count, index => sortKey(titleAt(index)), sortKey(title))
}

/** The same for many titles in turn, with each title's sort key made once. */
export function createTitlePlaces(): (titles: readonly string[], title: string) => number {
  const keys = new Map<string, string>()
  const keyOf = (title: string) => {
    let key = keys.get(title)
    if (key === undefined) {
      key = sortKey(title)
      keys.set(title, key)
    }
    return key
  }
  return (titles, title) => placeOf(titles.length, index => keyOf(titles[index] ?? ''), keyOf(title))
}

function placeOf(count: number, keyAt: (index: number) => string, key: string): number {
  // Making one takes longer than thousands of comparisons.
  collator ??= new Intl.Collator()
  let from = 0
  let to = count
  while (from < to) {
    const middle = (from + to) >> 1
    if (collator.compare(keyAt(middle), key) > 0) to = middle
    else from = middle + 1
  }
  return from
}

function sortKey(title: string): string {
  return title.toLowerCase().replace(/^(?:the|an?)\s+/, '')
}

type Numbered = Pick<MediaItem, 'seasonNumber' | 'episodeNumber'>

/** Below, at or above 0; null when neither has a number that decides. Unnumbered episodes come last. */
export function episodeOrder(a: Numbered, b: Numbered): number | null {
  return difference(a.seasonNumber, b.seasonNumber) || difference(a.episodeNumber, b.episodeNumber)
}

/** null where both are missing. */
function difference(a: number | undefined, b: number | undefined): number | null {
  if (a === undefined && b === undefined) return null
  if (a === b) return 0
  return (a ?? Number.POSITIVE_INFINITY) - (b ?? Number.POSITIVE_INFINITY)
}
