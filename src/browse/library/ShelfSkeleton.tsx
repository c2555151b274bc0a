import { StyleSheet, View } from 'react-native'
import { Bone } from '../../ui/motion/Bone'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { u } from '../../ui/theme/layout'

/**
 * Seven posters of 240 with six gaps of 28 make 1848 units; the strip cuts off what does not fit.
 */
const POSTERS = [0, 1, 2, 3, 4, 5, 6]

/** Holds the place of media libraries that are still being read. */
export function ShelfSkeleton({ rows }: { rows: number }) {
  // Being accessible as a whole, it is read out as one label instead of bone by bone.
  return (
    <View accessible accessibilityLabel="Loading your media libraries">
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all alike.
        <View key={row}>
          <View style={styles.heading}>
            <Bone style={styles.title} />
            {row === 0 && <LoadingWheel size={u(36)} />}
          </View>
          <View style={styles.strip}>
            {POSTERS.map(poster => (
              <Bone key={poster} style={styles.poster} />
            ))}
          </View>
        </View>
      ))}
    </View>
  )
}

/**
 * The heading has the height and margins of a real shelf's heading, so posters that replace the
 * bones start at the same height.
 */
const styles = StyleSheet.create({
  heading: {
    height: u(40),
    marginTop: u(12),
    marginBottom: u(16),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(20),
  },
  title: { width: u(260), height: u(30), borderRadius: u(8) },
  strip: { height: u(408), flexDirection: 'row', alignItems: 'center', gap: u(28), overflow: 'hidden' },
  poster: { width: u(240), height: u(360), borderRadius: u(14) },
})
