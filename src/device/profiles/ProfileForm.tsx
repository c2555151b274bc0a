/*
 * Draws the form that adds a profile or edits one, and saves it. What is typed lives in one state
 * that the fields change piece by piece. On Save, profileValues turns it into values to send or
 * into a text that says what is wrong, and useSave either passes the values to the caller or shows
 * the text. The kids choice and the PIN fields show for a new profile alone. The focus moves
 * through the parts by the names in ORDER.
 */
import { type ReactNode, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { wholeCharacters } from '../../platform/wholeCharacters'
import { type FocusNeighbours, useFocusOrder } from '../../ui/glass/focusOrder'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassField, type GlassFieldProps } from '../../ui/glass/GlassField'
import { GlassLens } from '../../ui/glass/GlassLens'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useLensFrames } from '../../ui/glass/lensFrames'
import { TextButton } from '../../ui/glass/TextButton'
import { ProfileAvatar } from '../../ui/ProfileAvatar'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color as dark, profilePaint } from '../../ui/theme/palette'
import { themedStyles } from '../../ui/theme/themedStyles'
import { type NewProfile, PROFILE_COLOURS, type Profile, type ProfileColour } from '../client'
import { profileValues, type TypedProfile } from './profileValues'

/**
 * These names must match the ones given to `order` below. While a profile is edited, "kids", "pin"
 * and "again" are not on screen.
 */
const ORDER = ['name', 'colour', 'kids', 'pin', 'again', 'save']
/** The control plane takes no longer ones. */
const MAX_NAME = 40

type ProfileFormProps = {
  /** null for a new one. */
  profile: Profile | null
  onCancel(): void
  /**
   * Must reject when saving fails, since that is what brings up the message. The form counts as
   * saving until the promise settles.
   */
  onSave(values: NewProfile): Promise<void>
}

export function ProfileForm({ profile, onCancel, onSave }: ProfileFormProps) {
  const styles = useStyles()
  // The profile is read for the first draw only: a form that stays mounted while `profile` changes
  // keeps the old values.
  const [typed, setTyped] = useState<TypedProfile>({
    name: profile?.name ?? '',
    colour: profile?.colour ?? null,
    kids: false,
    pin: '',
    again: '',
  })
  const { save, saving, problem } = useSave(onSave)
  const order = useFocusOrder(ORDER)
  // Builds on the latest state, so two edits before the next draw both stay.
  const change = (edit: Partial<TypedProfile>) => setTyped(old => ({ ...old, ...edit }))
  // The name is cut on each change, at the length wholeCharacters answers for the limit. In the
  // row of colours the first swatch holds the place in the focus order, and the others follow it.
  // profileValues is told whether the profile is new.
  return (
    <View style={styles.form}>
      <BrandText style={styles.title}>{profile ? 'Edit profile' : 'Add profile'}</BrandText>
      <View style={styles.who}>
        <ProfileAvatar name={typed.name} colour={typed.colour} size={u(112)} />
        <Field
          {...order('name')}
          label="Name"
          hasTVPreferredFocus
          value={typed.name}
          onChangeText={name => change({ name: name.slice(0, wholeCharacters(name, MAX_NAME)) })}
        />
      </View>
      <Labelled label="Colour">
        <View style={styles.colours}>
          {PROFILE_COLOURS.map((choice, place) => (
            <Swatch
              key={choice}
              choice={choice}
              selected={choice === typed.colour}
              focus={place === 0 ? order('colour') : order.follow('colour')}
              onChoose={colour => change({ colour })}
            />
          ))}
        </View>
      </Labelled>
      {!profile && (
        <>
          <Labelled label="Kids profile">
            <View style={styles.kids}>
              <KidsChoice kids={typed.kids} order={order} onChoose={kids => change({ kids })} />
              <BrandText style={styles.hint}>No adult categories. Only the website can change this later.</BrandText>
            </View>
          </Labelled>
          <View style={styles.pins}>
            <Field
              {...order('pin')}
              label="PIN"
              text="PIN (optional)"
              secure
              keyboardType="number-pad"
              value={typed.pin}
              onChangeText={pin => change({ pin })}
            />
            <Field
              {...order('again')}
              label="PIN again"
              secure
              keyboardType="number-pad"
              value={typed.again}
              onChangeText={again => change({ again })}
            />
          </View>
        </>
      )}
      <View style={styles.actions}>
        <TextButton {...order('save')} primary label="Save" onPress={() => save(profileValues(typed, !profile))} />
        <TextButton label="Cancel" onPress={onCancel} />
        {saving && <BrandText style={styles.hint}>Saving…</BrandText>}
      </View>
      {problem !== null && <BrandText style={styles.problem}>{problem}</BrandText>}
    </View>
  )
}

/**
 * Keeps a save from running twice and holds what the form says about it. It doesn't close the form
 * after a success: that is left to the caller.
 */
function useSave(onSave: ProfileFormProps['onSave']) {
  const [saving, setSaving] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)
  // Two quick presses both come before the form is drawn again.
  const running = useRef(false)
  // Takes what profileValues answers: a string is a problem to show, and nothing is sent.
  async function save(values: NewProfile | string): Promise<void> {
    if (running.current) return
    // Leaves before `running` is set, so the next press is taken once the input is put right.
    if (typeof values === 'string') return setProblem(values)
    running.current = true
    setProblem(null)
    setSaving(true)
    try {
      // Must be awaited here, or a rejection would get past the catch and `running` would be
      // cleared too early.
      await onSave(values)
    } catch {
      setProblem(`Can't save the profile. Check ${deviceWords.thisDevice}'s network.`)
    } finally {
      // Cleared after a failure as well, or Save would do nothing from then on.
      running.current = false
      setSaving(false)
    }
  }
  return { save, saving, problem }
}

function Labelled({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.labelled}>
      <BrandText style={styles.label}>{label}</BrandText>
      {children}
    </View>
  )
}

/** `text` is what stands above the field, where that differs from what is spoken. */
function Field({ text, ...field }: GlassFieldProps & { text?: string }) {
  // `text` is taken out before the rest goes to GlassField. The first PIN field shows "PIN
  // (optional)" but keeps "PIN" as its label.
  const styles = useStyles()
  return (
    <View style={styles.field}>
      <BrandText style={styles.label}>{text ?? field.label}</BrandText>
      <GlassField {...field} />
    </View>
  )
}

type SwatchProps = {
  choice: ProfileColour
  selected: boolean
  /**
   * Chosen by the form, since a swatch doesn't know whether it is the first of its row.
   */
  focus: FocusNeighbours
  onChoose(choice: ProfileColour): void
}

/**
 * The choice shows as a tick and is also given as the radio's state, so it doesn't rest on colour
 * alone.
 */
function Swatch({ choice, selected, focus, onChoose }: SwatchProps) {
  const styles = useStyles()
  return (
    <GlassPressable
      {...focus}
      tone="fill"
      accessibilityLabel={colourName(choice)}
      accessibilityRole="radio"
      accessibilityState={{ selected }}
      style={styles.swatch}
      onPress={() => onChoose(choice)}
    >
      <View style={[styles.disc, { backgroundColor: profilePaint[choice] }]}>
        {selected && <BrandText style={styles.check}>✓</BrandText>}
      </View>
    </GlassPressable>
  )
}

/**
 * Makes a spoken label from a colour's key: "green" becomes "Green". An empty key stays empty.
 */
export function colourName(key: string): string {
  return key.charAt(0).toUpperCase() + key.slice(1)
}

type KidsChoiceProps = { kids: boolean; order: ReturnType<typeof useFocusOrder>; onChoose(kids: boolean): void }

/**
 * A switch of two segments with one lens. Moving the focus moves the lens, but the value changes
 * only on a press.
 */
function KidsChoice({ kids, order, onChoose }: KidsChoiceProps) {
  const styles = useStyles()
  const { frames, track } = useLensFrames()
  // The label of the focused segment, or undefined while neither has the focus.
  const [focused, setFocused] = useState<string>()
  // The lens follows the focus and otherwise rests on the chosen segment. These labels must be the
  // ones given to `track`, as the frames are looked up by them.
  const at = focused ?? (kids ? 'On' : 'Off')
  return (
    <GlassBar style={styles.bar}>
      <GlassLens frame={frames[at]} at={at} focused={focused !== undefined} />
      {[false, true].map(choice => {
        const label = choice ? 'On' : 'Off'
        // Both can be lit at once: with Off chosen and the focus on On, each meets one half of
        // this.
        const isLit = choice === kids || label === focused
        // A blur clears the focus only if it is still this segment's. If On reports its focus
        // before Off reports its blur, clearing regardless would wipe out On.
        return (
          <Pressable
            key={label}
            {...(choice ? order.follow('kids') : order('kids'))}
            collapsable={false}
            accessibilityLabel={`Kids ${label.toLowerCase()}`}
            accessibilityRole="radio"
            accessibilityState={{ selected: choice === kids }}
            style={styles.segment}
            onLayout={track(label)}
            onFocus={() => setFocused(label)}
            onBlur={() => setFocused(old => (old === label ? undefined : old))}
            onPress={() => onChoose(choice)}
          >
            <BrandText style={isLit ? styles.litSegment : styles.segmentText}>{label}</BrandText>
          </Pressable>
        )
      })}
    </GlassBar>
  )
}

const useStyles = themedStyles(color => {
  // Shared by both states of a segment, so the lit one differs in colour and font but not in size.
  const segmentText = { color: color.muted, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) }
  // `field` takes the room that is left: the name gets the rest of the row beside the avatar, and
  // the two PIN fields halve theirs. The tick takes its ivory from the fixed palette and not from
  // the theme, just as the disc beneath it is painted from profilePaint. A swatch measures 64 + 2
  // × 4 + 2 × 4 = 80, so its radius of 44 makes it fully round.
  return StyleSheet.create({
    form: { width: u(1100), marginTop: u(150), alignSelf: 'center', gap: u(26) },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(72), lineHeight: u(84) },
    who: { flexDirection: 'row', alignItems: 'flex-end', gap: u(32) },
    labelled: { gap: u(10) },
    label: { color: color.muted, fontFamily: font.medium, fontSize: u(22), lineHeight: u(30) },
    field: { flex: 1, gap: u(10) },
    colours: { flexDirection: 'row', gap: u(14) },
    swatch: { padding: u(4), borderRadius: u(44), borderWidth: u(4), borderColor: 'transparent' },
    disc: { width: u(64), height: u(64), alignItems: 'center', justifyContent: 'center', borderRadius: u(32) },
    check: { color: dark.ivory, fontFamily: font.semi, fontSize: u(30), lineHeight: u(38) },
    kids: { flexDirection: 'row', alignItems: 'center', gap: u(28) },
    hint: { color: color.muted, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
    bar: { flexDirection: 'row', padding: u(6), borderRadius: u(28) },
    segment: { paddingHorizontal: u(36), paddingVertical: u(12) },
    segmentText,
    litSegment: { ...segmentText, color: color.ivory, fontFamily: font.semi },
    pins: { flexDirection: 'row', gap: u(24) },
    actions: { flexDirection: 'row', alignItems: 'center', gap: u(24), marginTop: u(10) },
    problem: { color: color.notice, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
  })
})
