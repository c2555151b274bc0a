/*
 * Gives the browse screen its recording callbacks and timers, and draws the recordings page behind
 * one of those callbacks. The hook hands out a drawRecordings function, and the component it
 * returns subscribes to the stores by itself, so a change in the list of recordings redraws that
 * page and not the caller of the hook. Presses on the page go through its props to the recording
 * and settings parts of the root.
 */
import { useMemo, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { previewRectFor } from '../../../browse/preview/previewRect'
import type { BrowseRecording } from '../../../browse/types'
import type { ItemFocus } from '../../../dvr/recordings/items'
import { RecordingsDestination } from '../../../dvr/recordings/RecordingsDestination'
import { channelRef } from '../../../dvr/targets'
import type { Root } from '../../root'
import { isMediaOnly } from '../../state/derived/media'
import { isForViewer, sourceTimers, viewerTimers } from '../../state/derived/recording'
import { guarded } from '../../state/derived/viewer'

/** What the browse screen needs to record. Only Recordings itself is drawn again while something is being recorded. */
export function useBrowseRecording(root: Root): BrowseRecording | undefined {
  const { store, dvr, recording } = root
  // Built once by the state initializer, so the three callbacks keep their identity between
  // renders. They hold on to the root of the first render.
  const [given] = useState(() => ({
    onChoose(...[channel, programme]: Parameters<BrowseRecording['onChoose']>): void {
      const { source } = store.getState()
      // The source is read when the viewer chooses, not when the callback is made. Without an open
      // source the choice does nothing.
      if (source) recording.openProgramme(channelRef(source, channel), programme)
    },
    drawRecordings: (focus: ItemFocus) => <Recordings root={root} {...focus} />,
    // An engine may lack recordingsAmong; the chain then ends in undefined and the answer is
    // false.
    isRecording: async (url: string) => (await dvr.engine.recordingsAmong?.([url]))?.includes(url) ?? false,
  }))
  const schedules = useStore(store, sourceTimers)
  // Changes identity only with the schedules, so consumers can compare it by reference.
  const offered = useMemo(() => ({ ...given, schedules }), [given, schedules])
  // The choice comes after the hooks above, which have to run in the same order on each render.
  return useStore(store, isMediaOnly) ? undefined : offered
}

function Recordings({ root: { store, dvr, recording, settings }, ...focus }: { root: Root } & ItemFocus) {
  const all = useStore(dvr.recordings)
  const isGuarded = useStore(store, guarded)
  // Filtering makes a new array, so it is remembered here rather than done inside a store
  // selector, which would look changed on each read.
  const recordings = useMemo(() => all.filter(recording => isForViewer(isGuarded, recording)), [all, isGuarded])
  const window = useWindowDimensions()
  const hasPreview = useStore(store, state => state.inPreview && state.playingItem !== null)
  // Everything from the preview's top edge down counts as covered: with a window 1080 high and a
  // top at 700, coveredBelow is 380.
  const previewTop = previewRectFor('bottom-right', window.width, window.height).y
  // The selector builds a new object on each read; useShallow compares its three values so that
  // equal ones cause no redraw.
  const shown = useStore(
    store,
    useShallow(state => ({
      schedules: viewerTimers(state),
      settings: state.dvr.settings,
      storageCheck: state.dvr.storageCheck,
    })),
  )
  return (
    <RecordingsDestination
      {...focus}
      {...shown}
      recordings={recordings}
      coveredBelow={hasPreview ? window.height - previewTop : 0}
      onNewManual={recording.newManual}
      onRefresh={recording.refresh}
      onOpenDvrSettings={() => settings.open('dvr')}
      onPlayRecording={recording.play}
      onStopRecording={recording.stop}
      onDeleteRecording={recording.remove}
      onRetrySchedule={recording.retry}
      onCancelSchedule={recording.cancel}
      onEditSchedule={recording.edit}
      onDismissFailedSchedule={recording.dismiss}
      onClearFailedSchedules={recording.dismissAll}
      onFindNextAiring={recording.findNextAiring}
    />
  )
}
