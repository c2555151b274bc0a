// Records what the viewer asked for: starts timers when their window opens, follows what becomes of them, and keeps the
// list. Changes are functions from the list as it is now to the next one, so none is lost while the recorder is slow.

import { createStore, type StoreApi } from 'zustand/vanilla'
import type { Programme } from '../live/records'
import {
  byStart,
  scheduleOf,
  withChanges,
  withLock,
  withNewTry,
  withoutFailed,
  withSourcesBack,
  withSourcesLost,
  withTimer,
} from './edits'
import type { DvrEngine } from './engine'
import { breakNotice, failedNotice, notDeletedNotice, orphansNotice, resumedNotice, type Told } from './notices'
import { compact } from './readers'
import type {
  DvrEvent,
  DvrLocks,
  DvrRecording,
  DvrSchedule,
  DvrScheduleChanges,
  DvrScheduleRequest,
  DvrStorage,
} from './records'
import { effectiveWindow, isPending, pickPruneCandidates, recordingFileName } from './rules'
import { withoutPast, withoutSchedule, withSeriesAirings } from './series'
import {
  afterClockSetBack,
  afterFailedStart,
  afterMissed,
  afterOrphaned,
  afterRecording,
  type Outcome,
  scheduleOfRecording,
  settle,
  started,
  withOutcome,
} from './settle'
import { type DvrState, type DvrStateHolder, heldState, type LockedRecording } from './state'
import { createDvrStorage } from './storage'
import type { DvrScheduleStore, DvrSettingsStore } from './stores'
import { messageOf } from './words'

const TICK_MS = 15_000
/** A listing that was asked for before a start may arrive after it, and knows nothing of the recording. */
const ORPHAN_GRACE_MS = 15_000
const NOTICE_MS = 5_500
const MAX_RETRY_WAIT_MS = 185_000
/** Televisions correct their clock soon after boot. One that was a year ahead until then must drop nothing for its age. */
const CLOCK_SETTLES_MS = 10 * 60_000
/** Each press of OK saves the next limit: on the way to 100 GB the viewer passes 25, which would cost the oldest films. */
const LIMITS_STAND_MS = 10 * 60_000
/** Secure stores can be locked for a while after the TV has started. */
const READ_AGAIN_MS = [1_000, 4_000, 15_000] as const

type Stop = () => void

export type DvrPorts = {
  engine: DvrEngine
  settings: Pick<DvrSettingsStore, 'load' | 'get' | 'set'>
  schedules: Pick<DvrScheduleStore, 'load' | 'get' | 'set'>
  clock: {
    now(): number
    elapsed(): number
    after(ms: number, run: () => void): Stop
    every(ms: number, run: () => void): Stop
  }
  life: { onChange(listener: (state: string) => void): Stop }
  /** Where the screens read how things stand. Absent where none looks on. */
  state?: DvrStateHolder
  /** Somebody watches it now. */
  isPlaying?(recording: DvrRecording): boolean
  /** Something could not be written. What was changed holds until the app ends. */
  onFailure(error: unknown): void
}

export type DvrController = ReturnType<typeof createDvrController>

export function createDvrController(ports: DvrPorts) {
  const { engine, clock } = ports
  const recordings: StoreApi<readonly DvrRecording[]> = createStore(() => [])
  const state = ports.state ?? heldState()
  const current = state.get

  /** The recordings that are being started, by timer. null once one of them has ended before its start was answered. */
  const starting = new Map<string, string | null>()
  const startedAt = new Map<string, number>()
  const stoppedByViewer = new Set<string>()
  let stopNotice: Stop = ignored
  let stopRetry: Stop = ignored
  let stopLooking: Stop = ignored
  let stopHolding: Stop = ignored
  let ids = 0
  const read = createGate()
  /** Until the recorder has told what it did meanwhile, a timer that it records already would be started again. */
  const asked = createGate()
  /** Without a single listing nobody can say that a programme was missed. */
  let knowsRecordings = false
  let hasSettledClock = false
  /** Whether recordings beyond the limits may be deleted. */
  let limitsStand = false

  const makeId = (prefix: string) => {
    ids += 1
    return `${prefix}-${clock.now().toString(36)}-${ids.toString(36)}`
  }

  const { makeReady, checkStorage, ...storageCalls } = createDvrStorage({
    engine,
    store: ports.settings,
    isRead: read.opened,
    current,
    set,
    syncSchedules,
    refreshLater,
    holdLimits,
  })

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
    set({ settings, schedules })
    read.open()
  }

  function set(change: Partial<DvrState>): void {
    const next = { ...current(), ...change }
    const hasTab = next.settings.enabled || recordings.getState().length > 0 || next.schedules.some(isListed)
    if (hasTab !== next.hasTab || Object.keys(change).length > 0) state.set({ ...next, hasTab })
  }

  function setRecordings(list: readonly DvrRecording[]): void {
    recordings.setState(list, true)
    const locked = list.flatMap(({ playbackUrl, adult, guarded }) =>
      adult || guarded ? [compact<LockedRecording>({ playbackUrl, adult, guarded })] : [],
    )
    set(JSON.stringify(locked) === JSON.stringify(current().lockedRecordings) ? {} : { lockedRecordings: locked })
  }

  /**
   * Answers after the write. The recorder is told as well, so that it can act while the app is closed. It may have recordings
   * to delete then, on a server that is off, and no timer can wait for that.
   */
  async function change(edit: (schedules: readonly DvrSchedule[]) => readonly DvrSchedule[]): Promise<void> {
    await read.opened
    const edited = edit(current().schedules)
    const schedules = hasSettledClock ? withoutPast(edited, clock.now()) : edited
    if (schedules === current().schedules) return
    set({ schedules })
    await ports.schedules.set(schedules)
    void syncSchedules()
  }

  function syncSchedules(): Promise<void> {
    return engine.syncSchedules(current().settings.storage, current().schedules).catch(ignored)
  }

  /** For what happens by itself: one write that fails must not keep the next timer from starting. */
  function changeByItself(edit: (schedules: readonly DvrSchedule[]) => readonly DvrSchedule[]): Promise<void> {
    return change(edit).catch(ports.onFailure)
  }

  const tell = (notice: Told | null): void => {
    if (!notice) return
    stopNotice()
    set({ notice: { id: makeId('notice'), ...notice } })
    stopNotice = clock.after(NOTICE_MS, () => set({ notice: null }))
  }

  function retryAt(dueMs: number): void {
    stopRetry()
    const waitMs = Math.min(MAX_RETRY_WAIT_MS, Math.max(250, dueMs - clock.now() + 150))
    stopRetry = clock.after(waitMs, tickLater)
  }

  // Starting

  /** One timer after the other: a stream that doesn't answer takes the recorder a while. */
  async function tick(): Promise<void> {
    await read.opened
    if (!asked.isOpen()) return
    if (current().schedules.some(entry => afterClockSetBack(entry, clock.now()))) {
      await changeByItself(list => list.map(entry => afterClockSetBack(entry, clock.now()) ?? entry))
    }
    for (const { sourceLost, status, recordingId } of current().schedules) {
      if (sourceLost && status === 'recording' && recordingId) void stopRecording(recordingId)
    }
    for (const { id } of current().schedules) {
      const { settings, schedules } = current()
      if (!settings.enabled || !settings.storage) return
      const schedule = schedules.find(entry => entry.id === id)
      if (schedule?.status !== 'scheduled' || starting.has(id)) continue
      const nowMs = clock.now()
      // No retry is planned further ahead. If one seems to be, the clock was set back since.
      const waitMs = (schedule.nextRetryAtMs ?? 0) - nowMs
      if (schedule.nextRetryAtMs !== undefined && waitMs > 0 && waitMs <= MAX_RETRY_WAIT_MS) {
        retryAt(schedule.nextRetryAtMs)
        continue
      }
      const { recordStartMs, recordEndMs } = effectiveWindow(schedule)
      if (nowMs >= recordEndMs) {
        if (knowsRecordings) await changeByItself(list => withOutcome(list, afterMissed(schedule, nowMs)))
      } else if (nowMs >= recordStartMs && !schedule.sourceLost) {
        await start(schedule, settings.storage, recordEndMs)
      }
    }
  }

  function tickLater(): void {
    tick().catch(ports.onFailure)
  }

  async function start(schedule: DvrSchedule, storage: DvrStorage, recordEndMs: number): Promise<void> {
    const { id, title, description, adult, guarded, channelId, channelName, channelLogo } = schedule
    const { streamUrl, streamHeaders } = schedule
    const recordingId = makeId('rec')
    starting.set(id, recordingId)
    startedAt.set(id, clock.elapsed())
    const fileName = recordingFileName(title, channelName, clock.now(), recordingId)
    const failure = await engine
      .startRecording(
        compact({
          recordingId,
          scheduleId: id,
          title,
          description,
          adult,
          guarded,
          channelId,
          channelName,
          channelLogo,
          fileName,
          streamUrl,
          streamHeaders,
          recordEndMs,
          storage,
        }),
      )
      .then(
        () => null,
        error => messageOf(error) || 'Could not start recording',
      )
    let isUnwanted = false
    await changeByItself(list => {
      const hasEnded = starting.get(id) !== recordingId
      starting.delete(id)
      if (hasEnded) return list
      const waiting = list.find(entry => entry.id === id && entry.status === 'scheduled' && !entry.sourceLost)
      if (!waiting) {
        isUnwanted = failure === null
        return list
      }
      if (failure === null) {
        if (waiting.retryCount) tell(resumedNotice(waiting))
        return list.map(entry => (entry === waiting ? started(entry, recordingId) : entry))
      }
      const outcome = afterFailedStart(waiting, failure, { ...circumstances(), schedules: list })
      if (outcome.plan?.action === 'retry') retryAt(outcome.plan.nextRetryAtMs)
      if (outcome.plan?.action === 'fail') tell(failedNotice(waiting, outcome.plan.reason))
      return withOutcome(list, outcome)
    })
    // Cancelled while the recorder was starting it, or its source taken away.
    if (isUnwanted) await stopRecording(recordingId)
    // The recorder tells of it once it has grown. Until then it would stand nowhere: neither set nor recorded.
    else if (failure === null) refreshLater()
  }

  const circumstances = () => ({ nowMs: clock.now(), autoResume: current().settings.autoResume })

  // What the recorder tells

  function onEvent(event: DvrEvent): void {
    if (event.kind === 'reconnected') {
      refreshLater()
      return
    }
    const { kind, recording } = event
    const others = recordings.getState().filter(entry => entry.id !== recording.id)
    setRecordings([recording, ...others].sort((a, b) => b.startedAtMs - a.startedAtMs))
    if (kind !== 'finished' && kind !== 'error') return

    const isBroken = recording.status === 'partial' || recording.status === 'failed'
    const ended: DvrRecording = kind === 'error' && !isBroken ? { ...recording, status: 'failed' } : recording
    if (starting.get(recording.scheduleId) === recording.id) starting.set(recording.scheduleId, null)
    void changeByItself(list => {
      const schedule = scheduleOfRecording(list, recording)
      if (!schedule) return list
      const outcome = afterRecording(schedule, ended, {
        ...circumstances(),
        stoppedByViewer: stoppedByViewer.has(recording.id),
      })
      tellOfBreak(outcome)
      return withOutcome(list, outcome)
    })
    checkStorage()
    refreshLater()
  }

  function tellOfBreak(outcome: Outcome): void {
    if (outcome.plan?.action === 'retry') retryAt(outcome.plan.nextRetryAtMs)
    tell(breakNotice(outcome, clock.now()))
  }

  /** Lists the recordings, brings the timers in line with them and deletes what is too old or too much. */
  async function refreshRecordings(): Promise<void> {
    await read.opened
    const { storage } = current().settings
    if (!storage) {
      setRecordings([])
      asked.open()
      return
    }
    let list: readonly DvrRecording[]
    try {
      list = await engine.listRecordings(storage)
    } catch {
      // A NAS that sleeps says nothing about what is being recorded.
      asked.open()
      return
    }
    setRecordings(list)
    knowsRecordings = true
    asked.open()
    await settleAll(list)
    await prune(list, storage)
  }

  function refreshLater(): void {
    refreshRecordings().then(tick).catch(ports.onFailure)
  }

  async function settleAll(listed: readonly DvrRecording[]): Promise<void> {
    // What the viewer stopped is done with, though a part is missing. The listing may come before the end event.
    const list = listed.map(recording =>
      stoppedByViewer.has(recording.id) && recording.status !== 'recording'
        ? { ...recording, status: 'finished' as const }
        : recording,
    )
    const outcomes: Outcome[] = []
    const orphans: Outcome[] = []
    await changeByItself(schedules => {
      let next = schedules
      // Grows while it is walked: the next airing of a daily timer may have been recorded as well.
      const toSettle = [...schedules]
      for (const schedule of toSettle) {
        const finding = settle(schedule, list)
        if (finding.kind === 'unchanged' || starting.has(schedule.id)) continue
        if (finding.kind === 'orphaned' && isJustStarted(schedule)) {
          stopLooking()
          stopLooking = clock.after(ORPHAN_GRACE_MS, refreshLater)
          continue
        }
        if (finding.kind === 'running') {
          next = next.map(entry => (entry === schedule ? started(entry, finding.recording.id) : entry))
          continue
        }
        const outcome =
          finding.kind === 'orphaned'
            ? afterOrphaned(schedule, circumstances())
            : afterRecording(schedule, finding.recording, { ...circumstances(), stoppedByViewer: false })
        if (finding.kind === 'orphaned') orphans.push(outcome)
        else outcomes.push(outcome)
        const known = next
        next = withOutcome(known, outcome)
        toSettle.push(...next.slice(known.length))
      }
      return next === schedules ? schedules : byStart(next)
    })
    for (const outcome of outcomes) tellOfBreak(outcome)
    tell(orphansNotice(orphans))
  }

  function isJustStarted({ id }: DvrSchedule): boolean {
    const at = startedAt.get(id)
    return at !== undefined && clock.elapsed() - at < ORPHAN_GRACE_MS
  }

  function holdLimits(): void {
    limitsStand = false
    stopHolding()
    stopHolding = clock.after(LIMITS_STAND_MS, () => {
      limitsStand = true
      refreshLater()
    })
  }

  async function prune(list: readonly DvrRecording[], storage: DvrStorage): Promise<void> {
    if (!limitsStand) return
    const beyond = pickPruneCandidates(list, current().settings, clock.now())
    const surplus = beyond.filter(recording => !ports.isPlaying?.(recording))
    if (surplus.length === 0) return
    for (const recording of surplus) {
      // A server may take its time, and the viewer think again.
      if (limitsStand) await engine.deleteRecording(storage, recording).catch(ignored)
    }
    await engine.listRecordings(storage).then(setRecordings, ignored)
  }

  // What the viewer asks for

  async function scheduleRecording(request: DvrScheduleRequest): Promise<DvrSchedule> {
    await read.opened
    await makeReady()
    const nowMs = clock.now()
    const schedule = scheduleOf(request, { id: makeId('sched'), settings: current().settings, nowMs })
    await change(list => withTimer(list, schedule))
    const { recordStartMs, recordEndMs } = effectiveWindow(schedule)
    if (recordStartMs <= nowMs && nowMs < recordEndMs) tickLater()
    return schedule
  }

  async function stopRecording(recordingId: string): Promise<void> {
    stoppedByViewer.add(recordingId)
    await engine.stopRecording(recordingId).catch(ignored)
  }

  async function deleteRecording(recording: DvrRecording): Promise<void> {
    const { storage } = current().settings
    try {
      if (storage) await engine.deleteRecording(storage, recording)
    } catch (error) {
      // The file is still there, and so is its row.
      tell(notDeletedNotice(recording, error))
      return
    }
    setRecordings(recordings.getState().filter(entry => entry.id !== recording.id))
    checkStorage()
  }

  return {
    ...storageCalls,
    engine,
    /** Newest first. */
    recordings,
    scheduleRecording,
    stopRecording,
    deleteRecording,

    /** The viewer wants to know how things stand. */
    refresh(): Promise<void> {
      checkStorage()
      return refreshRecordings()
    },

    start(): Stop {
      const stopListening = engine.subscribe(onEvent)
      const stopTicks = clock.every(TICK_MS, tickLater)
      const stopSettling = clock.after(CLOCK_SETTLES_MS, () => {
        hasSettledClock = true
        void changeByItself(list => list)
      })
      holdLimits()
      const stopLife = ports.life.onChange(state => state === 'active' && refreshLater())
      readStores()
        .then(() => {
          checkStorage()
          void syncSchedules()
          refreshLater()
        })
        .catch(ports.onFailure)
      return () => {
        stopListening()
        stopTicks()
        stopSettling()
        stopHolding()
        stopLife()
        stopNotice()
        stopRetry()
        stopLooking()
      }
    },

    dismissNotice(): void {
      stopNotice()
      set({ notice: null })
    },

    /** Adds the airings that series rules find in the guide of one source: others have other channels under the same ids. */
    async syncSeriesFromGuide(sourceId: string, channels: ReadonlyMap<string, readonly Programme[]>): Promise<void> {
      // "New episodes" leaves out what was recorded already.
      await asked.opened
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

    regainSources: (sourceIds: ReadonlySet<string>): Promise<void> =>
      changeByItself(list => withSourcesBack(list, sourceIds)),

    /** Takes a timer out before its recording stops, else the recording's end would add a daily one's next day. */
    async cancelSchedule(id: string): Promise<void> {
      await read.opened
      const schedule = current().schedules.find(entry => entry.id === id)
      if (!schedule) return
      const isRecording = schedule.status === 'recording'
      const cancelled = change(list => withoutSchedule(list, id, isRecording ? 'completed' : 'cancelled'))
      if (isRecording && schedule.recordingId) await stopRecording(schedule.recordingId)
      await cancelled
    },

    async retrySchedule(id: string): Promise<void> {
      await change(list => withNewTry(list, id))
      tickLater()
    },

    dismissFailedSchedule: (id: string): Promise<void> => change(list => withoutSchedule(list, id, 'completed')),

    clearFailedSchedules: (): Promise<void> => change(withoutFailed),
  }
}

/** Whether Recordings shows a timer; of the others only their recordings are left. */
function isListed(schedule: DvrSchedule): boolean {
  return isPending(schedule) || schedule.status === 'failed'
}

function createGate() {
  let isOpen = false
  let open: () => void = ignored
  const opened = new Promise<void>(resolve => {
    open = resolve
  })
  return {
    opened,
    isOpen: () => isOpen,
    open(): void {
      isOpen = true
      open()
    },
  }
}

function ignored(): void {}
