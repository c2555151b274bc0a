// Making rows ready for the database, which the TV does while the viewer uses the remote: the longest turn is what counts.

import { createCatalogStore } from '../src/catalog/db/store'
import { filmCategories } from './catalog/titles'
import type { Comparison } from './compare'

const FILMS = 20_000

export const comparisons: Comparison[] = [
  {
    title: `rows of ${FILMS} titles`,
    contenders: [
      {
        name: 'writer',
        async run({ turns, aside }) {
          // Both contenders make their films aside, so only the work on the rows is timed.
          const films = aside(() => filmCategories(FILMS))
          let rows = 0
          const store = createCatalogStore(
            {
              // A database that keeps nothing, so the time is the writer's own. It answers the
              // query that joins catalogs with a source that has no generation yet, and any other
              // with no rows.
              exec: async () => {},
              all: async sql => (sql.includes('LEFT JOIN catalogs') ? [{ source: 1, generation: null }] : []),
              batch: async statements => {
                // Counts only inserts into `titles`; the other contender counts its films, and
                // both answers have to be the same.
                rows += statements.filter(({ sql }) => sql.startsWith('INSERT INTO titles')).length
              },
            },
            turns,
          )
          await (await store.begin('bench')).write('vod', films)
          return rows
        },
      },
      {
        name: 'their text alone',
        run({ aside }) {
          const films = aside(() => filmCategories(FILMS))
          let rows = 0
          // The text of an object is never empty, so each film counts once.
          for (const { items } of films) for (const item of items) if (JSON.stringify(item)) rows += 1
          return rows
        },
      },
    ],
  },
]
