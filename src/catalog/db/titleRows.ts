// Catalogue items as rows of the database, with what they are searched and put on shelves by.

import { folded, foldsToWords } from '../../live/folded'
import type { CatalogKind } from '../../live/records'
import { categoryGenreBits, GENRES, genreBits } from '../genres'
import { normalizeSearchText } from '../search'
import {
  categorySeasonBits,
  genreSeasonBits,
  IDENTITY_LESS_YEAR,
  WORDS_LESS_YEAR,
  writtenIdentity,
  writtenSeasonBits,
} from '../seasons'
import { type CatalogItem, titleId, titleMinutes, titleRef, titleYear } from '../titles'
import type { SqlValue, Statement } from './database'
import { KIND_CODES } from './schema'

export type CategoryHeader = { name: string; size: number; adult?: boolean; holiday?: string }

/** Makes the row of each item of a kind, category by category. */
export function titleRows(kind: CatalogKind, source: number, generation: number) {
  const code = KIND_CODES[kind]
  const titleNumbers = new Map<string, number>()
  return (category: number, header: CategoryHeader) => {
    const adult = header.adult ? 1 : 0
    const addFacts = kind === 'live' ? undefined : shelfFacts(kind === 'vod' ? 'movie' : 'series', header)
    let position = 0
    return (item: CatalogItem): Statement => {
      const words = normalizeSearchText(item.name)
      const id = titleId(kind, item)
      let number = titleNumbers.get(id)
      if (number === undefined) {
        number = titleNumbers.size + 1
        titleNumbers.set(id, number)
      }
      const guide = (kind === 'live' && 'guideId' in item && item.guideId) || null
      const params: SqlValue[] = [
        source,
        generation,
        code,
        category,
        position,
        id,
        number,
        words,
        adult,
        titleRef(kind, item),
        guide,
        JSON.stringify(item),
      ]
      position += 1
      const mask = addFacts?.(item, words, params) ?? 0
      return { sql: INSERTS[mask] ?? '', params }
    }
  }
}

const OPTIONAL_COLUMNS = ['genres', 'year', 'minutes', 'identity']
const INSERTS = Array.from({ length: 2 ** OPTIONAL_COLUMNS.length }, (_, mask) => insertTitle(mask))

/** The text for rows that have the optional columns of the mask. Few texts, so that each is prepared once a batch. */
function insertTitle(mask: number): string {
  const columns = [
    'source',
    'generation',
    'kind',
    'category',
    'position',
    'id',
    'tid',
    'words',
    'adult',
    'ref',
    'guide',
    'item',
    ...OPTIONAL_COLUMNS.filter((_, i) => mask & (1 << i)),
  ]
  return `INSERT INTO titles(${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`
}

/** Adds what shelves are chosen by to an item's parameters, and answers which columns that filled. */
function shelfFacts(titleKind: 'movie' | 'series', { name, adult }: CategoryHeader) {
  const ofCategory = (adult ? 0 : categoryGenreBits(name)) << GENRES.length
  const seasonsOfCategory = categorySeasonBits(name)
  return (item: CatalogItem, words: string, params: SqlValue[]): number => {
    const names = item.metadata?.genres ?? []
    const inWords = foldsToWords(item.name)
    const identity = writtenIdentity(item.name, inWords, words, titleKind)
    let season = writtenSeasonBits(
      item.name,
      inWords,
      seasonsOfCategory,
      genreSeasonBits(names),
      inWords ? '' : folded(item.name),
    )
    if (identity === WORDS_LESS_YEAR) season |= IDENTITY_LESS_YEAR
    // Forty bits: more than the bit operators of the language take.
    params.push((genreBits(names) | ofCategory) + season * 2 ** 28)
    let mask = 1
    const year = titleYear(item)
    if (year !== null) {
      params.push(year)
      mask |= 2
    }
    const minutes = titleMinutes(item)
    if (minutes !== null) {
      params.push(minutes)
      mask |= 4
    }
    if (typeof identity === 'string') {
      params.push(identity)
      mask |= 8
    }
    return mask
  }
}
