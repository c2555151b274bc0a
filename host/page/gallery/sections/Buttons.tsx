/*
 * Lays out the glass buttons for comparison: three pill buttons, one tile for each tone, and three
 * list rows that differ in their resting state. The tiles take their children as a function, so
 * their second line follows the focus that `GlassPressable` reports. Nothing here handles a press;
 * the panel is there to be looked at and moved through.
 */
import { StyleSheet, View } from 'react-native'
import { GlassButton } from '../../../../src/ui/glass/GlassButton'
import type { GlassTone } from '../../../../src/ui/glass/GlassPressable'
import { GlassPressable } from '../../../../src/ui/glass/GlassPressable'
import { Icon } from '../../../../src/ui/Icon'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

/**
 * Each tone is the React key and the printed label of its tile as well as the prop, and `wash` is
 * the one tone drawn without a pane.
 */
const TONES: GlassTone[] = ['ring', 'fill', 'wash', 'plain']

/** Pill buttons, and a pressable in each tone. */
export function Buttons() {
  const { ivory, ink, muted } = useTheme()
  return (
    <View style={styles.section}>
      <View style={styles.row}>
        <GlassButton primary>
          <BrandText style={[styles.label, { color: ink }]}>Start watching</BrandText>
        </GlassButton>
        <GlassButton>
          <BrandText style={[styles.label, { color: ivory }]}>Change source</BrandText>
        </GlassButton>
        <GlassButton disabled style={styles.disabled}>
          <BrandText style={[styles.label, { color: ivory }]}>Not now</BrandText>
        </GlassButton>
      </View>
      <View style={styles.row}>
        {TONES.map(tone => (
          <GlassPressable key={tone} tone={tone} pane={tone !== 'wash'} style={styles.tile}>
            {({ focused }) => (
              <>
                <BrandText style={[styles.label, { color: ivory }]}>{tone}</BrandText>
                <BrandText style={[styles.note, { color: muted }]}>{focused ? 'focused' : 'at rest'}</BrandText>
              </>
            )}
          </GlassPressable>
        ))}
      </View>
      <View style={styles.list}>
        <ListRow label="Held: its page is open" held />
        <ListRow label="With a fill at rest" restWash />
        <ListRow label="Without a fill at rest" />
      </View>
    </View>
  )
}

/**
 * A row in the `wash` tone. `held` and `restWash` are passed straight on and are undefined when
 * left out, so the third row shows what the pressable does with neither.
 */
function ListRow({ label, held, restWash }: { label: string; held?: boolean; restWash?: boolean }) {
  // `useTheme` is called inside the style, but it runs on every render and under no condition, so
  // the order of hooks holds.
  return (
    <GlassPressable tone="wash" held={held} restWash={restWash} style={styles.listRow}>
      <BrandText style={[styles.label, { color: useTheme().ivory }]}>{label}</BrandText>
      <Icon name="chevron-right" />
    </GlassPressable>
  )
}

/**
 * The tile's border is transparent yet still takes up its three units, so colouring it later
 * doesn't shift the content or resize the tile. `disabled` only dims; the `disabled` prop is given
 * separately.
 */
const styles = StyleSheet.create({
  section: { gap: u(32) },
  row: { flexDirection: 'row', gap: u(24) },
  label: { fontFamily: font.semi, fontSize: u(28) },
  note: { fontFamily: font.body, fontSize: u(22) },
  disabled: { opacity: 0.4 },
  tile: {
    width: u(260),
    padding: u(28),
    gap: u(6),
    borderRadius: u(20),
    borderWidth: u(3),
    borderColor: 'transparent',
  },
  list: { width: u(760), gap: u(8) },
  listRow: {
    height: u(76),
    paddingHorizontal: u(28),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    borderRadius: u(16),
  },
})
