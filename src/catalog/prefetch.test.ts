/*
 * Follows one prefetch from choosing the rows to loading the artwork, with a recorder in place of
 * the image loader. Pages come through promises, so the first call finds no titles and has to wait
 * for the cache to tell of them.
 */
import { expect, test } from 'vitest'
import { demoPosterUri } from '../live/demo/address'
import type { Playable } from '../live/records'
import { memoryCatalogView } from './memoryView'
import { arrivalRows, prefetchShelves, rowsReady } from './prefetch'
import type { CatalogView } from './view'

const film = (name: string, posterUrl?: string): Playable => ({
  name,
  descriptor: { url: name },
  artworkUrl: `http://art.example/${name}`,
  metadata: { backdropUrl: `http://art.example/${name}/wide` },
  ...(posterUrl && { posterUrl }),
})
/**
 * Rows 0 and 2 are empty, so the first three to show are 1, 3 and 4.
 */
const held = memoryCatalogView({
  live: [],
  vod: [0, 8, 0, 2, 1, 3].map(size => ({
    name: 'Films',
    items: [
      film('own', 'http://art.example/own/poster'),
      film('drawn', demoPosterUri('ironwake')),
      film('far', 'http://far.example/x'),
      ...['a', 'b', 'c', 'd', 'e'].map(name => film(name)),
    ].slice(0, size),
  })),
  series: [],
})

test('the artwork of the first row is fetched once, when its titles are there', async () => {
  // As a stored catalogue, whose pages arrive later.
  const view: CatalogView = {
    ...held,
    heldCategories: undefined,
    page: async (...page) => (await held.page(...page)) as never,
  }
  const rows = arrivalRows(view, 'movies', 3)
  expect(rows).toEqual({ kind: 'vod', categories: [1, 3, 4] })
  const fetched: string[] = []
  const prefetch = () =>
    prefetchShelves(
      view,
      rows,
      40,
      4,
      uri => !uri.includes('far'),
      async uri => fetched.push(uri),
    )
  prefetch()
  expect([fetched, rowsReady(view, rows)]).toEqual([[], 0])
  await new Promise(resolve => setTimeout(resolve))
  // The first row is already marked as done for this view, so its artwork isn't loaded again.
  prefetch()
  await new Promise(resolve => setTimeout(resolve))
  // Of the first four titles, `drawn` has demo artwork and `far` is refused by `accept`; `a` has
  // no poster and falls back to its artwork. The first title's backdrop comes last.
  expect(fetched).toEqual(['own/poster', 'a', 'own/wide'].map(path => `http://art.example/${path}`))
  expect(rowsReady(view, rows)).toBe(3)
})
