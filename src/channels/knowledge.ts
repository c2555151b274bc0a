// What was worked out about a media catalogue. A refresh that changed one library answers a new catalogue with the old
// lists in it, so a catalogue of the very same lists finds what is known already. All of it goes with the lists.

import type { MediaCatalog, MediaItem } from '../media/records'
import type { ChannelTitle } from './pool'

export type Knowledge = {
  titles?: ChannelTitle[]
  /** The same titles in the order that schedules start from. */
  titlesByKey?: ChannelTitle[]
  /** Every item by its title key, shows included. */
  items?: Map<string, MediaItem>
  /** Whether a channel is for kids, by what it plays. */
  kids: Map<string, boolean>
  /** The lineup that was found to miss no kids channel. */
  triedLineup?: string
}

type Node = { next: WeakMap<object, Node>; byServers: Map<string, Knowledge> }

const byCatalog = new WeakMap<MediaCatalog, Knowledge>()
const root = node()
const NO_EPISODES = {}

export function knowledgeOf(catalog: MediaCatalog): Knowledge {
  const known = byCatalog.get(catalog) ?? knowledgeOfLists(catalog)
  byCatalog.set(catalog, known)
  return known
}

function knowledgeOfLists({ libraries, servers }: MediaCatalog): Knowledge {
  let at = root
  for (const list of libraries.flatMap(({ items, episodes }) => [items, episodes ?? NO_EPISODES])) {
    const next = at.next.get(list) ?? node()
    at.next.set(list, next)
    at = next
  }
  const key = JSON.stringify(servers.map(({ id, serverId }) => [id, serverId ?? null]))
  const known = at.byServers.get(key) ?? { kids: new Map() }
  at.byServers.set(key, known)
  return known
}

function node(): Node {
  return { next: new WeakMap(), byServers: new Map() }
}
