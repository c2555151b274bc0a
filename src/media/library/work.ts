import type { MediaClient, MediaItem, MediaLibrary, MediaPage, MediaShelf } from '../records'
import type { AddItems, MediaLists } from './lists'

/** Libraries are loaded whole at least this often, whatever their server says has changed. */
const WHOLE_EVERY_MS = 3_600_000

/** Changes are asked for from a little before the last check: a server stamps them by its own clock. */
export const OVERLAP_MS = 60_000

/** What the load of a library asks of its server. */
export type LibraryClient = Pick<MediaClient, 'items' | 'changes' | 'ids' | 'recent' | 'episodes'>

export type LibraryWork<List> = {
  /** Their calls fail once the work has lost its purpose. */
  client: LibraryClient
  lists: MediaLists<List>
  connectionId: string
  library: MediaLibrary
  /** The shelf of the load before. */
  previous: MediaShelf<List> | null
  /** The server said that something in it changed. */
  isNamed: boolean
  startedMs: number
  perLibrary: number
  withEpisodes: boolean
  episodesPerLibrary: number
  /** Fails once the work has lost its purpose. */
  goOn(): void
  /** Entries that came with a page. */
  onEntries(count: number): void
  /** The library's titles are all there; its episodes may still be on their way. */
  onTitlesWhole(): void
  onShelf(shelf: MediaShelf<List>): Promise<void>
}

/** Whether something was whole so lately that changes since then are enough. Clocks are set right some time after boot. */
export function isFresh(wholeAtMs: number, nowMs: number): boolean {
  return wholeAtMs <= nowMs && nowMs - wholeAtMs < WHOLE_EVERY_MS
}

type Paging = {
  cap: number
  add: AddItems
  onEntries(count: number): void
  keep?(item: MediaItem): MediaItem | null
}

/** Reads page after page until there are no more, or the cap is reached. Answers whether entries were left out. */
export async function readPages(
  pageAt: (offset: number) => Promise<MediaPage>,
  { cap, add, onEntries, keep = item => item }: Paging,
): Promise<boolean> {
  let kept = 0
  let coming: Promise<MediaPage> | null = pageAt(0)
  try {
    while (coming) {
      const page: MediaPage = await coming
      coming = null
      const wanted = page.items.flatMap(item => keep(item) ?? [])
      const batch = wanted.slice(0, cap - kept)
      kept += batch.length
      const next = page.items.length === 0 ? null : page.nextOffset
      const isCapped = batch.length < wanted.length || (kept >= cap && next !== null)
      // The server works on the next page while this one is written.
      if (next !== null && !isCapped) coming = pageAt(next)
      coming?.catch(() => {})
      if (batch.length > 0) await add(batch)
      onEntries(page.items.length)
      if (isCapped) return true
    }
    return false
  } finally {
    await coming?.catch(() => {})
  }
}
