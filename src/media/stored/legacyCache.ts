// The media libraries as versions before the database kept them: two files of lines, moved into the database once.

import type { LegacyFilePort } from '../../catalog/db/legacyFiles'
import type { CatalogStore } from '../../catalog/db/store'
import { isRecord, isText, listOf, type PlainRecord } from '../../platform/stores/shapes'
import type { ContinueItem, MediaConnection, MediaItem, MediaLibrary, MediaListKind, MediaShelf } from '../records'
import { sealedJson } from './credentials'
import { NO_LIST, type StoredList, storeLists } from './lists'
import { serially } from './serially'
import { CONTINUE_STATE, SERVERS_STATE, storedShelf } from './shelves'

const CATALOG_FILE = 'media-catalog'
const EPISODES_FILE = 'media-episodes'
const CATALOG_VERSION = 4
const EPISODES_VERSION = 1
/**
 * Items are handed over in slices of this size: 4500 of them go as 2000, 2000 and 500.
 */
const BATCH_ITEMS = 2000

type LegacyMedia = { servers: MediaConnection[]; continuing: ContinueItem[]; shelves: MediaShelf[] }

/** Answers whether there was something to move. A failure leaves the files for the next start. */
export function migrateMediaCache(store: CatalogStore, files: LegacyFilePort): Promise<boolean> {
  return serially(store, async () => {
    // A catalog that doesn't parse ends up as null, like one whose counts don't add up: there is
    // nothing to move, and the files are cleared below.
    const media = await readLegacy(files).catch(() => null)
    // Must come before the removal. If it rejects, the function ends here and the files are still
    // there.
    if (media) await moveInto(store, media)
    // A failed removal is ignored, as the answer only tells whether media were found.
    await removeLegacyMediaCache(files).catch(() => {})
    return media !== null
  })
}

export async function removeLegacyMediaCache(files: LegacyFilePort): Promise<void> {
  for (const file of [CATALOG_FILE, EPISODES_FILE]) {
    // Where files can't be removed, the text is overwritten, and only if there is any, so no file
    // comes into being.
    if (files.remove) await files.remove(file)
    else if (await files.read(file).catch(() => null)) await files.write(file, '')
  }
}

/**
 * Writes the lists first and commits the shelves that refer to them last, together with the
 * servers and the titles to continue.
 */
async function moveInto({ media }: CatalogStore, { servers, continuing, shelves }: LegacyMedia): Promise<void> {
  const lists = storeLists(media)
  // Stores one list of a library and answers the reference that takes its place in the shelf.
  const collect = ({ connectionId, library }: MediaShelf, what: MediaListKind, items: readonly MediaItem[]) =>
    lists.collect(connectionId, library.id, what, async add => {
      for (let from = 0; from < items.length; from += BATCH_ITEMS) await add(items.slice(from, from + BATCH_ITEMS))
    })
  const moved: MediaShelf<StoredList>[] = []
  for (const shelf of shelves) {
    // The rest keeps recent titles, stamps and times as they are. Episodes that were never loaded
    // stay absent, while a loaded but empty list becomes NO_LIST without being collected.
    const { items, episodes, ...rest } = shelf
    moved.push({
      ...rest,
      items: await collect(shelf, 'items', items),
      ...(episodes && { episodes: episodes.length > 0 ? await collect(shelf, 'episodes', episodes) : NO_LIST }),
    })
  }
  // The titles to continue are sealed because their artwork addresses can hold tokens.
  await media.commit(moved.map(storedShelf), {
    keepConnections: [],
    state: { [SERVERS_STATE]: JSON.stringify(servers), [CONTINUE_STATE]: sealedJson(continuing) },
  })
}

/**
 * Answers null unless the whole catalog fits together. The episodes are less strict: the catalog
 * moves without them.
 */
async function readLegacy(files: LegacyFilePort): Promise<LegacyMedia | null> {
  const lines = linesOf(await files.read(CATALOG_FILE))
  const { version, servers, libraries, continue: continues } = lines.header
  const entries = listOf(libraries).flatMap(libraryEntry)
  if (version !== CATALOG_VERSION || !Array.isArray(servers) || !isCount(continues)) return null
  // libraryEntry drops what it can't read, so fewer entries than libraries means that one was
  // damaged. Its lines could not be told from its neighbours', so nothing is taken.
  if (!Array.isArray(libraries) || entries.length < libraries.length) return null
  // The sum starts with the titles to continue. With 1 of those and one library of 1 item and 1
  // recent title, it is 3.
  const counted = entries.reduce((sum, { counts }) => sum + counts.items + counts.recent, continues)
  // Checked before anything is taken, since take itself doesn't complain when lines run out.
  if (lines.left() !== counted) return null

  // Every take moves the same position on, so the order has to be that of the file: items and then
  // recent titles, library by library, and the titles to continue after all of them.
  const shelves = entries.map(({ shelf, counts }): MediaShelf => {
    const items = lines.take<MediaItem>(counts.items)
    return { ...shelf, items, recent: lines.take<MediaItem>(counts.recent) }
  })
  const continuing = lines.take<ContinueItem>(continues)
  const episodes = await files.read(EPISODES_FILE).catch(() => null)
  return { servers, continuing, shelves: withEpisodes(shelves, episodes) }
}

/**
 * Answers a list of one or none, for flatMap. Only the ids and counts are required; times that
 * aren't numbers become 0.
 */
function libraryEntry(entry: unknown) {
  if (!isRecord(entry) || !isText(entry.connectionId) || !isRecord(entry.library) || !isText(entry.library.id))
    return []
  // In the file, items and recent are numbers of lines, whereas a shelf holds the lists
  // themselves. They are split off here and returned as counts.
  const { items, recent, ...shelf } = entry
  if (!isCount(items) || !isCount(recent)) return []
  const { loadedAt, checkedAt } = shelf
  const library = entry.library as MediaLibrary
  return [
    {
      shelf: {
        connectionId: entry.connectionId,
        library,
        // 0 has the library loaded anew.
        loadedAt: typeof loadedAt === 'number' ? loadedAt : 0,
        checkedAt: typeof checkedAt === 'number' ? checkedAt : 0,
      },
      counts: { items, recent },
    },
  ]
}

/** A damaged line ends the reading; the libraries before it keep their episodes. */
function withEpisodes(shelves: MediaShelf[], text: string | null): MediaShelf[] {
  // A copy, so the shelves passed in keep their state while entries are replaced.
  const complete = [...shelves]
  try {
    const lines = linesOf(text)
    const { version, libraries } = lines.header
    const entries = listOf(libraries).filter(isRecord)
    // One unusable count would shift the lines of every library after it, so the file is then
    // ignored as a whole.
    if (version !== EPISODES_VERSION || !entries.every(entry => isCount(entry.episodes))) return shelves
    for (const { connectionId, libraryId, episodes: count, stamp, loadedAt } of entries) {
      // Taken before it is known whether the library fits: the lines of one that is skipped must
      // be passed over too, or the next would get them.
      const episodes = lines.take<MediaItem>(count as number)
      // The stamp must equal that of the catalog, so episodes loaded for another state of the
      // library are left behind.
      const at = complete.findIndex(
        ({ connectionId: connection, library }) =>
          connection === connectionId &&
          library.id === libraryId &&
          library.kind === 'series' &&
          library.stamp === stamp,
      )
      // Without a match the index is -1, which gives undefined and has the entry skipped.
      const shelf = complete[at]
      if (!shelf || typeof loadedAt !== 'number') continue
      complete[at] = {
        ...shelf,
        episodes,
        ...(isText(stamp) && { episodesStamp: stamp }),
        episodesAt: loadedAt,
      }
    }
  } catch {
    // What was read so far counts.
  }
  return complete
}

/** The header, then one record a line. Fails at what is no JSON. */
function linesOf(text: string | null) {
  const lines = (text ?? '').split('\n')
  const header: unknown = JSON.parse(lines[0] ?? '')
  let next = 1
  return {
    header: isRecord(header) ? header : ({} as PlainRecord),
    left: () => lines.length - next,
    take<Line>(count: number): Line[] {
      // Parsed only when taken, so a broken line throws at the library it belongs to and not when
      // the file is opened.
      const taken = lines.slice(next, next + count).map(line => JSON.parse(line) as Line)
      next += count
      return taken
    },
  }
}

/**
 * Accepts 0, which takes no lines. Negative numbers, fractions and numeric text are refused, as
 * these counts are used as positions in the file.
 */
function isCount(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 0
}
