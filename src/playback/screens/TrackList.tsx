/*
 * Draws a sheet over the player that lists the choices of one section and hands the chosen one to
 * a prop. Title, message and rows come from trackSection, and the kind of a row's choice decides
 * which prop is called. Focus is kept outside React state in a focus index: a row reports that it
 * was landed on, the index notifies the rows, and each works out for itself whether it has the
 * focus. Rows and effects share one object of callbacks, which has to outlive changes of the props
 * because the memoised rows don't compare it. While mounted, the sheet has its own close
 * registered as the Back handler.
 */
import { memo, useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { Pressable, StyleSheet, TVFocusGuideView, useWindowDimensions, View } from 'react-native'
import type { PlaybackDescriptor } from '../../live/descriptor'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { GlassLayer, GlassPanel } from '../../ui/glass/layers'
import { glassLook } from '../../ui/glass/look'
import { Icon } from '../../ui/Icon'
import { MediaBrandProvider, useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { createFocusIndex, type FocusIndex } from './focusIndex'
import { type TrackListInput, type TrackRow, trackSection } from './trackSection'

const ROW = u(72)
const GAP = u(10)
/**
 * The distance from the top of one row to the top of the next. It is handed to FixedList as the
 * pitch, so it has to agree with height and marginBottom in styles.row.
 */
const PITCH = ROW + GAP

type Props = TrackListInput & {
  onSelectAudio(id: string): void
  onSelectSubtitle(id: string | null): void
  onPlayProgram(descriptor: PlaybackDescriptor): void
  onClose(): void
  registerBack(handler: (() => boolean) | null): void
}

/** Sound, subtitles or past programmes of what plays. One opening shows one of them. */
export function TrackList(props: Props) {
  const { title, message, rows } = trackSection(props)
  const { height } = useWindowDimensions()
  // Read once, on mount: the place of the selected row, or 0 when findIndex answers -1 because
  // none is selected. It stays fixed, so a selection that changes while the sheet is open doesn't
  // move the preferred focus.
  const [first] = useState(() =>
    Math.max(
      0,
      rows.findIndex(row => row.selected),
    ),
  )
  // Starts at the same row that gets the preferred focus, so that row is drawn as focused before
  // any focus event has arrived.
  const [focus] = useState(() => createFocusIndex(first))
  const { scrollToIndex, ...scrolls } = useFocusScroll<TrackRow>()
  const closing = useRef(false)
  const calls = useStableCallbacks({
    close() {
      // Back that arrives twice in one turn closes one sheet, not the player behind it too.
      if (!closing.current) props.onClose()
      closing.current = true
      // The flag falls back once the current turn is over. Without this, a sheet that its parent
      // keeps open could not be closed by a later press.
      setTimeout(() => {
        closing.current = false
      }, 0)
      return true
    },
    register: props.registerBack,
    // Marks the row first, then scrolls to it. Landing again on the same row notifies nobody, but
    // still scrolls. The jump isn't animated, and 0.4 places the row a little above the middle of
    // the list.
    land(index: number) {
      focus.land(index)
      scrollToIndex({ index, viewPosition: 0.4, animated: false })
    },
    // Only reports the choice. It doesn't call close, so whether the sheet goes away afterwards is
    // up to the parent.
    choose({ choice }: TrackRow) {
      if (choice.kind === 'audio') props.onSelectAudio(choice.id)
      else if (choice.kind === 'subtitle') props.onSelectSubtitle(choice.id)
      else props.onPlayProgram(choice.item.descriptor)
    },
  })
  // Unmounting registers null, so that Back doesn't reach the handler of a sheet that is gone.
  useEffect(() => {
    calls.register(calls.close)
    return () => calls.register(null)
  }, [calls])

  const renderRow = useCallback(
    ({ item, index }: { item: TrackRow; index: number }) => (
      <ChoiceRow row={item} index={index} preferred={index === first} focus={focus} {...calls} />
    ),
    [first, focus, calls],
  )
  // Gaps stand only between rows, so three rows take 3 × ROW + 2 × GAP, and the margin under the
  // last one isn't counted. No rows give 0 rather than a negative gap.
  const rowsHeight = rows.length === 0 ? 0 : rows.length * ROW + (rows.length - 1) * GAP
  // As high as the rows need, but at most 80% of the window, the share that the card's maxHeight
  // allows, less a fixed u(220). On a very low window the limit is still one PITCH.
  const listHeight = Math.min(rowsHeight, Math.max(PITCH, Math.floor(0.8 * height) - u(220)))
  return (
    <MediaBrandProvider>
      <View style={styles.cover}>
        <Pressable focusable={false} style={StyleSheet.absoluteFill} onPress={calls.close} />
        <TVFocusGuideView trapFocusUp trapFocusDown trapFocusLeft trapFocusRight style={styles.card}>
          <GlassPanel radius={u(28)} />
          <BrandText style={styles.title}>{title}</BrandText>
          <View style={styles.rule} />
          {message && <BrandText style={styles.message}>{message}</BrandText>}
          {rows.length > 0 && (
            <FixedList
              {...scrolls}
              style={{ height: listHeight, flexGrow: 0 }}
              data={rows}
              // The row to start on has to exist, however far down it stands.
              initialNumToRender={Math.max(10, first + 1)}
              maxToRenderPerBatch={8}
              windowSize={5}
              keyExtractor={rowKey}
              pitch={PITCH}
              renderItem={renderRow}
            />
          )}
        </TVFocusGuideView>
      </View>
    </MediaBrandProvider>
  )
}

type RowProps = {
  row: TrackRow
  index: number
  preferred: boolean
  focus: FocusIndex
  land(index: number): void
  choose(row: TrackRow): void
}

/**
 * Compares only what a row shows or passes on. preferred, focus, land and choose are left out, so
 * they must stay valid for as long as the row is mounted; a new prop that changes what is drawn
 * has to be added to the comparison.
 */
const ChoiceRow = memo(
  function ChoiceRow({ row, index, preferred, focus, land, choose }: RowProps) {
    const { accent } = useBrand()
    // The snapshot is a boolean and not the index itself. When focus goes from row 3 to row 4,
    // every mounted row is asked, but the answer changes for those two alone.
    const focused = useSyncExternalStore(focus.subscribe, () => focus.get().index === index)
    return (
      <GlassPressable
        tone="plain"
        hasTVPreferredFocus={preferred}
        accessibilityLabel={row.label}
        accessibilityState={{ selected: row.selected }}
        style={[styles.row, glassLook(focused, accent)]}
        onFocus={() => land(index)}
        onPress={() => choose(row)}
      >
        {focused && <GlassLayer radius={u(15)} />}
        <BrandText numberOfLines={1} style={styles.name}>
          {row.name}
        </BrandText>
        {row.selected && <Icon name="check" size={u(28)} color={color.ivory} />}
      </GlassPressable>
    )
  },
  (a, b) =>
    a.row.key === b.row.key &&
    a.row.name === b.row.name &&
    a.row.selected === b.row.selected &&
    a.row.choice.kind === b.row.choice.kind &&
    a.index === b.index,
)

const rowKey = (row: TrackRow) => row.key

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', backgroundColor: color.dim },
  card: { width: u(760), maxHeight: '80%', padding: u(36), borderRadius: u(28) },
  title: { color: color.ivory, fontFamily: font.display, fontSize: u(48), lineHeight: u(58) },
  rule: { height: 1, marginVertical: u(20), backgroundColor: color.hairline },
  message: { color: color.muted, fontFamily: font.body, fontSize: u(26), marginBottom: u(20) },
  row: {
    height: ROW,
    marginBottom: GAP,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: u(20),
    paddingHorizontal: u(24),
    borderRadius: u(18),
    borderWidth: u(3),
    borderColor: 'transparent',
  },
  name: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(28) },
})
