// A short notice of the recorder in the corner, over everything. It takes neither focus nor touches.

import { memo, useEffect, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { GlassPane } from '../ui/glass/layers'
import { useReducedMotion } from '../ui/motion/reduceMotion'
import { MediaBrandProvider } from '../ui/theme/BrandContext'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import type { DvrNotice } from './records'

/**
 * The card sits 48 units below the top edge and is about 87 units tall: 32 of padding, 28 and 25
 * of text, 2 of gap. Its lower edge is thus near 135, and a shift of 180 upwards takes it out of
 * sight.
 */
const HIDDEN = -u(180)
const SPRING = { damping: 22, stiffness: 240, mass: 0.9 }
const LEAVE_MS = 220

export const DvrToast = memo(function DvrToast({ notice }: { notice: DvrNotice | null }) {
  // Kept while the card slides out.
  const [shown, setShown] = useState(notice)
  // Made once and kept for the component's life. With a notice there at mount it starts at 0, so
  // that first card stands in place without sliding in.
  const [offset] = useState(() => new Animated.Value(notice ? 0 : HIDDEN))
  const reduced = useReducedMotion() === 'on'
  // The effect reads the setting through this ref, so a change of the setting alone does not run
  // the effect again and disturb a slide under way.
  const isReduced = useRef(reduced)
  isReduced.current = reduced
  // Set during render, so React renders again with the new notice before the old text is painted.
  // A null notice changes nothing here, which leaves the card its words on the way out.
  if (notice && notice !== shown) setShown(notice)

  useEffect(() => {
    const toValue = notice ? 0 : HIDDEN
    // Without a slide there is no end to wait for, so the card is removed at once.
    if (isReduced.current) {
      offset.setValue(toValue)
      if (!notice) setShown(null)
      return undefined
    }
    const slide = notice
      ? Animated.spring(offset, { toValue, ...SPRING, useNativeDriver: true })
      : Animated.timing(offset, {
          toValue,
          duration: LEAVE_MS,
          easing: Easing.inOut(Easing.ease),
          useNativeDriver: true,
        })
    // A slide that is stopped reports finished as false. When a new notice comes while the old
    // card leaves, the cleanup stops that slide, and its callback must not clear the card that is
    // now wanted.
    slide.start(({ finished }) => finished && !notice && setShown(null))
    return () => slide.stop()
  }, [notice, offset])

  if (!shown) return null
  return (
    <MediaBrandProvider>
      <Animated.View pointerEvents="none" style={[styles.place, { transform: [{ translateY: offset }] }]}>
        <Card notice={shown} />
      </Animated.View>
    </MediaBrandProvider>
  )
})

function Card({ notice: { title, detail, tone } }: { notice: DvrNotice }) {
  const look = useStyles()
  return (
    <View style={look.card}>
      <GlassPane fill={look.fill.color} radius={u(20)} body={0.44} />
      <View style={[look.dot, tone === 'warning' && look.warning]} />
      <View style={look.words}>
        <BrandText numberOfLines={1} style={look.title}>
          {title}
        </BrandText>
        <BrandText numberOfLines={1} style={look.detail}>
          {detail}
        </BrandText>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ place: { position: 'absolute', top: u(48), right: u(64) } })

const useStyles = themedStyles(color =>
  StyleSheet.create({
    fill: { color: color.shade },
    card: {
      maxWidth: u(640),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(16),
      paddingHorizontal: u(24),
      paddingVertical: u(16),
      borderRadius: u(20),
      borderWidth: 1,
      borderColor: color.hairline,
    },
    dot: { width: u(12), height: u(12), borderRadius: u(6), backgroundColor: color.live },
    warning: { backgroundColor: color.notice },
    words: { flexShrink: 1, gap: u(2) },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(21), lineHeight: u(28) },
    detail: { color: color.text, fontFamily: font.body, fontSize: u(18), lineHeight: u(25) },
  }),
)
