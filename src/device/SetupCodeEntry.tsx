/*
 * Shows a setup code in slots above a grid of keys, and keeps no copy of the code itself. The
 * keys, Delete and an offstage text input each dispatch the whole new value, and the slots follow
 * from the state that comes back. The Connect button and the system keyboard's submit key both
 * call `onConnect`, which has to check for itself whether the code may be sent. As long as the
 * screen is mounted it holds the Back key.
 */
import { memo, type Ref, useEffect, useEffectEvent, useRef } from 'react'
import { Keyboard, StyleSheet, type TextInput, TVEventControl, View } from 'react-native'
import { deviceWords } from '../household/deviceWords'
import { GlassPressable } from '../ui/glass/GlassPressable'
import { OffstageInput } from '../ui/glass/OffstageInput'
import { LoadingWheel } from '../ui/motion/LoadingWheel'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import {
  canSubmit,
  isLocked,
  SETUP_CODE_ALPHABET,
  SETUP_CODE_LENGTH,
  type SetupCodeAction,
  type SetupCodeState,
  setupCodeMessage,
} from './setupCode'

export type SetupCodeEntryProps = {
  state: SetupCodeState
  /**
   * An `input` action carries the whole code as it would then read, not just the character typed.
   */
  dispatch(action: SetupCodeAction): void
  onBack(): void
  onConnect(): void
  /** While it is set, Back belongs to this screen. */
  registerBack(back: (() => boolean) | null): void
}

/**
 * The order of the alphabet is the order on the keypad. Each character also serves as a React key,
 * so none may occur twice.
 */
const KEYS = Array.from(SETUP_CODE_ALPHABET)

/** Types a provider's setup code, key by key with the remote or on the system keyboard. */
export function SetupCodeEntry({ state, dispatch, onBack, onConnect, registerBack }: SetupCodeEntryProps) {
  const styles = useStyles()
  const keyboardButton = useRef<View>(null)
  const input = useRef<TextInput>(null)
  // Here it bars only the system keyboard: the input can't be edited and its button does nothing.
  // The keypad and Delete still dispatch, and the reducer decides what comes of it.
  const locked = isLocked(state)
  // One identity for all keys, so that typing redraws the tiles and not 32 keys.
  const { press } = useStableCallbacks({
    press: (character: string) => dispatch({ type: 'input', value: state.code + character }),
  })
  useBackKey(onBack, registerBack)
  useEffect(() => {
    const hiding = Keyboard.addListener('keyboardDidHide', () => {
      // On Android an input can stay focused after its keyboard has gone, and focusing it again
      // would then not open the keyboard. The remote also needs a visible control to go on from,
      // so focus moves to the button.
      input.current?.blur()
      keyboardButton.current?.requestTVFocus?.()
    })
    return () => hiding.remove()
  }, [])

  return (
    <View style={styles.screen}>
      <BrandText style={styles.title}>Enter your Setup code</BrandText>
      <BrandText style={styles.hint}>{deviceWords.setupCodeHint}</BrandText>
      <CodeSlots code={state.code} />
      <View accessibilityLiveRegion="polite" style={styles.message}>
        <BrandText style={styles.messageText}>{setupCodeMessage(state)}</BrandText>
      </View>
      <View style={styles.keypad}>
        {KEYS.map(character => (
          <KeyCell key={character} character={character} onKey={press} />
        ))}
      </View>
      <View style={styles.actions}>
        <Action
          ref={keyboardButton}
          label="Open keyboard"
          hasTVPreferredFocus
          onPress={() => !locked && input.current?.focus()}
        />
        <Action label="Delete" onPress={() => dispatch({ type: 'input', value: state.code.slice(0, -1) })} />
        <Action label="Connect" busy={state.pending} idle={!canSubmit(state)} onPress={onConnect} />
        <Action label="Back" onPress={onBack} />
      </View>
      <OffstageInput
        ref={input}
        accessibilityLabel="Setup code"
        value={state.code}
        editable={!locked}
        autoCorrect={false}
        autoCapitalize="characters"
        onChangeText={value => dispatch({ type: 'input', value })}
        onSubmitEditing={onConnect}
      />
    </View>
  )
}

/**
 * `memo` skips a key while both props are the same. An `onKey` written inline would be new with
 * each render and redraw the whole keypad.
 */
export const KeyCell = memo(function KeyCell(key: { character: string; onKey(character: string): void }) {
  const { character, onKey } = key
  const styles = useStyles()
  return (
    <GlassPressable pane style={styles.key} accessibilityLabel={character} onPress={() => onKey(character)}>
      <BrandText style={styles.keyText}>{character}</BrandText>
    </GlassPressable>
  )
})

function CodeSlots({ code }: { code: string }) {
  const styles = useStyles()
  // The slot at `code.length` is the next to fill: with two characters typed, places 0 and 1 show
  // them and place 2 gets the other border. Places beyond the code read undefined and stay blank.
  // Once the code is full, no slot is marked.
  const slot = (place: number) => (
    <View key={place} style={[styles.slot, place === code.length && styles.nextSlot]}>
      <BrandText style={styles.character}>{code[place]}</BrandText>
    </View>
  )
  // The dash after the fourth slot is drawn only; it takes no place in the code.
  const places = Array.from({ length: SETUP_CODE_LENGTH }, (_, place) => place)
  return (
    <View style={styles.slots}>
      {places.slice(0, 4).map(slot)}
      <BrandText style={styles.dash}>–</BrandText>
      {places.slice(4).map(slot)}
    </View>
  )
}

type ActionProps = {
  ref?: Ref<View>
  label: string
  busy?: boolean
  /** Told to screen readers only: a control that can't be focused would trap the remote beside it. */
  idle?: boolean
  /**
   * Given to the keyboard button, so that the remote starts there when the screen opens.
   */
  hasTVPreferredFocus?: boolean
  onPress(): void
}

/**
 * What is not taken out here, `ref` and `onPress` among it, goes on to the pressable. An idle or
 * busy button therefore still fires, and its handler must cope with that.
 */
function Action({ label, busy = false, idle = false, ...pressable }: ActionProps) {
  const styles = useStyles()
  return (
    <GlassPressable
      pane
      style={styles.action}
      accessibilityLabel={label}
      accessibilityRole="button"
      accessibilityState={{ disabled: idle, busy }}
      {...pressable}
    >
      {busy ? <LoadingWheel size={u(28)} /> : <BrandText style={styles.actionText}>{label}</BrandText>}
    </GlassPressable>
  )
}

function useBackKey(onBack: () => void, registerBack: SetupCodeEntryProps['registerBack']): void {
  // `onBack` may be a new function with each render; this keeps Back from being registered again
  // every time.
  const goBack = useEffectEvent(onBack)
  useEffect(() => {
    // On Apple TV the system handles the Menu button itself unless the app asks for it.
    TVEventControl.enableTVMenuKey()
    registerBack(() => {
      goBack()
      // Reports the press as handled, as a `BackHandler` listener does.
      return true
    })
    // Also runs when `registerBack` changes, so a parent should pass the same function each time.
    // Without it, Back would go on calling a screen that is closed.
    return () => {
      registerBack(null)
      TVEventControl.disableTVMenuKey()
    }
  }, [registerBack])
}

/**
 * Eight keys fit in a row of the keypad: 8 × 88 and 7 gaps of 12 make 788 of its 800, while a
 * ninth would need 888. `message` has a fixed height, so the keys don't move when a message comes
 * or goes.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.stage,
    },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(96) },
    hint: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(38) },
    slots: { flexDirection: 'row', alignItems: 'center', gap: u(14), marginTop: u(36) },
    slot: {
      width: u(86),
      height: u(110),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(16),
      borderWidth: u(2),
      borderColor: color.hairline,
      backgroundColor: color.surface,
    },
    nextSlot: { borderColor: color.outline },
    character: { color: color.ivory, fontFamily: font.semi, fontSize: u(58), lineHeight: u(72) },
    dash: { color: color.muted, fontFamily: font.body, fontSize: u(44), lineHeight: u(60) },
    message: { height: u(80), justifyContent: 'center' },
    messageText: { color: color.notice, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
    keypad: { width: u(800), flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: u(12) },
    key: {
      width: u(88),
      height: u(76),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(14),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    keyText: { color: color.ivory, fontFamily: font.medium, fontSize: u(32), lineHeight: u(40) },
    actions: { flexDirection: 'row', gap: u(16), marginTop: u(32) },
    action: {
      height: u(76),
      minWidth: u(180),
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: u(36),
      borderRadius: u(38),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    actionText: { color: color.ivory, fontFamily: font.medium, fontSize: u(26), lineHeight: u(36) },
  }),
)
