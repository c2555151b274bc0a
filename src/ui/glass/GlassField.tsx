import type { Ref } from 'react'
import { useCallback, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react'
import type { FocusDestination, StyleProp, TextInput, TextInputProps, TextStyle, ViewStyle } from 'react-native'
import { Keyboard, StyleSheet, View } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import { GlassPressable } from './GlassPressable'
import { OffstageInput } from './OffstageInput'

export type GlassFieldProps = {
  /** The pane, which the remote focuses. */
  ref?: Ref<View | null>
  label: string
  value: string
  onChangeText(text: string): void
  onSubmitEditing?: TextInputProps['onSubmitEditing']
  onFocus?(): void
  /** Called when typing ends, not when the remote moves on. */
  onBlur?(): void
  secure?: boolean
  hasTVPreferredFocus?: boolean
  /** Opens the keyboard at the field's first focus, without a press. */
  openKeyboard?: boolean
  nextFocusUp?: FocusDestination
  nextFocusDown?: FocusDestination
  keyboardType?: TextInputProps['keyboardType']
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** A text field for the remote: the pane takes the focus, OK hands it to an input off stage and so to the system keyboard. */
export function GlassField(field: GlassFieldProps) {
  const { ref, label, value, secure = false, openKeyboard = false, style } = field
  const styles = useStyles()
  const { accent } = useBrand()
  const pane = useRef<View>(null)
  const input = useRef<TextInput>(null)
  const [editing, setEditing] = useState(false)
  const opensAtFocus = useRef(openKeyboard)
  useImperativeHandle<View | null, View | null>(ref, () => pane.current, [])

  const type = useCallback(() => input.current?.focus(), [])
  const returnToPane = useCallback(() => {
    input.current?.blur()
    pane.current?.requestTVFocus?.()
  }, [])
  // Known at once, not at the next draw: a keyboard closed right after it opened would leave the focus off stage.
  const typing = useRef(false)
  useEffect(() => {
    const hiding = Keyboard.addListener('keyboardDidHide', () => typing.current && returnToPane())
    return () => hiding.remove()
  }, [returnToPane])

  const box = useMemo(() => [styles.box, style], [styles, style])
  return (
    <>
      <GlassPressable
        ref={pane}
        pane
        style={box}
        accessibilityLabel={`${label} field`}
        hasTVPreferredFocus={field.hasTVPreferredFocus}
        nextFocusUp={field.nextFocusUp}
        nextFocusDown={field.nextFocusDown}
        onPress={type}
        onFocus={() => {
          field.onFocus?.()
          if (opensAtFocus.current && openKeyboard) type()
          opensAtFocus.current = false
        }}
      >
        {editing && <View pointerEvents="none" style={[styles.frame, { borderColor: accent }]} />}
        <BrandText numberOfLines={1} ellipsizeMode={editing ? 'head' : 'tail'} style={[styles.text, field.textStyle]}>
          {secure ? '•'.repeat(Array.from(value).length) : value}
        </BrandText>
      </GlassPressable>
      <OffstageInput
        ref={input}
        accessibilityLabel={label}
        autoCapitalize="none"
        autoCorrect={false}
        keyboardType={field.keyboardType}
        secureTextEntry={secure}
        value={value}
        onChangeText={field.onChangeText}
        onSubmitEditing={event => {
          // Submitting closes the keyboard and takes the focus from the input. It goes to the pane first, so that an
          // owner that moves it on has the last word and one that does not never loses it.
          pane.current?.requestTVFocus?.()
          field.onSubmitEditing?.(event)
        }}
        onFocus={() => {
          typing.current = true
          setEditing(true)
        }}
        onBlur={() => {
          setEditing(false)
          // The keyboard goes in the same turn, and the pane wants the focus back then.
          setTimeout(() => {
            typing.current = input.current?.isFocused() ?? false
          }, 0)
          field.onBlur?.()
        }}
      />
    </>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    box: {
      height: u(84),
      justifyContent: 'center',
      paddingHorizontal: u(28),
      borderRadius: u(16),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    // Lies on the field's own edge, which a parent keeps outside of what its children fill.
    frame: {
      position: 'absolute',
      top: -u(3),
      right: -u(3),
      bottom: -u(3),
      left: -u(3),
      borderRadius: u(16),
      borderWidth: u(3),
    },
    text: { color: color.ivory, fontFamily: font.body, fontSize: u(28) },
  }),
)
