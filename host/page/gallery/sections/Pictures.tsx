/*
 * Shows the packaged scrims and texture over drawn backgrounds, where their effect can be judged.
 * `Scene` paints a sunset, then whatever it is given: a `Scrim` filling the frame and, in two of
 * them, a title on top. The team panel draws two gradients that meet along a slanting edge and
 * lays the texture over both. Order matters throughout, since later children are painted over
 * earlier ones.
 */
import type { ReactNode } from 'react'
import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { Defs, LinearGradient, Path, Rect, Stop, Svg } from 'react-native-svg'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'
import { color, teamGradient } from '../../../../src/ui/theme/palette'
import { image } from '../../../../src/ui/theme/pictures'

/** The packaged pictures where they belong: scrims over a bright picture, the texture over two teams' colours. */
export function Pictures() {
  const { stage, ivory } = useTheme()
  return (
    <View style={styles.section}>
      <View style={styles.row}>
        <Scene width={960} height={540}>
          <Scrim source={image.stageScrim} tint={stage} />
          <BrandText style={[styles.title, { color: ivory }]}>The Long Way Home</BrandText>
        </Scene>
        <View style={styles.teams}>
          <TeamColours id="away" from={teamGradient('#7A1F2B')} path="M0 0H232L168 157H0Z" />
          <TeamColours id="home" from={teamGradient('#1D428A')} path="M232 0H400V157H168Z" />
          <Image source={image.matchupTexture} resizeMode="stretch" style={styles.fill} />
        </View>
      </View>
      <View style={styles.row}>
        <Scene width={400} height={225}>
          <Scrim source={image.cardScrim} tint={color.carbon} />
          <BrandText style={styles.card}>Evening News</BrandText>
        </Scene>
        <Scene width={400} height={225}>
          <Scrim source={image.scrimTop} tint={color.carbon} />
        </Scene>
        <Scene width={400} height={225}>
          <Scrim source={image.scrimBottom} tint={color.carbon} />
        </Scene>
      </View>
    </View>
  )
}

/**
 * Both sizes in use, 960 by 540 and 400 by 225, have the 16:9 shape of the 160 by 90 drawing, so
 * stretching it with `preserveAspectRatio="none"` doesn't distort it. The gradient's id holds the
 * width because ids are shared across a web page. The three small scenes all use `sky400`, which
 * does no harm as their gradients are identical.
 */
function Scene({ width, height, children }: { width: number; height: number; children: ReactNode }) {
  return (
    <View style={[styles.scene, { width: u(width), height: u(height) }]}>
      <Svg width="100%" height="100%" viewBox="0 0 160 90" preserveAspectRatio="none" style={styles.fill}>
        <Defs>
          <LinearGradient id={`sky${width}`} x1="0%" y1="0%" x2="0%" y2="100%">
            <Stop offset="0" stopColor="#F7C873" />
            <Stop offset="0.6" stopColor="#D9745B" />
            <Stop offset="1" stopColor="#5B4B73" />
          </LinearGradient>
        </Defs>
        <Rect width={160} height={90} fill={`url(#sky${width})`} />
        <Path d="M0 62L28 40L52 58L86 28L118 56L140 44L160 58V90H0Z" fill="#3D3557" />
      </Svg>
      {children}
    </View>
  )
}

/**
 * `tintColor` recolours the picture and keeps its transparency, so one file can fade into any
 * colour: the theme's stage here, carbon there.
 */
function Scrim({ source, tint }: { source: ImageSourcePropType; tint: string }) {
  return <Image source={source} resizeMode="stretch" tintColor={tint} style={styles.fill} />
}

/**
 * `id` names the gradient and also sets its direction: `away` runs from the left edge inwards, and
 * any other id from the right. Percentages refer to the path's own box, 232 wide for both teams,
 * so away spans x 0 to 174 and home mirrors it from 400 to 226. The two paths share the edge from
 * (232, 0) to (168, 157), leaving neither gap nor overlap. `from` needs three colours.
 */
function TeamColours({ id, from, path }: { id: string; from: readonly string[]; path: string }) {
  return (
    <Svg width="100%" height="100%" viewBox="0 0 400 157" style={styles.fill}>
      <Defs>
        <LinearGradient id={id} x1={id === 'away' ? '0%' : '100%'} y1="0%" x2={id === 'away' ? '75%' : '25%'} y2="100%">
          <Stop offset="0" stopColor={from[0]} />
          <Stop offset="0.45" stopColor={from[1]} />
          <Stop offset="1" stopColor={from[2]} />
        </LinearGradient>
      </Defs>
      <Path d={path} fill={`url(#${id})`} />
    </Svg>
  )
}

/**
 * `fill` takes the drawing and scrim out of the layout, so the title is the one child placed by
 * `flex-end` and lands at the bottom. `teams` is 400 by 157, the same as its drawing's view box.
 */
const styles = StyleSheet.create({
  section: { gap: u(32) },
  row: { flexDirection: 'row', gap: u(28) },
  scene: { borderRadius: u(16), overflow: 'hidden', justifyContent: 'flex-end' },
  fill: { position: 'absolute', left: 0, top: 0, width: '100%', height: '100%' },
  title: { fontFamily: font.display, fontSize: u(76), margin: u(48) },
  card: { fontFamily: font.semi, fontSize: u(26), margin: u(18), color: '#F4F2EE' },
  teams: { width: u(400), height: u(157), borderRadius: u(16), overflow: 'hidden' },
})
