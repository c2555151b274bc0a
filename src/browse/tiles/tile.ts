import type { ImageSourcePropType } from 'react-native'
import type { Playable, SeriesItem, TitleFacts, TitleWatch } from '../../live/records'
import type { ContentKey } from '../keys'

/** What a shelf shows of a title, season or channel. */
export type Tile = {
  key: ContentKey
  label: string
  artworkUrl?: string | undefined
  subtitle?: string | null | undefined
  badge?: string | null | undefined
  /** A live channel: its logo stands in the place of artwork. */
  live?: boolean
  logo?: ImageSourcePropType | undefined
  facts?: TitleFacts | undefined
  watch?: TitleWatch | undefined
  /** Where it plays from: its newest watch mark is found by this. */
  url?: string | undefined
}

/** Lists make their tiles anew; one that says the same is not drawn again. */
export function sameTile(a: Tile, b: Tile): boolean {
  return (
    a === b ||
    (a.key === b.key &&
      a.label === b.label &&
      a.artworkUrl === b.artworkUrl &&
      a.subtitle === b.subtitle &&
      a.badge === b.badge &&
      a.live === b.live &&
      a.logo === b.logo &&
      a.facts === b.facts &&
      a.watch === b.watch &&
      a.url === b.url)
  )
}

export function titleTile(item: Playable | SeriesItem, key: ContentKey): Tile {
  return {
    key,
    label: item.name,
    artworkUrl: item.artworkUrl,
    facts: item.metadata,
    watch: item.watch,
    url: 'descriptor' in item ? item.descriptor.url : item.seriesId,
  }
}
