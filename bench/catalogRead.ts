// Reading among 200,000 titles: searches against one scan of all names (their floor) and a full-text table, pages against
// a list in memory, and what the shelves cost.

import { createCatalogStore } from '../src/catalog/db/store'
import { GENRES } from '../src/catalog/genres'
import { PAGE, readCategory, requestCategory } from '../src/catalog/pageCache'
import { storeCatalogView } from '../src/catalog/storeView'
import type { ShelfQuery } from '../src/catalog/view'
import { withCategoryControls } from '../src/device/controls/controlledView'
import { openTestDatabase } from '../test/catalogDatabase'
import { filmCategories } from './catalog/titles'

const FILMS = 200_000
const SEARCHES = ['the', 'golden', 'senorita', 'winter orchard', 'lighthouse 12', 'zzz']

export async function run(): Promise<string[]> {
  const films = filmCategories(FILMS)
  // `db` is what the store works through; `sqlite` reaches the same database directly, so the scan
  // and the full-text table work on the titles that the store has written.
  const { db, sqlite, close } = openTestDatabase()
  const store = createCatalogStore(db)
  const writer = await store.begin('bench')
  await writer.write('vod', films)
  await writer.commit(1)
  const view = await storeCatalogView(store, 'bench')
  if (!view) throw new Error('nothing was written')
  await view.count('vod')

  const searches = await each(SEARCHES, text => view.search('vod', text, { adultUnlocked: false, limit: 40 }))
  // No index can answer `instr`, and counting does not stop at a limit, so each run looks at the
  // words of every title.
  const scan = sqlite.prepare('SELECT COUNT(*) FROM title_ids WHERE instr(words, ?) > 0').raw()
  const scans = await each(SEARCHES, text => scan.get(text))
  // Each entry takes `first` as its rowid, so ordering the matches by rowid puts them in the order
  // of `first`. Filling the table is not timed.
  sqlite.exec(`CREATE VIRTUAL TABLE full_text USING fts5(words, tokenize = 'trigram');
    INSERT INTO full_text(rowid, words) SELECT first, words FROM title_ids`)
  const match = sqlite.prepare('SELECT rowid FROM full_text WHERE full_text MATCH ? ORDER BY rowid LIMIT 40').raw()
  // Each word is quoted by itself: `winter orchard` asks for "winter" AND "orchard", which may
  // stand apart in a name.
  const matches = await each(SEARCHES, text =>
    match.all(
      text
        .split(' ')
        .map(word => `"${word}"`)
        .join(' AND '),
    ),
  )

  // A category has 2000 titles, and offsets wrap below 2000 less one page, so no page runs past
  // the end. Steps of 97 keep neighbouring reads from asking for the same rows.
  const offsets = Array.from({ length: 200 }, (_, i) => (i * 97) % (FILMS / 100 - PAGE))
  const pages = await each(offsets, offset => view.page('vod', 7, offset, PAGE))
  const items = films[7]?.items ?? []
  requestCategory(view, 'vod', 7, 1000)
  // The request fills the cache in the background. The timer gives the thread back between looks,
  // without which the titles could not arrive. The reads of 400 below then find everything held.
  while (readCategory(view, 'vod', 7, 1000).length < 1000) await new Promise(resolve => setTimeout(resolve, 1))
  const reads = 100_000
  // The single input is only there to have the whole loop timed once, after one run to warm up;
  // the 0 is not used.
  const cached = await each([0], () => {
    for (let i = 0; i < reads; i++) readCategory(view, 'vod', 7, 400)
  })
  const sliced = await each([0], () => {
    for (let i = 0; i < reads; i++) items.slice(0, 400)
  })
  // A genre is one bit, so the first three ask for 1, 2 and 4.
  const shelves: ShelfQuery[] = [
    ...GENRES.map((_, i) => ({ genre: 1 << i })),
    { all: true },
    { years: [1980, 1989] },
    { maxMinutes: 90 },
    { years: [2026, 2026] },
  ]
  const counts = await each([0], () => view.shelfCounts('vod', shelves))
  // Of the 100 categories this hides ten, 3, 13 up to 93, and locks the four adult ones, so the
  // counts can no longer be those of the whole catalogue.
  const some = withCategoryControls(view, (_, { adult }, index) => ({
    hidden: index % 10 === 3,
    locked: adult === true,
  }))
  const countsLeft = await each([0], () => some.shelfCounts('vod', shelves))
  const season = await each([0], () => view.shelfTitles('vod', { season: 'christmas', known: [] }))
  close()
  const ms = (times: number[]) => `${Math.min(...times).toFixed(1)} to ${Math.max(...times).toFixed(1)} ms`
  return [
    `search ${FILMS} titles ${ms(searches)}; one scan ${ms(scans)}; full text with trigrams ${ms(matches)}`,
    `page of ${PAGE} ${ms(pages)}`,
    `${reads} reads of 400 held titles ${cached[0]?.toFixed(1)} ms; as slices of a list ${sliced[0]?.toFixed(1)} ms`,
    `${shelves.length} shelf counts ${counts[0]?.toFixed(0)} ms, with every tenth category hidden ${countsLeft[0]?.toFixed(0)} ms, a season's titles ${season[0]?.toFixed(0)} ms`,
  ]
}

/** How long each took, the first run of each left out. */
async function each<T>(inputs: readonly T[], work: (input: T) => unknown): Promise<number[]> {
  const times: number[] = []
  for (const input of inputs) {
    // The same input runs once untimed, so what is measured is a repeated question, with caches
    // and compiled code already warm.
    await work(input)
    const startedMs = performance.now()
    await work(input)
    times.push(performance.now() - startedMs)
  }
  return times
}
