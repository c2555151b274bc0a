/*
 * Shows the search sheet over the screen: a text field, a hint with the number of matches, and a
 * way to close. It keeps no text of its own: every change goes out through onChange and comes back
 * as `draft`, together with a count. Opening asks for the keyboard, and the field reports its
 * focus to the browse focus model. One animated value drives the whole entrance, from transparent,
 * lower and slightly smaller to its resting place.
 */
import { useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassField } from '../../ui/glass/GlassField'
import { KAVRI_EASING } from '../../ui/motion/easing'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { SheetClose } from '../../ui/SheetClose'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useBrowseFocus, useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { hintLine, SEARCH_FIELD_KEY } from './searchRows'

const ENTER_MS = 220

type Props = {
  draft: string
  /** How many titles match what is typed; null while that isn't known. */
  count: number | null
  onChange(text: string): void
  /**
   * Carries no text, so the caller submits the draft that it holds itself.
   */
  onSubmit(): void
  onClose(): void
}

export function SearchSheet({ draft, count, onChange, onSubmit, onClose }: Props) {
  const styles = useStyles()
  const { model } = useBrowseFocus()
  // Used three times: as opacity, as the way up and as the scale. At 0.5 the sheet is half
  // transparent, has half its way left and stands at a scale of 0.985.
  const enter = useEntrance()
  return (
    <Animated.View style={[StyleSheet.absoluteFill, { opacity: enter }]}>
      <View style={styles.scrim}>
        <Animated.View
          style={{
            transform: [
              { translateY: enter.interpolate({ inputRange: [0, 1], outputRange: [u(28), 0] }) },
              { scale: enter.interpolate({ inputRange: [0, 1], outputRange: [0.97, 1] }) },
            ],
          }}
        >
          <GlassBar glass style={styles.sheet}>
            <SheetClose onPress={onClose} />
            <BrandText style={styles.kicker}>SEARCH</BrandText>
            <BrandText style={styles.title}>What would you like to watch?</BrandText>
            <GlassField
              ref={useRegistered(contentKey(SEARCH_FIELD_KEY))}
              openKeyboard
              label="Search"
              value={draft}
              onChangeText={onChange}
              onSubmitEditing={onSubmit}
              onFocus={() => model.seen(contentKey(SEARCH_FIELD_KEY))}
            />
            <BrandText numberOfLines={1} style={styles.hint}>
              {hintLine(draft, count, deviceWords.thisDevice)}
            </BrandText>
          </GlassBar>
        </Animated.View>
      </View>
    </Animated.View>
  )
}

/** Invisible until it is known whether things may move. */
function useEntrance(): Animated.Value {
  const reduced = useReducedMotion()
  // Begins at 0 and is kept for as long as the sheet is mounted, so typing doesn't play the
  // entrance again.
  const [enter] = useState(() => new Animated.Value(0))
  useEffect(() => {
    // The value stays at 0 here. The effect runs again when the setting is known, and without that
    // the sheet would never show.
    if (reduced === 'unknown') return undefined
    // Goes straight to the end, which also completes a rise that the cleanup has just stopped.
    if (reduced === 'on') {
      enter.setValue(1)
      return undefined
    }
    const rise = Animated.timing(enter, {
      toValue: 1,
      duration: ENTER_MS,
      easing: KAVRI_EASING,
      useNativeDriver: true,
    })
    rise.start()
    // Stops the rise when the sheet closes or the motion setting changes, before the next run
    // takes over the value.
    return () => rise.stop()
  }, [reduced, enter])
  return enter
}

/**
 * The scrim appends C7 as the alpha of a hex colour, 199 of 255 or about 78%, so `carbon` has to
 * be written with six hex digits.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    scrim: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: `${palette.carbon}C7` },
    sheet: { width: u(1080), padding: u(56), borderRadius: u(36), gap: u(16), backgroundColor: palette.surface },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(20), letterSpacing: u(4.8) },
    title: { color: palette.ivory, fontFamily: font.display, fontSize: u(56), lineHeight: u(68), marginBottom: u(12) },
    hint: { color: palette.muted, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
  }),
)
