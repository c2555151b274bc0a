// What a Plex server's libraries hold, and cheap answers to what has changed in them.

import { isPresent, keyOf, numberOf, recordsOf, textOf, withoutGaps } from '../../platform/read'
import type { QueryValues } from '../formQuery'
import type { MediaClient, MediaItem, MediaLibrary, MediaListKind, MediaPage } from '../records'
import type { PlexAccess, PlexServer } from './access'
import { type PlexEntry, seriesEntryOf, titleOf, titlesOf } from './titles'

const PAGE_SIZE = 50
const EPISODE_PAGE_SIZE = 500
const ID_PAGE_SIZE = 5000
const RECENT_ASKED = 60
const RECENT_KEPT = 20
/** More changes than this cost as much as the whole list. */
const MOST_CHANGES = 500
/** A server with slow disks takes its time over a whole library. */
const BULK_LIMIT_MS = 30_000

export type PlexLibraries = Required<
  Pick<MediaClient, 'libraries' | 'items' | 'changes' | 'ids' | 'recent' | 'children' | 'episodes' | 'continueWatching'>
>

/**
 * Both functions can be taken off the access object because neither relies on `this`.
 */
export function createPlexLibraries({ server: serverOf, ask }: PlexAccess): PlexLibraries {
  async function page(
    server: PlexServer,
    path: string,
    { query, offset, size, limitMs }: { query: QueryValues; offset: number; size: number; limitMs?: number },
  ): Promise<MediaPage> {
    const container = await ask(server, path, { ...query, ...paging(offset, size) }, { limitMs })
    // Counts the raw entries, not the titles made from them: an entry that yields no title still
    // takes up a place on the server, and the next offset must step over it.
    const received = recordsOf(container.Metadata).length
    const end = offset + received
    const total = numberOf(container.totalSize)
    // An empty page ends the list even if the total promises more, or a caller would ask for the
    // same offset forever. Without a total, a full page is taken to mean that more may follow. At
    // offset 50 with 30 received and a total of 80, the end is reached.
    const hasMore = received > 0 && (total === undefined ? received === size : end < total)
    return { items: titlesOf(server, container), nextOffset: hasMore ? end : null }
  }

  return {
    async libraries(connectionId) {
      const container = await ask(await serverOf(connectionId), '/library/sections')
      return recordsOf(container.Directory).map(libraryOf).filter(isPresent)
    },

    async items(connectionId, libraryId, offset = 0) {
      const query = { sort: 'titleSort:asc' }
      return page(await serverOf(connectionId), allOf(libraryId), { query, offset, size: PAGE_SIZE })
    },

    async children(connectionId, itemId, offset = 0) {
      const path = `/library/metadata/${encodeURIComponent(itemId)}/children`
      return page(await serverOf(connectionId), path, { query: { sort: 'index:asc' }, offset, size: PAGE_SIZE })
    },

    async episodes(connectionId, libraryId, offset = 0) {
      const query = typeOf('episodes')
      const size = EPISODE_PAGE_SIZE
      return page(await serverOf(connectionId), allOf(libraryId), { query, offset, size, limitMs: BULK_LIMIT_MS })
    },

    // Null means that no useful list can be given, either because the server names no total or
    // because too much has changed. An empty list, in contrast, means that nothing did.
    async changes(connectionId, libraryId, sinceMs, what = 'items') {
      const server = await serverOf(connectionId)
      const path = allOf(libraryId)
      // Asks for a page of no entries, since only the total is wanted.
      const size = numberOf((await ask(server, path, { ...typeOf(what), ...paging(0, 0) })).totalSize)
      if (size === undefined) return null
      // Plex counts in seconds. Rounding down starts the search slightly early, so a change within
      // the same second is rather named again than missed.
      const query = { ...typeOf(what), 'updatedAt>>': Math.floor(sinceMs / 1000), ...paging(0, MOST_CHANGES) }
      const changed = await ask(server, path, query)
      const count = numberOf(changed.totalSize) ?? recordsOf(changed.Metadata).length
      // Exactly 500 changes still come as a list; 501 give null.
      return count > MOST_CHANGES ? null : { size, items: titlesOf(server, changed) }
    },

    async ids(connectionId, libraryId, what) {
      const server = await serverOf(connectionId)
      const ids: string[] = []
      for (let offset = 0; ; ) {
        const query = { ...typeOf(what), ...IDS_ONLY, ...paging(offset, ID_PAGE_SIZE) }
        const container = await ask(server, allOf(libraryId), query, { limitMs: BULK_LIMIT_MS })
        const entries = recordsOf(container.Metadata)
        for (const { ratingKey } of entries) {
          const id = keyOf(ratingKey)
          if (id) ids.push(id)
        }
        // Moves on by what came, not by what was asked, so a server that sends smaller pages but
        // names a total is still read without gaps. Entries without a key count here too.
        offset += entries.length
        const total = numberOf(container.totalSize)
        const isLast = total === undefined ? entries.length < ID_PAGE_SIZE : offset >= total
        // The check for an empty page keeps the loop from running on when the total is larger than
        // what the server really hands out.
        if (entries.length === 0 || isLast) return ids
      }
    },

    async recent(connectionId, libraryId) {
      const server = await serverOf(connectionId)
      const path = `/library/sections/${encodeURIComponent(libraryId)}/recentlyAdded`
      // Asks for 60 to keep 20, because many new episodes of one series shrink to a single title.
      const container = await ask(server, path, paging(0, RECENT_ASKED))
      const found = new Map<string, MediaItem>()
      for (const entry of recordsOf(container.Metadata)) {
        const title = titleOf(server, seriesEntryOf(entry))
        // The first entry of a title wins, and the map keeps the order of insertion, so a series
        // stands where its first listed episode stood.
        if (!title || found.has(title.id)) continue
        const addedAt = numberOf(entry.addedAt)
        // The time comes from the entry itself, so a series carries the date of its new episode.
        // Plex gives seconds, the records hold milliseconds.
        found.set(title.id, addedAt === undefined ? title : { ...title, addedAt: addedAt * 1000 })
      }
      return [...found.values()].slice(0, RECENT_KEPT)
    },

    async continueWatching(connectionId) {
      const server = await serverOf(connectionId)
      const titles = titlesOf(server, await ask(server, '/library/onDeck'))
      return titles.filter(({ kind }) => kind === 'movie' || kind === 'episode')
    },
  }
}

const allOf = (libraryId: string) => `/library/sections/${encodeURIComponent(libraryId)}/all`

const typeOf = (what: MediaListKind): QueryValues => (what === 'episodes' ? { type: 4 } : {})

const paging = (offset: number, size: number): QueryValues => ({
  'X-Plex-Container-Start': offset,
  'X-Plex-Container-Size': size,
})

const IDS_ONLY = {
  includeFields: 'ratingKey',
  excludeElements: 'Media,Genre,Country,Director,Writer,Role,Producer,Collection,Label,Guid,Image,Chapter,Marker,Field',
}

function libraryOf(section: PlexEntry): MediaLibrary | undefined {
  const id = keyOf(section.key)
  // Sections that hold neither shows nor films, such as music, get no kind and are left out of the
  // list.
  const kind = section.type === 'show' ? 'series' : section.type === 'movie' ? filmKindOf(section) : undefined
  if (!id || !kind) return undefined
  const stamps = [numberOf(section.contentChangedAt), numberOf(section.updatedAt)]
  // Either time moves the stamp: 1 and 1764000000 give 1:1764000000. If only the second is known,
  // the colon stays in front, so the two can't be mistaken for each other.
  const stamp = stamps.some(isPresent) ? stamps.map(one => one ?? '').join(':') : undefined
  return withoutGaps({ id, name: textOf(section.title) ?? id, kind, stamp })
}

/** Home videos come as films too. What tells them apart is that nobody looks up facts for them. */
function filmKindOf({ scanner, agent }: PlexEntry): MediaLibrary['kind'] {
  const isHomeVideo = textOf(scanner)?.startsWith('Plex Video Files') || AGENTS_WITHOUT_FACTS.includes(agent)
  return isHomeVideo ? 'other' : 'movie'
}

/**
 * Typed as unknown so that an agent that is missing or no string can be looked up as it came.
 */
const AGENTS_WITHOUT_FACTS: unknown[] = ['com.plexapp.agents.none', 'tv.plex.agents.none']
