/*
 * Shows the episodes of one season as a horizontal row of stills, each with a caption below. A
 * tile reports focus and presses by its index; the shelf passes these to the screen, and scrolls
 * only when the screen accepts the focus. Keys for focus are made from season and index, while the
 * list has keys of its own made from index and address. Stills, unlike other tiles, don't zoom.
 */
import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Episode } from '../../live/records'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { KeyGuide, useRegistered } from '../focus/context'
import { type ContentKey, contentKey, episodeKey } from '../keys'
import { EPISODE_PITCH, SHELVES } from '../sizes'
import { Artwork } from '../tiles/Artwork'
import { WatchMark } from '../tiles/WatchMark'
import { runtimeLabel } from './facts'

type Props = {
  season: number
  episodes: readonly Episode[]
  width: number
  /** The episode that focus comes back to; without it at the nearest. */
  entry?: ContentKey | undefined
  /**
   * Answers whether the focus was accepted; on false the row stays where it is.
   */
  onFocusEpisode(index: number): boolean
  onPressEpisode(index: number): void
}

export function EpisodeShelf({ season, episodes, width, entry, onFocusEpisode, onPressEpisode }: Props) {
  const styles = useStyles()
  const { scrollToIndex, ...scrolls } = useFocusScroll<Episode>()
  const calls = useStableCallbacks({
    focus(index: number) {
      // The screen is asked first, so a refused focus doesn't move the row. Position 0 brings the
      // accepted episode to the start of the row and not to its middle.
      if (onFocusEpisode(index)) scrollToIndex({ index, viewPosition: 0, animated: true })
    },
    press: onPressEpisode,
  })
  // Kept between renders so that the list doesn't get a new render function each time. The season
  // belongs to the dependencies because it goes into every tile's key: the first episodes of two
  // seasons both have index 0.
  const renderEpisode = useCallback(
    ({ item, index }: { item: Episode; index: number }) => (
      <EpisodeTile tileKey={episodeKey(season, index)} episode={item} index={index} {...calls} />
    ),
    [season, calls],
  )
  return (
    <KeyGuide to={entry} trapFocusLeft trapFocusRight style={[styles.shelf, { width }]}>
      <FixedList
        {...SHELVES.card.window}
        horizontal
        {...scrolls}
        data={episodes}
        contentContainerStyle={styles.content}
        keyExtractor={listKey}
        pitch={EPISODE_PITCH}
        renderItem={renderEpisode}
      />
    </KeyGuide>
  )
}

type TileProps = {
  tileKey: ContentKey
  episode: Episode
  index: number
  focus(index: number): void
  press(index: number): void
}

/**
 * The memo compares properties by identity, so an episode object made anew is drawn again even
 * when it says the same.
 */
const EpisodeTile = memo(function EpisodeTile({ tileKey, episode, index, focus, press }: TileProps) {
  const styles = useStyles()
  // The number may be absent. The third episode then shows 3 on its still, from index 2 plus 1,
  // but gets no "E3" in the caption; one numbered 7 in that place shows 7 and "E7".
  const { name, episode: number, artworkUrl, metadata } = episode
  // Only the still can be focused and pressed. The caption lies outside the pressable, whose
  // hidden overflow and fixed height would cut it off.
  return (
    <View style={styles.slot}>
      <GlassPressable
        ref={useRegistered(contentKey(tileKey))}
        accessibilityLabel={name}
        style={styles.card}
        onFocus={() => focus(index)}
        onPress={() => press(index)}
      >
        <View style={styles.still}>
          {/* Under the picture too: the number shows until it is there. */}
          <BrandText style={styles.number}>{number ?? index + 1}</BrandText>
          <Artwork uri={artworkUrl} style={styles.picture} />
        </View>
        <WatchMark url={episode.descriptor.url} watch={episode.watch} />
      </GlassPressable>
      <View style={styles.caption}>
        {number !== undefined && <BrandText style={styles.place}>{`E${number}`}</BrandText>}
        <BrandText numberOfLines={1} style={styles.name}>
          {name}
        </BrandText>
        {metadata?.runtimeMinutes !== undefined && (
          <BrandText style={styles.runtime}>{runtimeLabel(metadata.runtimeMinutes)}</BrandText>
        )}
      </View>
    </View>
  )
})

/**
 * The index keeps keys apart when two episodes share an address. It also means that an episode
 * which moves to another place counts as a new row item.
 */
const listKey = (episode: Episode, index: number) => `${index}-${episode.descriptor.url}`

/**
 * The slot's 400 and its margin of 32 make 432, which has to equal EPISODE_PITCH. The shelf's
 * margin of minus 4 and the content's padding of 4 cancel out: the first still keeps its place on
 * the screen, with a little room inside the scroller on its left.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    shelf: { height: u(335), marginLeft: -u(4) },
    content: { paddingTop: u(12), paddingLeft: u(4), paddingRight: u(96) },
    slot: { width: u(400), marginRight: u(32) },
    card: {
      width: u(400),
      height: u(225),
      borderRadius: u(12),
      borderWidth: u(3),
      borderColor: 'transparent',
      overflow: 'hidden',
    },
    still: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: palette.raised },
    number: { color: palette.muted, fontFamily: font.display, fontSize: u(88) },
    picture: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
    caption: { flexDirection: 'row', alignItems: 'baseline', gap: u(12), marginTop: u(14) },
    place: { color: palette.muted, fontFamily: font.semi, fontSize: u(20) },
    name: { flex: 1, color: palette.ivory, fontFamily: font.medium, fontSize: u(23), lineHeight: u(30) },
    runtime: { color: palette.muted, fontFamily: font.body, fontSize: u(20) },
  }),
)
