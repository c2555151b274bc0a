// What is being recorded, what went wrong, what there is to watch and what is still to come.

import { memo, type ReactElement, useEffect, useMemo, useState } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { FocusRow } from '../controls/FocusRow'
import type { DvrRecording, DvrSchedule, DvrSettings, StorageCheck } from '../records'
import { describeDvrStorage } from '../words'
import type { RecordingActions } from './actions'
import { ItemButton, ItemsProvider, SectionHead } from './cards'
import { type ItemFocus, rowOf, useItems } from './items'
import { RECORDINGS_ENTRY_KEY, recordingLists, storageStatus } from './lists'
import { RecordedCard, RunningCard } from './recordingCards'
import { FailedCard, ReconnectingCard, ScheduledCard } from './timerCards'

export type RecordingsDestinationProps = ItemFocus &
  RecordingActions & {
    recordings: readonly DvrRecording[]
    schedules: readonly DvrSchedule[]
    settings: DvrSettings
    storageCheck: StorageCheck | null
    /** What is covered at the foot of the screen. */
    coveredBelow?: number
  }

/**
 * The whole page is one flat array of keyed elements, heads and cards alike, which the list then
 * draws. Through memo it renders again only when a prop or its own state changes, so callbacks
 * made anew by the parent on each render would undo that.
 */
export const RecordingsDestination = memo(function RecordingsDestination(props: RecordingsDestinationProps) {
  // At 0 the page keeps its own padding at the foot. Any greater value replaces that padding with
  // the covered height plus u(40).
  const { recordings, schedules, coveredBelow = 0 } = props
  const styles = useStyles()
  const lists = useMemo(() => recordingLists(recordings, schedules), [recordings, schedules])
  const { running, reconnecting: waiting, failed, recorded, scheduled } = lists
  // The same order as the cards are pushed below. A new section has to be added in both places, or
  // its rows would be missing here and the page could call itself empty.
  const rows = [...running, ...waiting, ...failed, ...recorded, ...scheduled].map(({ id }) => id)
  const { ref, onLayout, scrollToIndex } = useFocusScroll<ReactElement>()
  const items = useItems(['first', ...rows], {
    registerItem: props.registerItem,
    onReplaced: props.onReplaced,
    // Uses parts, which is filled further down. That works because it runs on focus, after the
    // render; it must not be called while the page is still rendering.
    onFocusItem(key) {
      props.onFocusItem(key)
      // The list is scrolled by position, so the row's key is looked up among the parts. A key
      // that matches none gives -1, which is raised to 0 and leads to the top.
      const row = rowOf(key)
      scrollToIndex({
        index: Math.max(
          0,
          parts.findIndex(part => part.key === row),
        ),
        viewPosition: 0.5,
        animated: true,
      })
    },
  })
  // Runs each second only while a timer waits for its next try. The failed cards get this time
  // too, and without a waiting timer it stands still for them.
  const nowMs = useCountdown(waiting.length)
  // Holds one id, so no more than one recorded card asks for confirmation at a time.
  const [confirming, setConfirming] = useState<string | null>(null)
  // Each key serves twice, for the list's own bookkeeping and for finding the focused row, so it
  // must be unique across all sections.
  const parts: ReactElement[] = [<TopBar key="top" {...props} />]
  // Recordings that run and timers that reconnect share one head and one count: two and one read
  // as "Recording now (3)".
  if (running.length + waiting.length > 0) {
    parts.push(
      <SectionHead key="now" title={`Recording now (${running.length + waiting.length})`} dot="live" />,
      ...running.map(recording => <RunningCard key={recording.id} recording={recording} {...props} />),
      ...waiting.map(schedule => <ReconnectingCard key={schedule.id} schedule={schedule} nowMs={nowMs} {...props} />),
    )
  }
  // This head has a button of its own, and its key repeats the end of that button's item name. The
  // focus lookup goes by part keys, so the two names need to change together.
  if (failed.length > 0) {
    parts.push(
      <SectionHead key="dismiss-all-failed" title={`Needs attention (${failed.length})`} dot="notice">
        {failed.length > 1 && (
          <ItemButton item="recordings:dismiss-all-failed" label="Dismiss all" onPress={props.onClearFailedSchedules} />
        )}
      </SectionHead>,
      ...failed.map(schedule => <FailedCard key={schedule.id} schedule={schedule} nowMs={nowMs} {...props} />),
    )
  }
  if (recorded.length > 0) {
    parts.push(
      <SectionHead key="recorded" title={`Recorded (${recorded.length})`} />,
      ...recorded.map(recording => (
        <RecordedCard
          key={recording.id}
          recording={recording}
          isConfirming={confirming === recording.id}
          onConfirm={setConfirming}
          onPlay={props.onPlayRecording}
          onDelete={props.onDeleteRecording}
        />
      )),
    )
  }
  if (scheduled.length > 0) {
    parts.push(
      <SectionHead key="scheduled" title={`Scheduled (${scheduled.length})`} />,
      ...scheduled.map(schedule => <ScheduledCard key={schedule.id} schedule={schedule} {...props} />),
    )
  }
  // Counts rows and not parts, since the top bar is always among the parts.
  if (rows.length === 0) {
    parts.push(
      <View key="empty" style={styles.empty}>
        <BrandText style={styles.emptyTitle}>No recordings yet</BrandText>
        <BrandText style={styles.emptyText}>
          Press Record while watching live TV, scrub right in the Live TV guide, or choose Set up new recording above.
        </BrandText>
      </View>,
    )
  }
  return (
    <ItemsProvider value={items}>
      <FlatList
        ref={ref}
        onLayout={onLayout}
        // A row that has only just come is measured later. Its focus brings it into view all the same.
        onScrollToIndexFailed={nothing}
        data={parts}
        keyExtractor={partKey}
        renderItem={renderPart}
        initialNumToRender={12}
        maxToRenderPerBatch={6}
        windowSize={5}
        removeClippedSubviews={false}
        showsVerticalScrollIndicator={false}
        // The last rows scroll out from under it: their buttons would have the focus unseen.
        contentContainerStyle={[styles.page, coveredBelow > 0 && { paddingBottom: coveredBelow + u(40) }]}
      />
    </ItemsProvider>
  )
})

/**
 * These three stand outside the component, so the list gets the same functions on every render and
 * has no cause to draw its rows again on their account.
 */
const nothing = () => {}
const partKey = (part: ReactElement) => String(part.key)
/**
 * The data are finished elements already, so there is nothing left to build.
 */
const renderPart = ({ item }: { item: ReactElement }) => item

/** The time, each second while a timer counts down to its next try. */
function useCountdown(waiting: number): number {
  const [nowMs, setNow] = useState(() => Date.now())
  useEffect(() => {
    // The held time may be old when the first timer starts to wait, as nothing ticked until then.
    // Setting it at once spares the countdown a wrong first second.
    setNow(Date.now())
    // With nothing waiting there is no interval, so an idle page isn't rendered every second.
    if (waiting === 0) return undefined
    const timer = setInterval(() => setNow(Date.now()), 1000)
    // Runs when the number of waiting timers changes and when the page goes, so there is never a
    // second interval beside the first. One timer replacing another leaves the number as it was,
    // and the interval runs on.
    return () => clearInterval(timer)
  }, [waiting])
  return nowMs
}

/**
 * Gets all of the page's props. Only the two for the storage line are taken out by name, and the
 * buttons find their callbacks in the rest.
 */
function TopBar({ settings, storageCheck, ...actions }: RecordingsDestinationProps) {
  const styles = useStyles()
  return (
    <View style={styles.top}>
      <View style={styles.heading}>
        <BrandText style={styles.kicker}>DVR LIBRARY</BrandText>
        <BrandText style={styles.title}>Recordings</BrandText>
        <BrandText numberOfLines={1} style={styles.storage}>
          {`${describeDvrStorage(settings.storage)}  ·  ${storageStatus(storageCheck, settings)}`}
        </BrandText>
      </View>
      <FocusRow style={styles.topButtons}>
        <ItemButton item={RECORDINGS_ENTRY_KEY} primary label="Set up new recording" onPress={actions.onNewManual} />
        <ItemButton item="recordings:refresh" label="Refresh" onPress={actions.onRefresh} />
        <ItemButton item="recordings:settings" label="DVR settings" onPress={actions.onOpenDvrSettings} />
      </FocusRow>
    </View>
  )
}

/**
 * The bar at the top may wrap, so its buttons move below the heading where the width doesn't hold
 * both. The heading may shrink, which lets the one-line storage text be cut short.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    page: { gap: u(14), paddingHorizontal: u(96), paddingTop: u(28), paddingBottom: u(120) },
    top: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'flex-end',
      justifyContent: 'space-between',
      gap: u(24),
    },
    heading: { flexShrink: 1, gap: u(4) },
    topButtons: { width: 'auto' },
    kicker: { color: color.muted, fontFamily: font.semi, fontSize: u(18), lineHeight: u(26), letterSpacing: u(3) },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(56), lineHeight: u(62) },
    storage: { color: color.text, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
    empty: {
      marginTop: u(54),
      padding: u(40),
      gap: u(8),
      borderRadius: u(20),
      borderWidth: 1,
      borderColor: color.hairline,
      backgroundColor: color.surface,
    },
    emptyTitle: { color: color.ivory, fontFamily: font.semi, fontSize: u(30), lineHeight: u(40) },
    emptyText: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
  }),
)
