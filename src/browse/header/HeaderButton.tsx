import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { u } from '../../ui/theme/layout'
import { useBrowseFocus, useRegistered } from '../focus/context'
import type { HeaderKey } from '../keys'

export type HeaderButtonProps = {
  name: HeaderKey
  label: string
  /** Draws the glass behind the glyph; a picture that fills the circle needs none. */
  pane?: boolean
  onPress(): void
  children: ReactNode
}

/** One of the round buttons beside the clock. */
export function HeaderButton({ name, label, pane = true, onPress, children }: HeaderButtonProps) {
  const { model } = useBrowseFocus()
  return (
    <GlassPressable
      ref={useRegistered(name)}
      pane={pane}
      tone="fill"
      accessibilityLabel={label}
      style={styles.button}
      onFocus={() => model.seen(name)}
      onPress={onPress}
    >
      {children}
    </GlassPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: u(64),
    height: u(64),
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: u(3),
    borderColor: 'transparent',
    borderRadius: u(32),
  },
})
