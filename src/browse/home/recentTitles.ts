// What the catalogue knows of the titles that were played last.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogItem } from '../../catalog/titles'
import type { CatalogView, Listing } from '../../catalog/view'
import type { Recent } from '../../household/recents'
import { isMediaUrl } from '../../household/titleUrl'
import type { TitleFacts } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'

/** The recents with the artwork that the catalogue has for them now; the same list when nothing is new. */
export function withCatalogArtwork(view: CatalogView, recents: readonly Recent[]): Answer<readonly Recent[]> {
  return thenAnswer(allAnswers(recents.map(recent => withArtworkOf(view, recent))), named =>
    named.some((recent, index) => recent !== recents[index]) ? named : recents,
  )
}

function withArtworkOf(view: CatalogView, recent: Recent): Answer<Recent> {
  const { kind, channelId, episode, descriptor } = recent
  const { url } = descriptor
  // An episode shows its series' poster, and a media server's lies behind the server's address and login.
  if (episode?.seriesId !== undefined && isMediaUrl(episode.seriesId)) {
    return thenAnswer(view.listings('series', episode.seriesId), series => {
      const posterUrl = lastArtwork(series)
      return posterUrl === undefined || posterUrl === recent.posterUrl ? recent : { ...recent, posterUrl }
    })
  }
  const found = allAnswers([
    view.listings('vod', url),
    view.listings('live', url),
    kind === 'live' && channelId ? view.listingsByRef('live', channelId) : answered([]),
  ])
  return thenAnswer(found, all => {
    const artworkUrl = all.map(lastArtwork).find(each => each !== undefined)
    return artworkUrl === undefined || artworkUrl === recent.artworkUrl ? recent : { ...recent, artworkUrl }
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
  const isMovie = recent.kind === 'vod'
  const name = isMovie ? recent.name : (recent.episode?.show ?? recent.series?.name ?? recent.name)
  const found: Answer<CatalogItem | null> = isMovie ? view.title('vod', recent.descriptor.url) : view.seriesByName(name)
  return thenAnswer(found, title => {
    const posterUrl = title?.artworkUrl ?? recent.posterUrl ?? recent.artworkUrl
    return {
      name,
      kind: isMovie ? 'movie' : 'series',
      ...(title?.metadata && { facts: title.metadata }),
      ...(posterUrl && { posterUrl }),
    }
  })
}
