/*
 * Lays one of two marks over a tile, or none. The watch record is looked up first, and then the
 * states are tried in order: watched gives a tick in the corner, progress gives a bar along the
 * bottom. Neither mark takes touches, so the tile beneath still gets them.
 */
import { StyleSheet, View } from 'react-native'
import { Path, Svg } from 'react-native-svg'
import type { TitleWatch } from '../../live/records'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useTitleWatch, watchedPercent } from '../titles/watch'

/** On a tile: a tick for a title that was seen, a bar for one that was begun. */
export function WatchMark({ url, watch }: { url: string | undefined; watch: TitleWatch | undefined }) {
  const current = useTitleWatch(url, watch)
  // Tested before progress, so a title that was finished and also has a position shows the tick
  // and no bar.
  if (current?.watched) {
    return (
      <View pointerEvents="none" accessible accessibilityLabel="Watched" testID="watched" style={styles.badge}>
        <Svg width={u(18)} height={u(18)} viewBox="0 0 24 24">
          <Path
            d="M4 12.5l5.5 5.5L20 6.5"
            fill="none"
            stroke={color.ivory}
            strokeWidth={3}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        </Svg>
      </View>
    )
  }
  // Covers a title with no record as well as one without progress.
  if (!current?.progress) return null
  const percent = watchedPercent(current)
  // One percentage serves both the spoken value and the width: 40 fills two fifths of the track's
  // inside, which its padding of 2 makes 4 high out of 8.
  return (
    <View
      pointerEvents="none"
      accessibilityRole="progressbar"
      accessibilityValue={{ min: 0, max: 100, now: percent }}
      testID="watch-progress"
      style={styles.track}
    >
      <View style={[styles.seen, { width: `${percent}%` }]} />
    </View>
  )
}

// Always over artwork, so the same in both palettes.
const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    top: u(10),
    right: u(10),
    width: u(36),
    height: u(36),
    borderRadius: u(18),
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.shade,
  },
  track: {
    position: 'absolute',
    left: u(12),
    right: u(12),
    bottom: u(10),
    height: u(8),
    padding: u(2),
    borderRadius: u(4),
    backgroundColor: color.shade,
  },
  seen: { height: '100%', borderRadius: u(2), backgroundColor: color.ivory },
})
