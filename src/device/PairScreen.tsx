/*
 * Shows a pairing code with its steps, QR code and countdown until `connected` turns true, then
 * hands the screen to the closing animation. Beside that way there is a second one: if
 * `redeemSetupCode` is given, a button opens an entry for a provider's code over the card. The
 * state of that entry lives in the waiting part and not in the entry itself. A one-second tick and
 * each failure reach its reducer with the same clock, `elapsedAwake`.
 */
import { useEffect, useReducer, useRef, useState } from 'react'
import { StyleSheet, TVFocusGuideView, View } from 'react-native'
import { deviceWords } from '../household/deviceWords'
import { elapsedAwake } from '../platform/elapsed'
import { BrandMark } from '../ui/brand/BrandMark'
import { PoweredByKavri } from '../ui/brand/PoweredByKavri'
import { GlassPressable } from '../ui/glass/GlassPressable'
import { GlassPanel } from '../ui/glass/layers'
import { insistOnFocus } from '../ui/insistOnFocus'
import { LoadingWheel } from '../ui/motion/LoadingWheel'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import { useNow } from '../ui/useNow'
import { CodeTiles } from './CodeTiles'
import { Connected } from './Connected'
import { ControlPlaneError } from './errors'
import { siteLabel, timeLeft } from './pairTexts'
import { QrCode } from './QrCode'
import { SetupCodeEntry } from './SetupCodeEntry'
import { Emphasis, Step } from './Step'
import { canSubmit, initialSetupCode, setupCodeReducer } from './setupCode'

export type PairScreenProps = {
  /**
   * Null while there is none yet: words take the place of the tiles, and the renewal line is left
   * out.
   */
  code: string | null
  /** On this TV's clock. */
  expiresAt: number | null
  notice: string | null
  /** The site where the code is typed. */
  pairUrl: string
  /** Rejects with a `ControlPlaneError` when the server refuses the code. */
  redeemSetupCode?(code: string): Promise<unknown>
  /**
   * False when left out.
   */
  connected?: boolean
  /**
   * Called when the animation and its line are over, not at the moment `connected` turns true.
   */
  onConnected(): void
  /**
   * Passed on to the setup code entry, which holds Back only while it is open.
   */
  registerBack(back: (() => boolean) | null): void
}

/** What a TV shows until a household has claimed it, and the moment when one has. */
export function PairScreen({ connected = false, onConnected, ...waiting }: PairScreenProps) {
  const styles = useStyles()
  // The switch unmounts `Waiting`, and with it go the tick timer, the typed setup code and an open
  // entry's hold on Back.
  return (
    <View style={styles.screen}>
      <Corners />
      {connected ? <Connected onDone={onConnected} /> : <Waiting {...waiting} />}
    </View>
  )
}

/**
 * `PairScreen` uses up the two props left out here, and all others pass through it untouched.
 */
type WaitingProps = Omit<PairScreenProps, 'connected' | 'onConnected'>

function Waiting({ code, expiresAt, notice, pairUrl, redeemSetupCode, registerBack }: WaitingProps) {
  const styles = useStyles()
  // While this is true the entry covers the card, so the card's focus guide can't be focused and
  // its button stops asking for focus.
  const [entering, setEntering] = useState(false)
  const { setup, dispatch, connect } = useSetupCode(redeemSetupCode)
  useEffect(() => {
    // The tick runs whether or not the entry is open, so the state is up to date when a viewer
    // comes back to it.
    const timer = setInterval(() => dispatch({ type: 'tick', now: elapsedAwake() }), 1000)
    return () => clearInterval(timer)
  }, [dispatch])
  return (
    <>
      <View style={styles.story}>
        <BrandText style={styles.kicker}>WELCOME</BrandText>
        <BrandText style={styles.title}>{`Connect ${deviceWords.thisDevice}`}</BrandText>
        <BrandText style={styles.lede}>{deviceWords.pairLede}</BrandText>
        <View style={styles.steps}>
          <Step number={1}>
            On your phone, open <Emphasis>{siteLabel(pairUrl)}</Emphasis> or scan the code
          </Step>
          <Step number={2}>Enter the code shown on this screen</Step>
          <Step number={3}>{`Choose who ${deviceWords.thisDevice} belongs to — it updates instantly`}</Step>
        </View>
        {notice !== null && <BrandText style={styles.notice}>{notice}</BrandText>}
      </View>
      <TVFocusGuideView autoFocus focusable={!entering} style={styles.card}>
        <GlassPanel radius={CARD_RADIUS} />
        <BrandText style={styles.kicker}>YOUR CODE</BrandText>
        <View style={styles.code}>
          {code === null ? <BrandText style={styles.noCode}>Getting a code…</BrandText> : <CodeTiles code={code} />}
        </View>
        <View style={styles.rule} />
        <View style={styles.scan}>
          <QrCode value={pairUrl} />
          <View style={styles.scanText}>
            <BrandText style={styles.scanTitle}>Or scan with your phone’s camera</BrandText>
            <View style={styles.status}>
              <LoadingWheel size={u(24)} />
              <BrandText style={styles.quiet}>Waiting for your phone…</BrandText>
            </View>
            {code !== null && <Renewal key={expiresAt} expiresAt={expiresAt} />}
          </View>
        </View>
        {redeemSetupCode && <SetupCodeButton covered={entering} onPress={() => setEntering(true)} />}
      </TVFocusGuideView>
      {entering && (
        <SetupCodeEntry
          state={setup}
          dispatch={dispatch}
          onBack={() => setEntering(false)}
          onConnect={connect}
          registerBack={registerBack}
        />
      )}
    </>
  )
}

/**
 * Drawn outside the switch in `PairScreen`, so the marks stay in place when the TV is claimed.
 */
function Corners() {
  const styles = useStyles()
  return (
    <>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      <View style={styles.powered}>
        <PoweredByKavri />
      </View>
    </>
  )
}

function SetupCodeButton({ covered, onPress }: { covered: boolean; onPress(): void }) {
  const styles = useStyles()
  const button = useRef<View>(null)
  // Runs on mount and again when the entry closes, which brings the remote back to this button.
  // What `insistOnFocus` returns goes to React as the cleanup.
  useEffect(() => (covered ? undefined : insistOnFocus(button)), [covered])
  return (
    <GlassPressable
      ref={button}
      pane
      style={styles.setupCode}
      accessibilityLabel="Have a code from your provider?"
      onPress={onPress}
    >
      <BrandText style={styles.setupCodeText}>Have a code from your provider?</BrandText>
    </GlassPressable>
  )
}

/** The typed code and a running wait outlive the entry, which a viewer may close to look something up. */
function useSetupCode(redeem: WaitingProps['redeemSetupCode']) {
  const [setup, dispatch] = useReducer(setupCodeReducer, initialSetupCode)
  // Two presses can come before the first has redrawn anything.
  const sending = useRef(false)
  // An error from `redeem` ends up in the state and not in a rejected promise, so a press handler
  // can call this without waiting for it.
  async function connect() {
    // `setup` is the one of the last render, so `canSubmit` alone would let a second quick press
    // through. The ref changes at once.
    if (!redeem || sending.current || !canSubmit(setup)) return
    sending.current = true
    dispatch({ type: 'submit' })
    try {
      // Success dispatches nothing. The screen moves on only when the `connected` prop turns true.
      await redeem(setup.code)
    } catch (error) {
      // Any other error, such as a lost connection, leaves both fields undefined, and the reducer
      // gets a failure without a kind.
      const { kind, retryAfterMs } = error instanceof ControlPlaneError ? error : {}
      dispatch({ type: 'failure', kind, retryAfterMs, now: elapsedAwake() })
    } finally {
      // Cleared after success and failure alike; otherwise one refused code would block every
      // later try.
      sending.current = false
    }
  }
  // `connect` is made anew with each render and sends the code of that render. `dispatch` stays
  // the same, so the tick effect doesn't start over while someone types.
  return { setup, dispatch, connect }
}

/** Made afresh for every code: the time read for the last one would show a second too many at first. */
function Renewal({ expiresAt }: { expiresAt: number | null }) {
  const styles = useStyles()
  // An unknown expiry goes in as 0. When `timeLeft` gives null there is no countdown to show, and
  // the words speak of a new code instead.
  const left = timeLeft(expiresAt ?? 0, useNow(1000))
  return <BrandText style={styles.quiet}>{left === null ? 'Getting a new code…' : `New code in ${left}`}</BrandText>
}

/**
 * Shared by the card's border and the glass panel behind its content, whose corners have to match.
 */
const CARD_RADIUS = u(32)

/**
 * `code` is as high as a tile in `CodeTiles`, 116, so the card keeps its layout when the tiles
 * replace the words.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: color.stage },
    brand: { position: 'absolute', left: u(120), top: u(72) },
    powered: { position: 'absolute', left: u(120), bottom: u(56) },
    story: { position: 'absolute', left: u(120), top: u(230), width: u(840) },
    kicker: { color: color.muted, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30), letterSpacing: u(4) },
    title: { marginTop: u(12), color: color.ivory, fontFamily: font.display, fontSize: u(112), lineHeight: u(124) },
    lede: { marginTop: u(12), color: color.text, fontFamily: font.body, fontSize: u(30), lineHeight: u(42) },
    steps: { marginTop: u(52), gap: u(28) },
    notice: { marginTop: u(40), color: color.notice, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
    card: {
      position: 'absolute',
      left: u(1080),
      top: u(230),
      width: u(720),
      padding: u(48),
      borderRadius: CARD_RADIUS,
      borderWidth: 1,
      borderColor: color.hairline,
    },
    code: { height: u(116), justifyContent: 'center', marginTop: u(24) },
    noCode: { color: color.text, fontFamily: font.body, fontSize: u(40), lineHeight: u(52) },
    rule: { height: 1, marginVertical: u(36), backgroundColor: color.hairline },
    scan: { flexDirection: 'row', alignItems: 'center', gap: u(36) },
    scanText: { flex: 1, gap: u(16) },
    scanTitle: { color: color.ivory, fontFamily: font.medium, fontSize: u(30), lineHeight: u(40) },
    status: { flexDirection: 'row', alignItems: 'center', gap: u(14) },
    quiet: { color: color.muted, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
    setupCode: {
      height: u(84),
      alignItems: 'center',
      justifyContent: 'center',
      marginTop: u(36),
      borderRadius: u(42),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    setupCodeText: { color: color.ivory, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
  }),
)
