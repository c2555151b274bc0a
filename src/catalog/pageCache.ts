// Reads categories of a stored catalogue forty titles at a time, as rows scroll into view, and keeps what it read within
// a budget. Reads answer the very same list until something changes, which is how screens know that nothing has.

import type { CatalogKind } from '../live/records'
import { answerNow } from './answer'
import { type CategorySource, categorySource, ownView, type PageSource } from './categorySource'
import type { CatalogItem } from './titles'
import type { CatalogView, ItemOf } from './view'

export const PAGE = 40

/** Titles kept for each view or shelf, apart from those on screen. */
const PAGE_BUDGET = 2000
const FIRST_RETRY_MS = 1000
const LONGEST_RETRY_MS = 30_000

type Listener = () => void

type Entry = {
  kind: CatalogKind
  category: number
  pages: Map<number, CatalogItem[]>
  asked: Set<number>
  /** The pages from the first on, without a gap, as one list. */
  prefix: CatalogItem[]
  prefixPages: number
  /** The last beginning cut from the prefix. */
  cut: { pages: number; items: CatalogItem[] } | undefined
  failures: number
  retrying: boolean
  listeners: Set<Listener>
  touched: number
}

type Store = {
  source: PageSource
  version: string
  owner: CatalogView | undefined
  entries: Map<string, Entry>
  listeners: Set<Listener>
  tick: number
}

const stores = new WeakMap<PageSource, Store>()
const NOTHING: CatalogItem[] = []
let touches = 0

export function categoryKey(kind: CatalogKind, category: number): string {
  return `${kind}:${category}`
}

/** What can be shown now of the first `wanted` titles. Fetches nothing. */
export function readCategory<K extends CatalogKind>(
  view: CatalogView,
  kind: K,
  category: number,
  wanted: number,
): ItemOf<K>[] {
  return readSource(categorySource(view, kind, category), kind, pagesFor(view, kind, category, wanted)) as ItemOf<K>[]
}

/** Fetches what is missing of the first `wanted` titles. */
export function requestCategory(view: CatalogView, kind: CatalogKind, category: number, wanted: number): void {
  requestSource(categorySource(view, kind, category), kind, pagesFor(view, kind, category, wanted))
}

/** Keeps a category's pages, and tells of their changes, until the answered function is called. */
export function keepCategory(
  view: CatalogView,
  kind: CatalogKind,
  category: number,
  listener: Listener = () => {},
): () => void {
  return keepSource(categorySource(view, kind, category), kind, listener)
}

export function pagesFor(view: CatalogView, kind: CatalogKind, category: number, wanted: number): number {
  return Math.ceil(Math.min(wanted, sizeOf(view, kind, category)) / PAGE)
}

export function sizeOf(view: CatalogView, kind: CatalogKind, category: number): number {
  return view.categories(kind)[category]?.size ?? 0
}

export function readSource(source: CategorySource, kind: CatalogKind, pages: number): CatalogItem[] {
  if ('held' in source) return source.held
  const entry = storeOf(source).entries.get(categoryKey(kind, source.category))
  if (!entry || pages <= 0) return NOTHING
  entry.touched = ++touches
  const readable = Math.min(pages, entry.prefixPages)
  if (readable === 0) return NOTHING
  if (readable === entry.prefixPages) return entry.prefix
  if (readable === 1) return entry.pages.get(0) ?? NOTHING
  if (entry.cut?.pages !== readable) entry.cut = { pages: readable, items: entry.prefix.slice(0, readable * PAGE) }
  return entry.cut.items
}

export function requestSource(source: CategorySource, kind: CatalogKind, pages: number): void {
  if ('held' in source || pages <= 0) return
  const store = storeOf(source)
  const entry = entryOf(store, kind, source.category)
  entry.touched = ++touches
  askMissing(store, entry, pages)
}

export function keepSource(source: CategorySource, kind: CatalogKind, listener: Listener): () => void {
  if ('held' in source) return () => {}
  const store = storeOf(source)
  const key = categoryKey(kind, source.category)
  // One listener may be given twice, and each time is ended by itself.
  const heard = () => listener()
  entryOf(store, kind, source.category).listeners.add(heard)
  return () => {
    // A change of version has put another entry in its place.
    store.entries.get(key)?.listeners.delete(heard)
  }
}

/** The pages of a view and of the shelves that belong to it: a number that rises with every change. */
export function pageChanges(view: CatalogView): { subscribe(listener: Listener): () => void; tick(): number } {
  const own = ownView(view)
  if (own.heldCategories) return { subscribe: () => () => {}, tick: () => 0 }
  return {
    subscribe(listener) {
      const { listeners } = storeOf({ view: own })
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    tick: () => storeOf({ view: own }).tick,
  }
}

function storeOf({ view, owner }: { view: PageSource; owner?: CatalogView }): Store {
  let store = stores.get(view)
  if (!store) {
    store = { source: view, version: view.version, owner, entries: new Map(), listeners: new Set(), tick: 0 }
    stores.set(view, store)
  } else if (store.version !== view.version) renew(store, view.version)
  return store
}

/** Whatever was read may be out of date. What is on screen is asked for anew; the rest is forgotten. */
function renew(store: Store, version: string): void {
  store.version = version
  const kept: Entry[] = []
  for (const [key, { kind, category, listeners }] of store.entries) {
    store.entries.delete(key)
    if (listeners.size > 0) kept.push({ ...emptyEntry(kind, category), listeners })
  }
  for (const entry of kept) store.entries.set(categoryKey(entry.kind, entry.category), entry)
  // Later, since this may be found out while a screen renders.
  Promise.resolve().then(() => notify(store, kept))
}

function entryOf(store: Store, kind: CatalogKind, category: number): Entry {
  const key = categoryKey(kind, category)
  const known = store.entries.get(key)
  if (known) return known
  const entry = emptyEntry(kind, category)
  store.entries.set(key, entry)
  return entry
}

function emptyEntry(kind: CatalogKind, category: number): Entry {
  return {
    kind,
    category,
    pages: new Map(),
    asked: new Set(),
    prefix: NOTHING,
    prefixPages: 0,
    cut: undefined,
    failures: 0,
    retrying: false,
    listeners: new Set(),
    touched: 0,
  }
}

function notify(store: Store, entries: readonly Entry[]): void {
  store.tick += 1
  for (const entry of entries) for (const listener of [...entry.listeners]) listener()
  for (const listener of [...store.listeners]) listener()
  if (store.owner) notify(storeOf({ view: store.owner }), [])
}

function isCurrent(store: Store, entry: Entry): boolean {
  return store.entries.get(categoryKey(entry.kind, entry.category)) === entry
}

function askMissing(store: Store, entry: Entry, pages: number): void {
  for (let page = entry.prefixPages; page < pages; page++) {
    if (!entry.pages.has(page) && !entry.asked.has(page)) ask(store, entry, page)
  }
}

function ask(store: Store, entry: Entry, page: number): void {
  entry.asked.add(page)
  const failed = () => {
    entry.asked.delete(page)
    if (isCurrent(store, entry)) retryLater(store, entry, page)
  }
  try {
    const answer = store.source.page(entry.kind, entry.category, page * PAGE, PAGE)
    const now = answerNow(answer)
    if (now) {
      entry.asked.delete(page)
      settle(entry, page, now.value)
      notify(store, [entry])
      return
    }
    answer.then(items => {
      entry.asked.delete(page)
      if (!isCurrent(store, entry)) return
      settle(entry, page, items)
      notify(store, [entry])
      evict(store, entry)
    }, failed)
  } catch {
    failed()
  }
}

function settle(entry: Entry, page: number, items: CatalogItem[]): void {
  entry.pages.set(page, items)
  for (let next = entry.pages.get(entry.prefixPages); next; next = entry.pages.get(entry.prefixPages)) {
    // The first page stays by itself too: most rows never show more.
    if (entry.prefixPages > 0) entry.pages.delete(entry.prefixPages)
    entry.prefix = entry.prefixPages === 0 ? next : [...entry.prefix, ...next]
    entry.prefixPages += 1
  }
  entry.cut = undefined
  entry.failures = 0
}

function retryLater(store: Store, entry: Entry, page: number): void {
  entry.failures += 1
  if (entry.retrying) return
  entry.retrying = true
  const delayMs = Math.min(FIRST_RETRY_MS * 2 ** (entry.failures - 1), LONGEST_RETRY_MS)
  setTimeout(() => {
    entry.retrying = false
    if (!isCurrent(store, entry) || entry.listeners.size === 0) return
    notify(store, [entry])
    askMissing(store, entry, page + 1)
  }, delayMs)
}

function evict(store: Store, settled: Entry): void {
  let held = 0
  for (const entry of store.entries.values()) held += titlesHeld(entry)
  if (held <= PAGE_BUDGET) return
  const unwatched = [...store.entries]
    .filter(([, entry]) => entry !== settled && entry.listeners.size === 0 && entry.asked.size === 0)
    .sort(([, a], [, b]) => a.touched - b.touched)
  for (const [key, entry] of unwatched) {
    if (held <= PAGE_BUDGET) return
    held -= titlesHeld(entry)
    store.entries.delete(key)
  }
}

function titlesHeld({ prefix, prefixPages, pages }: Entry): number {
  let held = prefix.length
  for (const [page, items] of pages) if (page >= prefixPages) held += items.length
  return held
}
