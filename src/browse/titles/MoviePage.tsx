/*
 * Builds the page of a single film. The item from the list is turned into a favorite and into a
 * play item, and the action buttons then start the film, restart it or play one of its trailers
 * from that same play item. The looked-up title feeds the details, the cast and the credit, so the
 * three speak of the same film.
 */
import { useMemo } from 'react'
import { type Favorite, makeFavorite } from '../../household/favorites'
import type { Playable, Source } from '../../live/records'
import { youtubeTrailerUrl } from '../../media/trailers'
import type { PlayItem } from '../../playback/playItem'
import { usePageTitle, useTrailerId } from './detail'
import { TitleActions } from './TitleActions'
import { TitleCast } from './TitleCast'
import { TitleCredit } from './TitleCredit'
import { TitleDetails } from './TitleDetails'
import { TitleScroll } from './TitleScroll'
import { fromTheStart, trailerOf, useMediaTitles } from './watch'

export type TitlePageProps = {
  source: Source
  favorites: readonly Favorite[]
  /**
   * The film itself is played with direct set to true; its trailers leave it out.
   */
  onPlay(item: PlayItem, direct?: boolean): void
  onToggleFavorite(favorite: Favorite): void
}

export function MoviePage({ item, adult, ...props }: TitlePageProps & { item: Playable; adult: boolean }) {
  const { source, onPlay } = props
  const { url } = item.descriptor
  const title = usePageTitle(item.name, 'movie', item.metadata)
  const titles = useMediaTitles(url)
  const trailerId = useTrailerId(title)
  // The fields after the spread win over those of the item, so kind, url and adult are the ones
  // given here.
  const favorite = useMemo(() => makeFavorite(source, { ...item, kind: 'vod', url, adult }), [source, item, url, adult])
  // Artwork and watch record are left out entirely when the item has none, so no key is present
  // with an undefined value.
  const playItem: PlayItem = {
    name: item.name,
    descriptor: item.descriptor,
    kind: 'vod',
    adult,
    ...(item.artworkUrl && { artworkUrl: item.artworkUrl }),
    ...(item.watch && { watch: item.watch }),
  }
  return (
    <TitleScroll>
      <TitleDetails title={title} posterUrl={item.artworkUrl}>
        <TitleActions
          media={titles && { titles, url }}
          watch={item.watch}
          runtimeMinutes={item.metadata?.runtimeMinutes}
          favorite={favorite}
          favorites={props.favorites}
          onToggleFavorite={props.onToggleFavorite}
          trailerId={trailerId}
          onPlay={fromStart => onPlay(fromStart ? fromTheStart(playItem) : playItem, true)}
          onTrailer={() => onPlay(trailerOf(playItem))}
          onYoutubeTrailer={id => onPlay(trailerOf(playItem, youtubeTrailerUrl(id)))}
        />
      </TitleDetails>
      <TitleCast title={title} />
      <TitleCredit title={title} />
    </TitleScroll>
  )
}
