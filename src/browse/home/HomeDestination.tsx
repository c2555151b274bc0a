/*
 * Gathers the data behind Home and hands it to HomeView. A clock ticking every 30 seconds feeds
 * the guide lookups and the game rows, and an effect asks for the programmes of live channels that
 * are still uncovered. The game rows are built here as ready-made shelves, because HomeView knows
 * nothing of games. Clearing the history is wrapped so that the focus has somewhere to go first.
 */
import { useEffect, useMemo } from 'react'
import { useAnswer } from '../../catalog/useAnswer'
import { useNowNext } from '../../live/useNowNext'
import type { PlayItem } from '../../playback/playItem'
import { LEAGUE_LABELS, LEAGUES } from '../../sports/leagues'
import { useNow } from '../../ui/useNow'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useBrowseFocus } from '../focus/context'
import { contentKey, railKey } from '../keys'
import { programmesNow } from '../live/programmesNow'
import type { CatalogBrowseProps } from '../types'
import type { Pages } from '../usePages'
import { GameShelf } from './games/GameShelf'
import { gameKey } from './games/gameOption'
import { useGameChannels } from './games/useGameChannels'
import { useSportsGames } from './games/useSportsGames'
import { type HomeShelf, HomeView } from './HomeView'
import { addedMovieKey, addedSeriesKey } from './homeRows'
import { withCatalogArtwork } from './recentTitles'

const TICK_MS = 30_000
const HALF_HOUR_MS = 1_800_000
/**
 * Shared empty lists keep the same identity between renders, so memos and deferred values that
 * depend on them don't see a change.
 */
const NONE: never[] = []
const NOTHING_ADDED = { movies: NONE, series: NONE }

type Props = { props: CatalogBrowseProps; width: number; pages: Pages; onShowRail(): void }

export function HomeDestination({ props, width, pages, onShowRail }: Props) {
  const { catalog, source, guide, preview, loadNowNext, recentlyAdded = NOTHING_ADDED, onClearRecents } = props
  const { model } = useBrowseFocus()
  // The memo keeps the value given to useAnswer the same until the catalog or the recents change;
  // a clock tick doesn't start the artwork lookup again.
  const recents = useAnswer(
    useMemo(() => withCatalogArtwork(catalog, props.recents), [catalog, props.recents]),
    props.recents,
  )
  const nowMs = useNow(TICK_MS, props.hidden)
  const { entryFor, isUncovered, want } = useNowNext({ guide, nowMs, loadNowNext, restMs: 0 })
  useEffect(() => {
    // Recents that aren't live, have no channel id or are already covered drop out here.
    const ids = props.recents.flatMap(({ kind, channelId }) =>
      kind === 'live' && channelId && isUncovered(channelId) ? [channelId] : [],
    )
    // The preview's channel is asked for separately and left out of the row ids. With recents a
    // and b uncovered and b in the preview, previewId is b and rowIds is [a].
    const previewId = preview?.channelId && isUncovered(preview.channelId) ? preview.channelId : null
    want({ source, previewId, rowIds: ids.filter(id => id !== previewId) })
  }, [props.recents, preview, source, isUncovered, want])

  const { movies, series } = recentlyAdded
  const gameShelves = useGameShelves(props, width, nowMs)
  return (
    <HomeView
      source={source}
      preview={preview}
      recents={recents}
      continueWatching={props.continueWatching ?? NONE}
      favorites={props.favorites}
      addedMovies={movies}
      addedSeries={series}
      moreRows={gameShelves}
      loading={props.recentlyAddedLoading === true}
      width={width}
      entryFor={entryFor}
      channelNow={id => programmesNow(props.myChannels?.programmesOf(id) ?? [], nowMs).now}
      onPlay={props.onPlay}
      onOpenFavorite={pages.openFavorite}
      onOpenMovie={pages.openMovie}
      onOpenSeries={pages.openSeries}
      onToggleFavorite={props.onToggleFavorite}
      {...(onClearRecents && {
        // The focus goes to the first added movie, else to the first added series, else to the
        // home tab of the rail.
        onClearHistory() {
          // The tab that has the focus goes with the history.
          const next = movies[0] ? addedMovieKey(movies[0]) : series[0] && addedSeriesKey(series[0])
          // Without a card to go to, the rail is the target, so it is asked to show before its key
          // is armed.
          if (!next) onShowRail()
          // Arming comes before the clearing, so the new target is already set when the recents
          // go.
          model.arm(next ? contentKey(next) : railKey('home'))
          onClearRecents()
        },
      })}
    />
  )
}

/** One row for each league that has games, below everything else. The same rows come back until a game changes. */
function useGameShelves(props: CatalogBrowseProps, width: number, nowMs: number): readonly HomeShelf[] {
  const { catalog, guide, sports, covered } = props
  const games = useSportsGames(sports, !covered)
  // Rounding down to the half hour keeps fromMs the same between ticks: a nowMs of 5,000,000 gives
  // 3,600,000, and so does each later tick before 5,400,000.
  const channels = useGameChannels({ catalog, guide, games, fromMs: nowMs - (nowMs % HALF_HOUR_MS) })
  const hideScores = sports?.settings?.hideScores === true
  // The handlers go through stable wrappers because calls is a dependency of the memo below; fresh
  // functions there would rebuild the rows on each render.
  const calls = useStableCallbacks({
    onPlay: (item: PlayItem) => props.onPlay(item),
    onChoose: (...choice: Parameters<CatalogBrowseProps['onChooseGameChannel']>) =>
      props.onChooseGameChannel(...choice),
  })
  return useMemo(
    () =>
      LEAGUES.flatMap(league => {
        // A league with no list or an empty one adds no row, so a heading never stands over
        // nothing.
        const listed = games[league] ?? NONE
        const [first] = listed
        if (!first) return []
        const draw: HomeShelf['draw'] = focusItem => (
          <GameShelf
            games={listed}
            channels={channels}
            hideScores={hideScores}
            width={width}
            {...calls}
            onFocusItem={focusItem}
          />
        )
        // The first game's key identifies the row to HomeView, which derives the row's id and
        // section from it.
        return [{ heading: LEAGUE_LABELS[league], firstKey: gameKey(league, first), draw }]
      }),
    [games, channels, hideScores, width, calls],
  )
}
