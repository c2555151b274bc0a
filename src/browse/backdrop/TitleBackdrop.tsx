/*
 * Draws a title's picture under a tint of the stage colour, a scrim and the brand wash. The
 * candidates are tried in order: the backdrop in the title's own facts, the one from
 * useTitleMetadata, then a blurred wash of the poster. Art and Wash report an address that fails
 * to load, the state remembers it, and the next render moves on to the following candidate. When
 * none is left, the stage and its dressing remain.
 */
import { useContext, useMemo, useState } from 'react'
import { Image, StyleSheet, useWindowDimensions, View } from 'react-native'
import { isDemoArtwork } from '../../live/demo/address'
import { DemoArt } from '../../live/demo/DemoArt'
import type { TitleFacts } from '../../live/records'
import { useArtworkSource } from '../../ui/artworkHeaders'
import { artworkUri } from '../../ui/artworkUri'
import { BrandWash } from '../../ui/brand/BrandWash'
import { ServersOffContext } from '../../ui/failedPicture'
import { FadeImage } from '../../ui/motion/FadeImage'
import { useTheme } from '../../ui/theme/BrandContext'
import { image } from '../../ui/theme/pictures'
import { useTitleMetadata } from '../titles/titleMetadata'

type Props = {
  name: string
  kind: 'movie' | 'series'
  facts?: TitleFacts | undefined
  /** A poster to make a wash of, where there is no wide picture. */
  fallbackUrl?: string | undefined
  /** How far down the picture goes. */
  reach?: 'page' | 'hero'
}

const HERO_SHARE = 0.66

/** The picture behind a title: its own, the outside world's, or a wash of its poster. */
export function TitleBackdrop({ name, kind, facts, fallbackUrl, reach = 'page' }: Props) {
  const { stage } = useTheme()
  const window = useWindowDimensions()
  const year = facts?.year
  const found = useTitleMetadata({ name, kind, ...(year !== undefined && { year }) })
  const serversOff = useContext(ServersOffContext)
  const [failures, setFailures] = useState<{ name: string; serversOff: string; uris: readonly string[] }>()
  // Failures count only for the title and the serversOff value they were recorded under. A change
  // of either gives every address another try, with no effect needed to clear the state.
  const failed = failures?.name === name && failures.serversOff === serversOff ? failures.uris : []
  // Builds on the filtered list, so the first failure after such a change also drops the outdated
  // addresses.
  const fail = (uri: string) => setFailures({ name, serversOff, uris: [...failed, uri] })
  const usable = (address: string | undefined) => {
    // The converted address is the one to compare, since Art and Wash receive that form and hand
    // it back to fail.
    const uri = artworkUri(address)
    return uri !== undefined && !failed.includes(uri) ? uri : undefined
  }
  const art = usable(facts?.backdropUrl) ?? usable(found?.backdropUrl)
  // The poster is looked at only when both backdrops are out, so Art and Wash are never drawn
  // together.
  const fallback = art === undefined ? usable(fallbackUrl) : undefined
  // The hero takes 66% of the window's height: 1080 gives 712.8, rounded to 713, while a page
  // takes the full 1080.
  const size = {
    width: window.width,
    height: reach === 'hero' ? Math.round(window.height * HERO_SHARE) : window.height,
  }
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <View style={[StyleSheet.absoluteFill, { backgroundColor: stage }]} />
      <View style={[styles.art, size]}>
        {art !== undefined && <Art key={art} uri={art} onFailed={fail} />}
        {fallback !== undefined && <Wash key={fallback} uri={fallback} {...size} onFailed={fail} />}
        <View style={[StyleSheet.absoluteFill, { backgroundColor: stage, opacity: 0.25 }]} />
        <Image source={image.stageScrim} resizeMode="stretch" tintColor={stage} style={styles.fill} />
        <BrandWash />
      </View>
    </View>
  )
}

type ArtProps = { uri: string; onFailed(uri: string): void }

function Art({ uri, onFailed }: ArtProps) {
  const sourceOf = useArtworkSource()
  const source = useMemo(() => sourceOf(uri), [sourceOf, uri])
  // Demo artwork is drawn by its own component, which gets no onFailed, so such an address never
  // joins the failures.
  if (isDemoArtwork(uri)) return <DemoArt uri={uri} style={styles.fill} />
  return <FadeImage source={source} resizeMode="cover" style={styles.fill} onError={() => onFailed(uri)} />
}

/** Drawn at an eighth of its size and magnified: a full-size blur would cost the frame. */
const WASH_SCALE = 8

function Wash({ uri, onFailed, width, height }: ArtProps & { width: number; height: number }) {
  const sourceOf = useArtworkSource()
  const source = useMemo(() => sourceOf(uri), [sourceOf, uri])
  if (isDemoArtwork(uri)) return <DemoArt uri={uri} style={styles.fill} />
  // For an area of 1920 by 1080 the image is laid out at 240 by 135 and the transform enlarges it
  // eight times. Scaling works from the middle, so the centring in styles.wash is what makes the
  // result line up with the box.
  const small = { width: width / WASH_SCALE, height: height / WASH_SCALE }
  return (
    <View style={styles.wash}>
      <Image
        source={source}
        resizeMode="cover"
        blurRadius={5}
        style={{ ...small, transform: [{ scale: WASH_SCALE }] }}
        onError={() => onFailed(uri)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  art: { position: 'absolute', top: 0, left: 0, overflow: 'hidden' },
  fill: { position: 'absolute', top: 0, left: 0, width: '100%', height: '100%' },
  wash: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: '100%',
    height: '100%',
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    opacity: 0.6,
  },
})
