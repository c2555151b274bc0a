// Searching 200,000 titles from the browser over the bridge, as the provider lists them and as a household controls them:
// every hit's places have to be known before it may show.

import { openTestPage } from '../host/page/native/testPage'
import { pageScript } from './catalog/pageScript'

const FILMS = 200_000
/**
 * Each text is searched for in both views, six times in each.
 */
const SEARCHES = ['the', 'golden', 'senorita', 'winter orchard', 'lighthouse 12']

/**
 * Both times are in milliseconds, each the best of its six runs.
 */
type Times = { text: string; plain: number; controlled: number }

export async function run(): Promise<string[]> {
  const { page, close } = await openTestPage(await pageScript(SCRIPT))
  try {
    // `evaluate` hands over a single argument, so the number of films and the texts travel as a
    // pair.
    const times = await page.evaluate(
      ([films, searches]) =>
        (globalThis as never as { measure(films: number, searches: string[]): Promise<Times[]> }).measure(
          films,
          searches,
        ),
      [FILMS, SEARCHES] as const as [number, string[]],
    )
    // The ratio is the price of the controls: 30 ms against 20 ms without them prints as 1.50x.
    return times.map(
      ({ text, plain, controlled }) =>
        `search "${text}": ${controlled.toFixed(0)} ms controlled, ${plain.toFixed(0)} ms without (${(controlled / plain).toFixed(2)}x)`,
    )
  } finally {
    await close()
  }
}

/**
 * The catalogue is written and committed before the view is opened, and none of that is timed.
 * Hidden are the categories ending in 3, locked those ending in 7 and the adult ones, 24, 49, 74
 * and 99. That leaves 76 of 100 open. Taking the least of six runs drops the first, cold one and
 * those that something else slowed down. The plain view goes first for each text, so the
 * controlled one, which is built over it, meets a database that has already answered that search.
 */
const SCRIPT = `
  import { createCatalogDatabase } from './catalogDatabase'
  import { serviceSocketAddress, serviceToken } from '../net'
  import { filmCategories } from './bench/catalog/titles'
  import { sqlDatabaseOver } from './src/catalog/db/database'
  import { createCatalogStore } from './src/catalog/db/store'
  import { storeCatalogView } from './src/catalog/storeView'
  import { withCategoryControls } from './src/device/controls/controlledView'

  globalThis.measure = async (films, searches) => {
    const db = sqlDatabaseOver(createCatalogDatabase(serviceSocketAddress, serviceToken, WebSocket))
    const store = createCatalogStore(db)
    const writer = await store.begin('bench')
    await writer.write('vod', filmCategories(films))
    await writer.commit(1)
    const view = await storeCatalogView(store, 'bench')
    const controlled = withCategoryControls(view, (_, { adult }, index) => ({
      hidden: index % 10 === 3,
      locked: adult === true || index % 10 === 7,
    }))
    const best = async (of, text) => {
      let least = Infinity
      for (let i = 0; i < 6; i++) {
        const asked = performance.now()
        await of.search('vod', text, { adultUnlocked: false, limit: 40 })
        least = Math.min(least, performance.now() - asked)
      }
      return least
    }
    const times = []
    for (const text of searches) times.push({ text, plain: await best(view, text), controlled: await best(controlled, text) })
    return times
  }`
