// Brings a media list up to date with what a server reports, as a new generation that shares every unchanged row.

import type { Row, Statement } from './database'
import { copyRow, insertRow, type MediaGenerations, type MediaListRef, type MediaRow } from './mediaGenerations'
import { inLists, type StoreDatabase } from './schema'

export type MediaChange = {
  /** New titles, and those that may have changed. */
  changes: readonly MediaRow[]
  removed?: readonly string[]
  /** Every id that the library holds now; what is neither here nor among the changes goes. */
  present?: readonly string[]
  /** An episode list, ordered by show, season and episode. Other lists are ordered by title. */
  episodes?: boolean
  /** The most rows the list may keep. */
  cap?: number
  /** Where a new title belongs among the titles of the list. */
  insertAt(titles: readonly string[], title: string): number
}

/**
 * A position alone does not name a row, because a replacement takes over the position of the row
 * it replaces. With the list, position and born pick out one version, which is what dies matches
 * on.
 */
type HeldRow = { position: number; born: number; title: string; show: string | null; item: string } & EpisodeNumbers
type EpisodeNumbers = { season?: number | null; episode?: number | null }

/** A place between two rows that have no number left between them. */
class NoRoom extends Error {}

export function createMediaMerge(db: StoreDatabase, generations: MediaGenerations) {
  const { listOf, make, finish, discard, visible, walk, write } = generations

  // Sorts the changes against what the generation holds, then writes deaths and births under a new
  // generation number. With isCopy set, the list was just numbered afresh, so neither the newest
  // check nor a lack of room leads to another copy.
  async function merge(from: MediaListRef, change: MediaChange, isCopy = false): Promise<MediaListRef> {
    const list = await listOf(from.generation)
    if (list === null) throw new Error('media list gone')
    const { added, replaced, removed } = await sortChanges(from.generation, change)
    const { cap = Number.POSITIVE_INFINITY } = change
    // A title that has to move counts among both removed and added, so the sums come out even.
    // With 10 rows, one moved and one new, removed is 1 and added is 2: kept is 9 and the final
    // count 11.
    const kept = from.count - removed.length
    // Nothing to write hands back the same reference without making a generation. A list that is
    // over its cap goes on even without changes, so that its end is cut.
    if (removed.length + replaced.length + added.length === 0 && kept <= cap) return from
    // A list is only extended from its newest generation. Starting from an older one, the change
    // goes into a separate list copied from that generation.
    if (!isCopy && !(await isNewest(from.generation, list))) return mergeIntoCopy(from, change)

    const generation = await make(list)
    try {
      // A replacement is born at the position of the row that dies, so the order of the list stays
      // as it was.
      await write([
        ...replaced.flatMap(({ old, row }) => [
          dies(list, old, generation),
          insertRow(list, old.position, generation, row),
        ]),
        ...removed.map(old => dies(list, old, generation)),
      ])
      // Comes after the deaths are written, since both ways of placing read the rows of this
      // generation to find neighbours.
      if (change.episodes) await placeEpisodes(list, generation, added, change)
      else await placeTitles(list, generation, added, change)
      const count = kept + added.length
      // With 11 rows and a cap of 10, one row is cut and the generation is finished with a count
      // of 10.
      if (count > cap) await cutEnd(generation, count - cap)
      return await finish(generation, Math.min(count, cap))
    } catch (error) {
      // A failing discard is swallowed so that the error that caused it is the one that counts
      // below.
      await discard(generation).catch(() => {})
      // Running out of numbers is cured by a copy with whole numbers. The isCopy check keeps this
      // from repeating without end.
      if (error instanceof NoRoom && !isCopy) return mergeIntoCopy(from, change)
      throw error
    }
  }

  /** Gives every row a fresh number first, so that there is room between any two. */
  async function mergeIntoCopy(from: MediaListRef, change: MediaChange): Promise<MediaListRef> {
    const copy = await make()
    let merged: MediaListRef | undefined
    try {
      const rows = await visible(from.generation)
      const copies: Statement[] = []
      // The length before the push is the new position, so the copied rows get 0, 1, 2 and so on
      // in the order of the walk.
      await walk(from.generation, 'born', ({ position }) => {
        copies.push(copyRow(rows, Number(position), copy, copies.length))
      })
      await write(copies)
      merged = await merge(await finish(copy, copies.length), change, true)
      return merged
    } finally {
      // After a failure, or once the merge has made a generation of its own, the copy is no longer
      // needed. If the merge returned the copy itself, it has to stay.
      if (merged?.generation !== copy) await discard(copy).catch(() => {})
    }
  }

  async function isNewest(generation: number, list: number): Promise<boolean> {
    const [row] = await db.rows('SELECT MAX(generation) AS newest FROM media_lists WHERE list = ?', [list])
    return row?.newest === generation
  }

  // Splits the changes into rows to add, rows to replace in place and rows that die. A row whose
  // stored item is equal to the new one appears in none of them and stays shared.
  async function sortChanges(generation: number, { changes, removed = [], present, episodes }: MediaChange) {
    // Servers repeat a title when their list moves between two of its pages.
    const changed = new Map(changes.map(row => [row.id, row]))
    const gone = new Set(removed)
    // Leaving out present removes nothing by absence, while an empty array means that whatever is
    // not among the changes goes.
    if (present) {
      const held = new Set(present)
      await walk(generation, 'id', ({ id }) => {
        if (!held.has(String(id))) gone.add(String(id))
      })
    }
    // A title among the changes wins over its own removal, whether that came from removed or from
    // its absence in present.
    for (const id of changed.keys()) gone.delete(id)

    const held = await heldRows(generation, [...changed.keys(), ...gone])
    const added: MediaRow[] = []
    const replaced: { old: HeldRow; row: MediaRow }[] = []
    // Ids to remove that the list does not hold drop out here, so the count in merge is not
    // lowered for them.
    const dying = [...gone].flatMap(id => held.get(id) ?? [])
    for (const row of changed.values()) {
      const old = held.get(row.id)
      if (!old) added.push(row)
      else if (old.item !== row.item) {
        // A row may keep its position only if what it is ordered by is unchanged. An episode still
        // numbered season 1, episode 3 is replaced in place; renumbered to episode 4, it dies and
        // is placed anew. Two episodes without numbers compare as null, which also counts as a
        // move.
        const stays = episodes
          ? old.show === (row.show ?? null) && episodeOrder(old, row) === 0
          : old.title === row.title
        if (stays) replaced.push({ old, row })
        else {
          dying.push(old)
          added.push(row)
        }
      }
    }
    return { added, replaced, removed: dying }
  }

  async function heldRows(generation: number, ids: readonly string[]): Promise<Map<string, HeldRow>> {
    const rows = await visible(generation)
    const held = new Map<string, HeldRow>()
    for (const { marks, values } of inLists(ids)) {
      const found = await db.rows(
        `SELECT id, position, born, title, show, season, episode, item FROM media_items INDEXED BY media_items_id
          WHERE ${rows.sql} AND id IN (${marks})`,
        [...rows.params, ...values],
      )
      for (const row of found) held.set(String(row.id), row as unknown as HeldRow)
    }
    return held
  }

  async function placeTitles(
    list: number,
    generation: number,
    added: readonly MediaRow[],
    { insertAt }: MediaChange,
  ): Promise<void> {
    // Two parallel arrays: the title at an index has its position at the same index. They are
    // loaded only if there is something to place.
    const titles: string[] = []
    const positions: number[] = []
    if (added.length > 0) {
      await walk(generation, 'title', ({ title, position }) => {
        titles.push(String(title))
        positions.push(Number(position))
      })
    }
    // The whole map runs before write is called, so a lack of room is thrown before any of these
    // rows is written.
    await write(
      added.map(row => {
        const index = insertAt(titles, row.title)
        const position = between(positions[index - 1], positions[index])
        // Both arrays take in the new row, so that the next title is placed with this one already
        // among its neighbours.
        titles.splice(index, 0, row.title)
        positions.splice(index, 0, position)
        return insertRow(list, position, generation, row)
      }),
    )
  }

  // One at a time, since the next may belong right behind it.
  async function placeEpisodes(
    list: number,
    generation: number,
    added: readonly MediaRow[],
    change: MediaChange,
  ): Promise<void> {
    for (const row of added) {
      await db.batch([insertRow(list, await episodePosition(generation, row, change), generation, row)])
    }
  }

  async function episodePosition(generation: number, row: MediaRow, { insertAt }: MediaChange): Promise<number> {
    const rows = await visible(generation)
    // MIN and MAX over no rows give null, which becomes undefined: the missing neighbour that
    // between expects.
    const nearest = async (pick: 'MIN' | 'MAX', condition = '', ...params: number[]): Promise<number | undefined> => {
      const [found] = await db.rows(`SELECT ${pick}(position) AS at FROM media_items WHERE ${rows.sql} ${condition}`, [
        ...rows.params,
        ...params,
      ])
      return typeof found?.at === 'number' ? found.at : undefined
    }
    const before = (position: number) => nearest('MAX', 'AND position < ?', position)
    const after = (position: number) => nearest('MIN', 'AND position > ?', position)

    const ofShow =
      row.show === undefined
        ? []
        : await db.rows(
            `SELECT position, season, episode FROM media_items INDEXED BY media_items_show
              WHERE ${rows.sql} AND show = ? AND show IS NOT NULL ORDER BY position`,
            [...rows.params, row.show],
          )
    const first = ofShow[0]
    if (first) {
      // The last held episode that does not come after the new one. With episodes 1, 2 and 4 of a
      // season held, a new episode 3 goes behind 2. A null comparison counts as coming after, so a
      // new unnumbered episode lands ahead of the unnumbered ones already there.
      const previous = ofShow.filter(held => (episodeOrder(held, row) ?? 1) <= 0).at(-1)
      if (previous) return between(Number(previous.position), await after(Number(previous.position)))
      return between(await before(Number(first.position)), Number(first.position))
    }
    // The list has no such show yet, so whole shows are compared: one entry for each, at the
    // position of its first row. The new row then goes in front of the show that insertAt points
    // to, or at the very end.
    const shows = await db.rows(
      `SELECT MIN(position) AS at, show_title FROM media_items WHERE ${rows.sql} GROUP BY show ORDER BY at`,
      rows.params,
    )
    const index = insertAt(
      shows.map(show => String(show.show_title ?? '')),
      row.showTitle ?? row.title,
    )
    const next = shows[index]
    if (!next) return between(await nearest('MAX'), undefined)
    return between(await before(Number(next.at)), Number(next.at))
  }

  // Marks the rows with the highest positions as died, which may include rows that this merge has
  // just added. The visibility condition stands in the statement twice, hence its parameters do
  // too.
  async function cutEnd(generation: number, rows: number): Promise<void> {
    const shown = await visible(generation)
    await db.batch([
      {
        sql: `UPDATE media_items SET died = ? WHERE ${shown.sql} AND position IN
          (SELECT position FROM media_items WHERE ${shown.sql} ORDER BY position DESC LIMIT ?)`,
        params: [generation, ...shown.params, ...shown.params, rows],
      },
    ])
  }

  return (list: MediaListRef, change: MediaChange) => merge(list, change)
}

/**
 * The row is only marked with the generation in which it ends, not deleted, as earlier generations
 * may still show it.
 */
function dies(list: number, { position, born }: HeldRow, generation: number): Statement {
  return {
    sql: 'UPDATE media_items SET died = ? WHERE list = ? AND position = ? AND born = ?',
    params: [generation, list, position, born],
  }
}

/** A number between those of two neighbours, either of which may be missing. */
function between(lower: number | undefined, upper: number | undefined): number {
  // An empty list starts at 0, a new first row goes 1 below the old one and a new last row 1
  // above.
  if (lower === undefined) return upper === undefined ? 0 : upper - 1
  if (upper === undefined) return lower + 1
  const middle = (lower + upper) / 2
  // Between 1 and 2 the first middle is 1.5, then 1.25 and so on. After some fifty halvings at one
  // spot the middle rounds to a neighbour, and two rows would share a position.
  if (middle === lower || middle === upper) throw new NoRoom('media list has no room')
  return middle
}

/** Below, at or above 0; null when neither has the number that decides. Unnumbered episodes come last. */
function episodeOrder(a: Row | EpisodeNumbers, b: EpisodeNumbers): number | null {
  const numbers = (of: Row | EpisodeNumbers) => [of.season, of.episode].map(n => Number(n ?? Number.POSITIVE_INFINITY))
  const [seasonA = 0, episodeA = 0] = numbers(a)
  const [seasonB = 0, episodeB = 0] = numbers(b)
  if (seasonA !== seasonB) return seasonA - seasonB
  // Two missing numbers are both Infinity, and subtracting them would give NaN, so equality is
  // handled first.
  if (episodeA === episodeB) return Number.isFinite(episodeA) ? 0 : null
  return episodeA - episodeB
}
