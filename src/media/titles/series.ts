import { parseMediaUrl, titleUrl } from '../../household/titleUrl'
import type { SeriesDetail } from '../../live/records'
import { MediaServerError } from '../errors'
import type { MediaClient, MediaItem, MediaPage } from '../records'
import { playable } from './catalogRecords'

const MOST_SEASONS = 200
const MOST_EPISODES = 500

type Children = Pick<MediaClient, 'children'>

/** A series' seasons with their episodes, by the series' address. */
export async function loadMediaSeries(client: Children, url: string): Promise<SeriesDetail> {
  const { connectionId, itemId } = mediaTitleAt(url)
  const seasons = (await childrenOf(client, connectionId, itemId, MOST_SEASONS))
    .filter(({ kind }) => kind === 'season')
    .sort((a, b) => seasonPlace(a) - seasonPlace(b))
  return {
    name: '',
    seasons: await Promise.all(
      seasons.map(async season => ({
        name: season.title,
        ...(season.seasonNumber !== undefined && { number: season.seasonNumber }),
        id: titleUrl(connectionId, season.id),
        episodes: (await childrenOf(client, connectionId, season.id, MOST_EPISODES))
          .filter(({ kind }) => kind === 'episode')
          .map(playable),
      })),
    ),
  }
}

export function mediaTitleAt(url: string): { connectionId: string; itemId: string } {
  const title = parseMediaUrl(url)
  if (!title) throw new MediaServerError('gone', 'invalid-id')
  return title
}

// Unnumbered ones last. Two infinities have no difference, so a very large number stands for them.
const seasonPlace = ({ seasonNumber }: MediaItem) => seasonNumber ?? Number.MAX_VALUE

async function childrenOf(client: Children, connectionId: string, itemId: string, most: number): Promise<MediaItem[]> {
  // By id: Plex counts a row for "all episodes" along with the seasons, and so lists a season on two pages.
  const children = new Map<string, MediaItem>()
  let offset: number | null = 0
  while (offset !== null && children.size < most) {
    const { items, nextOffset }: MediaPage = await client.children(connectionId, itemId, offset)
    for (const item of items) children.set(item.id, item)
    // A server that repeats itself would be asked for ever.
    offset = nextOffset !== null && nextOffset > offset ? nextOffset : null
  }
  return [...children.values()].slice(0, most)
}
