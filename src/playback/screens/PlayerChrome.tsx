// The controls over full-screen playback. They stay mounted while hidden, so that focus keeps its place and the first
// OK only brings them back.

import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { Animated, Image, StyleSheet, TVFocusGuideView, View } from 'react-native'
import type { NowNext } from '../../live/records'
import { GlassBar } from '../../ui/glass/GlassBar'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'
import { useNow } from '../../ui/useNow'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { PlayItem } from '../playItem'
import { type ProgressStore, usePlaybackProgress } from '../split'
import { ChromeControlView } from './ChromeControlView'
import { ChromeHeading } from './ChromeHeading'
import { EmptyTimeline, LiveTimeline, TitleTimeline } from './ChromeTimeline'
import { type ChromeInput, chromeControls } from './chromeControls'
import { createHeldControl, type HeldControl } from './heldControl'
import { onAirAt } from './onAir'
import { type PreviewFramesLoader, usePreviewFrames } from './previewFrames'
import { useScrub } from './useScrub'

/**
 * The controls come back faster than they go: useFade picks this time when visible turns true and
 * HIDE_MS when it turns false.
 */
const SHOW_MS = 180
const HIDE_MS = 420
const CLOCK_MS = 15_000

/**
 * The live flag is left out because PlayerChrome works it out from item.kind, so a caller can't
 * pass one that contradicts the item.
 */
export type PlayerChromeProps = Omit<ChromeInput, 'live'> & {
  item: PlayItem
  progress: ProgressStore
  subtitleTrackId: string | null
  nowNext: NowNext | null
  filler?: string
  /**
   * False fades the controls out but leaves them mounted, so their handlers must cope with focus
   * and OK arriving while nothing can be seen.
   */
  visible: boolean
  /** Nothing lies over the controls. */
  focusable: boolean
  previewFrames?: PreviewFramesLoader
  /** The viewer did something: the controls stay a while longer. */
  onActivity(): void
  onSeekTo(positionMs: number): void
  onScrubbing(active: boolean): void
  registerScrubber(handler: ((key: string, long: boolean) => boolean) | null): void
}

export function PlayerChrome(props: PlayerChromeProps) {
  const { item, visible, focusable } = props
  const isLive = item.kind === 'live'
  const progress = usePlaybackProgress(props.progress, visible)
  const now = useNow(CLOCK_MS, !visible)
  const onAir = onAirAt(props.nowNext, now)
  // The lazy initializer makes one store for the life of the mount. The buttons, the label and
  // useFocusBack all share it.
  const [held] = useState(createHeldControl)
  // Changed in place, so registering a node draws nothing. A render that reads it gets what was
  // registered by then: on the first one, nextFocusDown is still undefined.
  const [nodes] = useState(() => new Map<string, View>())
  // State and not a ref, because the buttons need another render to receive the bar as their
  // upward neighbour once it has mounted.
  const [bar, setBar] = useState<View | null>(null)
  // Goes true when a button or the timeline first takes focus and is never set back. From then on
  // the pause button no longer asks for preferred focus, which could pull the focus away from
  // where the viewer moved it.
  const [landed, setLanded] = useState(false)
  const controls = chromeControls({ ...props, live: isLive })

  const { durationMs: length } = progress
  // Null stands for a length that can't be used: 5400000 passes for a title, while null, NaN,
  // Infinity, 0 and negative values don't, and neither does any length on a live item. A title
  // without a usable length gets EmptyTimeline, and its buttons get no upward target.
  const durationMs = !isLive && length !== null && Number.isFinite(length) && length > 0 ? length : null
  // An id without a registered node is passed over silently.
  const focusOn = (id: string) => nodes.get(id)?.requestTVFocus()
  const scrub = useScrub({
    ...props,
    url: item.descriptor.url,
    positionMs: progress.positionMs,
    durationMs,
    onLeave: () => focusOn('pause'),
  })
  // Compared with null because 0 is a valid position: scrubbing to the very start must still count
  // as scrubbing.
  const scrubbing = scrub.atMs !== null
  const frames = usePreviewFrames(props.previewFrames, item.descriptor.url, scrubbing)

  const calls = useStableCallbacks({
    register(id: string, node: View | null) {
      if (node) nodes.set(id, node)
      else nodes.delete(id)
    },
    // Focus can land while the controls are hidden. It is remembered then too, but doesn't count
    // as activity, so it can't bring the controls up by itself.
    land(id: string) {
      held.set(id)
      setLanded(true)
      if (visible) props.onActivity()
    },
    // The id is looked up in the current list of controls, so a press for a control that has left
    // the list does nothing beyond reporting activity.
    press(id: string) {
      props.onActivity()
      // The first OK on hidden controls only shows them.
      if (visible) controls.find(control => control.id === id)?.act()
    },
  })
  useFocusBack(focusable, held, focusOn)

  return (
    <MediaBrandProvider>
      <Animated.View pointerEvents="box-none" style={[StyleSheet.absoluteFill, { opacity: useFade(visible) }]}>
        <ChromeHeading
          item={item}
          title={onAir.title}
          captions={props.subtitleTracks.some(track => track.id === props.subtitleTrackId)}
          recording={isLive && props.recording === true}
          progress={progress}
          now={now}
        />
        {/* Times and titles stand on the picture itself, which may be snow. */}
        <Image source={image.scrimBottom} resizeMode="stretch" tintColor={color.carbon} style={styles.scrim} />
        <TVFocusGuideView
          trapFocusUp
          trapFocusDown
          trapFocusLeft
          trapFocusRight
          focusable={focusable}
          style={styles.bottom}
        >
          {isLive && <LiveTimeline onAir={onAir} now={now} filler={props.filler} />}
          {!isLive && durationMs === null && <EmptyTimeline />}
          {durationMs !== null && (
            <TitleTimeline
              shownMs={scrub.atMs ?? progress.positionMs}
              durationMs={durationMs}
              now={now}
              scrubbing={scrubbing}
              focusable={focusable && (visible || scrubbing)}
              frames={frames}
              barRef={setBar}
              nextFocusDown={nodes.get('pause')}
              onFocus={() => {
                // The timeline has no id in the held store, so it marks the landing here itself.
                // Scrubbing starts as soon as the bar has focus, before any press, and a press
                // then seeks.
                setLanded(true)
                scrub.start()
              }}
              onBlur={scrub.leave}
              onPress={scrub.seek}
            />
          )}
          <View style={styles.controls}>
            {controls.map(({ id, icon, label, filled = false }) => (
              <ChromeControlView
                key={id}
                id={id}
                icon={icon}
                label={label}
                filled={filled}
                visible={visible}
                preferred={id === 'pause' && !landed}
                held={held}
                up={durationMs === null ? undefined : (bar ?? undefined)}
                {...calls}
              />
            ))}
            {visible && !scrubbing && (
              <HeldLabel held={held} labels={new Map(controls.map(({ id, label }) => [id, label]))} />
            )}
          </View>
        </TVFocusGuideView>
      </Animated.View>
    </MediaBrandProvider>
  )
}

/**
 * Before any button has been held the label reads as for 'pause'. A held id that is no longer
 * among the controls has no label, and nothing is drawn.
 */
function HeldLabel({ held, labels }: { held: HeldControl; labels: ReadonlyMap<string, string> }) {
  const label = labels.get(useSyncExternalStore(held.subscribe, held.get) ?? 'pause')
  if (!label) return null
  return (
    <GlassBar glass style={styles.label}>
      <BrandText style={styles.labelText}>{label}</BrandText>
    </GlassBar>
  )
}

/** Focus returns to the control it left when a sheet over the controls closes. */
function useFocusBack(focusable: boolean, held: HeldControl, focusOn: (id: string) => void): void {
  // Starts at the current value, so mounting with focusable already true doesn't count as a return
  // and takes no focus.
  const was = useRef(focusable)
  const calls = useStableCallbacks({ focusOn })
  useEffect(() => {
    const returned = focusable && !was.current
    // Stored before the early return below, so that closing and opening are both recorded.
    // Otherwise the next false to true change would be missed.
    was.current = focusable
    // Null means that no button has had focus yet. There is nothing to return to, and the focus is
    // left alone.
    const id = held.get()
    if (!returned || id === null) return undefined
    calls.focusOn(id)
    // The sheet that just closed may still hold the focus in this turn.
    const timer = setTimeout(() => calls.focusOn(held.get() ?? id), 0)
    // If another sheet opens before the timer fires, focusable changes and this cancels the second
    // request, which would otherwise take the focus from that sheet.
    return () => clearTimeout(timer)
  }, [focusable, held, calls])
}

function useFade(visible: boolean): Animated.Value {
  // Starts at the end value for the first render, so controls that mount visible are there at once
  // and don't fade in.
  const [opacity] = useState(() => new Animated.Value(visible ? 1 : 0))
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: visible ? 1 : 0,
      duration: visible ? SHOW_MS : HIDE_MS,
      useNativeDriver: true,
    })
    fade.start()
    // A change in the middle of a fade stops it, and the next one goes on from the opacity
    // reached. Controls called back at 0.4 rise from 0.4 to 1 and don't jump.
    return () => fade.stop()
  }, [visible, opacity])
  return opacity
}

const styles = StyleSheet.create({
  scrim: { position: 'absolute', bottom: 0, left: 0, width: '100%', height: u(260) },
  bottom: { position: 'absolute', left: u(88), right: u(88), bottom: u(52), gap: u(12) },
  controls: { flexDirection: 'row', alignItems: 'center', gap: u(18), marginTop: u(6) },
  label: { marginLeft: 'auto', paddingVertical: u(8), paddingHorizontal: u(20), borderRadius: u(22) },
  labelText: { color: color.ivory, fontFamily: font.medium, fontSize: u(22) },
})
