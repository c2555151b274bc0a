// What the lineup editor offers to choose from.

import { GENRES } from '../catalog/genres'
import type { MediaCatalog } from '../media/records'
import type { ChannelContent, MediaItemRef } from './lineup'
import { type ChannelTitle, catalogTitles, contentPool, decadeOf } from './pool'

export const CHANNEL_GENRES: readonly string[] = GENRES.map(({ label }) => label)

export type TitleChoice = {
  ref: MediaItemRef
  name: string
  kind: 'movie' | 'series'
  year?: number
  artworkUrl?: string
  /** The content takes it. */
  on: boolean
}

/** Every film and show, by name, with a mark on those that the content takes. */
export function titleChoices(content: ChannelContent, catalog: MediaCatalog): TitleChoice[] {
  const taken = new Set(contentPool(content, catalogTitles(catalog)).map(choiceKey))
  return sortedChoices(catalog).map(({ key, choice }) => ({ ...choice, on: taken.has(key) }))
}

type SortedChoice = { key: string; choice: Omit<TitleChoice, 'on'> }

const sorted = new WeakMap<ChannelTitle[], SortedChoice[]>()

/** Sorting by the rules of a language is slow, and an edit changes marks alone. */
function sortedChoices(catalog: MediaCatalog): SortedChoice[] {
  const titles = catalogTitles(catalog)
  const known = sorted.get(titles)
  if (known) return known
  const choices = new Map<string, SortedChoice>()
  for (const title of titles) {
    const key = choiceKey(title)
    if (!choices.has(key)) choices.set(key, { key, choice: choiceOf(title) })
  }
  const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' })
  const made = [...choices.values()].sort(
    ({ choice: a }, { choice: b }) => compare(a.name, b.name) || (a.year ?? 0) - (b.year ?? 0),
  )
  sorted.set(titles, made)
  return made
}

const choiceKey = ({ key, show }: ChannelTitle) => show?.key ?? key

function choiceOf({ ref, item, show }: ChannelTitle): Omit<TitleChoice, 'on'> {
  const { title, year } = show?.item ?? item
  const artworkUrl = item.seriesArtworkUrl ?? item.artworkUrl
  return {
    ref: show?.ref ?? ref,
    name: title,
    kind: show ? 'series' : 'movie',
    ...(year === undefined ? {} : { year }),
    ...(artworkUrl === undefined ? {} : { artworkUrl }),
  }
}

export function catalogDecades({ libraries }: MediaCatalog): number[] {
  const years = libraries.flatMap(({ items }) =>
    items.flatMap(({ kind, year }) => ((kind === 'movie' || kind === 'series') && year !== undefined ? [year] : [])),
  )
  return [...new Set(years.map(decadeOf))].sort((a, b) => a - b)
}
