// The libraries of the household's media servers: which lists make up each of them, and their reading.

import {
  cleanList,
  createMediaGenerations,
  insertRow,
  LISTS_TABLES,
  type MediaListRef,
  type MediaRow,
} from './mediaGenerations'
import { createMediaMerge } from './mediaMerge'
import { type Condition, inLists, type StoreDatabase } from './schema'

/** One library. `info` is the media side's own text. */
export type StoredShelf = {
  connectionId: string
  libraryId: string
  info: string
  /**
   * The generation that readers of this shelf get. Being named here is what keeps it from being
   * cleaned up.
   */
  items: MediaListRef
  episodes: MediaListRef | null
}

export type CommitOptions = {
  /** Connections whose stored shelves stay where none is given in their place. */
  keepConnections: readonly string[]
  /** In the order of display. */
  connections?: readonly string[]
  /**
   * Entries for `media_state`, written in the same batch as the shelves. Names not given keep
   * their values.
   */
  state?: Readonly<Record<string, string>>
}

/** What schedules are made from: everything of a row but its whole item. Absent values are left out. */
export type LeanRow = Omit<MediaRow, 'item' | 'artworkUrl'> & { position: number }

export type MediaShelfStore = ReturnType<typeof createMediaShelfStore>

export function createMediaShelfStore(db: StoreDatabase) {
  const generations = createMediaGenerations(db)
  const { open, visible } = generations
  // How many holds each generation has. It leaves the map with its last one, so the size tells
  // whether anything is held.
  const holds = new Map<number, number>()
  // Set when a clean-up ran while something was held and so may have left rows behind. The last
  // release then runs another.
  let collectAgain = false
  // The latest clean-up, which `hold` waits for.
  let collecting: Promise<void> = Promise.resolve()
  let shelving: Promise<unknown> = Promise.resolve()

  // What is stored is read before it is replaced: a shelf put in between would be lost, and a dropped one come back.
  function inTurn<T>(step: () => Promise<T>): Promise<T> {
    // The step is given for both outcomes, so a failed one does not block those after it. Its
    // error reaches only its own caller.
    const next = shelving.then(step, step)
    shelving = next
    return next
  }

  function collect(): Promise<void> {
    collecting = removeUnused()
    return collecting
  }

  /** Removes the generations that nobody refers to, and the rows that only they showed. */
  async function removeUnused(): Promise<void> {
    // Asked before anything is deleted: a list that loses its last generation would no longer be
    // found here, and its rows would stay for good.
    const lists = await db.rows('SELECT DISTINCT list FROM media_lists')
    if (holds.size > 0) collectAgain = true
    // No shelf names these generations yet, or no longer, but someone is still writing or reading
    // them.
    const spared = [...open, ...holds.keys()]
    // The generations go first, since the statements of `cleanList` judge rows by the generations
    // that are left. Null episodes are left out of the subquery because a single NULL in it would
    // keep `NOT IN` from ever being true, and nothing would be removed.
    await db.batch([
      {
        sql: `DELETE FROM media_lists WHERE generation NOT IN (SELECT items FROM media_libraries)
          AND generation NOT IN (SELECT episodes FROM media_libraries WHERE episodes IS NOT NULL)
          AND generation NOT IN (${spared.map(() => '?').join(', ')})`,
        params: spared,
      },
      ...lists.flatMap(({ list }) => cleanList(Number(list))),
    ])
  }

  async function shelves(): Promise<StoredShelf[]> {
    return (await db.rows('SELECT * FROM media_libraries ORDER BY position')).map(row => ({
      connectionId: String(row.connection),
      libraryId: String(row.library),
      info: String(row.info),
      items: { generation: Number(row.items), count: Number(row.items_count) },
      episodes:
        row.episodes === null ? null : { generation: Number(row.episodes), count: Number(row.episodes_count ?? 0) },
    }))
  }

  // To be called only once the shelves are stored. From then on they protect their generations, so
  // these need not be open any more; the other way round, a clean-up in between could take them.
  async function settle(settled: readonly StoredShelf[]): Promise<void> {
    for (const { items, episodes } of settled) {
      open.delete(items.generation)
      if (episodes) open.delete(episodes.generation)
    }
    await collect()
  }

  /** The rows of one kind that a generation shows. */
  async function ofKind(generation: number, kind: string): Promise<Condition> {
    // `kind` comes last in both the text and the parameters, as they are matched by order.
    const rows = await visible(generation)
    return { sql: `${rows.sql} AND kind = ?`, params: [...rows.params, kind] }
  }

  // The offset counts the rows shown, not their positions, which may have gaps.
  async function itemsWhere(rows: Condition, offset: number, limit: number): Promise<string[]> {
    const found = await db.rows(`SELECT item FROM media_items WHERE ${rows.sql} ORDER BY position LIMIT ? OFFSET ?`, [
      ...rows.params,
      limit,
      offset,
    ])
    return found.map(({ item }) => String(item))
  }

  // Looks in each generation once, however often it is named. An id can come more than once in the
  // answer, from several generations or connections, and ids without artwork are missing from it.
  async function posters(from: readonly number[], ids: readonly string[]) {
    const found: { connectionId: string; id: string; artworkUrl: string }[] = []
    for (const generation of new Set(from)) {
      const rows = await visible(generation)
      for (const { marks, values } of inLists(ids)) {
        const page = await db.rows(
          `SELECT connection, id, artwork FROM media_items INDEXED BY media_items_id
            WHERE ${rows.sql} AND id IN (${marks}) AND artwork IS NOT NULL`,
          [...rows.params, ...values],
        )
        for (const { connection, id, artwork } of page) {
          found.push({ connectionId: String(connection), id: String(id), artworkUrl: String(artwork) })
        }
      }
    }
    return found
  }

  /** Replaces all shelves. */
  async function commit(
    given: readonly StoredShelf[],
    { keepConnections, connections = [], state = {} }: CommitOptions,
  ): Promise<void> {
    // A library is known by its connection and its own id together. One that is given replaces the
    // stored one even if its connection is to be kept.
    const isGiven = ({ connectionId, libraryId }: StoredShelf) =>
      given.some(shelf => shelf.connectionId === connectionId && shelf.libraryId === libraryId)
    const kept = (await shelves()).filter(shelf => keepConnections.includes(shelf.connectionId) && !isGiven(shelf))
    // Connections that are not listed all share the rank behind the last one.
    const rank = ({ connectionId }: StoredShelf) => {
      const index = connections.indexOf(connectionId)
      return index < 0 ? connections.length : index
    }
    // Sorting keeps the order among equals, so within a connection the given shelves come before
    // the kept ones. With connections b, a: given a2 and b1 and kept c1 have the ranks 1, 0 and 2,
    // which makes b1, a2, c1.
    const ordered = [...given, ...kept].sort((a, b) => rank(a) - rank(b))
    // All rows are written anew, so positions run from 0 without gaps.
    await db.batch([
      { sql: 'DELETE FROM media_libraries' },
      ...ordered.map(({ connectionId, libraryId, info, items, episodes }, position) => ({
        sql: `INSERT INTO media_libraries(connection, library, position, info, items, items_count, episodes, episodes_count)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
        params: [
          connectionId,
          libraryId,
          position,
          info,
          items.generation,
          items.count,
          episodes?.generation ?? null,
          episodes?.count ?? null,
        ],
      })),
      ...Object.entries(state).map(([name, value]) => stateRow(name, value)),
    ])
    await settle(ordered)
  }

  /** Stores one shelf: in its place, or after all others. */
  async function put(shelf: StoredShelf): Promise<void> {
    const { connectionId, libraryId, info, items, episodes } = shelf
    await db.prepare()
    await db.batch([
      {
        sql: `INSERT OR IGNORE INTO media_libraries(connection, library, position, info, items, items_count)
          VALUES (?, ?, (SELECT COALESCE(MAX(position) + 1, 0) FROM media_libraries), ?, ?, ?)`,
        params: [connectionId, libraryId, info, items.generation, items.count],
      },
      {
        sql: `UPDATE media_libraries SET info = ?, items = ?, items_count = ?, episodes = ?, episodes_count = ?
          WHERE connection = ? AND library = ?`,
        params: [
          info,
          items.generation,
          items.count,
          episodes?.generation ?? null,
          episodes?.count ?? null,
          connectionId,
          libraryId,
        ],
      },
    ])
    await settle([shelf])
  }

  return {
    shelves,
    merge: createMediaMerge(db, generations),
    discard: generations.discard,

    /** Builds a new list, row after row. Whoever fails to finish it discards its generation. */
    async beginList() {
      const generation = await generations.make()
      let count = 0
      return {
        generation,
        async add(rows: readonly MediaRow[]): Promise<void> {
          // The places are taken before the write is waited for. Adding 3 rows and then 2 gives
          // them 0 to 2 and 3 to 4, even if the second call doesn't wait for the first.
          const from = count
          count += rows.length
          // A new list has the number of its first generation, so the same number serves as list
          // and as birth.
          await generations.write(rows.map((row, i) => insertRow(generation, from + i, generation, row)))
        },
        finish: () => generations.finish(generation, count),
      }
    },

    // Only these outer calls take turns. A step that called one of them and waited for it would
    // wait for itself.
    commit: (given: readonly StoredShelf[], options: CommitOptions) => inTurn(() => commit(given, options)),
    put: (shelf: StoredShelf) => inTurn(() => put(shelf)),

    /** Keeps generations readable until the answered function is called. null when one of them is not there. */
    async hold(wanted: readonly number[]): Promise<(() => void) | null> {
      // Repeated numbers must go, or the count of finished lists below could not match: [5, 5, 0]
      // becomes [5].
      const held = [...new Set(wanted)].filter(generation => generation > 0)
      // Counted before the first wait, so that a clean-up starting from here on spares them.
      for (const generation of held) holds.set(generation, (holds.get(generation) ?? 0) + 1)
      let released = false
      function release(): void {
        // Without this, calling it twice would take away the hold of another reader of the same
        // generation.
        if (released) return
        released = true
        for (const generation of held) {
          const left = (holds.get(generation) ?? 1) - 1
          if (left > 0) holds.set(generation, left)
          else holds.delete(generation)
        }
        // While anything is still held the clean-up is put off, and whoever releases last starts
        // it.
        if (holds.size > 0 || !collectAgain) return
        collectAgain = false
        // Nobody waits for this one. If it fails, the next put or commit cleans up again.
        collect().catch(() => {})
      }
      try {
        // It may be removing what is asked for, and reads would still find it.
        await collecting.catch(() => {})
        // Unfinished lists have no count and are not found, so they fail the comparison below just
        // as removed ones do. If only 0 was asked for, both sides are 0 and the hold succeeds.
        let finished = 0
        for (const { marks, values } of inLists(held)) {
          const [row] = await db.rows(
            `SELECT COUNT(*) AS finished FROM media_lists WHERE count IS NOT NULL AND generation IN (${marks})`,
            values,
          )
          finished += Number(row?.finished ?? 0)
        }
        if (finished === held.length) return release
      } catch (error) {
        // A hold that isn't handed out has to be given back, or its generations would be spared
        // for the rest of the run.
        release()
        throw error
      }
      release()
      return null
    },

    // Pages by position: the last row's `position` is the next `after`, and that row itself is not
    // answered again.
    async lean(generation: number, after: number, limit: number): Promise<LeanRow[]> {
      const rows = await visible(generation)
      // The lower bound is raised to a safe integer, so callers may pass minus infinity to start
      // from the beginning.
      const found = await db.rows(
        `SELECT position, connection, id, kind, title, show, show_title, season, episode, runtime, rating, year, genres, chapters
          FROM media_items WHERE ${rows.sql} AND position > ? ORDER BY position LIMIT ?`,
        [...rows.params, Math.max(after, Number.MIN_SAFE_INTEGER), limit],
      )
      // A library repeats the same few genre lists: one list for each of them is a good part of the memory.
      const lists = new Map<string, unknown>()
      // Rows with the same text share one array, so nobody may change an answered list in place.
      const list = <T>(text: unknown): T[] | undefined => {
        if (typeof text !== 'string') return undefined
        if (!lists.has(text)) lists.set(text, JSON.parse(text))
        return lists.get(text) as T[]
      }
      return found.map(row =>
        withoutAbsent({
          position: Number(row.position),
          connectionId: String(row.connection),
          id: String(row.id),
          kind: String(row.kind),
          title: String(row.title),
          show: row.show,
          showTitle: row.show_title,
          season: row.season,
          episode: row.episode,
          runtimeMs: row.runtime,
          rating: row.rating,
          year: row.year,
          genres: list<string>(row.genres),
          chapterMs: list<number>(row.chapters),
        }),
      ) as LeanRow[]
    },

    items: async (generation: number, offset: number, limit: number) =>
      itemsWhere(await visible(generation), offset, limit),

    itemsOfKind: async (generation: number, kind: string, offset: number, limit: number) =>
      itemsWhere(await ofKind(generation, kind), offset, limit),

    async countOfKind(generation: number, kind: string): Promise<number> {
      const rows = await ofKind(generation, kind)
      const [row] = await db.rows(`SELECT COUNT(*) AS count FROM media_items WHERE ${rows.sql}`, rows.params)
      return Number(row?.count ?? 0)
    },

    posters,

    // null for a name never set, while an empty text is answered as such.
    async state(name: string): Promise<string | null> {
      const [row] = await db.rows('SELECT value FROM media_state WHERE name = ?', [name])
      return row ? String(row.value) : null
    },

    async setState(name: string, value: string): Promise<void> {
      await db.prepare()
      await db.batch([stateRow(name, value)])
    },

    // Takes its turn, so a commit or put asked for earlier is done first. Holds spare nothing
    // here.
    drop: () =>
      inTurn(async () => {
        await db.prepare()
        await db.batch(LISTS_TABLES.map(table => ({ sql: `DELETE FROM ${table}` })))
        // Otherwise `listOf` would go on answering for generations whose rows are gone.
        generations.forgetLists()
      }),
  }
}

function stateRow(name: string, value: string) {
  return { sql: 'INSERT OR REPLACE INTO media_state(name, value) VALUES (?, ?)', params: [name, value] }
}

function withoutAbsent(row: Record<string, unknown>): Record<string, unknown> {
  // Only null and undefined go: season 0 and an empty title stay.
  return Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null && value !== undefined))
}
