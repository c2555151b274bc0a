import { useMemo } from 'react'
import { StyleSheet } from 'react-native'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import type { GlassPressableProps } from './GlassPressable'
import { GlassPressable } from './GlassPressable'

export type GlassButtonProps = GlassPressableProps & {
  /** The one action that a screen suggests. */
  primary?: boolean
}

/** A pill button. Its content, mostly a text, is the owner's; on a primary button it takes the palette's `ink`. */
export function GlassButton({ primary = false, style, ...pressable }: GlassButtonProps) {
  const styles = useStyles()
  const look = useMemo(() => [styles.button, primary && styles.primary, style], [styles, primary, style])
  return <GlassPressable pane={!primary} {...pressable} style={look} />
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: u(44),
      paddingVertical: u(20),
      borderRadius: 999,
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    primary: { backgroundColor: color.ivory },
  }),
)
