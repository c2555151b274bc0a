// How names are searched: the form in which names and queries are compared, and the order of what is found.

import type { Category, Playable } from '../live/records'

/** The most hits of one kind, unless the caller asks for another number. */
export const SEARCH_LIMIT = 40

/** `adult` is true only while adult content is unlocked and some adult category lists the item. */
export type SearchHit<Item> = { item: Item; adult: boolean }

type SearchEntry<Item> = {
  item: Item
  words: string
  /** Listed in an adult category. */
  adult: boolean
  /** Listed in a category that is not adult. */
  plain: boolean
}

/** Without accents, case and ASCII punctuation, with single spaces between words. */
export function normalizeSearchText(text: string): string {
  const plain = ASCII.test(text) ? text : text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
  return (plain.toLowerCase().match(WORDS) ?? []).join(' ')
}

const WORDS = /[^\s!-/:-@[-`{-~]+/g

/** One entry for each key, in the order in which the categories first list it. */
export function searchEntries<Item>(
  categories: readonly Category<Item>[],
  keyOf: (item: Item) => string,
  nameOf: (item: Item) => string,
): SearchEntry<Item>[] {
  const byKey = new Map<string, SearchEntry<Item>>()
  for (const category of categories) {
    const adult = category.adult === true
    for (const item of category.items) {
      const key = keyOf(item)
      const known = byKey.get(key)
      if (!known) byKey.set(key, { item, words: normalizeSearchText(nameOf(item)), adult, plain: !adult })
      else if (adult) known.adult = true
      else known.plain = true
    }
  }
  return [...byKey.values()]
}

export function liveEntries(categories: readonly Category<Playable>[]): SearchEntry<Playable>[] {
  return searchEntries(
    categories,
    item => item.descriptor.url,
    item => item.name,
  )
}

/** Names that hold every word of the query, best rank first and in the catalogue's order within a rank. */
export function findEntries<Item>(
  entries: readonly SearchEntry<Item>[],
  query: string,
  adultUnlocked: boolean,
  limit = SEARCH_LIMIT,
): SearchHit<Item>[] {
  const queryWords = query.split(' ')
  const ranks: [SearchHit<Item>[], SearchHit<Item>[], SearchHit<Item>[]] = [[], [], []]
  for (const entry of entries) {
    if (!entry.plain && !adultUnlocked) continue
    if (!queryWords.every(word => entry.words.includes(word))) continue
    ranks[searchRank(entry.words, query)].push({ item: entry.item, adult: adultUnlocked && entry.adult })
  }
  return ranks.flat().slice(0, limit)
}

/** 0 when the name begins with the query, 1 when one of its words begins with the query's first word, else 2. */
export function searchRank(words: string, query: string): 0 | 1 | 2 {
  if (words.startsWith(query)) return 0
  const space = query.indexOf(' ')
  const firstWord = space < 0 ? query : query.slice(0, space)
  return ` ${words}`.includes(` ${firstWord}`) ? 1 : 2
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: the whole ASCII range is meant.
const ASCII = /^[\u0000-\u007f]*$/
