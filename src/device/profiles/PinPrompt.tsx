/*
 * Shows a dialog that asks for a PIN, or has a new one chosen. While the server refuses tries, a
 * countdown stands where the keypad was, and the keypad comes back by itself when the time is
 * over. Key presses go to usePinEntry, and the entry it answers decides the heading, the filled
 * slots and the line about a mismatch. A finished PIN leaves through onSubmit, and its outcome
 * comes back as `notice` or `lockedUntil`.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { elapsedAwake } from '../../platform/elapsed'
import { Dialog } from '../../ui/glass/Dialog'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { TextButton } from '../../ui/glass/TextButton'
import { Icon } from '../../ui/Icon'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { TOO_MANY_TRIES } from './checkPin'
import { PIN_LENGTH, type PinEntry, type PinPress } from './pinEntry'
import { usePinEntry } from './usePinEntry'

export type PinPromptProps = {
  /** What came of the last try. Cleared when a try starts, so that the same answer empties the digits again. */
  notice: string | null
  /** A first PIN is chosen, typed twice. */
  create?: boolean
  /**
   * Stands in for either of the two standard lines at the top.
   */
  kicker?: string
  /** Until when the server refuses tries, by the time awake. */
  lockedUntil?: number | null
  /**
   * Answers nothing: the caller reports the outcome by changing the props.
   */
  onSubmit(pin: string): void
}

/** Asks for a viewer's PIN over whatever shows. */
export function PinPrompt({ notice, create = false, kicker, lockedUntil = null, onSubmit }: PinPromptProps) {
  const styles = useStyles()
  const { ivory } = useTheme()
  // A number here takes the keypad off the screen, so it is mounted afresh after the wait.
  const left = useSecondsLeft(lockedUntil)
  return (
    <Dialog trapsFocus radius={u(32)} dim={0.78} style={styles.panel}>
      <View style={styles.badge}>
        <Icon name="lock" size={u(34)} color={ivory} />
      </View>
      <BrandText style={styles.kicker}>{kicker ?? (create ? 'CREATE PIN' : 'PARENTAL CONTROLS')}</BrandText>
      {left === null ? (
        <Keypad create={create} notice={notice} onSubmit={onSubmit} />
      ) : (
        <>
          <BrandText style={styles.title}>PIN</BrandText>
          <BrandText style={styles.notice}>{TOO_MANY_TRIES}</BrandText>
          <BrandText style={styles.line}>{`Try again in ${left}s`}</BrandText>
        </>
      )}
    </Dialog>
  )
}

/** null once tries are taken again. */
function useSecondsLeft(until: number | null): number | null {
  // The function itself is passed, so the clock is read for the first draw and not again on each
  // one.
  const [now, setNow] = useState(elapsedAwake)
  // Compared with the stored time, not with the clock, so the lock ends when a timer stores a time
  // that has reached `until`.
  const locked = until !== null && until > now
  useEffect(() => {
    if (!locked || until === null) return undefined
    const update = () => setNow(elapsedAwake())
    // The stored time may be old when a lock arrives. Mounted at 10,000 and locked at 65,000 until
    // 95,000, it would show 85 seconds instead of 30 until the first tick.
    update()
    const seconds = setInterval(update, 1000)
    // Timers may fire a moment early, and the keypad would then wait another second.
    const end = setTimeout(() => setNow(Math.max(elapsedAwake(), until)), until - elapsedAwake())
    // Runs when the prompt goes, when `until` changes and when the lock ends, so no timer outlives
    // its lock.
    return () => {
      clearInterval(seconds)
      clearTimeout(end)
    }
  }, [locked, until])
  // Rounds up, so 29,400 ms left reads as 30, and the last part of a second still reads as 1.
  return locked ? Math.max(1, Math.ceil((until - now) / 1000)) : null
}

/**
 * What a key shows, what is spoken for it, and what it sends to the entry.
 */
type Key = { text: string; label: string; press: PinPress }

/**
 * The digit stays text, so a PIN may begin with 0.
 */
const digit = (text: string): Key => ({ text, label: `Digit ${text}`, press: { type: 'digit', digit: text } })
/**
 * The texts must differ from one another, since they also serve as React keys; a row goes by its
 * first one.
 */
const KEYS: readonly (readonly Key[])[] = [
  ['1', '2', '3'].map(digit),
  ['4', '5', '6'].map(digit),
  ['7', '8', '9'].map(digit),
  [
    { text: 'Clear', label: 'Clear PIN', press: { type: 'clear' } },
    digit('0'),
    { text: '⌫', label: 'Delete digit', press: { type: 'delete' } },
  ],
]

function Keypad({ create, notice, onSubmit }: { create: boolean } & Pick<PinPromptProps, 'notice' | 'onSubmit'>) {
  const styles = useStyles()
  const { entry, press } = usePinEntry(create, notice, onSubmit)
  // A mismatch goes before the caller's notice. Either one also turns the slots to their failed
  // look.
  const line = entry.mismatch ? "The PINs don't match. Choose one again." : notice
  const [title, hint] = headingOf(entry)
  // The focus starts on 1. A text longer than one character takes the smaller style, so "Clear"
  // does and "⌫" doesn't.
  return (
    <>
      <BrandText style={styles.title}>{title}</BrandText>
      <BrandText style={styles.line}>{hint}</BrandText>
      <Slots typed={entry.digits.length} failed={line !== null} />
      <View accessibilityLiveRegion="polite" style={styles.answer}>
        {line !== null && <BrandText style={styles.notice}>{line}</BrandText>}
      </View>
      {KEYS.map(row => (
        <View key={row[0]?.text} style={styles.row}>
          {row.map(key => (
            <GlassPressable
              key={key.text}
              pane
              hasTVPreferredFocus={key.text === '1'}
              accessibilityLabel={key.label}
              accessibilityRole="button"
              style={styles.key}
              onPress={() => press(key.press)}
            >
              <BrandText style={key.text.length > 1 ? styles.word : styles.digit}>{key.text}</BrandText>
            </GlassPressable>
          ))}
        </View>
      ))}
      <TextButton primary label="Continue" style={styles.submit} onPress={() => press({ type: 'submit' })} />
    </>
  )
}

/**
 * When creating, `first` is null until one PIN has been typed, and that is what tells the two
 * rounds apart.
 */
function headingOf({ create, first }: PinEntry): [title: string, hint: string] {
  if (!create) return ['PIN', 'Enter your 4-digit PIN to continue.']
  if (first === null) return ['New PIN', 'Four digits. Locked categories will ask for it.']
  return ['Enter it again', 'Enter the same four digits to confirm.']
}

/**
 * Gets the number of digits and not the digits, so neither the screen nor the spoken label gives
 * them away. With two typed, places 0 and 1 hold dots and place 2 is marked as next; with all
 * typed, no place is next. The failed border comes last in the list and so wins over that mark.
 */
function Slots({ typed, failed }: { typed: number; failed: boolean }) {
  const styles = useStyles()
  return (
    <View accessible accessibilityLabel={`PIN ${typed} of ${PIN_LENGTH} digits entered`} style={styles.slots}>
      {Array.from({ length: PIN_LENGTH }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a slot is its place.
        <View key={place} style={[styles.slot, place === typed && styles.next, failed && styles.failed]}>
          {place < typed && <View style={styles.dot} />}
        </View>
      ))}
    </View>
  )
}

/**
 * Also sets the width of Continue, which spans a row of keys: three keys and the two gaps between
 * them, 3 × 132 + 2 × 14 = 424. A changed gap in `row` must be changed in `submit` too.
 */
const KEY_WIDTH = u(132)

const useStyles = themedStyles(color =>
  StyleSheet.create({
    panel: {
      width: u(680),
      alignItems: 'center',
      paddingHorizontal: u(56),
      paddingVertical: u(40),
    },
    badge: {
      width: u(72),
      height: u(72),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(36),
      backgroundColor: color.raised,
    },
    kicker: {
      marginTop: u(18),
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      lineHeight: u(28),
      letterSpacing: u(4),
    },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(60), lineHeight: u(72) },
    line: { color: color.text, fontFamily: font.body, fontSize: u(24), lineHeight: u(34), textAlign: 'center' },
    slots: { flexDirection: 'row', gap: u(16), marginTop: u(22) },
    slot: {
      width: u(64),
      height: u(72),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(16),
      borderWidth: u(2),
      borderColor: color.hairline,
      backgroundColor: color.raised,
    },
    next: { borderColor: color.outline },
    failed: { borderColor: color.notice },
    dot: { width: u(18), height: u(18), borderRadius: u(9), backgroundColor: color.ivory },
    // Keeps its height, so that the keys stay under the thumb when a line comes.
    answer: { minHeight: u(52), justifyContent: 'center' },
    notice: { color: color.notice, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32), textAlign: 'center' },
    row: { flexDirection: 'row', gap: u(14), marginBottom: u(14) },
    key: {
      width: KEY_WIDTH,
      height: u(76),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(18),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    digit: { color: color.ivory, fontFamily: font.medium, fontSize: u(34), lineHeight: u(44) },
    word: { color: color.ivory, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
    submit: { width: 3 * KEY_WIDTH + 2 * u(14), marginTop: u(4), paddingVertical: u(16) },
  }),
)
