/*
 * Turns an artwork address into a scalable drawing, with a poster's words set over it as native
 * text. The address resolves to one small description of palette, motif number and, for posters,
 * wording, which the layers then share. Painting goes from back to front: colour wash, glow,
 * motif, darkening, words. The drawing uses fixed viewBox units and stretches by itself, while the
 * text needs the measured width of its box to keep the same proportions. Places that look random
 * come from a generator seeded by palette and motif, so drawing again moves nothing.
 */
import { useId, useMemo, useState } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { Circle, Defs, Ellipse, G, Line, LinearGradient, RadialGradient, Rect, Stop, Svg } from 'react-native-svg'
import { useBrand } from '../../ui/theme/BrandContext'
import { color } from '../../ui/theme/palette'
import { artworkChance, artworkSeed, type DemoArtwork, demoArtwork } from './artwork'

/** The poster or backdrop behind a demo artwork address, drawn to fill its box. */
export function DemoArt({ uri, style }: { uri: string; style?: StyleProp<ViewStyle> }) {
  const art = useMemo(() => demoArtwork(uri), [uri])
  // Stays 0 until the first layout, which holds the words back for that long. A box 200 wide then
  // gives a scale of 0.5.
  const [width, setWidth] = useState(0)
  // The hooks above have to run before this return, since the address may change between one that
  // resolves and one that doesn't.
  if (!art) return <View style={style} />
  return (
    <View aria-hidden style={[styles.box, style]} onLayout={event => setWidth(event.nativeEvent.layout.width)}>
      <Picture art={art} />
      {art.kind === 'poster' && width > 0 && <PosterText poster={art} scale={width / 400} />}
    </View>
  )
}

const styles = StyleSheet.create({ box: { backgroundColor: color.carbon, overflow: 'hidden' } })

function Picture({ art }: { art: DemoArtwork }) {
  // In a browser, every drawing on the page shares one space of names.
  const name = useId().replace(/[^\w-]/g, '')
  const poster = art.kind === 'poster'
  // Units of the viewBox, not pixels: 2:3 for posters, 16:9 for backdrops. DemoArt divides by the
  // same 400 to scale the words, so the two must change together.
  const [width, height] = poster ? [400, 600] : [1280, 720]
  // Has to match the ids in Gradients letter for letter: with the name r1, 'wash' becomes
  // url(#r1wash).
  const fill = (gradient: string) => `url(#${name}${gradient})`
  return (
    <Svg
      style={StyleSheet.absoluteFill}
      width="100%"
      height="100%"
      viewBox={`0 0 ${width} ${height}`}
      preserveAspectRatio="xMidYMid slice"
    >
      <Gradients art={art} name={name} />
      <Rect width={width} height={height} fill={fill('wash')} />
      <Ellipse cx={width / 2} cy={height / 2} rx={width} ry={height} fill={fill('glow')} />
      <Motif art={art} width={width} height={height} orb={fill('orb')} />
      <Rect width={width} height={height} fill={fill(poster ? 'scrim' : 'side')} />
    </Svg>
  )
}

function Gradients({ art, name }: { art: DemoArtwork; name: string }) {
  const [dark, middle, light] = art.palette
  // The seed is altered so that the glow does not take its place from the same numbers as the
  // motif, which starts from the plain seed.
  const chance = artworkChance(artworkSeed(art) ^ 2654435769)
  // The glow's centre lies from 0.3 up to 0.8 of the width and, below, from 0.2 up to 0.5 of the
  // height. Swapping the two draws would move it.
  const across = 0.3 + chance() * 0.5
  const down = 0.2 + chance() * 0.3
  // Where the wash points, as shares of the picture: steeply down on a poster, mostly sideways on
  // a backdrop. Lengthened by 1.4, a poster's line ends at 0.56 across and 1.4 down.
  const [x, y] = art.kind === 'poster' ? [0.4, 1] : [1, 0.25]
  // The scrim is darkest where the title stands: 0.9 at the top for a series, 0.9 at the bottom
  // for a film.
  const seriesPoster = art.kind === 'poster' && art.titleOnTop
  // The light colour lies past the picture's edge. Stops end at 1, so the line itself is drawn longer.
  const beyond = 1.4
  return (
    <Defs>
      <LinearGradient id={`${name}wash`} x1={0} y1={0} x2={x * beyond} y2={y * beyond}>
        <Stop offset={0} stopColor={dark} />
        <Stop offset={0.72 / beyond} stopColor={middle} />
        <Stop offset={1} stopColor={light} />
      </LinearGradient>
      {/* Its ellipse is twice the picture's size and centred on it, and places in it are halved to match. */}
      <RadialGradient id={`${name}glow`} cx={0.25 + across / 2} cy={0.25 + down / 2} r={0.55 / 2}>
        <Stop offset={0} stopColor={light} stopOpacity={0.33} />
        <Stop offset={1} stopColor={light} stopOpacity={0} />
      </RadialGradient>
      <RadialGradient id={`${name}orb`}>
        <Stop offset={0} stopColor={light} stopOpacity={0.75} />
        <Stop offset={0.62} stopColor={light} stopOpacity={0} />
      </RadialGradient>
      <LinearGradient id={`${name}scrim`} x1={0} y1={0} x2={0} y2={1}>
        <Stop offset={0} stopColor={color.carbon} stopOpacity={seriesPoster ? 0.9 : 0} />
        <Stop offset={0.5} stopColor={color.carbon} stopOpacity={0} />
        <Stop offset={1} stopColor={color.carbon} stopOpacity={seriesPoster ? 0.7 : 0.9} />
      </LinearGradient>
      <LinearGradient id={`${name}side`} x1={0} y1={0} x2={1} y2={0}>
        <Stop offset={0} stopColor={color.carbon} stopOpacity={0.82} />
        <Stop offset={0.45} stopColor={color.carbon} stopOpacity={0.3} />
        <Stop offset={0.7} stopColor={color.carbon} stopOpacity={0} />
      </LinearGradient>
    </Defs>
  )
}

type MotifProps = { art: DemoArtwork; width: number; height: number; orb: string }

/**
 * Three numbers are drawn before the motif is chosen, and the stripes draw a fourth. Their order
 * is part of the picture: one more draw in front would shift the shapes of existing titles.
 */
function Motif({ art, width, height, orb }: MotifProps) {
  const light = art.palette[2]
  const chance = artworkChance(artworkSeed(art))
  // On a poster the centre falls between 100 and 340 across and between 90 and 390 down, and size
  // between 270 and 480.
  const cx = (0.25 + chance() * 0.6) * width
  const cy = (0.15 + chance() * 0.5) * height
  const size = Math.max(width, height) * (0.45 + chance() * 0.35)
  // At size 340 the rings have radii of about 142 and 100, with strokes 10 and 4.25 wide.
  if (art.motif === 0) {
    return (
      <G fill="none" stroke={light}>
        <Circle cx={cx} cy={cy} r={size / 2.4} strokeOpacity={0.38} strokeWidth={size / 34} />
        <Circle cx={cx} cy={cy} r={size / 3.4} strokeOpacity={0.18} strokeWidth={size / 80} />
      </G>
    )
  }
  if (art.motif === 1) {
    const horizon = cy + size * 0.1
    return (
      <G>
        <Circle cx={cx} cy={cy} r={size / 2} fill={orb} />
        <Line x1={0} y1={horizon} x2={width} y2={horizon} stroke={light} strokeOpacity={0.35} strokeWidth={2} />
      </G>
    )
  }
  if (art.motif === 2) {
    // Gaps are as wide as stripes. On a poster both are about 28.6, so the left edges step by
    // about 57.1 from -400, 20 of them.
    const stripe = width / 14
    const lefts = Array.from(
      { length: Math.ceil((width + height) / (2 * stripe)) + 2 },
      (_, i) => -width + i * 2 * stripe,
    )
    // The angle runs from 20 up to 60 degrees around the picture's middle. At three picture
    // heights, the stripes keep their ends out of view when turned.
    return (
      <G fill={light} fillOpacity={0.12} transform={`rotate(${20 + chance() * 40} ${width / 2} ${height / 2})`}>
        {lefts.map(left => (
          <Rect key={left} x={left} y={-height} width={stripe} height={3 * height} />
        ))}
      </G>
    )
  }
  // Whatever is not 0, 1 or 2 ends here. The centre lies below the bottom edge, so what shows is
  // arcs, their radii growing from 0.35 to 1.01 of size while the opacity falls from 0.34 to 0.13.
  return (
    <G fill="none" stroke={light} strokeWidth={size / 60}>
      {[0, 1, 2, 3].map(i => (
        <Circle
          key={i}
          cx={0.85 * width}
          cy={1.05 * height}
          r={size * (0.35 + 0.22 * i)}
          strokeOpacity={0.34 - 0.07 * i}
        />
      ))}
    </G>
  )
}

function PosterText({ poster, scale }: { poster: Extract<DemoArtwork, { kind: 'poster' }>; scale: number }) {
  const { font } = useBrand()
  const length = poster.title.length
  // Longer titles are set smaller: "Moss and Pebble" has 15 characters and gets 54, which is 27 in
  // a box 200 wide.
  const titleSize = (length > 22 ? 46 : length > 14 ? 54 : 64) * scale
  const edge = 30 * scale
  // A film's block hangs from the bottom and grows upwards with its title; that of a series starts
  // below the label and grows downwards.
  const block = poster.titleOnTop ? { top: 66 * scale } : { bottom: 36 * scale }
  const ivory = { color: color.ivory }
  return (
    <>
      <Text
        numberOfLines={1}
        style={[
          ivory,
          { position: 'absolute', top: edge, left: edge, right: edge, opacity: 0.78 },
          { fontFamily: font.semi, fontSize: 15 * scale, letterSpacing: 3.3 * scale },
        ]}
      >
        {poster.label.toUpperCase()}
      </Text>
      <View style={[{ position: 'absolute', left: edge, right: edge }, block]}>
        <Text
          numberOfLines={3}
          style={[
            ivory,
            { fontFamily: font.display, fontSize: titleSize, lineHeight: titleSize * 0.98 },
            // The lines are set so close that the last one's descenders reach out of its own.
            { paddingBottom: titleSize * 0.15, marginBottom: titleSize * -0.15 },
          ]}
        >
          {poster.title}
        </Text>
        {!poster.titleOnTop && (
          <Text
            style={[ivory, { fontFamily: font.italic, fontSize: 26 * scale, marginTop: 14 * scale, opacity: 0.82 }]}
          >
            {poster.year}
          </Text>
        )}
      </View>
    </>
  )
}
