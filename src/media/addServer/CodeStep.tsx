/*
 * Shows a code to approve on another device, with the instructions beside it. The step's kind
 * picks a fixed set of texts, while the code comes from the step and the error from the session's
 * state. Those two decide what the card shows: a wait for the code, the code with a waiting line,
 * or the error. Try again sends a retry to the session, and Cancel calls its back.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { CodeTiles } from '../../device/CodeTiles'
import { QrCode } from '../../device/QrCode'
import { Emphasis, Step } from '../../device/Step'
import { PLEX_LINK_PAGE } from '../../platform/build'
import { TextButton } from '../../ui/glass/TextButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { Buttons, CardHeading, Columns, ErrorLine, Head } from './layout'
import type { StepProps } from './step'
import { PLEX_LINK_LABEL } from './texts'
import { Waiting } from './Waiting'

/**
 * Everything that differs between the two kinds; the layout is shared.
 */
type CodeTexts = {
  kicker: string
  title: string
  /**
   * Nodes rather than strings, since a line may set part of its text in Emphasis. They are
   * numbered from 1 by their position here.
   */
  lines: ReactNode[]
  /**
   * Left out for Quick Connect, whose card then has neither a QR code nor its label.
   */
  qr?: { value: string; label: string }
  /**
   * Spread into Waiting as props, so these names have to match that component's.
   */
  waiting: { label: string; why: string }
}

const LAST_LINE = 'Enter the code shown on this screen'

/**
 * The Record type makes the compiler ask for texts for both kinds, so the lookup by step.kind
 * needs no fallback.
 */
const TEXTS: Record<'plex' | 'quick', CodeTexts> = {
  plex: {
    kicker: 'PLEX',
    title: 'Link your Plex account',
    lines: [
      <>
        On your phone or computer, go to <Emphasis>{PLEX_LINK_LABEL}</Emphasis>
      </>,
      'Sign in to Plex if it asks',
      LAST_LINE,
    ],
    qr: { value: PLEX_LINK_PAGE, label: `Or scan to open ${PLEX_LINK_LABEL}` },
    waiting: {
      label: 'Waiting for Plex',
      why: `Still waiting. Enter the code at ${PLEX_LINK_LABEL} to go on.`,
    },
  },
  quick: {
    kicker: 'JELLYFIN',
    title: 'Approve with Quick Connect',
    lines: [
      'Open Jellyfin on a phone or computer where you’re signed in',
      'Go to Settings, then Quick Connect',
      LAST_LINE,
    ],
    waiting: {
      label: 'Waiting for Jellyfin',
      why: 'Still waiting. Quick Connect must be turned on in the Jellyfin dashboard.',
    },
  },
}

/** A code that the viewer approves on another device. */
export function CodeStep({ session, state, step, landing }: StepProps<'plex' | 'quick'>) {
  const styles = useStyles()
  const { kicker, title, lines, qr, waiting } = TEXTS[step.kind]
  const { error } = state
  // An error puts a dash where a missing code would be, replaces the waiting line, and adds Try
  // again, which takes the landing ref from Cancel. A code still in the step stays on show beside
  // the error. The waiting line is keyed by the code, so a new code starts it afresh.
  const hasFailed = error !== null
  return (
    <Columns
      card={
        <>
          <CardHeading>YOUR CODE</CardHeading>
          <View style={styles.code}>
            {step.code === null ? (
              <BrandText style={styles.noCode}>{hasFailed ? '—' : 'Getting a code…'}</BrandText>
            ) : (
              <CodeTiles code={step.code} />
            )}
          </View>
          <View style={styles.rule} />
          <View style={styles.foot}>
            {qr && <QrCode value={qr.value} />}
            <View style={styles.footText}>
              {qr && <BrandText style={styles.label}>{qr.label}</BrandText>}
              {hasFailed ? (
                <ErrorLine>{error}</ErrorLine>
              ) : (
                step.code !== null && <Waiting key={step.code} {...waiting} />
              )}
            </View>
          </View>
        </>
      }
    >
      <Head kicker={kicker} title={title} />
      <View style={styles.lines}>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is its number.
          <Step key={index} number={index + 1}>
            {line}
          </Step>
        ))}
      </View>
      <Buttons>
        {hasFailed && (
          <TextButton ref={landing} primary label="Try again" onPress={() => session.send({ type: 'retry' })} />
        )}
        <TextButton ref={hasFailed ? undefined : landing} label="Cancel" onPress={session.back} />
      </Buttons>
    </Columns>
  )
}

/**
 * The code's box has a fixed height, so the rule and the texts below it stay put when the tiles
 * replace 'Getting a code…'.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    lines: { marginTop: u(44), gap: u(28) },
    code: { height: u(116), justifyContent: 'center', marginTop: u(24) },
    noCode: { color: color.text, fontFamily: font.body, fontSize: u(40), lineHeight: u(52) },
    rule: { height: 1, marginVertical: u(36), backgroundColor: color.hairline },
    foot: { flexDirection: 'row', alignItems: 'center', gap: u(36) },
    footText: { flex: 1, gap: u(16) },
    label: { color: color.ivory, fontFamily: font.medium, fontSize: u(30), lineHeight: u(40) },
  }),
)
