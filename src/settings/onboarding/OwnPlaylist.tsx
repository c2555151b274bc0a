/*
 * Takes the login or link for a household's own source and hands it to the caller to be checked.
 * OwnPlaylist holds everything typed in one record; the bar picks the kind, and the kind picks the
 * fields and the order of focus. Each field sends back only its own change, which is merged into
 * the record. Connect turns the record into a source and passes it through useConnect, which lets
 * one attempt run at a time and keeps the error line. After a success the form stays until the
 * caller takes it away.
 */
import { useRef, useState } from 'react'
import { StyleSheet, TVFocusGuideView, View } from 'react-native'
import { deviceWords, sourceErrorLine } from '../../household/deviceWords'
import type { Source } from '../../live/records'
import type { FocusOrder } from '../../ui/glass/focusOrder'
import { useFocusOrder } from '../../ui/glass/focusOrder'
import { GlassBar } from '../../ui/glass/GlassBar'
import type { GlassFieldProps } from '../../ui/glass/GlassField'
import { GlassField } from '../../ui/glass/GlassField'
import { GlassLens } from '../../ui/glass/GlassLens'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useLensFrames } from '../../ui/glass/lensFrames'
import { TextButton } from '../../ui/glass/TextButton'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { LoginKind, TypedLogin } from './typedSource'
import { typedSource } from './typedSource'

/**
 * The names in order must match those passed to order(...) on the controls below. A field that is
 * added needs its name in both places, at the position where the focus should reach it.
 */
const KINDS = [
  { kind: 'xtream', label: 'Xtream login', order: ['server', 'username', 'password', 'connect'] },
  { kind: 'm3u', label: 'M3U link', order: ['playlist', 'connect'] },
] as const

/**
 * Also decides where the form starts: its kind is the one shown first, and KindBar gives that
 * choice the first focus.
 */
const EMPTY: TypedLogin = { kind: 'xtream', server: '', username: '', password: '', playlist: '' }

export type OwnPlaylistProps = {
  backLabel?: string
  /**
   * Called by both the button at the top and Cancel. Neither waits for a connection attempt that
   * is still running, nor stops it.
   */
  onBack(): void
  /** Rejects with the reason why the source can't be opened. */
  onConnect(source: Source): Promise<unknown>
}

/** The form for a household's own source. */
export function OwnPlaylist({ backLabel = 'Back to choices', onBack, onConnect }: OwnPlaylistProps) {
  const styles = useStyles()
  // Holds the fields of both kinds at once. A server typed for one kind is still there after a
  // look at the other.
  const [typed, setTyped] = useState(EMPTY)
  const { connect, busy, error } = useConnect(onConnect)
  // The order follows the chosen kind: four stops for the login, two for the link.
  const order = useFocusOrder(KINDS.find(({ kind }) => kind === typed.kind)?.order ?? [])
  // Merges into the latest record and not into the one last drawn, so two edits before a redraw
  // both count. It makes a new object each time, which leaves EMPTY untouched.
  const change = (edit: Partial<TypedLogin>) => setTyped(old => ({ ...old, ...edit }))
  return (
    <>
      <TextButton label={backLabel} style={styles.back} onPress={onBack} />
      <View style={styles.form}>
        <BrandText style={styles.title}>Add your own playlist</BrandText>
        <BrandText style={styles.lede}>
          {`Saved on ${deviceWords.thisDevice} only — your provider never sees it.`}
        </BrandText>
        <KindBar kind={typed.kind} onChoose={kind => change({ kind })} />
        {typed.kind === 'xtream' ? (
          <XtreamFields typed={typed} order={order} onChange={change} />
        ) : (
          <Field
            {...order('playlist')}
            label="Playlist link"
            value={typed.playlist}
            keyboardType="url"
            onChangeText={playlist => change({ playlist })}
          />
        )}
        <View style={styles.actions}>
          <TextButton {...order('connect')} primary label="Connect" onPress={() => connect(typedSource(typed))} />
          <TextButton label="Cancel" onPress={onBack} />
          <BrandText style={styles.hint}>{busy ? 'Checking…' : 'We’ll check the login before saving.'}</BrandText>
        </View>
        {error !== undefined && <BrandText style={styles.error}>{error}</BrandText>}
      </View>
    </>
  )
}

/**
 * Wraps onConnect with what the form shows about it. The source is built at the press, so typing
 * on during the check does not change what is being checked.
 */
function useConnect(onConnect: OwnPlaylistProps['onConnect']) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()
  // Two quick presses both come before the screen is drawn again.
  const running = useRef(false)
  async function connect(source: Source) {
    // A press during an attempt is dropped, not queued.
    if (running.current) return
    running.current = true
    setBusy(true)
    // The last failure goes first, or it would stand beside the words that say a new check is
    // running.
    setError(undefined)
    try {
      // Awaited inside the try, so that a rejection ends in the error line and not as an unhandled
      // one.
      await onConnect(source)
    } catch (reason) {
      setError(sourceErrorLine(reason))
    } finally {
      // Runs after success and failure alike. Were it left out after a failure, no further attempt
      // could start.
      running.current = false
      setBusy(false)
    }
  }
  return { connect, busy, error }
}

/** Moving along the bar is enough to choose: the fields below follow the focus. */
function KindBar({ kind, onChoose }: { kind: LoginKind; onChoose(kind: LoginKind): void }) {
  const styles = useStyles()
  const { ivory, text } = useTheme()
  const { frames, track } = useLensFrames()
  const [focused, setFocused] = useState(false)
  // The preferred focus is tied to the form's first kind, not to the current one, so it stays with
  // the same choice while the viewer moves along the bar. Each choice reports its layout through
  // track, and the lens is given the frame of the chosen one.
  return (
    // Without a trap, Right on the last choice would drop to the buttons far below it.
    <TVFocusGuideView trapFocusRight>
      <GlassBar style={styles.bar}>
        <GlassLens frame={frames[kind]} at={kind} focused={focused} />
        {KINDS.map(({ kind: each, label }) => (
          <GlassPressable
            key={each}
            tone="plain"
            accessibilityLabel={label}
            hasTVPreferredFocus={each === EMPTY.kind}
            style={styles.kind}
            onLayout={track(each)}
            onFocus={() => {
              setFocused(true)
              // Chooses on focus already. The press handler repeats the same choice, which changes
              // nothing after this.
              onChoose(each)
            }}
            onBlur={() => setFocused(false)}
            onPress={() => onChoose(each)}
          >
            <BrandText style={[styles.kindText, { color: each === kind ? ivory : text }]}>{label}</BrandText>
          </GlassPressable>
        ))}
      </GlassBar>
    </TVFocusGuideView>
  )
}

type XtreamFieldsProps = { typed: TypedLogin; order: FocusOrder; onChange(edit: Partial<TypedLogin>): void }

function XtreamFields({ typed, order, onChange }: XtreamFieldsProps) {
  const styles = useStyles()
  // Lives with these fields, so switching to the link and back hides the password again.
  const [revealed, setRevealed] = useState(false)
  // Names what a press will do, not the present state. The button shows this word alone, while its
  // label adds "password" to say what it acts on.
  const reveal = revealed ? 'Hide' : 'Show'
  return (
    <>
      <Field
        {...order('server')}
        label="Server address"
        value={typed.server}
        keyboardType="url"
        onChangeText={server => onChange({ server })}
      />
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field
            {...order('username')}
            label="Username"
            value={typed.username}
            onChangeText={username => onChange({ username })}
          />
        </View>
        <View style={styles.half}>
          <Field
            {...order('password')}
            label="Password"
            secure={!revealed}
            value={typed.password}
            onChangeText={password => onChange({ password })}
          />
        </View>
        <TextButton
          label={`${reveal} password`}
          text={reveal}
          style={styles.reveal}
          onPress={() => setRevealed(!revealed)}
        />
      </View>
    </>
  )
}

/**
 * Draws the label over the input and passes on all props, label included, so what order(...)
 * returns reaches the GlassField.
 */
function Field(field: GlassFieldProps) {
  const styles = useStyles()
  return (
    <View style={styles.field}>
      <BrandText style={styles.label}>{field.label}</BrandText>
      <GlassField {...field} />
    </View>
  )
}

/**
 * The pair is aligned at its bottom edge because the fields carry a label on top and the reveal
 * button does not; centred, the button would stand too high beside the inputs.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    back: { position: 'absolute', top: u(76), right: u(72), paddingHorizontal: u(32), paddingVertical: u(14) },
    form: { marginTop: u(180), marginHorizontal: u(128) },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(96) },
    lede: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(38) },
    bar: {
      flexDirection: 'row',
      alignSelf: 'flex-start',
      marginTop: u(36),
      padding: u(6),
      borderRadius: u(28),
    },
    kind: { paddingHorizontal: u(36), paddingVertical: u(16) },
    kindText: { fontFamily: font.medium, fontSize: u(26) },
    pair: { flexDirection: 'row', alignItems: 'flex-end', gap: u(24) },
    half: { flex: 1 },
    field: { gap: u(10), marginTop: u(28) },
    label: { color: color.muted, fontFamily: font.medium, fontSize: u(22) },
    reveal: { width: u(150), height: u(84), paddingHorizontal: 0, paddingVertical: 0, borderRadius: u(16) },
    actions: { flexDirection: 'row', alignItems: 'center', gap: u(24), marginTop: u(44) },
    hint: { marginLeft: u(12), color: color.muted, fontFamily: font.body, fontSize: u(24) },
    error: {
      marginTop: u(28),
      color: color.notice,
      fontFamily: font.medium,
      fontSize: u(28),
      lineHeight: u(38),
    },
  }),
)
