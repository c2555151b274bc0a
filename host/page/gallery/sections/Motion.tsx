/*
 * Gathers the moving components: loading wheels, placeholder bones, the pairing animation, and
 * text and a picture that fade in. The third row is keyed by `run`, and "Play again" raises that
 * number, so React throws the row away and mounts it afresh. The count of finished pairings is
 * held outside that row and so survives each replay. The first line prints the reduced motion
 * setting in force, to be read against what moves.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassButton } from '../../../../src/ui/glass/GlassButton'
import { Bone } from '../../../../src/ui/motion/Bone'
import { FadeImage } from '../../../../src/ui/motion/FadeImage'
import { FadeIn } from '../../../../src/ui/motion/FadeIn'
import { LoadingWheel } from '../../../../src/ui/motion/LoadingWheel'
import { Pairing } from '../../../../src/ui/motion/Pairing'
import { useReducedMotion } from '../../../../src/ui/motion/reduceMotion'
import { MediaBrandProvider, useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'
import { color } from '../../../../src/ui/theme/palette'
import { image } from '../../../../src/ui/theme/pictures'

/** What moves, and how it holds still for a viewer who asked for less motion. */
export function Motion() {
  // Read outside the inner `MediaBrandProvider`, so these are the surrounding theme's colours and
  // not those given to the wheel over video.
  const { ivory, muted } = useTheme()
  const reduced = useReducedMotion()
  // The key of the replayed row. Going from 0 to 1 remounts everything in it, which restarts
  // animations that play on mount; merely rendering again would leave them finished.
  const [run, setRun] = useState(0)
  // Goes up by one for each `onDone`: one finished run shows 1, and a finished replay shows 2. The
  // updater form works from the latest count, whichever render's callback is called.
  const [paired, setPaired] = useState(0)
  return (
    <View style={styles.section}>
      <BrandText style={[styles.note, { color: muted }]}>{`Reduced motion: ${reduced}`}</BrandText>
      <View style={styles.row}>
        <LoadingWheel size={u(120)} />
        <LoadingWheel size={u(64)} />
        <LoadingWheel size={u(36)} />
        <MediaBrandProvider>
          <View style={styles.video}>
            <LoadingWheel size={u(96)} overVideo />
          </View>
        </MediaBrandProvider>
      </View>
      <View style={styles.row}>
        <Bone style={styles.poster} />
        <View style={styles.lines}>
          <Bone style={styles.title} />
          <Bone style={styles.line} />
          <Bone style={styles.line} />
        </View>
      </View>
      <View key={run} style={styles.row}>
        <Pairing size={u(220)} onDone={() => setPaired(old => old + 1)} />
        <FadeIn style={styles.fading}>
          <BrandText style={[styles.headline, { color: ivory }]}>Good evening</BrandText>
        </FadeIn>
        <FadeImage source={image.glow} tintColor={color.ember} style={styles.glow} />
      </View>
      <View style={styles.row}>
        <GlassButton onPress={() => setRun(old => old + 1)}>
          <BrandText style={[styles.label, { color: ivory }]}>Play again</BrandText>
        </GlassButton>
        <BrandText style={[styles.note, { color: muted }]}>{`Times paired: ${paired}`}</BrandText>
      </View>
    </View>
  )
}

/**
 * `video` is a plain coloured block in place of a picture, so that `overVideo` has something to be
 * seen against. The bones take their sizes from here: a poster, a title line and two thinner lines
 * of text.
 */
const styles = StyleSheet.create({
  section: { gap: u(36) },
  row: { flexDirection: 'row', alignItems: 'center', gap: u(40) },
  video: { padding: u(28), borderRadius: u(20), backgroundColor: '#2F5F7A' },
  poster: { width: u(160), height: u(240), borderRadius: u(14) },
  lines: { gap: u(18) },
  title: { width: u(520), height: u(40), borderRadius: u(8) },
  line: { width: u(760), height: u(22), borderRadius: u(6) },
  fading: { width: u(480) },
  headline: { fontFamily: font.display, fontSize: u(72) },
  glow: { width: u(360), height: u(250) },
  label: { fontFamily: font.semi, fontSize: u(28) },
  note: { fontFamily: font.body, fontSize: u(24) },
})
