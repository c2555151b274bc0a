import type { Ref } from 'react'
import type { TextInputProps } from 'react-native'
import { StyleSheet, TextInput, View } from 'react-native'
import { font } from '../theme/fonts'
import { themedStyles } from '../theme/themedStyles'

/** Whether text is typed into a visible field. On this device the system keyboard covers the screen and brings its own. */
export const TYPES_IN_PLACE: boolean = false

export type OffstageInputProps = TextInputProps & { ref?: Ref<TextInput> }

/** A text input out of sight, for the system keyboard to edit while the screen shows a pane of its own. */
export function OffstageInput(input: OffstageInputProps) {
  const styles = useStyles()
  return (
    <View pointerEvents="none" style={styles.holder}>
      <TextInput keyboardAppearance="dark" style={styles.input} {...input} />
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    holder: { position: 'absolute', left: -10000, width: 1, height: 1, opacity: 0 },
    input: { color: color.ivory, fontFamily: font.body, fontSize: 38 },
  }),
)
