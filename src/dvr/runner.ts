// What happens by itself: timers start when their window opens, and follow what becomes of their recordings.

import { byStart } from './edits'
import { createGate, type Gate } from './gate'
import type { Limits } from './limits'
import { breakNotice, failedNotice, type Notices, orphansNotice, resumedNotice } from './notices'
import { type DvrPorts, ignored, type Stop } from './ports'
import type { DvrEvent, DvrRecording, DvrSchedule, DvrStorage } from './records'
import { effectiveWindow, recordingFileName } from './rules'
import {
  afterClockSetBack,
  afterFailedStart,
  afterOrphaned,
  afterRecording,
  type Outcome,
  scheduleOfRecording,
  settle,
  started,
  withMissed,
  withOutcome,
} from './settle'
import type { SharedState } from './state'
import type { Timers } from './timers'
import { messageOf } from './words'

const TICK_MS = 15_000
/** A listing that was asked for before a start may arrive after it, and knows nothing of the recording. */
const ORPHAN_GRACE_MS = 15_000
const MAX_RETRY_WAIT_MS = 185_000
/** Servers take a while to wake up. */
const ASK_AGAIN_MS = 60_000

type Ports = Pick<DvrPorts, 'engine' | 'clock' | 'onFailure'> & {
  shared: SharedState
  /** Opens when the state holds what was stored. */
  read: Gate
  timers: Timers
  limits: Limits
  notices: Notices
  makeId(prefix: string): string
  /** Looks how much room there is. */
  checkStorage(): void
  /** Takes over the settings that were changed elsewhere. */
  followSettings(): Promise<void>
}

export function createRunner(ports: Ports) {
  const { engine, clock, onFailure, shared, read, timers, limits, notices, makeId, checkStorage, followSettings } =
    ports
  const { current, recordings, setRecordings } = shared
  const { changeByItself } = timers
  const { tell } = notices

  /** The recordings that are being started, by timer. null once one of them has ended before its start was answered. */
  const starting = new Map<string, string | null>()
  const startedAt = new Map<string, number>()
  const stoppedByViewer = new Set<string>()
  let stopRetry: Stop = ignored
  let stopLooking: Stop = ignored
  /** Until the recorder has told what it did meanwhile, a timer that it records already would be started again. */
  const asked = createGate()
  /** Without a single listing nobody can say that a programme was missed. */
  let knowsRecordings = false

  const circumstances = () => ({ nowMs: clock.now(), autoResume: current().settings.autoResume })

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
      const { recordEndMs } = effectiveWindow(schedule)
      if (nowMs >= recordEndMs) {
        if (knowsRecordings) await changeByItself(list => withMissed(list, id, nowMs))
      } else if (isDue(schedule)) {
        await start(schedule, settings.storage, recordEndMs)
      }
    }
  }

  function isDue(schedule: DvrSchedule): boolean {
    return !schedule.sourceLost && clock.now() >= effectiveWindow(schedule).recordStartMs
  }

  function tickLater(): void {
    tick().catch(onFailure)
  }

  async function start(schedule: DvrSchedule, storage: DvrStorage, recordEndMs: number): Promise<void> {
    const { id } = schedule
    const recordingId = makeId('rec')
    starting.set(id, recordingId)
    startedAt.set(id, clock.elapsed())
    const fileName = recordingFileName(schedule.title, schedule.channelName, clock.now(), recordingId)
    const failure = await engine
      .startRecording({ ...schedule, recordingId, scheduleId: id, fileName, recordEndMs, storage })
      .then(
        () => null,
        error => messageOf(error) || 'Could not start recording',
      )
    let isUnwanted = false
    await changeByItself(list => {
      const hasEnded = starting.get(id) !== recordingId
      starting.delete(id)
      if (hasEnded) return list
      const timer = list.find(entry => entry.id === id)
      // Every television that is on asks for what is due. The first one's recording is everybody's, and so is its failure.
      const isNoted = timer?.status === 'recording' || timer?.lastInterruptedAtMs !== schedule.lastInterruptedAtMs
      if (timer && isNoted) return list
      const waiting = timer?.status === 'scheduled' && isDue(timer) ? timer : undefined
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
    // Cancelled or moved while the recorder was starting it, or its source taken away.
    if (isUnwanted) await stopRecording(recordingId)
    // The recorder tells of it once it has grown. Until then it would stand nowhere: neither set nor recorded.
    else if (failure === null) refreshLater()
  }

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
    const outcomeIn = (list: readonly DvrSchedule[]) => {
      const schedule = scheduleOfRecording(list, recording)
      const wasStopped = stoppedByViewer.has(recording.id)
      return schedule && afterRecording(schedule, ended, { ...circumstances(), stoppedByViewer: wasStopped })
    }
    // Of several televisions that hear of it, the first changes the timer. All of them tell.
    const seen = outcomeIn(current().schedules)
    if (seen) tellOfBreak(seen)
    void changeByItself(list => {
      const outcome = outcomeIn(list)
      return outcome ? withOutcome(list, outcome) : list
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
    await Promise.all([followSettings(), timers.look()])
    const { storage } = current().settings
    if (!storage) {
      setRecordings([])
      asked.open()
      return
    }
    const begun = new Set(current().schedules.map(({ recordingId }) => recordingId))
    let list: readonly DvrRecording[]
    try {
      list = await engine.listRecordings(storage)
    } catch {
      // A NAS that sleeps says nothing about what is being recorded.
      asked.open()
      // Until it has answered once, nothing counts as missed, and a daily timer that was gets no next day.
      if (!knowsRecordings) lookAgainIn(ASK_AGAIN_MS)
      return
    }
    setRecordings(list)
    knowsRecordings = true
    asked.open()
    await settleAll(list, begun)
    await limits.keep(list, storage)
  }

  function refreshLater(): void {
    refreshRecordings().then(tick).catch(onFailure)
  }

  function lookAgainIn(ms: number): void {
    stopLooking()
    stopLooking = clock.after(ms, refreshLater)
  }

  /** `begun` are the recordings that timers had when the list was asked for. It can't tell of any later one. */
  async function settleAll(listed: readonly DvrRecording[], begun: ReadonlySet<string | undefined>): Promise<void> {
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
        if (finding.kind === 'orphaned' && (isJustStarted(schedule) || !begun.has(schedule.recordingId))) {
          lookAgainIn(ORPHAN_GRACE_MS)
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

  async function stopRecording(recordingId: string): Promise<void> {
    stoppedByViewer.add(recordingId)
    await engine.stopRecording(recordingId).catch(ignored)
  }

  return {
    /** Comes when the recorder was asked once, whether it could answer or not. */
    asked: asked.opened,
    tickLater,
    refreshRecordings,
    refreshLater,
    stopRecording,

    start(): Stop {
      const stopListening = engine.subscribe(onEvent)
      const stopTicks = clock.every(TICK_MS, tickLater)
      return () => {
        stopListening()
        stopTicks()
        stopRetry()
        stopLooking()
      }
    },
  }
}
