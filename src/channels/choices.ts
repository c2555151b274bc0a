// What the lineup editor offers to choose from.

import { GENRES } from '../catalog/genres'
import type { MediaItemRef } from '../media/itemRef'
import type { MediaCatalog } from '../media/records'
import type { ChannelContent } from './lineup'
import { type ChannelTitle, catalogTitles, decadeOf, takes } from './pool'

export const CHANNEL_GENRES: readonly string[] = GENRES.map(({ label }) => label)

/** A film or a show that a channel can be given. */
export type TitleChoice = {
  ref: MediaItemRef
  key: string
  name: string
  kind: 'movie' | 'series'
  year?: number
  artworkUrl?: string
  /** What plays of it. */
  titles: readonly ChannelTitle[]
}

const known = new WeakMap<ChannelTitle[], TitleChoice[]>()

/** Every film and show, by name. Sorting by the rules of a language is slow, so it is done once a catalogue. */
export function titleChoices(catalog: MediaCatalog): TitleChoice[] {
  const titles = catalogTitles(catalog)
  const choices = known.get(titles) ?? sortedChoices(titles)
  known.set(titles, choices)
  return choices
}

/** Tells which of them a content takes. Each is only looked at when it is asked for, so that a mark changes at once. */
export function takenBy(content: ChannelContent): (choice: TitleChoice) => boolean {
  const isTaken = takes(content)
  return ({ titles }) => titles.some(isTaken)
}

function sortedChoices(titles: readonly ChannelTitle[]): TitleChoice[] {
  const byKey = new Map<string, ChannelTitle[]>()
  for (const title of titles) {
    const key = title.show?.key ?? title.key
    const group = byKey.get(key)
    if (group) group.push(title)
    else byKey.set(key, [title])
  }
  const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' })
  return [...byKey]
    .map(([key, group]) => choiceOf(key, group))
    .sort((a, b) => compare(a.name, b.name) || (a.year ?? 0) - (b.year ?? 0))
}

function choiceOf(key: string, titles: ChannelTitle[]): TitleChoice {
  const { ref, item, show } = titles[0] as ChannelTitle
  const { title, year } = show?.item ?? item
  const artworkUrl = item.seriesArtworkUrl ?? item.artworkUrl
  return {
    ref: show?.ref ?? ref,
    key,
    name: title,
    kind: show ? 'series' : 'movie',
    ...(year === undefined ? {} : { year }),
    ...(artworkUrl === undefined ? {} : { artworkUrl }),
    titles,
  }
}

export function catalogDecades({ libraries }: MediaCatalog): number[] {
  const years = libraries.flatMap(({ items }) =>
    items.flatMap(({ kind, year }) => ((kind === 'movie' || kind === 'series') && year !== undefined ? [year] : [])),
  )
  return [...new Set(years.map(decadeOf))].sort((a, b) => a - b)
}
