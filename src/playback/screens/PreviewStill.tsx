/*
 * Draws a preview frame above the track, kept within the track's ends. The wanted frame loads in
 * an invisible Still while shownFrame picks what to display from it and the last loaded one. Its
 * onLoad stores it as loaded, which redraws the box and removes the hidden copy.
 */
import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import type { PreviewFrame, PreviewFrames } from '../../live/descriptor'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { shownFrame } from './previewFrames'

const WIDTH = u(320)

type Props = {
  frames: PreviewFrames
  atMs: number
  /** Where the position lies on the track, in percent. */
  along: number
  trackWidth: number
  lift?: number
}

/** The picture that floats above the track while the viewer moves through a title. */
export function PreviewStill({ frames, atMs, along, trackWidth, lift = u(56) }: Props) {
  const [loaded, setLoaded] = useState<PreviewFrame | null>(null)
  const wanted = frames.frameAt(atMs)
  const shown = shownFrame(wanted, loaded, atMs)
  const height = Math.round((WIDTH * wanted.height) / wanted.width)
  // Centred on the position, then clamped. With WIDTH 320 and a track of 1600, 50 percent gives
  // 640, 5 percent gives -80 and so 0, and 100 percent gives 1440 and so 1280.
  const left = Math.max(0, Math.min(trackWidth - WIDTH, (along / 100) * trackWidth - WIDTH / 2))
  return (
    <View pointerEvents="none" style={[styles.box, { height, left, bottom: lift }]}>
      {shown && <Still key={shown.uri} frame={shown} />}
      {loaded?.uri !== wanted.uri && (
        <Still key={`next ${wanted.uri}`} frame={wanted} hidden onLoad={() => setLoaded(wanted)} />
      )}
    </View>
  )
}

function Still({ frame, hidden = false, onLoad }: { frame: PreviewFrame; hidden?: boolean; onLoad?(): void }) {
  const { uri, width, sheet } = frame
  const scale = WIDTH / width
  // For a frame cut from a sheet, the whole sheet is scaled and shifted until the frame fills the
  // box, which clips the rest. A frame 160 wide at x 480 gives scale 2 and left -960.
  const place = sheet && {
    left: -sheet.x * scale,
    top: -sheet.y * scale,
    width: sheet.width * scale,
    height: sheet.height * scale,
  }
  return (
    <Image
      source={{ uri }}
      resizeMode={sheet ? 'stretch' : 'contain'}
      fadeDuration={0}
      accessible={false}
      onLoad={onLoad}
      style={[styles.picture, place, hidden && styles.hidden]}
    />
  )
}

const styles = StyleSheet.create({
  box: { position: 'absolute', width: WIDTH, overflow: 'hidden', borderRadius: u(8), backgroundColor: color.raised },
  picture: { position: 'absolute', width: '100%', height: '100%' },
  hidden: { opacity: 0 },
})
