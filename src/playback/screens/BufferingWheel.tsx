/*
 * Dims the picture and shows a wheel while playback is stalled, with a line of text added if the
 * stall drags on. Mounting is the clock: the outer component mounts Stall when buffering begins
 * and unmounts it when buffering ends. Stall starts two independent timers on mount, so the end of
 * a stall drops both timers and everything they had switched on.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassBar } from '../../ui/glass/GlassBar'
import { keyWords } from '../../ui/keyWords'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'

const WHEEL_MS = 300
const WORDS_MS = 8_000

/** Shows nothing for a short stall, a wheel for a longer one, and words once it takes too long. */
export function BufferingWheel({ buffering, live = false }: { buffering: boolean; live?: boolean }) {
  // A new wheel for every stall, so that each starts its waits from zero.
  return buffering ? <Stall live={live} /> : null
}

function Stall({ live }: { live: boolean }) {
  // Both waits count from the same mount, so the words come 8 seconds into the stall, 7.7 seconds
  // after the wheel.
  const wheelShown = useAfter(WHEEL_MS)
  const wordsShown = useAfter(WORDS_MS)
  if (!wheelShown) return null
  return (
    <MediaBrandProvider>
      <View pointerEvents="none" style={styles.layer}>
        <LoadingWheel overVideo size={u(120)} />
        {wordsShown && (
          <GlassBar glass style={styles.words}>
            <BrandText style={styles.line}>
              {live ? 'This channel isn’t answering. Still trying.' : 'The stream is slow to respond.'}
            </BrandText>
            {live && (
              <BrandText style={styles.hint}>{`Press ${keyWords.back} to leave, or pick another channel.`}</BrandText>
            )}
          </GlassBar>
        )}
      </View>
    </MediaBrandProvider>
  )
}

/**
 * Goes from false to true once and stays there until the component unmounts. The cleanup clears
 * the timer, so a stall that ends after 200 ms never draws the wheel.
 */
function useAfter(ms: number): boolean {
  const [passed, setPassed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setPassed(true), ms)
    return () => clearTimeout(timer)
  }, [ms])
  return passed
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: u(28),
    backgroundColor: color.dim,
  },
  words: { alignItems: 'center', gap: u(4), paddingVertical: u(16), paddingHorizontal: u(32), borderRadius: u(32) },
  line: { color: color.ivory, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
  hint: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
})
