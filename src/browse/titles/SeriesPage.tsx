/*
 * Shows a series either as an overview with its seasons or, once one is chosen, as the page of
 * that season. The season list is merged from the provider's detail and the looked-up metadata,
 * and both views read that same list. Every episode is started through one play function, whether
 * it comes from the Play button or from a season page. TitleMemory wraps both views, so it stays
 * mounted while they replace each other. Until the detail arrives, a loading button stands where
 * the seasons will be.
 */
import { useContext, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { makeFavorite } from '../../household/favorites'
import type { Episode, SeriesDetail, SeriesItem } from '../../live/records'
import { youtubeTrailerUrl } from '../../media/trailers'
import type { PlayItem } from '../../playback/playItem'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { EmptyDestination } from '../EmptyDestination'
import { useBrowseFocus, useRegistered } from '../focus/context'
import { contentKey, SERIES_LOADING_KEY, seasonKey } from '../keys'
import { Shelf } from '../tiles/Shelf'
import { type PageTitle, usePageTitle, useTrailerId } from './detail'
import { episodeCount, nextUp, playedEpisode, type SeasonEntry, seasonEntries } from './episodes'
import type { TitlePageProps } from './MoviePage'
import { SeasonPage } from './SeasonPage'
import { TitleActions } from './TitleActions'
import { TitleCast } from './TitleCast'
import { TitleCredit } from './TitleCredit'
import { TitleDetails } from './TitleDetails'
import { TitleMemory, TitleScroll, useRowEntry, useTitleFocus } from './TitleScroll'
import { useTitleMetadata } from './titleMetadata'
import { fromTheStart, trailerOf, useMediaTitles, WatchMarksContext } from './watch'

type Props = TitlePageProps & {
  series: SeriesItem
  adult: boolean
  /** null while it loads. */
  detail: SeriesDetail | null
  /** The season in front, by its place among all of them. */
  season: number | null
  width: number
  /**
   * Receives the index of the season entry, the same value that comes back in as season.
   */
  onSelectSeason(index: number): void
}

export function SeriesPage(props: Props) {
  const { series, adult, detail, season, width } = props
  const { artworkUrl } = series
  // Providers leave the name out of some answers.
  const name = detail?.name.trim() ? detail.name : series.name
  const title = usePageTitle(name, 'series', series.metadata)
  const found = useTitleMetadata(title.query)
  // The provider's own artwork goes before the looked-up poster. It is handed to the season
  // entries as their cover.
  const cover = artworkUrl ?? found?.posterUrl
  // Computed again only when the detail, the metadata or the cover changes, which also keeps the
  // memos built on this list valid.
  const seasons = useMemo(() => seasonEntries(detail, found?.seasons ?? [], cover), [detail, found, cover])
  const show = { name, seriesId: series.seriesId, adult, ...(artworkUrl && { posterUrl: artworkUrl }) }
  // Episodes are played with direct set to true. fromStart defaults to false, so callers that give
  // only an episode get the item as it is.
  const play = (episode: Episode, fromStart = false) => {
    const item = playedEpisode(detail, show, episode)
    props.onPlay(fromStart ? fromTheStart(item) : item, true)
  }
  // Compared with the entry's own index and not its position in the array. null, or an index that
  // no entry has, leads to the overview.
  const chosen = seasons.find(({ index }) => index === season)
  return (
    <TitleMemory>
      {chosen ? (
        <SeasonPage key={chosen.index} name={name} season={chosen} width={width} onPlay={play} />
      ) : (
        <TitleScroll>
          <Overview {...props} title={title} seasons={seasons} onPlayEpisode={play} />
        </TitleScroll>
      )}
    </TitleMemory>
  )
}

type OverviewProps = Props & {
  title: PageTitle
  seasons: readonly SeasonEntry[]
  onPlayEpisode(episode: Episode): void
}

function Overview({ title, seasons, onPlayEpisode, series, adult, detail, source, ...props }: OverviewProps) {
  const marks = useContext(WatchMarksContext)
  const titles = useMediaTitles(series.seriesId)
  const trailerId = useTrailerId(title, detail?.trailerId)
  // All episodes in one list, from which the action buttons tell whether the series as a whole is
  // watched.
  const all = useMemo(() => seasons.flatMap(({ episodes }) => episodes), [seasons])
  // Picks what the Play button starts; without a next episode there is no Play button. If both
  // numbers are known, season 2 and episode 5 give the detail "S2 · E5"; if either is missing, no
  // detail is shown.
  const next = nextUp(seasons, marks)
  // A mark in the shared context wins over the record the episode arrived with, so a change made
  // on this device's pages shows without loading the detail again.
  const watch = next && (marks.get(next.episode.descriptor.url) ?? next.episode.watch)
  const favorite = useMemo(
    () =>
      makeFavorite(source, {
        kind: 'series',
        id: series.seriesId,
        name: title.name,
        artworkUrl: series.artworkUrl,
        adult,
      }),
    [source, series, title.name, adult],
  )
  // Stands for the series itself, with its id in place of a stream url. Here it only serves as the
  // base for trailers; episodes get their own items.
  const item: PlayItem = {
    name: title.name,
    descriptor: { url: series.seriesId },
    kind: 'series',
    adult,
    ...(series.artworkUrl && { artworkUrl: series.artworkUrl }),
  }
  // null leaves the fact without a value while there are no seasons; 1 gives "1 season" and 3
  // gives "3 seasons".
  const count = seasons.length === 0 ? null : seasons.length === 1 ? '1 season' : `${seasons.length} seasons`
  return (
    <>
      <TitleDetails title={title} posterUrl={series.artworkUrl} extraFacts={[count]}>
        <TitleActions
          media={titles && { titles, url: series.seriesId }}
          episodes={all}
          resumes={(watch?.progress ?? 0) > 0}
          playDetail={
            next?.season.number !== undefined && next.episode.episode !== undefined
              ? `S${next.season.number} · E${next.episode.episode}`
              : undefined
          }
          {...(next && { onPlay: () => onPlayEpisode(next.episode) })}
          favorite={favorite}
          favorites={props.favorites}
          onToggleFavorite={props.onToggleFavorite}
          trailerId={trailerId}
          onTrailer={() => props.onPlay(trailerOf(item))}
          onYoutubeTrailer={id => props.onPlay(trailerOf(item, youtubeTrailerUrl(id)))}
        />
      </TitleDetails>
      {detail ? <Seasons seasons={seasons} width={props.width} onSelect={props.onSelectSeason} /> : <Loading />}
      <TitleCast title={title} />
      <TitleCredit title={title} />
    </>
  )
}

/** Holds the focus until the seasons are there. */
function Loading() {
  const styles = useStyles()
  const { focusItem } = useBrowseFocus()
  return (
    <GlassPressable
      ref={useRegistered(contentKey(SERIES_LOADING_KEY))}
      tone="plain"
      accessibilityLabel="Loading seasons"
      style={styles.loading}
      onFocus={() => focusItem(SERIES_LOADING_KEY)}
    >
      <LoadingWheel size={u(64)} />
    </GlassPressable>
  )
}

type SeasonsProps = { seasons: readonly SeasonEntry[]; width: number; onSelect(index: number): void }

function Seasons({ seasons, width, onSelect }: SeasonsProps) {
  const styles = useStyles()
  const focus = useTitleFocus()
  const tiles = useMemo(
    () =>
      seasons.map(season => ({
        key: seasonKey(season.index),
        label: season.name,
        artworkUrl: season.artworkUrl,
        subtitle: episodeCount(season),
      })),
    [seasons],
  )
  // At most one key, and an empty list if there are no seasons. The memo keeps the same array
  // between renders for useRowEntry.
  const first = useMemo(() => tiles.slice(0, 1).map(({ key }) => key), [tiles])
  const entry = useRowEntry('seasons', first)
  // Comes after the hooks, as an early return must. Since this is mounted only once the detail is
  // there, it means that no seasons were found, not that they are still loading.
  if (seasons.length === 0) return <EmptyDestination />
  return (
    <View>
      <BrandText style={styles.heading}>Seasons</BrandText>
      <Shelf
        tiles={tiles}
        width={width}
        entry={entry}
        onFocusItem={key => focus('seasons', key)}
        onPress={place => {
          // The shelf reports a place in the row, which is translated to the season's own index,
          // as the two need not be equal.
          const season = seasons[place]
          if (season) onSelect(season.index)
        }}
      />
    </View>
  )
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    loading: { width: u(120), height: u(120), alignItems: 'center', justifyContent: 'center' },
    heading: { color: palette.ivory, fontFamily: font.semi, fontSize: u(31), lineHeight: u(40), marginTop: u(12) },
  }),
)
