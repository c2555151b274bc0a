import type { LibraryChanges, MediaItem, MediaListKind } from '../records'
import type { ListChanges } from './lists'
import { type LibraryWork, readPages } from './work'

type MergeOptions = Pick<ListChanges, 'episodes' | 'cap'>

/** The list with what the server says has changed, or null when the result can't be trusted. */
export async function mergeChanges<List>(
  { client, lists, connectionId, library }: LibraryWork<List>,
  list: List,
  { size, items }: LibraryChanges,
  options: MergeOptions = {},
): Promise<List | null> {
  const { cap = Number.POSITIVE_INFINITY } = options
  const merge = (request: ListChanges) => lists.merge(connectionId, library.id, list, { ...request, ...options })
  const merged = await merge({ changes: items })
  if (merged.size === size && size <= cap) return merged.list
  if (merged.list !== list) await lists.discard(merged.list)

  // Something has gone, which no server lists among its changes.
  const what: MediaListKind = options.episodes ? 'episodes' : 'items'
  const ids = (await client.ids?.(connectionId, library.id, what)) ?? null
  if (!ids) return null
  const repaired = await merge({ changes: items, present: ids })
  if (repaired.size === Math.min(ids.length, cap)) return repaired.list
  if (repaired.list !== list) await lists.discard(repaired.list)
  return null
}

/**
 * The list brought up to date from all of the library's pages, for servers that don't say what has changed. It stays the
 * very same list when nothing has, and the database is left alone.
 */
export async function mergePages<List>(work: LibraryWork<List>, list: List): Promise<List> {
  const { client, lists, connectionId, library } = work
  const present: string[] = []
  let newest = list
  const merge = async (request: ListChanges) => {
    const { list: merged } = await lists.merge(connectionId, library.id, newest, request)
    if (merged !== newest && newest !== list) await lists.discard(newest)
    newest = merged
  }
  await readPages(offset => client.items(connectionId, library.id, offset), {
    cap: work.perLibrary,
    onEntries: () => {},
    async add(items: readonly MediaItem[]) {
      for (const { id } of items) present.push(id)
      await merge({ changes: items })
    },
  })
  await merge({ changes: [], present })
  return newest
}
