// All recordings of this television: those that run, those on their way to another computer, and those that have arrived.

import { mkdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { parseDvrSchedules, parseStorage } from '../../../src/dvr/readers'
import type { DvrEvent, DvrRecording, DvrSchedule, DvrStorage, StartRecordingRequest } from '../../../src/dvr/records'
import { effectiveWindow, isPending } from '../../../src/dvr/rules'
import { keepGroupOf } from '../../../src/dvr/series'
import { parsedJson } from '../../../src/live/parsedJson'
import { type KeyedTextPort, textUnder } from '../../../src/platform/stores/ports'
import { fileOf } from '../keyed'
import { PATIENCE, type Patience, startCapture } from './capture/capture'
import { channelAt } from './capture/channel'
import { ChannelFailure } from './capture/failures'
import { type Piece, withRest } from './capture/pieces'
import { deliver } from './delivery'
import { StorageFailure, storageFailure } from './failures'
import { filmSeconds } from './filmLength'
import { createGrowingFile, wholeFile } from './growingFile'
import { movedGroups, surplusOf } from './keepLatest'
import { type Entry, openLedger } from './ledger'
import { createPieceNotes } from './pieceNotes'
import { createPlaces, mountOf } from './places'
import { isRecording, type Playable, recordingIdOf } from './playing'
import {
  type Capturing,
  finish,
  measure,
  type Running,
  recordingOf,
  runningOf,
  stopInTime,
  UPLOAD_FAILED,
} from './running'
import { isPlainName, isSamePlace } from './targets/target'

export type RecorderPatience = Patience & {
  /** How long a server may stay away after a recording before the viewer hears of it. */
  arrivalMs: number
}

const DEFAULT_PATIENCE: RecorderPatience = { ...PATIENCE, arrivalMs: 60_000 }
const PROGRESS_MS = 5_000
/** A viewer who has paused reads nothing. */
const WATCHED_MS = 3_600_000

type Ports = {
  /** Recordings lie here until their server has them. */
  folder: string
  secrets: KeyedTextPort
  emit(event: DvrEvent): void
  patience?: RecorderPatience
}

export type Recordings = Awaited<ReturnType<typeof openRecordings>>

export async function openRecordings({ folder, secrets, emit, patience = DEFAULT_PATIENCE }: Ports) {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const ledger = await openLedger(textUnder('recordings', secrets))
  const places = createPlaces(textUnder('dvr-settings', secrets), ledger.all)
  const notes = createPieceNotes(folder)
  const running = new Map<string, Running>()
  /** By timer, for as long as it records. */
  const starts = new Map<string, Promise<void>>()
  /** When somebody last read of a recording, by the clock that only grows. */
  const readAt = new Map<string, number>()
  let isClosing = false
  let pluggingIn: Promise<void> = Promise.resolve()

  for (const entry of ledger.all()) await takeUp(entry)
  await ledger.save()

  const progress = setInterval(() => {
    for (const own of running.values()) {
      if (own.entry.recording.endedAtMs !== undefined || own.file.bytes === 0) continue
      measure(own)
      emit({ kind: 'progress', recording: own.entry.recording })
    }
  }, PROGRESS_MS).unref()

  return {
    /** Every television that is on starts what is due. The first one's recording is everybody's. */
    start(request: StartRecordingRequest): Promise<void> {
      const { scheduleId } = request
      const begun = starts.get(scheduleId)
      if (begun) return begun
      const start = record(request)
      starts.set(scheduleId, start)
      start.catch(() => starts.delete(scheduleId))
      return start
    },

    /** Answers once the last bytes are on the disk. The event follows when they have arrived. */
    async stop(id: string): Promise<void> {
      const own = running.get(id)
      own?.capture?.stop()
      await own?.capture?.ended
      own?.stopped.abort()
    },

    /** Those at this storage, and all that have yet to arrive or that a timer still waits for, wherever they are. */
    async list(storage: DvrStorage): Promise<DvrRecording[]> {
      pluggingIn = pluggingIn.then(takeUpAgain).catch(() => {})
      await pluggingIn
      const awaited = new Set((await schedules()).filter(isPending).map(({ recordingId }) => recordingId))
      const here = entriesAt(storage)
      // The login may be a new one.
      for (const entry of here) entry.storage = storage
      // Another television may list a storage that the household has given up since.
      const theirs = (await places.isChosen(storage)) ? ledger.all() : here
      lookFor(storage, theirs).catch(() => {})
      const shown = new Set(here.filter(({ isMissing }) => !isMissing))
      return ledger
        .all()
        .filter(
          entry =>
            shown.has(entry) ||
            entry.isUnsent ||
            entry.recording.status === 'recording' ||
            awaited.has(entry.recording.id),
        )
        .map(({ recording }) => (isWatched(recording.id) ? { ...recording, isWatched: true as const } : recording))
        .sort((a, b) => b.startedAtMs - a.startedAtMs)
    },

    remove,

    /** What is absent keeps its entry, so that none of what has been deleted need be remembered. */
    deletedAmong: (urls: readonly string[]): string[] =>
      urls.filter(url => isRecording(url) && !ledger.get(recordingIdOf(url))),

    async followTimers(): Promise<void> {
      await followStorage()
      const timers = await schedules()
      followChanges(timers)
      await followLocks(timers)
      await keepLatest()
    },

    check: (storage: DvrStorage) => places.check(storage),

    async find(id: string): Promise<Playable | undefined> {
      const entry = ledger.get(id)
      if (!entry) return undefined
      readAt.set(id, performance.now())
      const { recording, storage, fileName } = entry
      const isWhole = recording.endedAtMs !== undefined
      const own = running.get(id)
      // Who watches at once sees the first picture as soon as there is a place to begin.
      while (own?.capture?.hasPieces() && own.pieces.length === 0 && !own.file.isWhole) await pause(100)
      if (own) return { pieces: own.pieces, isWhole, bytes: own.file.bytes, read: own.file.read }
      const read = (from: number, to: number) => places.at(storage).read(fileName, from, to)
      return { pieces: await notes.read(id, recording.bytes), isWhole, bytes: recording.bytes, read }
    },

    /** What runs is taken up at the next start as after a power cut. */
    async close(): Promise<void> {
      isClosing = true
      clearInterval(progress)
      for (const { stop, capture } of running.values()) {
        stop.abort()
        capture?.stop()
      }
      await Promise.all([...running.values()].map(({ capture }) => capture?.ended))
      places.close()
      await ledger.save()
    },
  }

  async function record(request: StartRecordingRequest): Promise<void> {
    const storage = parseStorage(request.storage)
    if (!storage || !isPlainName(request.fileName)) throw new StorageFailure('name')
    if (ledger.get(request.recordingId)) throw new StorageFailure('taken')
    const isSent = storage.kind !== 'local' || (await places.isUnplugged(storage))
    const entry: Entry = {
      recording: recordingOf(request),
      storage,
      fileName: request.fileName,
      isUnsent: isSent,
      isPlaced: !isSent,
    }
    // Listed from here on: a television that is turned on now must not start it a second time.
    const noted = ledger.put(entry)
    try {
      await noted
      const own = await begin(entry, request)
      await own.capture.started
      await ledger.save()
      stopInTime(own)
      own.capture.ended.finally(() => starts.delete(request.scheduleId))
      followLater(own)
    } catch (error) {
      await discard(entry)
      throw error instanceof ChannelFailure ? error : storageFailure(error)
    }
  }

  async function begin(entry: Entry, request: StartRecordingRequest): Promise<Capturing> {
    const { storage, recording } = entry
    const { streamUrl, streamHeaders = {}, scheduleId } = request
    const file = await createGrowingFile(fileAt(entry))
    const pieces: Piece[] = []
    const onPieces = (more: Piece[]) => {
      pieces.push(...more)
      notes.add(recording.id, more).catch(() => {})
    }
    const order = { endMs: request.recordEndMs, streamUrl }
    const channel = channelAt(() => order.streamUrl, Object.entries(streamHeaders))
    const capture = startCapture(channel, file, onPieces, patience)
    const own = { ...runningOf(entry, file, pieces), capture, order }
    running.set(recording.id, own)
    if (storage.kind === 'local' && !entry.isUnsent) entry.mount = await mountOf(storage.path)
    const schedule = (await schedules()).find(({ id }) => id === scheduleId)
    entry.group = (schedule && keepGroupOf(schedule)) ?? undefined
    return own
  }

  function followLater(own: Running): void {
    // What has been recorded is kept all the same, and taken up at the next start.
    follow(own).catch(error => console.error('A recording could not be followed:', error))
  }

  /** To the end of the recording, and on until it has arrived. */
  async function follow(own: Running): Promise<void> {
    const { entry, file, capture, stopped, stop } = own
    const { recording } = entry
    const delivery = entry.isUnsent ? send(own) : undefined
    const failure = await capture?.ended
    if (isClosing) return
    if (capture) {
      recording.endedAtMs = Date.now()
      measure(own)
      if (own.pieces.length === 0) {
        // Its drive may have been pulled out.
        const seconds = await filmSeconds(file.path).catch(() => undefined)
        recording.durationMs = 1000 * (seconds ?? 0)
      }
      if (failure) Object.assign(recording, { status: 'partial', error: failure.message })
      await ledger.save()
      // What is missing can still be recorded: the app must not wait until this part has arrived.
      if (failure) emit({ kind: 'error', recording })
    }
    if (delivery) {
      const signal = AbortSignal.any([stop.signal, stopped.signal])
      const waited = pause(patience.arrivalMs, 'late', { signal, ref: false }).catch(() => 'stopped')
      const until = await Promise.race([delivery.arrived, waited])
      if (until === 'late') await tellOfEnd(recording, delivery.trouble())
      // What the viewer has stopped is done with, whether its server is on or not.
      if (until === 'stopped' && !stop.signal.aborted) await tellOfEnd(recording)
      if (!(await delivery.arrived)) return
      entry.isUnsent = false
      await rm(file.path, { force: true })
    }
    running.delete(recording.id)
    const isNews = finish(recording)
    await ledger.save()
    if (isNews) emit({ kind: 'finished', recording })
    await keepLatest()
  }

  function send(own: Running) {
    const { entry, file, stop } = own
    let trouble = ''
    const arrived = deliver(entry, file, {
      destination: () => places.destinationOf(entry),
      redirected: () => own.redirected.signal,
      save: () => void ledger.save(),
      onTrouble: failure => {
        trouble = failure.message
      },
      stop: stop.signal,
    }).then(
      () => true,
      // Deleted meanwhile, or the service ends.
      () => false,
    )
    return { arrived, trouble: () => trouble }
  }

  /** Of one that is still on its way: it plays from here meanwhile. Without trouble, a large file just takes its time. */
  async function tellOfEnd(recording: DvrRecording, trouble = ''): Promise<void> {
    if (recording.status !== 'recording') return
    recording.status = 'finished'
    if (trouble) recording.error = `${UPLOAD_FAILED}${trouble}`
    await ledger.save()
    emit({ kind: trouble ? 'error' : 'finished', recording })
  }

  /** Goes on with what the last run has left. */
  async function takeUp(entry: Entry): Promise<void> {
    const { recording, isUnsent } = entry
    const isCutOff = recording.endedAtMs === undefined
    if (!isCutOff && !isUnsent) return
    const path = fileAt(entry)
    const file = await wholeFile(path).catch(() => undefined)
    if (!file && isUnsent && entry.isPlaced && !isCutOff) {
      // Only what has arrived is cleared away here. The power went before that was noted.
      entry.isUnsent = false
      finish(recording)
      return
    }
    if (!file || file.bytes === 0) {
      if (file) await rm(path).catch(() => {})
      // Nothing had come yet. Of a local folder its drive may be unplugged, or another one in its place: then the end is found
      // when it is back.
      if (file || isUnsent) await discard(entry)
      else recording.status = 'partial'
      return
    }
    const pieces = await notes.read(recording.id, file.bytes)
    const own = runningOf(entry, file, pieces)
    if (isCutOff) {
      const noted = own.pieces.length
      own.pieces = withRest(own.pieces, file.bytes)
      await notes.add(recording.id, own.pieces.slice(noted)).catch(() => {})
      measure(own)
      Object.assign(recording, { status: 'partial', endedAtMs: Math.round((await stat(path)).mtimeMs) })
    }
    if (!isUnsent) return
    running.set(recording.id, own)
    followLater(own)
  }

  /** Drives are often mounted later than the recorder starts. */
  async function takeUpAgain(): Promise<void> {
    const unplugged = ledger
      .all()
      .filter(({ recording }) => recording.status === 'partial' && recording.endedAtMs === undefined)
    for (const entry of unplugged) await takeUp(entry)
    if (unplugged.length > 0) await ledger.save()
  }

  // What is no longer wanted, or no longer there

  async function remove(id: string): Promise<void> {
    const entry = ledger.get(id)
    // Other people's files are none of ours.
    if (!entry) return
    const own = running.get(id)
    // It would be back with its drive, and nobody would list it.
    if (!own && !(await isThere(entry))) throw new StorageFailure('absent')
    own?.stop.abort()
    own?.capture?.stop()
    await own?.capture?.ended
    try {
      if (entry.isPlaced) await places.at(entry.storage).remove(entry.fileName)
    } catch (error) {
      // It is listed on, so what is still to be sent must be sent on.
      running.delete(id)
      if (!isClosing) await takeUp(entry)
      throw error
    }
    await discard(entry)
  }

  async function discard(entry: Entry): Promise<void> {
    const { id } = entry.recording
    const own = running.get(id)
    running.delete(id)
    readAt.delete(id)
    own?.stop.abort()
    own?.capture?.stop()
    // Only what this start has made: the name may have been somebody else's.
    if (own) await rm(own.file.path, { force: true }).catch(() => {})
    await notes.remove(id)
    await ledger.remove([id])
  }

  /** What has yet to be sent goes where the household keeps its recordings now. */
  async function followStorage(): Promise<void> {
    for (const own of running.values()) {
      if (!own.entry.isUnsent || !(await places.hasChanged(own.entry))) continue
      own.redirected.abort()
      own.redirected = new AbortController()
    }
  }

  /** The viewer may want more of it, or less, than when it began, and the provider another password. */
  function followChanges(timers: readonly DvrSchedule[]): void {
    for (const timer of timers) {
      const order = running.get(timer.recordingId ?? '')?.order
      if (order) Object.assign(order, { endMs: effectiveWindow(timer).recordEndMs, streamUrl: timer.streamUrl })
    }
  }

  /**
   * Until it has ended, a recording is locked and unlocked with its timer. Afterwards it is only locked: the household may have
   * locked the channel at another television, and this one hears of it when it is turned on again.
   */
  async function followLocks(timers: readonly DvrSchedule[]): Promise<void> {
    for (const { recording } of ledger.all()) {
      const timer = timers.find(({ id }) => id === recording.scheduleId)
      if (!timer) continue
      const hasEnded = recording.endedAtMs !== undefined
      const adult = timer.adult ?? (hasEnded ? recording.adult : undefined)
      const guarded = timer.guarded ?? (hasEnded ? recording.guarded : undefined)
      if (adult === recording.adult && guarded === recording.guarded) continue
      Object.assign(recording, { adult, guarded })
      await ledger.save()
      emit({ kind: 'progress', recording })
    }
  }

  /** All at once: two channels may have changed places. */
  async function followGroups(timers: readonly DvrSchedule[]): Promise<void> {
    const moved = movedGroups(ledger.all(), timers)
    for (const entry of ledger.all()) entry.group = moved.get(entry.group ?? '') ?? entry.group
    if (moved.size > 0) await ledger.save()
  }

  async function keepLatest(): Promise<void> {
    const timers = await schedules()
    await followGroups(timers)
    // One that has gone since the last look would cost another its place.
    for (const { storage } of surplusOf(ledger.all(), timers)) {
      await lookFor(storage, entriesAt(storage)).catch(() => {})
    }
    // What somebody watches goes at a later look.
    const surplus = surplusOf(ledger.all(), timers).filter(({ recording: { id } }) => !isWatched(id))
    for (const { recording } of surplus) await remove(recording.id).catch(() => {})
    if (surplus.length > 0) emit({ kind: 'reconnected' })
  }

  function isWatched(id: string): boolean {
    const at = readAt.get(id)
    return at !== undefined && performance.now() - at < WATCHED_MS
  }

  async function isThere(entry: Entry): Promise<boolean> {
    await lookFor(entry.storage, [entry])
    return !entry.isMissing
  }

  /** What isn't in a storage's folder just now isn't listed. */
  async function lookFor(storage: DvrStorage, entries: readonly Entry[]): Promise<void> {
    const settled = entries.filter(({ recording, isUnsent }) => !running.has(recording.id) && !isUnsent)
    if (!(await places.look(storage, settled))) return
    await ledger.save()
    emit({ kind: 'reconnected' })
  }

  function entriesAt(storage: DvrStorage): Entry[] {
    return ledger.all().filter(entry => isSamePlace(entry.storage, storage))
  }

  async function schedules(): Promise<DvrSchedule[]> {
    const text = await secrets.read('dvr-schedules').catch(() => null)
    return parseDvrSchedules(parsedJson(text ?? ''))
  }

  /** On this computer. What is sent lies here until it has arrived. */
  function fileAt({ recording, storage, fileName, isUnsent }: Entry): string {
    const isHeld = isUnsent || storage.kind !== 'local'
    return isHeld ? `${fileOf(folder, recording.id)}.ts` : join(storage.path, fileName)
  }
}
