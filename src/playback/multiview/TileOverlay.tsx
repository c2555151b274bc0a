import { memo, useMemo } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Icon } from '../../ui/Icon'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import type { SlotStatus } from './model'
import type { TileRect } from './rects'

const RADIUS = u(12)
/** The edge of the tile that is heard: the accent, two thirds opaque. */
const HEARD_ALPHA = 'AA'

type Props = {
  slotId: string
  place: number
  rect: TileRect
  name: string
  status: SlotStatus
  programme: string | null
  isHeard: boolean
  audioLocked: boolean
  focusable: boolean
  /** Where Up leads, for tiles with nothing but the buttons above them. */
  up: View | undefined
  /** Where Left leads, for the small pictures beside a big one: the buttons may lie nearer than its middle. */
  left: View | undefined
  hud: Animated.Value
  register(slotId: string, tile: View | null): void
  land(slotId: string): void
  press(slotId: string): void
}

/** Lies over one picture: its edge, its name, and what keeps it from playing. */
export const TileOverlay = memo(function TileOverlay(props: Props) {
  const { slotId, place, rect, name, status, isHeard, focusable, up, left, hud, register, land, press } = props
  const { accent } = useBrand()
  const { x, y, width, height } = rect
  const style = useMemo(
    () => [
      styles.tile,
      { left: x, top: y, width, height },
      { borderColor: isHeard ? `${accent}${HEARD_ALPHA}` : color.hairline },
    ],
    [x, y, width, height, isHeard, accent],
  )
  return (
    <GlassPressable
      ref={useMemo(() => (tile: View | null) => register(slotId, tile), [register, slotId])}
      focusable={focusable}
      nextFocusUp={up}
      nextFocusLeft={left}
      accessibilityLabel={`${name}, screen ${place + 1}${isHeard ? ', active audio' : ''}`}
      style={style}
      onFocus={() => land(slotId)}
      onPress={() => press(slotId)}
    >
      {({ focused }) => (
        <>
          {status === 'loading' && (
            <View style={styles.cover}>
              <LoadingWheel size={u(48)} overVideo />
            </View>
          )}
          {status === 'error' && (
            <View style={styles.cover}>
              <BrandText style={styles.failure}>Stream unavailable</BrandText>
              <BrandText style={styles.hint}>Press OK to retry or swap</BrandText>
            </View>
          )}
          <Animated.View style={[styles.badge, { opacity: hud }]}>
            {isHeard && (
              <View>
                <Icon name={props.audioLocked ? 'lock' : 'audio'} size={u(22)} color={accent} />
              </View>
            )}
            <View style={styles.words}>
              <BrandText numberOfLines={1} style={styles.name}>
                {name}
              </BrandText>
              {props.programme !== null && (
                <BrandText numberOfLines={1} style={styles.programme}>
                  {props.programme}
                </BrandText>
              )}
            </View>
          </Animated.View>
          {focused && <View style={[styles.ring, { borderColor: accent }]} />}
        </>
      )}
    </GlassPressable>
  )
})

const styles = StyleSheet.create({
  // The tile that is heard has an edge in nearly the same colour: only a broader one tells them apart from the sofa.
  ring: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, borderRadius: RADIUS - u(3), borderWidth: u(4) },
  tile: { position: 'absolute', borderRadius: RADIUS, borderWidth: u(3) },
  cover: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS - u(3),
    backgroundColor: color.shade,
  },
  failure: { color: color.ivory, fontFamily: font.semi, fontSize: u(28), lineHeight: u(38) },
  hint: { color: color.text, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
  badge: {
    position: 'absolute',
    left: u(14),
    bottom: u(14),
    maxWidth: '88%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(12),
    paddingHorizontal: u(16),
    paddingVertical: u(8),
    borderRadius: u(12),
    backgroundColor: color.shade,
  },
  words: { flexShrink: 1, minWidth: 0 },
  name: { color: color.ivory, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30) },
  programme: { color: color.text, fontFamily: font.body, fontSize: u(18), lineHeight: u(25) },
})
