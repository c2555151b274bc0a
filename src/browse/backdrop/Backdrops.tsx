import { memo } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { BrandWash } from '../../ui/brand/BrandWash'
import { useBrand } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import type { HexColor } from '../../ui/theme/mix'
import { color } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'

/** The stage that every destination stands on. */
export function HomeBackdropView() {
  const { color: palette } = useBrand()
  return (
    <View pointerEvents="none" style={[StyleSheet.absoluteFill, { backgroundColor: palette.stage }]}>
      <Image source={image.stageScrim} resizeMode="stretch" tintColor={palette.stage} style={styles.scrim} />
      <BrandWash />
    </View>
  )
}

/** The stage of Live TV: it glows in the operator's colours behind a playing preview. */
export const LiveBackdrop = memo(function LiveBackdrop({ previewing }: { previewing: boolean }) {
  const { accent, glow } = useBrand()
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <HomeBackdropView />
      {previewing && (
        <>
          <Image source={image.glow} resizeMode="stretch" tintColor={glow ?? accent} style={styles.hot} />
          <Image source={image.glow} resizeMode="stretch" tintColor={washMid(accent, glow)} style={styles.mid} />
        </>
      )}
    </View>
  )
})

/** Two layers of one ember would burn out, so the app's own accent gets a deeper second one. */
function washMid(accent: HexColor, glow: HexColor | null): HexColor {
  if (glow) return glow
  return accent.toLowerCase() === color.ember.toLowerCase() ? color.emberDeep : accent
}

const styles = StyleSheet.create({
  scrim: { position: 'absolute', width: '100%', height: '100%' },
  hot: { position: 'absolute', left: u(980), top: u(40), width: u(1000), height: u(640), opacity: 0.16 },
  mid: { position: 'absolute', left: u(1100), top: u(100), width: u(820), height: u(520), opacity: 0.1 },
})
