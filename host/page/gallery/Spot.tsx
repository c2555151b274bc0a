/*
 * Draws a labelled control that can take the focus and writes each focus, blur and press to the
 * shared log under its name. A scene places it with `at`, whose result comes before `style` in the
 * style list, so `style` wins where the two disagree. Props of the caller are spread first, so the
 * name, the style and the three handlers here replace them.
 */
import type { ReactNode, Ref } from 'react'
import { Pressable, type PressableProps, StyleSheet, Text, type View } from 'react-native'
import { u } from '../../../src/ui/theme/layout'
import { tell } from './log'

type SpotProps = Omit<PressableProps, 'style' | 'children'> & {
  ref?: Ref<View>
  name: string
  at?: ReturnType<typeof at>
  style?: object
  children?: ReactNode
}

/** A control with a name, at its place on the 1920-wide grid. It writes down all that it is told. */
export function Spot({ name, at, style, children, ...pressable }: SpotProps) {
  return (
    <Pressable
      {...pressable}
      testID={name}
      accessibilityLabel={name}
      style={({ focused }: { focused: boolean }) => [styles.spot, at, style, focused && styles.focused]}
      onFocus={event => {
        // Told before the caller's handler runs, so whatever that handler logs comes after this
        // line.
        tell(`focus ${name}`)
        pressable.onFocus?.(event)
      }}
      onBlur={event => {
        tell(`blur ${name}`)
        pressable.onBlur?.(event)
      }}
      onPress={event => {
        tell(`press ${name}`)
        pressable.onPress?.(event)
      }}
    >
      <Text style={styles.name}>{name}</Text>
      {children}
    </Pressable>
  )
}

/**
 * Children are placed from the corner of their own parent, not of the page.
 */
export function at(left: number, top: number, width = 200, height = 90) {
  return { position: 'absolute' as const, left: u(left), top: u(top), width: u(width), height: u(height) }
}

const styles = StyleSheet.create({
  spot: {
    minHeight: u(60),
    justifyContent: 'center',
    alignItems: 'center',
    borderRadius: u(12),
    borderWidth: u(3),
    borderColor: '#4a4039',
    backgroundColor: '#2a2420',
  },
  focused: { borderColor: '#e8785a' },
  name: { color: '#f4efe6', fontSize: u(24) },
})
