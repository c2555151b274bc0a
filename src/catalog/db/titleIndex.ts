// One row for each title of a generation, gathered from all its places. Counting, searching and stepping through
// channels read it; it is built when a catalogue is written, or before the first read that misses it.

import { GENRES } from '../genres'
import type { Statement } from './database'
import { type CatalogRef, type GenerationRef, KIND_CODES, type StoreDatabase } from './schema'

const ALL_GENRES = 2 ** GENRES.length - 1

type Job = { done: Promise<void>; whole: boolean }

export type TitleIndex = ReturnType<typeof createTitleIndex>

export function createTitleIndex(db: StoreDatabase) {
  const jobs = new Map<string, Map<number, Job>>()

  /** Makes reads of the generation wait for a build. */
  function indexed(key: string, generation: number, done: Promise<void>): Promise<void> {
    const ofKey = jobs.get(key) ?? new Map<number, Job>()
    jobs.set(key, ofKey)
    const job: Job = { done, whole: false }
    ofKey.set(generation, job)
    done.then(
      () => {
        job.whole = true
        for (const [other, { whole }] of ofKey) if (whole && other !== generation) ofKey.delete(other)
      },
      () => {
        // Forgotten, so that the next read looks again.
        if (ofKey.get(generation) === job) ofKey.delete(generation)
      },
    )
    return done
  }

  async function buildIfMissing({ key, generation }: GenerationRef): Promise<void> {
    const has = (table: string) =>
      `EXISTS(SELECT 1 FROM ${table} WHERE source = sources.source AND generation = ?) AS ${table}_has`
    const [found] = await db.rows(
      `SELECT source, ${has('titles')}, ${has('title_ids')}, ${has('catalogs')} FROM sources WHERE key = ?`,
      [generation, generation, generation, key],
    )
    if (!found?.titles_has || found.title_ids_has) return
    if (!found.catalogs_has) throw new Error('catalog store: this Catalog was taken out')
    await db.batch(titleIdsOf(Number(found.source), generation, ALL_GENRES))
  }

  return {
    indexed,

    /** The reference held to one generation, once that generation's titles can be read. */
    async withIds(ref: CatalogRef): Promise<GenerationRef> {
      const fixed = typeof ref === 'string' ? { key: ref, generation: await shownGeneration(db, ref) } : ref
      // Nothing is ever written as generation 0, so every read finds nothing there.
      if (fixed.generation === 0) return fixed
      await (jobs.get(fixed.key)?.get(fixed.generation)?.done ??
        indexed(fixed.key, fixed.generation, buildIfMissing(fixed)))
      return fixed
    },

    async titleIdsBuilt(key: string): Promise<void> {
      const unfinished = [...(jobs.get(key)?.values() ?? [])].filter(({ whole }) => !whole)
      await Promise.all(unfinished.map(({ done }) => done.catch(() => {})))
    },
  }
}

async function shownGeneration(db: StoreDatabase, key: string): Promise<number> {
  const [row] = await db.rows('SELECT generation FROM catalogs JOIN sources USING (source) WHERE key = ?', [key])
  return Number(row?.generation ?? 0)
}

/** Builds the rows of each kind. Run again, it adds nothing. `genreMask` holds the genres that category names can give. */
export function titleIdsOf(source: number, generation: number, genreMask: number): Statement[] {
  const { aggregates, union } = categoryGenres(genreMask)
  const sql = `
    INSERT INTO title_ids(source, generation, kind, tid, first, adult, plain, words, ref, first_plain, genres, year, minutes)
    SELECT g.source, g.generation, g.kind, g.tid, g.first, g.adult, g.plain, f.words, f.ref, g.first_plain,
      CASE WHEN p.rowid IS NULL THEN 0 ELSE (p.genres & ${ALL_GENRES}) | ${union} END, p.year, p.minutes
    FROM (
      SELECT source, generation, kind, tid, MIN(rowid) AS first, MAX(adult) AS adult, MIN(adult) = 0 AS plain,
        MIN(CASE WHEN adult = 0 THEN rowid END) AS first_plain${aggregates}
      FROM titles INDEXED BY titles_page
      WHERE source = ? AND generation = ? AND kind = ?
        AND NOT EXISTS (SELECT 1 FROM title_ids WHERE source = ? AND generation = ? AND kind = ?)
      GROUP BY tid
    ) AS g
    CROSS JOIN titles AS f ON f.rowid = g.first
    LEFT JOIN titles AS p ON p.rowid = g.first_plain`
  return Object.values(KIND_CODES).map(kind => ({
    sql,
    params: [source, generation, kind, source, generation, kind],
  }))
}

// SQLite can't OR over a group. Nearly every title stands in categories of at most two genre sets, and for those the
// lowest and the highest are the whole answer: the sum of (c - lowest) * (c - highest) is zero just then.
function categoryGenres(mask: number): { aggregates: string; union: string } {
  if (mask === 0) return { aggregates: '', union: '0' }
  const genres = `((genres >> ${GENRES.length}) & ${ALL_GENRES})`
  const eachBit = GENRES.flatMap((_, i) => (mask & (1 << i) ? [`MAX(${genres} & ${1 << i})`] : [])).join(' | ')
  return {
    aggregates: `, MIN(${genres}) AS clo, MAX(${genres}) AS chi, SUM(${genres}) AS csum,
        SUM(${genres} * ${genres}) AS csquares, COUNT(*) AS n`,
    union: `CASE WHEN g.csquares - (g.clo + g.chi) * g.csum + g.n * g.clo * g.chi = 0 THEN g.clo | g.chi
      ELSE (SELECT ${eachBit} FROM titles AS t INDEXED BY titles_id
        WHERE t.source = g.source AND t.generation = g.generation AND t.kind = g.kind AND t.id = f.id) END`,
  }
}
