/*
 * Draws the plain stage and, once there is a title for the recent entry, lays that title's picture
 * over it. When useBelowHero turns true the picture fades out but stays mounted, so coming back
 * needs only another fade.
 */
import { memo, type ReactNode, useEffect, useMemo, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import { useAnswer } from '../../catalog/useAnswer'
import type { CatalogView } from '../../catalog/view'
import type { Recent } from '../../household/recents'
import { KAVRI_EASING } from '../../ui/motion/easing'
import { reducedMotionNow } from '../../ui/motion/reduceMotion'
import { type HeroTitle, heroTitle } from '../home/recentTitles'
import { useBelowHero } from '../home/useBelowHero'
import { HomeBackdropView } from './Backdrops'
import { TitleBackdrop } from './TitleBackdrop'

/** Home stands before the picture of what was watched last, as long as its top is in sight. */
export const HomeBackdrop = memo(function HomeBackdrop({ catalog, recent }: Props) {
  // Memoised so that useAnswer is handed the same answer until the catalog or the recent entry
  // changes, not a new one on every render.
  const title = useAnswer<HeroTitle | null>(
    useMemo(() => heroTitle(catalog, recent), [catalog, recent]),
    null,
  )
  const below = useBelowHero()
  return (
    <>
      <HomeBackdropView />
      {title && (
        <HeroFade shown={!below}>
          <TitleBackdrop
            name={title.name}
            kind={title.kind}
            facts={title.facts}
            fallbackUrl={title.posterUrl}
            reach="hero"
          />
        </HeroFade>
      )}
    </>
  )
})

type Props = { catalog: CatalogView; recent: Recent | undefined }

const FADE_MS = 280

function HeroFade({ shown, children }: { shown: boolean; children: ReactNode }) {
  // Starts at its goal, so a picture that arrives while it should be shown is there without a fade
  // from this component.
  const [opacity] = useState(() => new Animated.Value(shown ? 1 : 0))
  useEffect(() => {
    const toValue = shown ? 1 : 0
    // With motion reduced the opacity jumps to its goal, and no animation is left to clean up.
    if (reducedMotionNow() !== 'off') {
      opacity.setValue(toValue)
      return undefined
    }
    const fade = Animated.timing(opacity, { toValue, duration: FADE_MS, easing: KAVRI_EASING, useNativeDriver: true })
    fade.start()
    // Stopping the old fade when the direction changes keeps two fades from driving the same
    // opacity.
    return () => fade.stop()
  }, [shown, opacity])
  return (
    <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, { opacity }]}>
      {children}
    </Animated.View>
  )
}
