// What screens read of a stored catalogue. Every statement stays within one stretch of an index, so that a page costs
// the same in a catalogue of a hundred titles and of a hundred thousand.

import type { CatalogKind, Playable, SeriesItem } from '../../live/records'
import { normalizeSearchText, SEARCH_LIMIT, type SearchHit } from '../search'
import type {
  CategorySummary,
  GameQuery,
  GuideChannel,
  ItemOf,
  KeyedListing,
  Listing,
  RefChannel,
  RefTitle,
  SearchOptions,
  ViewOptions,
} from '../view'
import { gameCondition } from './conditions'
import type { Row, SqlValue } from './database'
import { ALL_LEFT } from './left'
import { type CatalogRef, type Condition, inLists, KIND_CODES, type StoreDatabase, scopeOf, WALK_ROWS } from './schema'
import type { TitleIndex } from './titleIndex'

/**
 * Reads that use title_ids await withIds first and take their scope from the reference it returns.
 * Reads on titles and categories alone use the reference as given.
 */
export function createReads(db: StoreDatabase, { withIds }: TitleIndex) {
  /** The conditions that keep a statement within one kind of a catalogue. */
  const within = (ref: CatalogRef, kind: CatalogKind, table = ''): Condition => {
    const scope = scopeOf(ref, { table })
    // The table name is needed in joins where both sides have these columns. The parameters follow
    // the order of the placeholders, so each use of the condition's text needs its parameters
    // spread at the matching place.
    return { sql: `${scope.sql} AND ${table && `${table}.`}kind = ?`, params: [...scope.params, KIND_CODES[kind]] }
  }

  async function one<K extends CatalogKind>(sql: string, params: readonly SqlValue[]): Promise<ItemOf<K> | null> {
    const [row] = await db.rows(sql, params)
    return row ? itemOf<K>(row) : null
  }

  async function catalogRow(key: string): Promise<{ generation: number; loadedAtMs: number } | null> {
    const [row] = await db.rows(
      'SELECT generation, loaded_at FROM catalogs JOIN sources USING (source) WHERE key = ?',
      [key],
    )
    return row ? { generation: Number(row.generation), loadedAtMs: Number(row.loaded_at) } : null
  }

  /** Goes through the live rows in catalogue order, so many at a time. */
  async function walkLive(
    ref: CatalogRef,
    columns: string,
    condition: string,
    options: ViewOptions | undefined,
    visit: (row: Row) => void,
  ): Promise<void> {
    const scope = within(ref, 'live')
    // Continues behind the last rowid instead of using an offset, so later pages need not step
    // over earlier ones. The columns and the condition go into the statement as text and must
    // therefore be fixed strings, not values.
    const sql = `SELECT rowid, ${columns} FROM titles WHERE ${scope.sql} AND rowid > ? AND ${condition}
      ${options?.plainOnly ? 'AND adult = 0' : ''} ORDER BY rowid LIMIT ${WALK_ROWS}`
    let last = 0
    for (;;) {
      const rows = await db.rows(sql, [...scope.params, last])
      rows.forEach(visit)
      // A page that is not full is the last one. If the rows end exactly on a full page, one more
      // query comes back empty and ends the walk.
      if (rows.length < WALK_ROWS) return
      last = Number(rows.at(-1)?.rowid)
    }
  }

  return {
    shown: catalogRow,

    async loadedAt(key: string): Promise<number | null> {
      return (await catalogRow(key))?.loadedAtMs ?? null
    },

    async categories(ref: CatalogRef, kind: CatalogKind): Promise<CategorySummary[]> {
      const scope = within(ref, kind)
      const rows = await db.rows(
        `SELECT name, size, adult, holiday FROM categories WHERE ${scope.sql} ORDER BY position`,
        scope.params,
      )
      // The adult and holiday properties are left out altogether where they do not apply, rather
      // than set to false or null.
      return rows.map(({ name, size, adult, holiday }) => ({
        name: String(name),
        size: Number(size),
        ...(adult === 1 && { adult: true as const }),
        ...(holiday !== null && { holiday: String(holiday) }),
      }))
    },

    async page<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      category: number,
      offset: number,
      limit: number,
    ): Promise<ItemOf<K>[]> {
      const scope = within(ref, kind)
      // Positions have no gaps, so the last page is found as fast as the first.
      const rows = await db.rows(
        `SELECT item FROM titles INDEXED BY titles_page
          WHERE ${scope.sql} AND category = ? AND position >= ? AND position < ? ORDER BY position`,
        [...scope.params, category, offset, Math.min(offset + limit, Number.MAX_SAFE_INTEGER)],
      )
      return rows.map(itemOf<K>)
    },

    // Counts titles and not listings: a title that stands in three categories has one row in
    // title_ids.
    async count(ref: CatalogRef, kind: CatalogKind): Promise<number> {
      const scope = within(await withIds(ref), kind)
      const [row] = await db.rows(`SELECT COUNT(*) AS count FROM title_ids WHERE ${scope.sql}`, scope.params)
      return Number(row?.count ?? 0)
    },

    async title<K extends CatalogKind>(ref: CatalogRef, kind: K, id: string): Promise<ItemOf<K> | null> {
      const scope = within(await withIds(ref), kind)
      // The innermost query gets the title's number from any one of its listings, and title_ids
      // then leads to the first listing. The scope is used twice, so its parameters are too.
      return one(
        `SELECT item FROM titles WHERE rowid = (SELECT first FROM title_ids WHERE ${scope.sql} AND tid =
          (SELECT tid FROM titles INDEXED BY titles_id WHERE ${scope.sql} AND id = ? LIMIT 1))`,
        [...scope.params, ...scope.params, id],
      )
    },

    async search<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      text: string,
      { adultUnlocked, limit = SEARCH_LIMIT }: SearchOptions,
      left = ALL_LEFT,
    ): Promise<SearchHit<ItemOf<K>>[]> {
      const query = normalizeSearchText(text)
      // Text of which normalizing leaves nothing finds nothing, rather than matching every title.
      if (query === '') return []
      // A repeated word would only add the same condition again. The words have to occur all
      // together, in any order and also inside longer words.
      const words = [...new Set(query.split(' '))]
      const scope = within(await withIds(ref), kind)
      // Rank 0 is for names that start with the whole query, rank 1 for those with a word that
      // starts with its first word, rank 2 for the rest. For "star wars", "star wars rebels" ranks
      // 0, "the star wars story" 1 and "mustard warsaw" 2. Ties keep catalogue order. The limit
      // applies before the join, so items are read only for the hits that are returned.
      const rows = await db.rows(
        `SELECT item, hits.adult FROM (
            SELECT first, adult, CASE WHEN instr(words, ?) = 1 THEN 0 WHEN instr(' ' || words, ?) > 0 THEN 1 ELSE 2 END AS rank
            FROM title_ids WHERE ${scope.sql} ${words.map(() => 'AND instr(words, ?) > 0').join(' ')}
              ${adultUnlocked ? '' : 'AND plain = 1'} AND ${left.titles}
            ORDER BY rank, first LIMIT ?
          ) AS hits CROSS JOIN titles ON titles.rowid = hits.first ORDER BY rank, first`,
        [query, ` ${words[0]}`, ...scope.params, ...words, limit],
      )
      // While adult titles are locked, the hits are those with plain set, and they are reported as
      // not adult whatever the column holds.
      return rows.map(row => ({ item: itemOf<K>(row), adult: adultUnlocked && row.adult === 1 }))
    },

    async counts(ref: CatalogRef, kind: CatalogKind): Promise<{ all: number; plain: number }> {
      const scope = within(await withIds(ref), kind)
      // TOTAL gives 0 for a kind without titles, where SUM would give null.
      const [row] = await db.rows(
        `SELECT COUNT(*) AS every, TOTAL(plain) AS plain FROM title_ids WHERE ${scope.sql}`,
        scope.params,
      )
      return { all: Number(row?.every ?? 0), plain: Number(row?.plain ?? 0) }
    },

    // Finds each place where one title stands, by category and then by position within it.
    async listings<K extends CatalogKind>(ref: CatalogRef, kind: K, id: string): Promise<Listing<ItemOf<K>>[]> {
      const scope = within(ref, kind)
      const rows = await db.rows(
        `SELECT category, position, item FROM titles INDEXED BY titles_id WHERE ${scope.sql} AND id = ?
          ORDER BY category, position`,
        [...scope.params, id],
      )
      return rows.map(listingOf<K>)
    },

    async seriesByName(ref: CatalogRef, name: string): Promise<SeriesItem | null> {
      const scope = within(await withIds(ref), 'series', 'title_ids')
      const rows = await db.rows(
        `SELECT item FROM title_ids CROSS JOIN titles ON titles.rowid = first
          WHERE ${scope.sql} AND title_ids.words = ? ORDER BY first`,
        [...scope.params, normalizeSearchText(name)],
      )
      // Different names can normalize to the same words, so the query only narrows the choice and
      // the exact name decides. If several series have that name, the first in the catalogue wins.
      return rows.map(itemOf<'series'>).find(series => series.name === name) ?? null
    },

    async byRef<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      refs: readonly string[],
    ): Promise<RefTitle<ItemOf<K>>[]> {
      // Both joined tables have the scope columns, so the condition has to name the one it means.
      const scope = within(await withIds(ref), kind, 'title_ids')
      const titles = new Map<string, RefTitle<ItemOf<K>> & { first: number }>()
      for (const { marks, values } of inLists(refs)) {
        const rows = await db.rows(
          `SELECT title_ids.ref, first, plain, item FROM title_ids INDEXED BY title_ids_ref
            CROSS JOIN titles ON titles.rowid = first WHERE ${scope.sql} AND title_ids.ref IN (${marks}) ORDER BY first`,
          [...scope.params, ...values],
        )
        // Two addresses of one stream share its reference.
        for (const row of rows) {
          const key = String(row.ref)
          const known = titles.get(key)
          // Rows arrive in order of first, so the item kept for a reference is that of the
          // earliest title. A later title with the same reference can only turn plain on, never
          // off.
          if (known) known.plain ||= row.plain === 1
          else titles.set(key, { ref: key, item: itemOf<K>(row), plain: row.plain === 1, first: Number(row.first) })
        }
      }
      // Each batch is sorted in itself only, so the whole is sorted again before the helper field
      // is dropped.
      return [...titles.values()].sort((a, b) => a.first - b.first).map(({ first: _, ...title }) => title)
    },

    async guideChannels(ref: CatalogRef, options?: ViewOptions): Promise<GuideChannel[]> {
      const channels = new Map<SqlValue | undefined, GuideChannel>()
      await walkLive(ref, 'id, ref, guide', 'ref IS NOT NULL AND guide IS NOT NULL', options, row => {
        // Channels are told apart by their title id, but what is handed out as id is the
        // reference. The first listing that has both a reference and a guide id decides.
        if (!channels.has(row.id)) channels.set(row.id, { id: String(row.ref), guideId: String(row.guide) })
      })
      return [...channels.values()]
    },

    async guideIds(ref: CatalogRef, options?: ViewOptions): Promise<string[]> {
      const ids = new Set<string>()
      // The set drops repeats and keeps the order in which the guide ids first appear in the
      // catalogue.
      await walkLive(ref, 'guide', 'guide IS NOT NULL', options, row => ids.add(String(row.guide)))
      return [...ids]
    },

    neighbour: (ref: CatalogRef, id: string, step: number, category?: number, options?: ViewOptions) =>
      category === undefined ? neighbourOfAll(ref, id, step, options) : neighbourInCategory(ref, id, step, category),

    async channelsByRef(ref: CatalogRef, refs: readonly string[], plainOnly: boolean): Promise<RefChannel[]> {
      const scope = within(await withIds(ref), 'live', 'title_ids')
      // The place is the rowid of the listing to show. With plainOnly that is the first plain one,
      // which may come later than the first of all.
      const at = plainOnly ? 'first_plain' : 'first'
      const channels = new Map<string, RefChannel>()
      for (const { marks, values } of inLists(refs)) {
        const rows = await db.rows(
          `SELECT title_ids.ref, ${at} AS place, title_ids.adult, plain, item FROM title_ids INDEXED BY title_ids_ref
            CROSS JOIN titles ON titles.rowid = ${at}
            WHERE ${scope.sql} AND title_ids.ref IN (${marks}) ${plainOnly ? 'AND plain = 1' : ''} ORDER BY place`,
          [...scope.params, ...values],
        )
        for (const row of rows) {
          const key = String(row.ref)
          // Rows come ordered by place, so the first row seen for a reference is its earliest and
          // later ones are passed over.
          if (channels.has(key)) continue
          // With plainOnly the item comes from a plain listing, so the channel is not marked adult
          // even if it also has adult listings.
          const adult = !plainOnly && row.adult === 1
          channels.set(key, {
            ref: key,
            item: itemOf<'live'>(row),
            adult,
            plain: row.plain === 1,
            order: Number(row.place),
          })
        }
      }
      return [...channels.values()].sort((a, b) => a.order - b.order)
    },

    // Gives one listing for each key that is found, the earliest in the catalogue, and nothing for
    // the others. The value of by names both the column and the index, so a further choice would
    // need an index named to match.
    async firstListings<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      by: 'ref' | 'id',
      keys: readonly string[],
      plainOnly = false,
    ): Promise<KeyedListing<ItemOf<K>>[]> {
      const scope = within(ref, kind)
      const found: (KeyedListing<ItemOf<K>> & { at: number })[] = []
      for (const { marks, values } of inLists(keys)) {
        // With a single MIN, the other columns are those of the row that holds it.
        const rows = await db.rows(
          `SELECT ${by} AS key, MIN(rowid) AS at, category, position, item FROM titles INDEXED BY titles_${by}
            WHERE ${scope.sql} AND ${by} IN (${marks}) ${by === 'ref' ? 'AND ref IS NOT NULL' : ''}
              ${plainOnly ? 'AND adult = 0' : ''} GROUP BY ${by}`,
          [...scope.params, ...values],
        )
        for (const row of rows) found.push({ ...listingOf<K>(row), key: String(row.key), at: Number(row.at) })
      }
      // The batches are put back into catalogue order by rowid, not into the order of the keys
      // asked for.
      return found.sort((a, b) => a.at - b.at).map(({ at: _, ...listing }) => listing)
    },

    async listingsByRef<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      reference: string,
    ): Promise<Listing<ItemOf<K>>[]> {
      const scope = within(ref, kind)
      const rows = await db.rows(
        `SELECT category, position, item FROM titles INDEXED BY titles_ref
          WHERE ${scope.sql} AND ref = ? AND ref IS NOT NULL ORDER BY rowid`,
        [...scope.params, reference],
      )
      return rows.map(listingOf<K>)
    },

    // Unlike firstListings, this returns every listing of each key, so a key can occur several
    // times.
    async allListings<K extends CatalogKind>(
      ref: CatalogRef,
      kind: K,
      by: 'ref' | 'id',
      keys: readonly string[],
    ): Promise<KeyedListing<ItemOf<K>>[]> {
      const scope = within(ref, kind)
      const found: KeyedListing<ItemOf<K>>[] = []
      for (const { marks, values } of inLists(keys)) {
        const rows = await db.rows(
          `SELECT ${by} AS key, category, position, item FROM titles INDEXED BY titles_${by}
            WHERE ${scope.sql} AND ${by} IN (${marks}) ${by === 'ref' ? 'AND ref IS NOT NULL' : ''} ORDER BY rowid`,
          [...scope.params, ...values],
        )
        for (const row of rows) found.push({ ...listingOf<K>(row), key: String(row.key) })
      }
      // There is no sort across batches: the rows are in catalogue order only within one batch of
      // keys. A caller that needs one order for a long list of keys has to sort.
      return found
    },

    /** A wider choice than the matching of games makes in the end: whole names are compared there. */
    async gameListings(ref: CatalogRef, { refs, names, networks }: GameQuery): Promise<Listing<Playable>[]> {
      const scope = within(ref, 'live')
      // Works in two steps: first the ids of channels that match by name, network or reference,
      // then the listings of those ids that are not adult. A channel matched through one listing
      // thus also brings its listings that did not match themselves.
      const ids = new Set<string>()
      const gather = async (from: string, { sql, params }: Condition) => {
        const rows = await db.rows(
          `SELECT DISTINCT id FROM titles INDEXED BY ${from} WHERE ${scope.sql} AND adult = 0 AND ${sql}`,
          [...scope.params, ...params],
        )
        for (const { id } of rows) ids.add(String(id))
      }
      const carries = gameCondition(names, networks)
      // The condition can be missing, in which case the references alone decide.
      if (carries) await gather('titles_page', carries)
      for (const { marks, values } of inLists(refs)) {
        await gather('titles_ref', { sql: `ref IN (${marks}) AND ref IS NOT NULL`, params: values })
      }
      const found: { at: number; listing: Listing<Playable> }[] = []
      for (const { marks, values } of inLists([...ids])) {
        const rows = await db.rows(
          `SELECT rowid, category, position, item FROM titles INDEXED BY titles_id
            WHERE ${scope.sql} AND adult = 0 AND id IN (${marks})`,
          [...scope.params, ...values],
        )
        for (const row of rows) found.push({ at: Number(row.rowid), listing: listingOf<'live'>(row) })
      }
      return found.sort((a, b) => a.at - b.at).map(({ listing }) => listing)
    },
  }

  async function neighbourInCategory(
    ref: CatalogRef,
    id: string,
    step: number,
    category: number,
  ): Promise<Playable | null> {
    const scope = within(ref, 'live')
    // Two separate lookups in one row: a channel that is not in the category gives a null
    // position, an unknown category a null size. If the channel is listed there more than once,
    // its first position counts.
    const [at] = await db.rows(
      `SELECT (SELECT MIN(position) FROM titles INDEXED BY titles_id WHERE ${scope.sql} AND id = ? AND category = ?) AS position,
        (SELECT size FROM categories WHERE ${scope.sql} AND position = ?) AS size`,
      [...scope.params, id, category, ...scope.params, category],
    )
    const size = Number(at?.size ?? 0)
    // In a category of one, the neighbour would be the channel itself.
    if (!at || at.position === null || size < 2) return null
    // Wraps around at both ends. With size 5, position 4 and step 1 give 10 % 5 = 0, and position
    // 0 and step -1 give 4 % 5 = 4. Size is added once, so a step should not go back further than
    // one full round.
    return one<'live'>(`SELECT item FROM titles WHERE ${scope.sql} AND category = ? AND position = ?`, [
      ...scope.params,
      category,
      (Number(at.position) + step + size) % size,
    ])
  }

  async function neighbourOfAll(
    ref: CatalogRef,
    id: string,
    step: number,
    options?: ViewOptions,
  ): Promise<Playable | null> {
    const fixed = await withIds(ref)
    const scope = within(fixed, 'live')
    // This text goes into the statements below three times, and each time its scope parameters
    // have to be supplied again in the same order.
    const title = `SELECT tid FROM title_ids WHERE ${scope.sql} ${options?.plainOnly ? 'AND plain = 1' : ''}`
    const [channel] = await db.rows(
      `${title} AND tid = (SELECT tid FROM titles INDEXED BY titles_id WHERE ${scope.sql} AND id = ? LIMIT 1)`,
      [...scope.params, ...scope.params, id],
    )
    // With plainOnly, a channel that has no plain listing is not part of the round and so has no
    // neighbour.
    if (!channel) return null
    // Titles are numbered in the order in which they first appear.
    const [beyond, order] = step === 1 ? ['>', 'ASC'] : ['<', 'DESC']
    // The first part of COALESCE finds the nearest title in the direction of travel, the second
    // wraps to the far end. With titles 1, 2 and 5, forward from 2 gives 5, and forward from 5
    // finds nothing and gives 1. Gaps in the numbers do no harm.
    const [found] = await db.rows(
      `SELECT title_ids.tid, item FROM title_ids
        CROSS JOIN titles ON titles.rowid = ${options?.plainOnly ? 'first_plain' : 'first'}
        WHERE ${within(fixed, 'live', 'title_ids').sql} AND title_ids.tid = COALESCE(
          (${title} AND tid ${beyond} ? ORDER BY tid ${order} LIMIT 1), (${title} ORDER BY tid ${order} LIMIT 1))`,
      [...scope.params, ...scope.params, Number(channel.tid), ...scope.params],
    )
    // With a single channel the wrap leads back to itself, which counts as no neighbour.
    return found && found.tid !== channel.tid ? itemOf<'live'>(found) : null
  }
}

/**
 * The query has to select the item column: without it, the text "undefined" would be parsed and
 * throw. The type is taken on trust from K and not checked, so K must be the kind that the query
 * was limited to.
 */
export function itemOf<K extends CatalogKind>(row: Row): ItemOf<K> {
  return JSON.parse(String(row.item))
}

/**
 * Needs category and position selected next to item; a column left out would become NaN without an
 * error.
 */
function listingOf<K extends CatalogKind>(row: Row): Listing<ItemOf<K>> {
  return { category: Number(row.category), position: Number(row.position), item: itemOf<K>(row) }
}
