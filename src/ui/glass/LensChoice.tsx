import type { Ref } from 'react'
import type { LayoutChangeEvent, View } from 'react-native'
import { Pressable, StyleSheet } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'

export type ChoiceId = string | number

export type Choice<Id extends ChoiceId = ChoiceId> = { id: Id; label: string; accessibilityLabel?: string }

export type LensChoiceProps<Id extends ChoiceId> = Choice<Id> & {
  chosen: boolean
  /** Whether this is the bar's focused choice. */
  onLens: boolean
  /** It takes the focus, but OK changes nothing. */
  locked?: boolean
  choiceRef?: Ref<View>
  /** Changes which choice of the bar has the focus. */
  setAt(change: (old: Id | undefined) => Id | undefined): void
  track(key: string): (event: LayoutChangeEvent) => void
  onChoose(id: Id): void
}

/** One choice of a lens bar. The bar's lens marks the focus, so the choice itself only lights its label. */
export function LensChoice<Id extends ChoiceId>(props: LensChoiceProps<Id>) {
  const { id, label, accessibilityLabel = label, chosen, onLens, locked, choiceRef, setAt, track, onChoose } = props
  const styles = useStyles()
  return (
    <Pressable
      ref={choiceRef}
      collapsable={false}
      accessibilityRole="radio"
      accessibilityLabel={accessibilityLabel}
      accessibilityState={locked === undefined ? { selected: chosen } : { selected: chosen, disabled: locked }}
      style={styles.choice}
      onLayout={track(String(id))}
      onFocus={() => setAt(() => id)}
      // The next choice may have taken the focus before this one is told that it lost it.
      onBlur={() => setAt(old => (old === id ? undefined : old))}
      onPress={() => {
        if (!chosen && !locked) onChoose(id)
      }}
    >
      <BrandText style={chosen || onLens ? styles.lit : styles.label}>{label}</BrandText>
    </Pressable>
  )
}

const useStyles = themedStyles(color => {
  const label = { color: color.muted, fontFamily: font.medium, fontSize: u(22), lineHeight: u(30) }
  return StyleSheet.create({
    choice: { paddingVertical: u(10), paddingHorizontal: u(22) },
    label,
    lit: { ...label, color: color.ivory, fontFamily: font.semi },
  })
})
