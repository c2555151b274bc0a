// What the catalogue knows of the titles that were played last.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogItem } from '../../catalog/titles'
import type { CatalogView, Listing } from '../../catalog/view'
import type { Recent } from '../../household/recents'
import type { TitleFacts } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'

/** The recents with the artwork that the catalogue has for them now; the same list when nothing is new. */
export function withCatalogArtwork(view: CatalogView, recents: readonly Recent[]): Answer<readonly Recent[]> {
  const found = recents.map(({ kind, channelId, descriptor: { url } }) =>
    allAnswers([
      view.listings('vod', url),
      view.listings('live', url),
      kind === 'live' && channelId ? view.listingsByRef('live', channelId) : answered([]),
    ]),
  )
  return thenAnswer(allAnswers(found), all => {
    let changed = false
    const named = recents.map((recent, index) => {
      const artworkUrl = all[index]?.map(lastArtwork).find(url => url !== undefined)
      if (artworkUrl === undefined || artworkUrl === recent.artworkUrl) return recent
      changed = true
      return { ...recent, artworkUrl }
    })
    return changed ? named : recents
  })
}

function lastArtwork(listings: readonly Listing[]): string | undefined {
  return listings.reduce<string | undefined>((last, { item }) => item.artworkUrl || last, undefined)
}

export type HeroTitle = {
  name: string
  kind: 'movie' | 'series'
  facts?: TitleFacts
  posterUrl?: string
}

/** The film or series behind the newest recent; null for a channel. */
export function heroTitle(view: CatalogView, recent: PlayItem | undefined): Answer<HeroTitle | null> {
  if (!recent || recent.kind === 'live') return answered(null)
  const posterUrl = recent.posterUrl ?? recent.artworkUrl
  const isMovie = recent.kind === 'vod'
  const name = isMovie ? recent.name : (recent.episode?.show ?? recent.series?.name ?? recent.name)
  const found: Answer<CatalogItem | null> = isMovie ? view.title('vod', recent.descriptor.url) : view.seriesByName(name)
  return thenAnswer(found, title => ({
    name,
    kind: isMovie ? 'movie' : 'series',
    ...(title?.metadata && { facts: title.metadata }),
    ...(posterUrl && { posterUrl }),
  }))
}
