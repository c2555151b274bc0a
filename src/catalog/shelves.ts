// The shelves above a catalogue's own categories: two picked afresh each day, the largest genres, and the season's.
// A shelf knows its size at once; its titles are read when it comes into view.

import { shuffled } from '../live/random'
import type { CatalogKind, Category } from '../live/records'
import { type Answer, allAnswers, answered, answerNow, thenAnswer } from './answer'
import { type ShelfPages, shelfParts } from './categorySource'
import { CATALOG_FLOOR, FUN, FUN_SHELVES, GENRE_SHELVES, GENRES, SHELF_MINIMUM } from './genres'
import type { ExtraCategory } from './layers'
import { memoryCatalogView } from './memoryView'
import { type Season, type SeasonalTitle, seasonLabel } from './seasons'
import type { CatalogItem } from './titles'
import type { CatalogView, ItemOf, ShelfQuery } from './view'

export type BrowseShelf = { name: string; size: number; holiday?: Season; pages: ShelfPages }

type ShelfKind = 'vod' | 'series'

/** Two shelves that change once a day. `variant` gives each viewer others. */
export function viewFunShelves(view: CatalogView, kind: ShelfKind, date: Date, variant: string): Answer<BrowseShelf[]> {
  const parts = partsOf(view, kind)
  const year = date.getFullYear()
  const day = `${year}-${date.getMonth() + 1}-${date.getDate()}`
  const rules = FUN.filter(({ movieOnly }) => kind === 'vod' || !movieOnly)
  const filters = rules.map(rule => rule.filter(year))
  return thenAnswer(countsOf(parts, kind, [EVERY_TITLE, ...filters]), ([all = 0, ...counts]) => {
    if (all < CATALOG_FLOOR) return []
    const shown = rules
      .map(({ label }, i) => ({ label, filter: filters[i] ?? EVERY_TITLE, size: counts[i] ?? 0 }))
      .filter(({ size }) => size >= SHELF_MINIMUM)
    return shuffled(shown, `${day}|${variant}|${kind === 'vod' ? 'movie' : 'series'}`)
      .slice(0, FUN_SHELVES)
      .map(({ label, filter, size }) => ({
        name: label,
        size,
        pages: shelfPages(parts, kind, `fun:${label}:${day}|${variant}`, () =>
          thenAnswer(titlesOf(parts, kind, filter), ({ codes }) => shuffled(codes, `${day}|${variant}|${label}`)),
        ),
      }))
  })
}

export function viewGenreShelves(view: CatalogView, kind: ShelfKind): Answer<BrowseShelf[]> {
  const parts = partsOf(view, kind)
  const filters = GENRES.map((_, i) => ({ genre: 1 << i }))
  return thenAnswer(countsOf(parts, kind, [EVERY_TITLE, ...filters]), ([all = 0, ...counts]) => {
    if (all < CATALOG_FLOOR) return []
    return GENRES.map(({ label }, i) => ({ label, filter: filters[i] ?? EVERY_TITLE, size: counts[i] ?? 0 }))
      .filter(({ size }) => size >= SHELF_MINIMUM)
      .sort((a, b) => b.size - a.size)
      .slice(0, GENRE_SHELVES)
      .map(({ label, filter, size }) => ({
        name: label,
        size,
        pages: shelfPages(parts, kind, `genre:${label}`, () => thenAnswer(titlesOf(parts, kind, filter), newestFirst)),
      }))
  })
}

/** The season's shelf; at Halloween one of other horror titles as well. */
export function viewSeasonalShelves(
  view: CatalogView,
  kind: ShelfKind,
  season: Season,
  known: readonly SeasonalTitle[] = NO_TITLES,
): Answer<BrowseShelf[]> {
  const parts = partsOf(view, kind)
  const queries: ShelfQuery[] = [{ season, known }]
  if (season === 'halloween') queries.push({ season, known, horror: true })
  return thenAnswer(allAnswers(queries.map(query => seasonalTitlesOf(parts, kind, query))), found =>
    found.flatMap(({ codes }, i): BrowseShelf[] => {
      if (codes.length < SHELF_MINIMUM) return []
      const key = `season:${season}:${numberOf(known)}:${i === 0 ? 'holiday' : 'horror'}`
      const pages = shelfPages(parts, kind, key, () => answered(codes))
      return i === 0
        ? [{ name: seasonLabel(season), size: codes.length, holiday: season, pages }]
        : [{ name: 'Horror', size: codes.length, pages }]
    }),
  )
}

const EVERY_TITLE: ShelfQuery = { all: true }
const NO_TITLES: readonly SeasonalTitle[] = []

/** Shelves over a catalogue in memory, with their titles at hand; others stay as they are. */
export function heldShelves<K extends ShelfKind>(kind: K, shelves: readonly BrowseShelf[]): ExtraCategory<ItemOf<K>>[] {
  return shelves.map(shelf => {
    const { name, size, holiday, pages } = shelf
    const items = pages.owner.heldCategories && answerNow(pages.page(kind, 0, 0, size))
    return items ? { name, items: items.value, ...(holiday && { holiday }) } : shelf
  })
}

/** The views that a shelf draws from. With media libraries held ahead of the catalogue, those come first. */
type Parts = { views: CatalogView[]; own: CatalogView; heldId: number }

const partsOfViews = new WeakMap<CatalogView, Map<ShelfKind, Parts>>()

/** The same parts for the same view, so that what is remembered of them is found again. */
function partsOf(view: CatalogView, kind: ShelfKind): Parts {
  const ofView = partsOfViews.get(view) ?? new Map<ShelfKind, Parts>()
  partsOfViews.set(view, ofView)
  const parts = ofView.get(kind) ?? makeParts(view, kind)
  ofView.set(kind, parts)
  return parts
}

function makeParts(view: CatalogView, kind: ShelfKind): Parts {
  const { held, own } = shelfParts(view)
  const categories = held[kind]
  if (categories.length === 0) return { views: [own], own, heldId: 0 }
  const [only] = categories
  // A single library outlives the views that show it.
  const heldObject = categories.length === 1 && only ? only : categories
  return { views: [viewOfHeld(heldObject, categories, kind), own], own, heldId: numberOf(heldObject) }
}

const viewsOfHeld = new WeakMap<object, CatalogView>()

function viewOfHeld(heldObject: object, categories: Category[], kind: ShelfKind): CatalogView {
  const known = viewsOfHeld.get(heldObject)
  if (known) return known
  const view = memoryCatalogView({ live: [], vod: [], series: [], [kind]: categories })
  viewsOfHeld.set(heldObject, view)
  return view
}

const numbers = new WeakMap<object, number>()
let numbersGiven = 0

/** Stands for an object in the name of what was made from it. */
function numberOf(object: object): number {
  const known = numbers.get(object)
  if (known !== undefined) return known
  numbersGiven += 1
  numbers.set(object, numbersGiven)
  return numbersGiven
}

type Remembered = Map<string, Answer<unknown>>
const answersOfViews = new WeakMap<CatalogView, Remembered>()

/** Asks a view once, unless it fails. */
function askedOnce<T>(view: CatalogView, key: string, ask: () => Answer<T>): Answer<T> {
  const answers: Remembered = answersOfViews.get(view) ?? new Map()
  answersOfViews.set(view, answers)
  const known = answers.get(key)
  if (known) return known as Answer<T>
  const answer = ask()
  answers.set(key, answer)
  answer.catch(() => answers.delete(key))
  return answer
}

function filterKey(query: ShelfQuery): string {
  if (!('season' in query)) return JSON.stringify(query)
  return `${query.horror ? 'horror' : 'season'}:${query.season}:${numberOf(query.known)}`
}

function countsOf({ views }: Parts, kind: CatalogKind, filters: ShelfQuery[]): Answer<number[]> {
  const key = `counts:${kind}:${filters.map(filterKey).join('|')}`
  const counts = views.map(view => askedOnce(view, key, () => view.shelfCounts(kind, filters)))
  return thenAnswer(allAnswers(counts), lists =>
    filters.map((_, i) => lists.reduce((sum, list) => sum + (list[i] ?? 0), 0)),
  )
}

/** Titles of all parts in one list: a title's reference times the number of parts, plus its part's index. */
type Titles = { codes: number[]; years: (number | null)[] }

function titlesOf(
  { views }: Parts,
  kind: CatalogKind,
  query: ShelfQuery,
  ask = (view: CatalogView) => view.shelfTitles(kind, query),
): Answer<Titles> {
  return thenAnswer(allAnswers(views.map(ask)), found => ({
    codes: found.flatMap(({ refs }, part) => refs.map(ref => ref * views.length + part)),
    years: found.flatMap(({ years }) => years),
  }))
}

function seasonalTitlesOf(parts: Parts, kind: CatalogKind, query: ShelfQuery): Answer<Titles> {
  const key = `titles:${kind}:${filterKey(query)}`
  return titlesOf(parts, kind, query, view => askedOnce(view, key, () => view.shelfTitles(kind, query)))
}

function newestFirst({ codes, years }: Titles): number[] {
  const byYear = new Map<number, number[]>()
  codes.forEach((code, index) => {
    const year = years[index] ?? Number.NEGATIVE_INFINITY
    const ofYear = byYear.get(year)
    if (ofYear) ofYear.push(code)
    else byYear.set(year, [code])
  })
  return [...byYear].sort(([a], [b]) => b - a).flatMap(([, ofYear]) => ofYear)
}

const pagesOfViews = new WeakMap<CatalogView, Map<string, ShelfPages>>()

/** The same pages for the same shelf, so that what was read of it stays read. */
function shelfPages(
  { views, own, heldId }: Parts,
  kind: ShelfKind,
  cacheKey: string,
  produce: () => Answer<number[]>,
): ShelfPages {
  const key = `${kind}|${cacheKey}|${heldId}`
  const ofView = pagesOfViews.get(own) ?? new Map<string, ShelfPages>()
  pagesOfViews.set(own, ofView)
  const known = ofView.get(key)
  if (known) return known

  let produced: Answer<number[]> | undefined
  function codes(): Answer<number[]> {
    if (produced) return produced
    const answer = produce()
    produced = answer
    answer.catch(() => {
      produced = undefined
    })
    return answer
  }

  const partOf = (code: number) => code % views.length
  const pages: ShelfPages = {
    version: `${own.version}|shelf:${key}`,
    owner: own,
    page: <K extends CatalogKind>(_kind: K, _category: number, offset: number, limit: number) =>
      thenAnswer(codes(), all => {
        const wanted = all.slice(offset, offset + limit)
        const asked = views.map((view, part) =>
          view.shelfItems(
            kind,
            wanted.filter(code => partOf(code) === part).map(code => Math.floor(code / views.length)),
          ),
        )
        return thenAnswer(allAnswers(asked), found => {
          const next = views.map(() => 0)
          return wanted.flatMap(code => {
            const part = partOf(code)
            const at = next[part] ?? 0
            next[part] = at + 1
            const item: CatalogItem | null | undefined = found[part]?.[at]
            return item ? [item as ItemOf<K>] : []
          })
        })
      }),
    find: id =>
      thenAnswer(allAnswers([codes(), ...views.map(view => view.shelfRefs(kind, id))]), ([all = [], ...refs]) => {
        const codesOfTitle = new Set(refs.flatMap((own, part) => own.map(ref => ref * views.length + part)))
        const at = codesOfTitle.size === 0 ? -1 : all.findIndex(code => codesOfTitle.has(code))
        return at < 0 ? null : at
      }),
  }
  ofView.set(key, pages)
  return pages
}
