/*
 * Shows how far a chosen source has come, as a title over a list of steps, or as a failure with a
 * way back. All of it follows from the props: nothing here loads, waits or keeps state. The
 * catalogue, once ready, and the guide's status go through readyRows, and Row draws what comes
 * out. The viewer leaves by one of two buttons, which never stand together: back after a failure,
 * or start once the source is ready.
 */
import { StyleSheet, View } from 'react-native'
import type { CatalogView } from '../../catalog/view'
import { BrandMark } from '../../ui/brand/BrandMark'
import { isKavri } from '../../ui/brand/isKavri'
import { KavriSymbol } from '../../ui/brand/symbol'
import { TextButton } from '../../ui/glass/TextButton'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { initials } from '../../ui/theme/initials'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { GuideStatus, ReadyRow } from './readyRows'
import { readyRows } from './readyRows'

/**
 * The name is used for the tile, the title and the rows; the symbol takes the tile's place when
 * isKavri accepts the name.
 */
export type GettingReadyProps = {
  name: string
  /**
   * The catalogue exists only in the ready state and the message only in the failed one, so status
   * must be checked before either is read. The message is shown to the viewer word for word.
   */
  state:
    | { status: 'loading' }
    | { status: 'ready'; catalog: Pick<CatalogView, 'categories'> }
    | { status: 'failed'; message: string }
  /**
   * Separate from state, since the guide may still be on its way when the source is ready. It
   * changes the rows, but does not hold back the start button.
   */
  guide: GuideStatus
  /**
   * Offered as a button only after a failure. While loading, this screen has no control of its own
   * to take the focus.
   */
  onBack(): void
  onStart(): void
}

/** Shows a chosen source opening, until the viewer starts watching or goes back to choose another one. */
export function GettingReady({ name, state, guide, onBack, onStart }: GettingReadyProps) {
  const styles = useStyles()
  const isOwn = isKavri(name)
  // The title and the rows use this spelling, however the name was written. The initials are taken
  // from the name as given, since they are drawn only when it is not the own one.
  const shownName = isOwn ? 'Kavri' : name
  // Loading and ready share one branch, so the list stays mounted when the catalogue arrives: its
  // rows are computed again and the button joins them. A failure replaces list and button
  // altogether, and its own button then asks for the focus.
  return (
    <View style={styles.screen}>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      {isOwn ? (
        <KavriSymbol size={u(116)} />
      ) : (
        <View style={styles.tile}>
          <BrandText style={styles.initials}>{initials(name)}</BrandText>
        </View>
      )}
      <BrandText numberOfLines={2} style={styles.title}>
        {state.status === 'failed' ? `Couldn’t get ${shownName} ready` : `Getting ${shownName} ready`}
      </BrandText>
      {state.status === 'failed' ? (
        <>
          <BrandText style={styles.failure}>{state.message}</BrandText>
          <TextButton label="Back to choices" hasTVPreferredFocus style={styles.button} onPress={onBack} />
        </>
      ) : (
        <>
          <BrandText style={styles.lede}>This usually takes a moment.</BrandText>
          <View style={styles.list}>
            {readyRows(shownName, state.status === 'ready' ? state.catalog : undefined, guide).map((row, index) => (
              <Row key={row.label} row={row} ruled={index > 0} />
            ))}
          </View>
          {/* Its place is kept, so that the list does not jump when the button comes. */}
          <View style={styles.start}>
            {state.status === 'ready' && (
              <TextButton
                primary
                label="Start watching"
                text={'▶\uFE0E  Start watching'}
                hasTVPreferredFocus
                onPress={onStart}
              />
            )}
          </View>
        </>
      )}
    </View>
  )
}

/**
 * The first row goes without a rule, as the list's border is already above it. Rows are keyed by
 * label, so labels must differ and should stay the same while a step advances, or the row would be
 * mounted anew.
 */
function Row({ row, ruled }: { row: ReadyRow; ruled: boolean }) {
  const styles = useStyles()
  const { accent } = useBrand()
  // A row without detail counts as unfinished and turns the wheel. One with detail turns it too
  // while busy, so a count can be shown as it grows. Otherwise it gets a tick, which quiet makes
  // an outline in muted colour. Progress is a percentage, not a fraction: 40 gives a width of
  // "40%", while 0.4 would hardly be seen. Left undefined, there is no bar; 0 draws an empty one.
  const { label, detail, busy, quiet, progress } = row
  return (
    <View style={[styles.row, ruled && styles.ruled]}>
      <View style={styles.markBox}>
        {detail === undefined || busy ? (
          <LoadingWheel size={u(40)} />
        ) : (
          <View style={[styles.mark, quiet ? styles.quietMark : styles.doneMark]}>
            <BrandText style={quiet ? styles.quietTick : styles.tick}>✓</BrandText>
          </View>
        )}
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <BrandText style={[styles.label, quiet && styles.quiet]}>{label}</BrandText>
          {detail !== undefined && <BrandText style={styles.detail}>{detail}</BrandText>}
        </View>
        {progress !== undefined && (
          <View style={styles.track}>
            <View style={[styles.done, { width: `${progress}%`, backgroundColor: accent }]} />
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * Rows have a fixed height, so a bar that comes or goes does not move the rows below. The mark's
 * box is likewise fixed at u(48), and the smaller wheel is centred in it, so the words keep their
 * place when a tick takes over. The track hides what overflows, which also cuts the bar at its
 * rounded ends.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: color.stage },
    brand: { position: 'absolute', left: u(128), top: u(72) },
    tile: {
      width: u(116),
      height: u(116),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(26),
      backgroundColor: color.ivory,
    },
    initials: { color: color.ink, fontFamily: font.semi, fontSize: u(48) },
    title: {
      maxWidth: u(1660),
      marginTop: u(24),
      // Text with a limit of lines is cut at its box, and the tails of a "g" hang below this font's line.
      marginBottom: -u(10),
      paddingBottom: u(10),
      color: color.ivory,
      fontFamily: font.display,
      fontSize: u(92),
      lineHeight: u(104),
      textAlign: 'center',
    },
    lede: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(30) },
    failure: {
      maxWidth: u(1200),
      marginTop: u(16),
      color: color.notice,
      fontFamily: font.body,
      fontSize: u(30),
      lineHeight: u(42),
      textAlign: 'center',
    },
    button: { marginTop: u(48) },
    start: { height: u(84), marginTop: u(36), justifyContent: 'center' },
    list: {
      width: u(1000),
      marginTop: u(36),
      paddingHorizontal: u(36),
      borderWidth: 1,
      borderColor: color.hairline,
      borderRadius: u(28),
      backgroundColor: color.surface,
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: u(24), height: u(94) },
    ruled: { borderTopWidth: 1, borderTopColor: color.hairline },
    markBox: { width: u(48), height: u(48), alignItems: 'center', justifyContent: 'center' },
    mark: {
      width: u(48),
      height: u(48),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(24),
    },
    doneMark: { backgroundColor: color.ivory },
    quietMark: { borderWidth: u(2), borderColor: color.outline },
    tick: { color: color.ink, fontFamily: font.semi, fontSize: u(28) },
    quietTick: { color: color.muted, fontFamily: font.semi, fontSize: u(28) },
    words: { flex: 1, gap: u(10) },
    line: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: u(24) },
    label: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(30) },
    quiet: { color: color.muted },
    detail: { color: color.muted, fontFamily: font.body, fontSize: u(24) },
    track: { height: u(6), borderRadius: u(3), backgroundColor: color.raised, overflow: 'hidden' },
    done: { height: '100%', borderRadius: u(3) },
  }),
)
