/*
 * Shows a horizontal row of fifty cards and records which of them React draws. Each `Card` owns
 * its zoom and sits in its own `Profiler`, which reports the card's name to `noteDrawn` whenever
 * something within it renders. The names gather in a global list that code outside the component
 * can read.
 */
import { Profiler, useRef } from 'react'
import type { View } from 'react-native'
import { Animated, ScrollView, StyleSheet } from 'react-native'
import { useFocusZoom } from '../../../../src/ui/glass/focusZoom'
import { GlassPressable } from '../../../../src/ui/glass/GlassPressable'
import { LogoTile } from '../../../../src/ui/LogoTile'
import { MediaBrandProvider, useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'
import { tintFor } from '../../../../src/ui/theme/palette'

/**
 * The names run from "Channel 1" to "Channel 50" and serve as key, label, tint source and profiler
 * id, so they must be unique.
 */
const CARDS = Array.from({ length: 50 }, (_, index) => `Channel ${index + 1}`)

/**
 * It has to be `var`: a `let` or `const` declared here would not become a typed property of
 * `globalThis`.
 */
declare global {
  /** Which cards were drawn, oldest first; the gallery's journey reads and empties it. */
  var drawnCards: string[] | undefined
}

/** A long row: a step along it draws the card that took the focus and the one that lost it, and nothing else. */
export function CardRow() {
  return (
    <MediaBrandProvider>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.row}>
        {CARDS.map(name => (
          <Card key={name} name={name} />
        ))}
      </ScrollView>
    </MediaBrandProvider>
  )
}

function Card({ name }: { name: string }) {
  const { ivory } = useTheme()
  const view = useRef<View>(null)
  // The zoom lives in the card, not in the row, so a change of focus needs no state in `CardRow`
  // that would draw all fifty again. `nothing` stands outside the component, so the hook gets the
  // same function on each render.
  const zoom = useFocusZoom(nothing)
  return (
    <Profiler id={name} onRender={noteDrawn}>
      <Animated.View style={zoom.style}>
        <GlassPressable
          ref={view}
          accessibilityLabel={name}
          style={[styles.card, { backgroundColor: tintFor(name) }]}
          onFocus={zoom.onFocus}
          onBlur={zoom.onBlur}
        >
          <LogoTile label={name} size="feature" />
          <BrandText style={[styles.name, { color: ivory }]}>{name}</BrandText>
        </GlassPressable>
      </Animated.View>
    </Profiler>
  )
}

/**
 * The first mount adds all fifty names; later entries come from updates. The list grows until its
 * reader empties it, and `??=` makes a new one if it was unset.
 */
function noteDrawn(id: string) {
  globalThis.drawnCards ??= []
  globalThis.drawnCards.push(id)
}

function nothing() {}

const styles = StyleSheet.create({
  row: { gap: u(28), padding: u(60) },
  card: {
    width: u(320),
    height: u(200),
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: u(20),
    borderWidth: u(3),
    borderColor: 'transparent',
  },
  name: { fontFamily: font.medium, fontSize: u(24) },
})
