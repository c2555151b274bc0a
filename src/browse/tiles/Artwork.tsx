/*
 * Shows one picture by address, choosing between nothing, an empty box, a drawn demo picture, a
 * fading image and a plain one. The address is normalised first, and both the source and the
 * memory of failure hang on that form. A failed load is noted here and passed to the caller, and
 * the next render then leaves the picture out.
 */
import { useEffect, useMemo } from 'react'
import { Image, type ImageStyle, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { isDemoArtwork } from '../../live/demo/address'
import { DemoArt } from '../../live/demo/DemoArt'
import { useArtworkSource } from '../../ui/artworkHeaders'
import { artworkUri } from '../../ui/artworkUri'
import { useFailedPicture } from '../../ui/failedPicture'
import { FadeImage } from '../../ui/motion/FadeImage'
import { useStableCallbacks } from '../../ui/useStableCallbacks'

type Props = {
  uri: string | undefined
  style: StyleProp<ViewStyle>
  /** Keeps the box while there is no picture. */
  placeholder?: boolean
  fade?: boolean
  onLoad?(): void
  onUnavailable?(): void
}

/** A title's picture: loaded, or drawn where it is one of the demo's. */
export function Artwork({ uri, style, placeholder = false, fade = false, ...told }: Props) {
  const [failed, setFailed] = useFailedPicture()
  const address = artworkUri(uri)
  const sourceOf = useArtworkSource()
  const source = useMemo(() => (address === undefined ? undefined : sourceOf(address)), [address, sourceOf])
  const isDrawn = isDemoArtwork(address)
  const calls = useStableCallbacks({ loaded: () => told.onLoad?.() })
  // A drawn picture has no load event of its own, so this effect reports it as loaded once for
  // each address.
  useEffect(() => {
    if (isDrawn && address) calls.loaded()
  }, [isDrawn, address, calls])

  // Failure is held as an address and not as a flag, so a tile that is given another address tries
  // again without any reset.
  if (!address || address === failed) return placeholder ? <View style={style} /> : null
  if (isDrawn) return <DemoArt uri={address} style={style} />
  const fail = () => {
    setFailed(address)
    told.onUnavailable?.()
  }
  // Screen readers pass over the picture; what it stands for has to be said by the element around
  // it.
  const hidden = { accessible: false, importantForAccessibility: 'no' as const }
  if (fade) {
    return (
      <View style={[style, styles.clip]}>
        <FadeImage key={address} {...hidden} source={source} style={StyleSheet.absoluteFill} onError={fail} />
      </View>
    )
  }
  return (
    <Image
      {...hidden}
      source={source}
      style={style as StyleProp<ImageStyle>}
      fadeDuration={0}
      resizeMethod="resize"
      onLoad={calls.loaded}
      onError={fail}
    />
  )
}

const styles = StyleSheet.create({ clip: { overflow: 'hidden' } })
