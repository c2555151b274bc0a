// Joins the recorder to the screens: which sheet opens for what, and how a recording plays.

import { createDvrController, type DvrController } from '../../dvr/controller'
import type { DvrChannelRef, DvrRecording, DvrSchedule, DvrScheduleRequest } from '../../dvr/records'
import type { DvrProgrammeChoice } from '../../dvr/sheets/ProgrammeSheet'
import { isDvrConfigured } from '../../dvr/state'
import { createJsonDvrSchedules, createJsonDvrSettings } from '../../dvr/stores'
import { channelRef, type DvrProgrammeTarget, programmeTarget } from '../../dvr/targets'
import { favoriteSourceKey } from '../../household/favorites'
import type { Programme, Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { onAirAt } from '../../playback/screens/onAir'
import type { Telemetry } from '../../telemetry/telemetry'
import type { Clock } from '../ports'
import type { Services } from '../services'
import type { AppState, AppStore } from '../state/appState'
import { withRecordingLock } from '../state/derived/recording'
import { isFromLibrary } from '../state/derived/shown'
import { descriptorOfNow } from '../state/derived/source'
import type { RecordingSheet } from '../state/recording'
import { NOTHING, step } from '../step'
import type { KeptTitles } from './keptTitles'
import type { Player } from './player'
import type { RecordingUpkeep } from './recordingUpkeep'

const HOUR_MS = 3_600_000

type RecorderPorts = Pick<Services, 'clock' | 'life' | 'recorder' | 'secret' | 'telemetry'> & {
  store: AppStore
  keptTitles: Pick<KeptTitles, 'forget'>
}

export function createRecorder({ store, clock, life, recorder, secret, telemetry, keptTitles }: RecorderPorts) {
  return createDvrController({
    engine: {
      ...recorder,
      async deleteRecording(storage, recording) {
        await recorder.deleteRecording(storage, recording)
        await keptTitles.forget([recording.playbackUrl])
      },
    },
    settings: createJsonDvrSettings(secret('dvr-settings')),
    schedules: createJsonDvrSchedules(secret('dvr-schedules')),
    clock,
    life,
    state: { get: () => store.getState().dvr, set: dvr => store.setState({ dvr }) },
    isPlaying: recording => plays(store.getState(), recording),
    onFailure: error => telemetry.failure('recording', error),
  })
}

type Ports = {
  store: AppStore
  dvr: DvrController
  player: Pick<Player, 'play' | 'stop'>
  upkeep: Pick<RecordingUpkeep, 'followLocks'>
  clock: Pick<Clock, 'now'>
  telemetry: Pick<Telemetry, 'failure'>
}

export function createRecording({ store, dvr, player, upkeep, clock, telemetry }: Ports) {
  const current = () => store.getState()
  const open = (recordingSheet: RecordingSheet) => store.setState({ recordingSheet })

  /** Without a place to record to, that comes first and the sheet after it. */
  function openWithStorage(sheet: RecordingSheet): void {
    if (isDvrConfigured(current().dvr)) open(sheet)
    else store.setState({ storageSetup: { next: sheet } })
  }

  function openProgramme(target: DvrProgrammeTarget): void {
    const sheet: RecordingSheet = { kind: 'programme', target }
    if (target.existing) open(sheet)
    else openWithStorage(sheet)
  }

  /** Nobody waits for these. What was asked for holds until the app ends, even if it could not be written. */
  function trying(change: Promise<unknown>): void {
    change.catch(error => telemetry.failure('recording', error))
  }

  function play(recording: DvrRecording, resumeMs?: number): void {
    const item = withRecordingLock(current(), recordingItem(recording))
    player.play(resumeMs === undefined ? item : { ...item, descriptor: { ...item.descriptor, resumeMs } })
  }

  function schedule(request: DvrScheduleRequest): void {
    // The picture or the sheet that it was asked from may be older than the provider's new password.
    const { url: streamUrl } = descriptorOfNow(current(), { url: request.streamUrl })
    // Its channel may be locked for some, which the request doesn't say.
    trying(dvr.scheduleRecording({ ...request, streamUrl }).then(upkeep.followLocks))
  }

  return {
    openProgramme(channel: DvrChannelRef, programme: Programme): void {
      openProgramme(programmeTarget(channel, programme, current().dvr.schedules, clock.now()))
    },

    /** What is on now, on the channel that plays. */
    recordNow(): void {
      const { source, playingItem, playingNowNext, dvr: state } = current()
      if (!source || !playingItem || !isRecordable(source, playingItem)) return
      const nowMs = clock.now()
      const { name, channelId, artworkUrl, adult, descriptor } = playingItem
      const channel = channelRef(source, { name, id: channelId, artworkUrl, adult, descriptor })
      const { programme, title } = onAirAt(playingNowNext, nowMs)
      const target = programmeTarget(
        channel,
        programme ?? { title: title.trim() || name, startMs: nowMs, endMs: nowMs + HOUR_MS },
        state.schedules,
        nowMs,
      )
      const running = recordingOf(state.schedules, channel)
      openProgramme({ ...target, isLiveNow: true, ...(running && { existing: running }) })
    },

    newManual: () => openWithStorage({ kind: 'manual', editing: null }),
    findNextAiring: (search: string) => openWithStorage({ kind: 'manual', editing: null, search }),
    edit: (editing: DvrSchedule) => open({ kind: 'manual', editing }),
    chooseStorage: () => store.setState({ storageSetup: { next: null } }),

    closeSheet: () => store.setState({ recordingSheet: null }),
    closeStorage: () => store.setState({ storageSetup: null }),
    storageChosen(): void {
      const { storageSetup, recordingSheet } = current()
      store.setState({ storageSetup: null, recordingSheet: storageSetup?.next ?? recordingSheet })
    },
    forget: dvr.loseSources,

    schedule({ programme, existing, isLiveNow, ...channel }: DvrProgrammeTarget, choice: DvrProgrammeChoice): void {
      const { description } = programme
      schedule({ ...channel, ...(description && { description }), ...choice })
    },

    save(request: DvrScheduleRequest, id: string | null): void {
      if (id === null) {
        schedule(request)
        return
      }
      const { title, startMs, endMs, padStartMin = 0, padEndMin = 0, repeat = 'once', keepCount = null } = request
      trying(dvr.updateSchedule(id, { title, startMs, endMs, padStartMin, padEndMin, repeat, keepCount }))
    },

    update: (...change: Parameters<DvrController['updateSchedule']>) => trying(dvr.updateSchedule(...change)),
    cancel: (id: string) => trying(dvr.cancelSchedule(id)),
    retry: (id: string) => trying(dvr.retrySchedule(id)),
    dismiss: (id: string) => trying(dvr.dismissFailedSchedule(id)),
    dismissAll: () => trying(dvr.clearFailedSchedules()),
    stop: (recordingId: string) => trying(dvr.stopRecording(recordingId)),
    remove(recording: DvrRecording): void {
      // In the small picture it would go on for half a minute, and then be "unavailable".
      if (plays(current(), recording)) player.stop()
      trying(dvr.deleteRecording(recording))
    },
    refresh: () => trying(dvr.refresh()),

    play: (recording: DvrRecording) => play(recording),
    watch(recordingId: string): void {
      const recording = dvr.recordings.getState().find(({ id }) => id === recordingId)
      // "From start" means it, also where the viewer has seen some of it before.
      if (recording) play(recording, 0)
    },
  }
}

/** No recorder opens the addresses of media servers or of the household's own channels. */
export function isRecordable(source: Source | null, { kind, descriptor: { url } }: PlayItem): boolean {
  return source !== null && source.kind !== 'media' && kind === 'live' && !isFromLibrary(url)
}

/** The timer that records a channel now. */
export function recordingOf(
  schedules: readonly DvrSchedule[],
  { sourceId, channelId }: Pick<DvrChannelRef, 'sourceId' | 'channelId'>,
): DvrSchedule | undefined {
  return schedules.find(
    schedule => schedule.status === 'recording' && schedule.channelId === channelId && schedule.sourceId === sourceId,
  )
}

/** Whether the playing channel is being recorded. */
export function recordsPlaying({ source, playingItem, dvr }: AppState): boolean {
  if (!source || !playingItem || !isRecordable(source, playingItem)) return false
  const channelId = playingItem.channelId || playingItem.descriptor.url
  return recordingOf(dvr.schedules, { sourceId: favoriteSourceKey(source), channelId }) !== undefined
}

function plays({ playback }: AppState, { playbackUrl }: DvrRecording): boolean {
  return playback.status === 'playing' && playback.descriptor.url === playbackUrl
}

// Without the channel's logo: Home takes artwork for a poster that says the title, and everything recorded from a channel
// would look the same there.
function recordingItem({ title, adult, guarded, playbackUrl, playbackHeaders }: DvrRecording): PlayItem {
  return {
    name: title,
    kind: 'vod',
    adult: adult === true,
    ...(guarded && { guarded }),
    descriptor: { url: playbackUrl, ...(playbackHeaders && { headers: playbackHeaders }) },
  }
}

export const RUN_RECORDER = step('start timers when they are due', NOTHING, ({ dvr }) => dvr.start())
