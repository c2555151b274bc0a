// What the libraries of a Jellyfin or Emby server hold.

import { isPresent, numberOf, recordOf, recordsOf, wordsOf } from '../../platform/read'
import type { QueryValues } from '../formQuery'
import type { MediaClient, MediaItem, MediaLibrary, MediaPage } from '../records'
import { connectionIdOf, type JellyfinAccess, type JellyfinServer, userPath } from './access'
import { type JellyfinEntry, seriesEntryOf, titleOf, titlesOf } from './titles'

/**
 * Titles come in small pages, while ids alone are light enough for pages a hundred times as large.
 */
const PAGE_SIZE = 50
const EPISODE_PAGE_SIZE = 500
const ID_PAGE_SIZE = 5000
/**
 * Far more are asked for than kept, because many episodes may shrink to one series.
 */
const RECENT_ASKED = 60
const RECENT_KEPT = 20
const CONTINUE_KEPT = 12
/** More changes than this cost as much as the whole list. */
const MOST_CHANGES = 500
/** A server with slow disks takes its time over a whole library. */
const BULK_LIMIT_MS = 30_000

/**
 * Chapters are asked for only where whole libraries are listed, not for seasons, recent titles or
 * the list of what to continue.
 */
const BASE_FIELDS = 'Overview,Genres,OfficialRating,UserData'
const TITLE_FIELDS = `${BASE_FIELDS},Chapters`
const EPISODE_FIELDS = 'Overview,OfficialRating,Chapters'
const RECENT_FIELDS = `${BASE_FIELDS},DateCreated`

/**
 * Also decides which libraries exist for the client: a view of any other type, such as music, is
 * left out.
 */
const LIBRARY_KINDS: ReadonlyMap<unknown, MediaLibrary['kind']> = new Map([
  ['movies', 'movie'],
  ['tvshows', 'series'],
  ['homevideos', 'other'],
])

export type JellyfinLibraries = Required<
  Pick<MediaClient, 'libraries' | 'items' | 'changes' | 'ids' | 'recent' | 'children' | 'episodes' | 'continueWatching'>
>

export function createJellyfinLibraries({ server: serverOf, ask }: JellyfinAccess): JellyfinLibraries {
  // Per connection, the ids of its home video libraries. An empty set means that the server has
  // none, a missing one that it was not asked yet.
  const homeVideos = new Map<string, ReadonlySet<string>>()

  // Besides answering, this renews the set of home videos, so each reading of the libraries keeps
  // it up to date.
  async function librariesOf(server: JellyfinServer): Promise<MediaLibrary[]> {
    const views = recordsOf(recordOf(await ask(server, `${userPath(server)}/Views`)).Items)
    const libraries = views.map(libraryOf).filter(isPresent)
    const others = libraries.filter(({ kind }) => kind === 'other')
    homeVideos.set(connectionIdOf(server), new Set(others.map(({ id }) => id)))
    return libraries
  }

  // Asks the server only when nothing is known about the connection. A library id that isn't among
  // its home videos gives false, also when it is unknown.
  async function isHomeVideos(server: JellyfinServer, libraryId: string): Promise<boolean> {
    if (!homeVideos.has(connectionIdOf(server))) await librariesOf(server)
    return homeVideos.get(connectionIdOf(server))?.has(libraryId) ?? false
  }

  // The common way to ask for entries. A query may replace the sort order, but not the paging,
  // which is written after it.
  async function entriesOf(
    server: JellyfinServer,
    { offset = 0, limit = PAGE_SIZE, ...query }: { offset?: number; limit?: number } & QueryValues,
    limitMs?: number,
  ) {
    const asked = {
      SortOrder: 'Ascending',
      ...query,
      StartIndex: offset,
      Limit: limit,
      EnableTotalRecordCount: 'true',
    }
    const answer = recordOf(await ask(server, `${userPath(server)}/Items`, asked, { limitMs }))
    const entries = recordsOf(answer.Items)
    // With 50 entries from offset 100 the end is 150: a total of 151 gives 150 as the next offset,
    // a total of 150 gives null. Without a total, a full page counts as a sign of more. An empty
    // page ends the list, whatever the total says, so that a loop over pages cannot stand still.
    const end = offset + entries.length
    const total = numberOf(answer.TotalRecordCount)
    const hasMore = entries.length > 0 && (total === undefined ? entries.length === limit : end < total)
    return { entries, total, nextOffset: hasMore ? end : null }
  }

  // The query comes after the default fields and may replace them. The next offset counts the
  // server's entries and not the titles made from them, so that paging stays right if an entry
  // yields no title.
  async function page(server: JellyfinServer, query: Parameters<typeof entriesOf>[1]): Promise<MediaPage> {
    const { entries, nextOffset } = await entriesOf(server, { Fields: fieldsFor(server, BASE_FIELDS), ...query })
    return { items: titlesOf(server, entries), nextOffset }
  }

  // Shared by items, changes and ids. They must ask for the same titles, or the size and the ids
  // would not fit the list that they are compared with.
  const titlesIn = async (server: JellyfinServer, libraryId: string) => ({
    ParentId: libraryId,
    Recursive: 'true',
    IncludeItemTypes: (await isHomeVideos(server, libraryId)) ? 'Movie,Series,Video' : 'Movie,Series',
    // Its owner may have films stand behind their collections, which are no titles.
    CollapseBoxSetItems: 'false',
    SortBy: 'SortName',
  })

  // Notes beside every entry which library was asked, since that can't be read from the entry
  // later.
  async function listed(server: JellyfinServer, path: string, libraryId: string, query: QueryValues) {
    const answer = recordOf(await ask(server, path, { ParentId: libraryId, Limit: CONTINUE_KEPT, ...query }))
    return recordsOf(answer.Items).map(entry => ({ entry, libraryId }))
  }

  return {
    async libraries(connectionId) {
      return librariesOf(await serverOf(connectionId))
    },

    async items(connectionId, libraryId, offset = 0) {
      const server = await serverOf(connectionId)
      const Fields = fieldsFor(server, TITLE_FIELDS)
      return page(server, { offset, Fields, ...(await titlesIn(server, libraryId)) })
    },

    // Null says that the changes cannot be told, which is something else than an empty list of
    // them.
    async changes(connectionId, libraryId, sinceMs, what = 'items') {
      // Episodes are read in ten times larger pages, and once an hour at most.
      if (what === 'episodes') return null
      const server = await serverOf(connectionId)
      const titles = { ...(await titlesIn(server, libraryId)), Fields: fieldsFor(server, TITLE_FIELDS) }
      // Two questions at once: what was saved since the given time, and the page of titles played
      // last. The second has no time limit, so it also brings titles that were played before.
      const [saved, played] = await Promise.all([
        entriesOf(server, { ...titles, MinDateLastSaved: new Date(sinceMs).toISOString(), limit: MOST_CHANGES }),
        // A title that is watched counts as unchanged.
        entriesOf(server, { ...titles, SortBy: 'DatePlayed', SortOrder: 'Descending' }),
      ])
      // The size comes from the played titles, as that question covers the whole library. With 501
      // saved titles, 500 arrive and the next offset is 500, so the answer is null rather than a
      // part of the changes.
      if (played.total === undefined || saved.nextOffset !== null) return null
      // A title that was both played and saved is handed over twice.
      return { size: played.total, items: titlesOf(server, [...played.entries, ...saved.entries]) }
    },

    async ids(connectionId, libraryId, what) {
      if (what === 'episodes') return null
      const server = await serverOf(connectionId)
      const query = { ...(await titlesIn(server, libraryId)), EnableImages: 'false', EnableUserData: 'false' }
      const ids: string[] = []
      // Each page is asked for after the one before, whose end it needs. A library of 12,000
      // titles takes three requests, at 0, 5000 and 10,000.
      for (let offset: number | null = 0; offset !== null; ) {
        const { entries, nextOffset }: Awaited<ReturnType<typeof entriesOf>> = await entriesOf(
          server,
          { ...query, offset, limit: ID_PAGE_SIZE },
          BULK_LIMIT_MS,
        )
        // An entry without an id is dropped here but still counts for the offset.
        ids.push(...entries.map(({ Id }) => wordsOf(Id)).filter(isPresent))
        offset = nextOffset
      }
      return ids
    },

    // Not recursive: a series gives its seasons and a season its episodes. The name decides only
    // where the numbers don't.
    async children(connectionId, parentId, offset = 0) {
      const SortBy = 'ParentIndexNumber,IndexNumber,SortName'
      return page(await serverOf(connectionId), { offset, ParentId: parentId, SortBy })
    },

    // Reads the episodes of all series as one flat list. Pictures and user data are switched off
    // to keep the large pages light, so positions and watched marks have to come from elsewhere.
    async episodes(connectionId, libraryId, offset = 0) {
      const server = await serverOf(connectionId)
      return page(server, {
        offset,
        limit: EPISODE_PAGE_SIZE,
        Fields: fieldsFor(server, EPISODE_FIELDS),
        ParentId: libraryId,
        Recursive: 'true',
        IncludeItemTypes: 'Episode',
        SortBy: 'SeriesSortName,ParentIndexNumber,IndexNumber',
        EnableImages: 'false',
        EnableUserData: 'false',
      })
    },

    async recent(connectionId, libraryId) {
      const server = await serverOf(connectionId)
      // This answer is a bare list, without the Items around it that the other questions have.
      const latest = await ask(server, `${userPath(server)}/Items/Latest`, {
        ParentId: libraryId,
        Limit: RECENT_ASKED,
        GroupItems: 'true',
        Fields: fieldsFor(server, RECENT_FIELDS),
      })
      const found = new Map<string, MediaItem>()
      for (const entry of recordsOf(latest)) {
        // An episode is turned into its series before the check for duplicates. The first entry of
        // a series decides its place and its date, and later ones are skipped.
        const title = titleOf(server, seriesEntryOf(entry))
        if (!title || found.has(title.id)) continue
        // A missing or unreadable date parses to NaN, and the title then goes without the field.
        const addedAt = Date.parse(wordsOf(entry.DateCreated) ?? '')
        found.set(title.id, Number.isNaN(addedAt) ? title : { ...title, addedAt })
      }
      return [...found.values()].slice(0, RECENT_KEPT)
    },

    // The server's titles don't say which library they lie in, and a household may have chosen only some: each library
    // is asked for its own.
    async continueWatching(connectionId) {
      const server = await serverOf(connectionId)
      // Home video libraries are not asked, so nothing from them appears among the titles to
      // continue.
      const libraries = (await librariesOf(server)).filter(({ kind }) => kind !== 'other')
      const series = libraries.filter(({ kind }) => kind === 'series')
      const Fields = fieldsFor(server, BASE_FIELDS)
      // Every library is asked for begun titles, and series libraries also for next episodes: two
      // film libraries and one for series make four requests. They run side by side, and one that
      // fails makes the whole call fail.
      const [resumed, next] = await Promise.all([
        Promise.all(
          libraries.map(({ id }) =>
            listed(server, `${userPath(server)}/Items/Resume`, id, { MediaTypes: 'Video', Fields }),
          ),
        ),
        Promise.all(
          series.map(({ id }) => {
            // Emby has moved the next episodes into its own home screen, and lists them here only when told so.
            const legacy = server.provider === 'emby' ? { LegacyNextUp: 'true' } : {}
            return listed(server, '/Shows/NextUp', id, { UserId: server.userId, Fields, ...legacy })
          }),
        ),
      ])
      // Each library's answer is sorted only within itself, so the joined list needs sorting
      // again.
      const newestFirst = resumed.flat().sort((a, b) => playedAt(b.entry) - playedAt(a.entry))
      const found = new Map<string, MediaItem>()
      // Up to 12 begun titles and then up to 12 next episodes. Begun ones go first, so a title
      // found in both keeps its position and its earlier place.
      for (const { entry, libraryId } of [
        ...newestFirst.slice(0, CONTINUE_KEPT),
        ...inTurns(next).slice(0, CONTINUE_KEPT),
      ]) {
        const title = titleOf(server, entry)
        const isPlayable = title?.kind === 'movie' || title?.kind === 'episode'
        if (title && isPlayable && !found.has(title.id)) found.set(title.id, inLibrary(title, libraryId))
      }
      return [...found.values()]
    },
  }
}

/**
 * A view without an id or of an unsupported type gives undefined and is filtered out. One without
 * a name shows its id.
 */
function libraryOf(view: JellyfinEntry): MediaLibrary | undefined {
  const id = wordsOf(view.Id)
  const kind = LIBRARY_KINDS.get(view.CollectionType)
  return id && kind ? { id, name: wordsOf(view.Name) ?? id, kind } : undefined
}

/** Emby leaves out what isn't named; Jellyfin always sends these. */
function fieldsFor({ provider }: JellyfinServer, fields: string): string {
  return provider === 'emby' ? `${fields},ProductionYear,UserDataLastPlayedDate` : fields
}

/**
 * A missing or unreadable date becomes 0 and sorts last. NaN would upset the comparison.
 */
function playedAt(entry: JellyfinEntry): number {
  return Date.parse(wordsOf(recordOf(entry.UserData).LastPlayedDate) ?? '') || 0
}

/** Next episodes come without a time, so that no library's can be told to be the newer ones. */
function inTurns<T>(lists: T[][]): T[] {
  // The 0 is for no lists at all, where the maximum would be minus infinity and no valid length.
  const longest = Math.max(0, ...lists.map(list => list.length))
  // Takes the first of each list, then the second of each: [a, b, c] and [d] become a, d, b, c. A
  // slice past the end is empty, so shorter lists leave no gaps.
  return Array.from({ length: longest }, (_, index) => lists.flatMap(list => list.slice(index, index + 1))).flat()
}

/** The library's id stands before the chapters in every client's records. */
function inLibrary({ chapterMs, ...title }: MediaItem, libraryId: string): MediaItem {
  // Without chapters the field is left out instead of being set to undefined.
  return chapterMs ? { ...title, libraryId, chapterMs } : { ...title, libraryId }
}
