/*
 * Shows one season, with a panel that follows the focus along the episode shelf. The index of the
 * focused episode is the state the page turns on: the panel text, the watch record and the action
 * buttons are all derived from it. Pressing a tile plays that episode, while the buttons above the
 * shelf appear only where a media server answers for the titles. Marks shared through context
 * decide whether the whole season counts as watched.
 */
import { useContext, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Episode } from '../../live/records'
import type { MediaTitles } from '../../media/records'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { KeyGuide, useBrowseFocus } from '../focus/context'
import { episodeKey } from '../keys'
import { Artwork } from '../tiles/Artwork'
import { EpisodeShelf } from './EpisodeShelf'
import { episodeCount, episodeFactsLine, type SeasonEntry } from './episodes'
import { runtimeLabel } from './facts'
import { useLastAction } from './MediaTitleActions'
import { ButtonRow, TitleButton } from './TitleButton'
import { WatchedButton } from './WatchedButton'
import { useMediaTitles, useTitleWatch, WatchMarksContext, watchedIn, watchWords } from './watch'

type Props = {
  name: string
  season: SeasonEntry
  width: number
  onPlay(episode: Episode, fromStart?: boolean): void
}

/** One season: its episodes in a row, and over them what is told about the focused one. */
export function SeasonPage({ name, season, width, onPlay }: Props) {
  const styles = useStyles()
  const { focusItem } = useBrowseFocus()
  const [focused, setFocused] = useState(0)
  // Falls back to the first episode when the index points past the list, as after a reload with
  // fewer episodes. It is undefined only if the season has none.
  const episode = season.episodes[focused] ?? season.episodes[0]
  const titles = useMediaTitles(episode?.descriptor.url)
  const watch = useTitleWatch(episode?.descriptor.url, episode?.watch)
  // Has to stay below the hooks, which must run in the same order on every render; that is why
  // they take a possibly missing episode.
  if (!episode) return null
  const runtime = episode.metadata?.runtimeMinutes
  // Watch words are told only for media server titles; elsewhere the facts line gets null in their
  // place.
  const seen = titles ? watchWords(watch, runtime) : null
  const facts = episodeFactsLine(episode, runtime === undefined ? null : runtimeLabel(runtime), seen)
  return (
    <View style={styles.page}>
      <View style={styles.header}>
        <Artwork placeholder uri={season.artworkUrl} style={styles.poster} />
        <View style={styles.words}>
          <BrandText numberOfLines={1} style={styles.series}>
            {name}
          </BrandText>
          <BrandText numberOfLines={1} style={styles.season}>
            {season.name}
          </BrandText>
          <BrandText style={styles.facts}>{episodeCount(season)}</BrandText>
        </View>
      </View>
      <View style={styles.panel}>
        <BrandText numberOfLines={1} style={styles.episode}>
          {episode.name}
        </BrandText>
        {facts !== '' && <BrandText style={styles.facts}>{facts}</BrandText>}
        {episode.metadata?.overview && (
          <BrandText numberOfLines={3} style={styles.overview}>
            {episode.metadata.overview}
          </BrandText>
        )}
      </View>
      {titles && <EpisodeActions titles={titles} season={season} episode={episode} onPlay={onPlay} />}
      <EpisodeShelf
        season={season.index}
        episodes={season.episodes}
        width={width}
        {...(titles && { entry: episodeKey(season.index, focused) })}
        onFocusEpisode={index => {
          // The panel changes only if the focus really moved. When focusItem refuses, the index
          // stays and false goes back to the shelf, so text and focused tile don't drift apart.
          if (!focusItem(episodeKey(season.index, index))) return false
          setFocused(index)
          return true
        }}
        onPressEpisode={index => {
          // A place without an episode is ignored. No fromStart is passed, so a press on the tile
          // plays without asking for a restart.
          const chosen = season.episodes[index]
          if (chosen) onPlay(chosen)
        }}
      />
    </View>
  )
}

type ActionsProps = {
  titles: MediaTitles
  season: SeasonEntry
  episode: Episode
  onPlay: Props['onPlay']
}

/** What can be done with the focused episode, and with its season. The tile itself plays it. */
function EpisodeActions({ titles, season, episode, onPlay }: ActionsProps) {
  const { focusItem } = useBrowseFocus()
  const marks = useContext(WatchMarksContext)
  // The url also serves as React key of the episode's watched button: moving to another episode
  // mounts a fresh button instead of carrying over the state of the last one.
  const { url } = episode.descriptor
  const watch = useTitleWatch(url, episode.watch)
  // Begun means some progress and not yet watched: progress above 0 offers the restart, while a
  // missing record counts as 0 and does not.
  const began = !watch?.watched && (watch?.progress ?? 0) > 0
  // Keeps the restart button while it was the last action focused, even once the episode no longer
  // counts as begun; otherwise the focus would lose its place.
  const restartKept = useLastAction('watch-restart')
  // The season's button covers all these episodes with one press, and their number goes along with
  // it. It is drawn only if the season has an id, since that id is what gets marked.
  const urls = season.episodes.map(({ descriptor }) => descriptor.url)
  return (
    <KeyGuide to="watch-episode" trapFocusLeft trapFocusRight>
      <ButtonRow>
        <WatchedButton
          key={url}
          itemKey="watch-episode"
          url={url}
          watched={watch?.watched === true}
          titles={titles}
          onFocus={() => focusItem('watch-episode')}
        />
        {season.id && (
          <WatchedButton
            season
            itemKey="watch-season"
            url={season.id}
            watched={watchedIn(season.episodes, marks)}
            titles={titles}
            covers={urls}
            episodes={urls.length}
            onFocus={() => focusItem('watch-season')}
          />
        )}
        {(began || restartKept) && (
          <TitleButton
            itemKey="watch-restart"
            icon="skip-back"
            label="Start from the beginning"
            onFocus={() => focusItem('watch-restart')}
            onPress={() => onPlay(episode, true)}
          />
        )}
      </ButtonRow>
    </KeyGuide>
  )
}

/**
 * The panel's fixed height and hidden overflow belong together: a long overview is cut off and
 * does not push the shelf down.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    page: { flex: 1, paddingTop: u(8) },
    header: { flexDirection: 'row', gap: u(36), alignItems: 'flex-end' },
    poster: { width: u(200), height: u(300), borderRadius: u(14), backgroundColor: palette.raised },
    words: { flex: 1, paddingBottom: u(12) },
    series: { color: palette.text, fontFamily: font.semi, fontSize: u(26), lineHeight: u(36) },
    season: { color: palette.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(100) },
    facts: { color: palette.text, fontFamily: font.medium, fontSize: u(23), lineHeight: u(32) },
    // Of one height, so that the episodes below stay where they are.
    panel: { height: u(196), marginTop: u(16), maxWidth: u(1200), overflow: 'hidden' },
    episode: { color: palette.ivory, fontFamily: font.semi, fontSize: u(32), lineHeight: u(42) },
    overview: { color: palette.text, fontFamily: font.body, fontSize: u(24), lineHeight: u(34), marginTop: u(6) },
  }),
)
