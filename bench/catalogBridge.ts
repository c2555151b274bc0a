// A catalogue written from the browser over the bridge, and how long a page of 40 takes meanwhile: rows that come late
// are what a viewer would notice of a refresh. Pages read while nothing is written show what the machine itself takes.

import { openTestPage } from '../host/page/native/testPage'
import { pageScript } from './catalog/pageScript'

/**
 * The script gives each of its 100 categories `films / 100` titles, here 2000, so this has to be a
 * multiple of 100 for the film numbers to stay whole.
 */
const FILMS = 200_000

/**
 * These texts are also the keys under which the script files its page times, so they have to match
 * the ones in SCRIPT. Comparing covers only the last commit: writing the same titles again still
 * counts as writing.
 */
type Phase = 'nothing is written' | 'titles are written' | 'they are compared'
/**
 * The seconds cover the first large write with its commit, not the repeat. The longest turn is
 * taken over the whole run, the quiet seconds at the start included.
 */
type Result = { seconds: number; pages: Record<Phase, number[]>; longestTurnMs: number }

export async function run(): Promise<string[]> {
  const { page, close } = await openTestPage(await pageScript(SCRIPT))
  try {
    const { seconds, pages, longestTurnMs } = await page.evaluate(
      films => (globalThis as never as { load(films: number): Promise<Result> }).load(films),
      FILMS,
    )
    // The phases print in the order in which the script first read a page in them, since an object
    // keeps its text keys in the order they were added.
    return [
      `from the browser ${(FILMS / seconds / 1000).toFixed(1)} thousand rows/s, longest turn ${longestTurnMs.toFixed(0)} ms`,
      ...Object.entries(pages).map(([phase, times]) => `a page of 40 while ${phase}: ${spread(times)}`),
    ]
  } finally {
    await close()
  }
}

/**
 * Sorts the list it is given in place. Of 200 times, the half is the one at index 99, the 95% the
 * one at index 189 and the last the slowest of all.
 */
function spread(times: number[]): string {
  const sorted = times.sort((a, b) => a - b)
  const at = (share: number) => `${sorted[Math.floor((sorted.length - 1) * share)]?.toFixed(1)} ms`
  return `half within ${at(0.5)}, 95% within ${at(0.95)}, all ${sorted.length} within ${at(1)}`
}

/**
 * A small catalogue is committed first, so the view has something to read while the large one is
 * written. It has 200 titles in a category, and offsets go 0, 40, 80, 120, so each page of 40 is a
 * full one. Two loops run beside the writing: one measures how long the thread is kept from a
 * timer, the other reads a page, then waits 25 ms. A page counts for the phase in which it was
 * asked for. Both loops look at the phase to know when to end, so it has to be cleared before they
 * are awaited.
 */
const SCRIPT = `
  import { createCatalogDatabase } from './catalogDatabase'
  import { serviceSocketAddress, serviceToken } from '../net'
  import { film, filmCategories } from './bench/catalog/titles'
  import { sqlDatabaseOver } from './src/catalog/db/database'
  import { createCatalogStore } from './src/catalog/db/store'
  import { storeCatalogView } from './src/catalog/storeView'

  globalThis.load = async films => {
    const db = sqlDatabaseOver(createCatalogDatabase(serviceSocketAddress, serviceToken, WebSocket))
    const store = createCatalogStore(db)
    const shown = await store.begin('bench')
    await shown.write('vod', filmCategories(20000))
    await shown.commit(1)
    const view = await storeCatalogView(store, 'bench')
    // Made as they are asked for: with all of them in memory, the browser's collector would be what is measured.
    const headers = filmCategories(0).map(({ name, adult }) => ({ name, adult, size: films / 100 }))
    const piecesOf = category => {
      let from = category * films / 100
      const end = from + films / 100
      return {
        async next() {
          if (from >= end) return undefined
          const piece = Array.from({ length: Math.min(100, end - from) }, (_, i) => film(from + i))
          from += piece.length
          return piece
        },
      }
    }

    let phase = 'nothing is written'
    let longestTurnMs = 0
    const pages = {}
    const turns = (async () => {
      for (let last = performance.now(); phase; ) {
        await new Promise(resolve => setTimeout(resolve, 0))
        longestTurnMs = Math.max(longestTurnMs, performance.now() - last)
        last = performance.now()
      }
    })()
    const reading = (async () => {
      for (let i = 0; phase; i++) {
        const times = (pages[phase] ??= [])
        const asked = performance.now()
        await view.page('vod', i % 100, (i * 40) % 160, 40)
        times.push(performance.now() - asked)
        await new Promise(resolve => setTimeout(resolve, 25))
      }
    })()
    await new Promise(resolve => setTimeout(resolve, 5000))
    phase = 'titles are written'
    const started = performance.now()
    const writer = await store.begin('bench')
    await writer.writePieces('vod', headers, piecesOf)
    await writer.commit(2)
    const seconds = (performance.now() - started) / 1000
    const again = await store.begin('bench')
    await again.writePieces('vod', headers, piecesOf)
    phase = 'they are compared'
    await again.commit(3)
    phase = ''
    await Promise.all([turns, reading])
    return { seconds, pages, longestTurnMs }
  }`
