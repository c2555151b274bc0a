// What sets up a recording. The same sheets serve the guide, the player, Recordings and the settings.

import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { DvrToast } from '../../../dvr/DvrToast'
import { ManualTimerSheet } from '../../../dvr/manual/ManualTimerSheet'
import { SetupWizard } from '../../../dvr/setup/SetupWizard'
import { ProgrammeSheet } from '../../../dvr/sheets/ProgrammeSheet'
import { schedulesOf } from '../../../dvr/targets'
import { favoriteSourceKey } from '../../../household/favorites'
import type { Root } from '../../root'
import { countedTimers, viewerNotice } from '../../state/derived/recording'
import { browseView, currentGuide } from '../../state/derived/shown'
import { adultUnlocked } from '../../state/derived/viewer'
import type { RecordingSheet } from '../../state/recording'

/**
 * The kind of the sheet in the store decides which of the two components opens. Each reads what it
 * needs only once mounted, so a closed sheet costs one small subscription.
 */
export function RecordingSheetLayer({ root }: { root: Root }) {
  const sheet = useStore(root.store, state => state.recordingSheet)
  if (!sheet) return null
  return sheet.kind === 'programme' ? (
    <OpenProgramme root={root} sheet={sheet} />
  ) : (
    <OpenManual root={root} sheet={sheet} />
  )
}

/**
 * Narrows the union to one kind, so that SheetProps<'programme'> has a target and
 * SheetProps<'manual'> has editing and search, with no check inside the components.
 */
type SheetProps<Kind extends RecordingSheet['kind']> = { root: Root; sheet: Extract<RecordingSheet, { kind: Kind }> }

/**
 * What both sheets need to know of timers. The connection limit is taken from the state first,
 * then from the loader for the open source, and is null when neither knows it. A limit of 0 would
 * stand, as ?? passes over only null and undefined.
 */
function useTimers({ store, services }: Root) {
  return useStore(
    store,
    useShallow(state => ({
      schedules: countedTimers(state),
      defaultPadStartMin: state.dvr.settings.padStartMin,
      defaultPadEndMin: state.dvr.settings.padEndMin,
      // The provider may have told since the source was opened.
      maxConnections: state.maxConnections ?? (state.source && services.loader.maxConnections(state.source)) ?? null,
    })),
  )
}

function OpenProgramme({ root, sheet: { target } }: SheetProps<'programme'>) {
  const { recording, player, layerBacks, store } = root
  const { channelName, channelId, channelLogo, streamUrl, streamHeaders, adult } = target
  // The stream's address decides whether this channel is the one playing, not its name or id. With
  // nothing playing the left side is undefined.
  const isPlaying = useStore(store, ({ playingItem }) => playingItem?.descriptor.url === streamUrl)
  // When the channel is playing already, onWatchLive is left out altogether, so the sheet has no
  // such handler to call.
  return (
    <ProgrammeSheet
      {...useTimers(root)}
      target={target}
      onSchedule={choice => recording.schedule(target, choice)}
      onUpdateSchedule={recording.update}
      onCancelSchedule={recording.cancel}
      onStopRecording={recording.stop}
      onWatchRecording={recording.watch}
      {...(!isPlaying && {
        // Builds a live item from the target. An adult mark that is missing becomes false, while a
        // missing logo or missing headers leave their fields out.
        onWatchLive: () =>
          void player.play({
            name: channelName,
            kind: 'live',
            adult: adult === true,
            channelId,
            ...(channelLogo && { artworkUrl: channelLogo }),
            descriptor: { url: streamUrl, live: true, ...(streamHeaders && { headers: streamHeaders }) },
          }),
      })}
      onClose={recording.closeSheet}
      registerBack={layerBacks.register('recording')}
    />
  )
}

/**
 * Opens for a new timer or for the one in editing, with search as the first query.
 */
function OpenManual({ root, sheet: { editing, search } }: SheetProps<'manual'>) {
  const { recording, guide, layerBacks, store } = root
  // The full list of schedules is kept apart from the rest, because the sheet gets only those of
  // one source: the edited timer's own, or else the one now open.
  const { schedules, ...timers } = useTimers(root)
  const catalogue = useStore(
    store,
    useShallow(state => ({
      source: state.source,
      view: browseView(state),
      guide: currentGuide(state),
      adultUnlocked: adultUnlocked(state),
    })),
  )
  const { source, view } = catalogue
  if (!source || !view) return null
  // The source and view come again after the spread because the check above narrows only these two
  // names; within catalogue they may still be null by type.
  return (
    <ManualTimerSheet
      {...timers}
      {...catalogue}
      source={source}
      view={view}
      editing={editing}
      schedules={schedulesOf(schedules, editing?.sourceId ?? favoriteSourceKey(source))}
      initialQuery={search}
      loadChannelGuide={guide.channelProgrammes}
      onSave={recording.save}
      onDelete={recording.cancel}
      onClose={recording.closeSheet}
      registerBack={layerBacks.register('recording')}
    />
  )
}

export function StorageSetupLayer({ root }: { root: Root }) {
  const { store, dvr, recording, layerBacks } = root
  // Only whether a setup is open matters here, so a change within storageSetup draws nothing anew.
  const isOpen = useStore(store, state => state.storageSetup !== null)
  if (!isOpen) return null
  // These functions are passed on without the engine, so they have to work when not called on it.
  // The four spread below are optional, and one that the engine lacks is no prop at all.
  const { supportedStorageKinds, platformNote, scanNetwork, listShares, listFolders, createFolder } = dvr.engine
  // The settings are read at the moment of drawing and not subscribed to, so saving them from the
  // wizard doesn't by itself redraw this layer.
  return (
    <SetupWizard
      settings={store.getState().dvr.settings}
      supportedStorageKinds={supportedStorageKinds}
      platformNote={platformNote}
      {...(scanNetwork && { scanNetwork })}
      {...(listShares && { listShares })}
      {...(listFolders && { listFolders })}
      {...(createFolder && { createFolder })}
      saveSettings={dvr.saveSettings}
      testStorage={dvr.testStorage}
      onComplete={recording.storageChosen}
      onClose={recording.closeStorage}
      registerBack={layerBacks.register('storage')}
    />
  )
}

/**
 * The toast stays mounted whatever the notice is, and gets each change as a prop.
 */
export function NoticeLayer({ root }: { root: Root }) {
  return <DvrToast notice={useStore(root.store, viewerNotice)} />
}
