// Records what the viewer asked for. Here the viewer asks; `timers.ts` keeps the list, and `runner.ts` does what happens by
// itself.

import type { Programme, Source } from '../live/records'
import {
  type ChannelPlace,
  scheduleOf,
  withChanges,
  withChannels,
  withLock,
  withNewTry,
  withoutFailed,
  withSourceMoved,
  withSources,
  withSourcesLost,
  withTimer,
} from './edits'
import { createGate } from './gate'
import { createLimits } from './limits'
import { createNotices, notDeletedNotice } from './notices'
import type { DvrPorts, Stop } from './ports'
import type { DvrLocks, DvrRecording, DvrSchedule, DvrScheduleChanges, DvrScheduleRequest } from './records'
import { effectiveWindow } from './rules'
import { createRunner } from './runner'
import { withoutSchedule, withSeriesAirings } from './series'
import { createSharedState, heldState } from './state'
import { createDvrStorage } from './storage'
import { createTimers } from './timers'

/** Secure stores can be locked for a while after the TV has started. */
const READ_AGAIN_MS = [1_000, 4_000, 15_000] as const

export type DvrController = ReturnType<typeof createDvrController>

export function createDvrController(ports: DvrPorts) {
  const { engine, clock, onFailure } = ports
  const shared = createSharedState(ports.state ?? heldState())
  const { current, set, recordings, setRecordings } = shared
  /** Opens when the state holds what was stored. */
  const read = createGate()
  /** Televisions that share a recorder may count in the same moment, and must not come to the same ids. */
  let ids = Math.floor(Math.random() * 36 ** 4)
  const makeId = (prefix: string) => {
    ids += 1
    return `${prefix}-${clock.now().toString(36)}-${ids.toString(36)}`
  }

  const notices = createNotices(set, clock, makeId)
  const timers = createTimers({ ...ports, shared, read })
  const limits = createLimits({ ...ports, shared })
  const { beginWith, makeReady, checkStorage, followSettings, ...storageCalls } = createDvrStorage({
    engine,
    store: ports.settings,
    isRead: read.opened,
    current,
    set,
    syncSchedules: timers.tellRecorder,
    refreshLater: () => runner.refreshLater(),
    holdLimits,
  })
  const runner = createRunner({ ...ports, shared, read, timers, limits, notices, makeId, checkStorage, followSettings })
  const { change, changeByItself } = timers
  const { stopRecording, tickLater } = runner

  function holdLimits(): void {
    limits.hold(runner.refreshLater)
  }

  async function readStores(): Promise<void> {
    const patiently = async <Value>(from: { load(): Promise<Value>; get(): Promise<Value> }): Promise<Value> => {
      for (const waitMs of READ_AGAIN_MS) {
        try {
          return await from.load()
        } catch {
          await new Promise<void>(resolve => void clock.after(waitMs, resolve))
        }
      }
      // The store keeps what it could not read and adds to it what is changed from here on.
      return from.get()
    }
    const [settings, schedules] = await Promise.all([patiently(ports.settings), patiently(ports.schedules)])
    beginWith(settings)
    timers.beginWith(schedules)
    read.open()
  }

  return {
    ...storageCalls,
    engine,
    /** Newest first. */
    recordings,
    /** Comes when the state holds the stored timers. */
    isRead: read.opened,
    stopRecording,
    dismissNotice: notices.dismiss,

    start(): Stop {
      const stopRunning = runner.start()
      const stopSettling = timers.dropPastOnceClockSettles()
      holdLimits()
      const stopLife = ports.life.onChange(state => state === 'active' && runner.refreshLater())
      readStores()
        .then(() => {
          checkStorage()
          void timers.tellRecorder()
          runner.refreshLater()
        })
        .catch(onFailure)
      return () => {
        stopRunning()
        stopSettling()
        limits.stop()
        stopLife()
        notices.stop()
      }
    },

    async scheduleRecording(request: DvrScheduleRequest): Promise<DvrSchedule> {
      await read.opened
      await makeReady()
      const nowMs = clock.now()
      const schedule = scheduleOf(request, { id: makeId('sched'), settings: current().settings, nowMs })
      await change(list => withTimer(list, schedule))
      const { recordStartMs, recordEndMs } = effectiveWindow(schedule)
      if (recordStartMs <= nowMs && nowMs < recordEndMs) tickLater()
      return schedule
    },

    async deleteRecording(recording: DvrRecording): Promise<void> {
      const { storage } = current().settings
      try {
        if (storage) await engine.deleteRecording(storage, recording)
      } catch (error) {
        // The file is still there, and so is its row.
        notices.tell(notDeletedNotice(recording, error))
        return
      }
      setRecordings(recordings.getState().filter(entry => entry.id !== recording.id))
      checkStorage()
    },

    /** The viewer wants to know how things stand. */
    refresh(): Promise<void> {
      checkStorage()
      return runner.refreshRecordings()
    },

    /** Adds the airings that series rules find in the guide of one source: others have other channels under the same ids. */
    async syncSeriesFromGuide(sourceId: string, channels: ReadonlyMap<string, readonly Programme[]>): Promise<void> {
      // "New episodes" leaves out what was recorded already.
      await runner.asked
      const guide = { sourceId, channels, recordings: recordings.getState(), nowMs: clock.now() }
      return change(list => withSeriesAirings(list, { ...guide, makeId: () => makeId('sched') }))
    },

    updateSchedule: (id: string, changes: DvrScheduleChanges): Promise<void> =>
      change(list => withChanges(list, id, changes)),

    /** What the household locks or unlocks after a timer was made holds for its recordings too. */
    setLock: (lock: keyof DvrLocks, byId: ReadonlyMap<string, boolean>): Promise<void> =>
      changeByItself(list => withLock(list, lock, byId)),

    /** The television belongs to nobody any longer. What runs ends as if the viewer had stopped it. */
    async loseSources(): Promise<void> {
      await changeByItself(withSourcesLost)
      tickLater()
    },

    /** The household has them again, or has renewed a login. */
    async followSources(sources: readonly Source[]): Promise<void> {
      await changeByItself(list => withSources(list, sources, clock.now()))
      tickLater()
    },

    moveSource: (formerId: string, sourceId: string): Promise<void> =>
      changeByItself(list => withSourceMoved(list, formerId, sourceId)),

    followChannels: (channels: ReadonlyMap<string, ChannelPlace>): Promise<void> =>
      changeByItself(list => withChannels(list, channels, clock.now())),

    /** Takes a timer out before its recording stops, else the recording's end would add a daily one's next day. */
    async cancelSchedule(id: string): Promise<void> {
      await read.opened
      const schedule = current().schedules.find(entry => entry.id === id)
      if (!schedule) return
      const isRecording = schedule.status === 'recording'
      const cancelled = change(list => withoutSchedule(list, id))
      if (isRecording && schedule.recordingId) await stopRecording(schedule.recordingId)
      await cancelled
    },

    async retrySchedule(id: string): Promise<void> {
      await change(list => withNewTry(list, id))
      tickLater()
    },

    dismissFailedSchedule: (id: string): Promise<void> => change(list => withoutSchedule(list, id)),

    clearFailedSchedules: (): Promise<void> => change(withoutFailed),
  }
}
