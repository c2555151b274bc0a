import type { LibraryChoice } from '../../household/libraryChoice'
import { parseMediaUrl } from '../../household/titleUrl'
import { failureKindOf, type MediaServerErrorKind } from '../errors'
import type { ContinueItem, MediaClient } from '../records'
import { continueItem } from './catalogRecords'

type ContinueOptions = {
  /** The connection's chosen libraries, if there is a choice. */
  chosen?: readonly string[]
  /** What is shown now; a server that doesn't answer keeps its entries. */
  kept?: readonly ContinueItem[]
  onFailed?(kind: MediaServerErrorKind): void
}

/** What goes on at one server. Never fails. */
export async function continueFor(
  client: Pick<MediaClient, 'continueWatching'>,
  connectionId: string,
  { chosen, kept = [], onFailed }: ContinueOptions,
): Promise<ContinueItem[]> {
  try {
    const items = await client.continueWatching(connectionId)
    // Not every server says which library an item is from; hiding it would empty the row for those households.
    return items
      .filter(({ libraryId }) => !chosen || libraryId === undefined || chosen.includes(libraryId))
      .map(continueItem)
  } catch (error) {
    onFailed?.(failureKindOf(error))
    return kept.filter(({ descriptor }) => parseMediaUrl(descriptor.url)?.connectionId === connectionId)
  }
}

export async function loadMediaContinue(
  client: Pick<MediaClient, 'connections' | 'continueWatching'>,
  { chosen = {}, kept = [] }: { chosen?: LibraryChoice; kept?: readonly ContinueItem[] } = {},
): Promise<ContinueItem[]> {
  const connections = await client.connections()
  const lists = await Promise.all(connections.map(({ id }) => continueFor(client, id, { chosen: chosen[id], kept })))
  return lists.flat()
}
