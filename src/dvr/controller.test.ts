/*
 * Drives the recording controller through whole evenings on a clock moved by hand, with a recorder
 * and text stores held in memory. `recording` writes the timers and settings as JSON, lets the
 * test prepare the recorder, and passes both on to `television`, which starts a controller and
 * returns a handle for it. The controller acts on the recorder through its engine, the recorder
 * answers through its list and its events, and the tests read the outcome from the state or the
 * stored text. A second television made with `beside` shares clock, recorder and stores but has a
 * state of its own. Order matters: what a start or a listing should answer must be set before the
 * clock is moved on.
 */
import { expect, test } from 'vitest'
import { handClock } from '../../test/handClock'
import { timerOf } from '../../test/timer'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { createDvrController } from './controller'
import type { DvrEngine } from './engine'
import {
  DEFAULT_DVR_SETTINGS,
  type DvrEvent,
  type DvrRecording,
  type DvrSchedule,
  type DvrSettings,
  type DvrStorage,
  type StartRecordingRequest,
} from './records'
import { NO_DVR } from './state'
import { createJsonDvrSchedules, createJsonDvrSettings } from './stores'

const SECOND = 1_000
const MINUTE = 60_000
const HOUR = 3_600_000
const DAY = 86_400_000
/**
 * Made from local date parts, so it is eight in the evening in whatever time zone the tests run.
 */
const NOW = new Date(2026, 4, 12, 20).getTime()
const NAS: DvrStorage = { kind: 'smb', host: 'nas', share: 'tv' }

/**
 * Starts at NOW unless told otherwise, so a plain `timer()` is due as soon as the controller has
 * read it.
 */
const timer = (fields: Partial<DvrSchedule> = {}) => timerOf({ id: 'sched-a', startMs: NOW, ...fields })

/** A recorder that does as it is told. */
function recorder(clock: { now(): number }) {
  // A list and not a single listener, because two televisions can follow the same recorder.
  const listeners: ((event: DvrEvent) => void)[] = []
  const tell = (event: DvrEvent) => {
    for (const listener of listeners) listener(event)
  }
  // The engine looks these fields up at the moment of a call. A test can therefore change
  // `onStart` or `canList` midway, and the next call obeys.
  const held = {
    recordings: [] as DvrRecording[],
    started: [] as string[],
    stopped: [] as string[],
    /** What becomes of a start: nothing for a success, a message for a failure, or a promise to wait for. */
    onStart: (_id: string): string | undefined | Promise<void> => undefined,
    canList: true,
    canDelete: true,
    /** The recording that somebody watches. */
    playing: '',
  }
  /** By timer. The first television's recording is everybody's. */
  const starts = new Map<string, Promise<void>>()
  // Runs without a pause up to the first await, so the id is noted before `startRecording`
  // returns. The recording joins the list only after the answer has come, and a failed start
  // leaves no entry there.
  async function start({ recordingId: id, scheduleId, title, channelName }: StartRecordingRequest): Promise<void> {
    held.started.push(id)
    // Asked after the id was noted, so an `onStart` that looks at `started.length` counts the
    // present try too: 1 means the first start.
    const answer = held.onStart(id)
    if (typeof answer === 'string') throw new Error(answer)
    await answer
    const startedAtMs = clock.now()
    const facts = { id, scheduleId, title, channelName, startedAtMs, durationMs: 0, bytes: 1, playbackUrl: id }
    // The newest goes first, which is why tests find the latest recording at index 0.
    held.recordings.unshift({ ...facts, status: 'recording' })
  }
  const engine: DvrEngine = {
    backgroundSupported: true,
    supportedStorageKinds: ['smb'],
    defaultDirectory: async () => '/videos',
    // Only a share passes the check. A local path yields `ok: false`, which tells the two kinds of
    // storage apart in later tests.
    testStorage: async target => ({ ok: target.kind === 'smb', freeBytes: null, totalBytes: null }),
    startRecording(request) {
      // A second request for the same timer gets the promise of the first, whatever recording id
      // it brings. That id is not noted in `started`.
      const begun = starts.get(request.scheduleId)
      if (begun) return begun
      const started = start(request)
      starts.set(request.scheduleId, started)
      // A failed start is forgotten, or a retry would be handed the same rejection again. The
      // caller still sees the failure, since it holds the promise from before this catch.
      started.catch(() => starts.delete(request.scheduleId))
      return started
    },
    // A wanted stop ends as 'partial' with no error text. The missing text is all that sets it
    // apart from a stream that broke off.
    async stopRecording(id) {
      held.stopped.push(id)
      end(id, 'partial')
    },
    async listRecordings() {
      if (!held.canList) throw new Error('asleep')
      // A copy, so that a later start, which adds to the array in place, does not alter a list
      // already handed out.
      return [...held.recordings]
    },
    async deleteRecording(_, { id }) {
      if (!held.canDelete) throw new Error('Permission denied')
      held.recordings = held.recordings.filter(recording => recording.id !== id)
    },
    syncSchedules: async () => {},
    subscribe(listener) {
      listeners.push(listener)
      return () => {}
    },
  }
  // Ends a listed recording and tells everybody; an unknown id does nothing. The timer's start is
  // forgotten as well, so that it can be recorded again. Both 'partial' and 'failed' go out as an
  // event of kind 'error', even after a wanted stop.
  function end(id: string | undefined, status: 'finished' | 'partial' | 'failed', error?: string): void {
    const recording = held.recordings.find(entry => entry.id === id)
    if (!recording) return
    starts.delete(recording.scheduleId)
    const ended = { ...recording, status, endedAtMs: clock.now(), ...(error ? { error } : {}) }
    // Puts a new object in place of the old. A recording that a test took from the list earlier
    // keeps the status it had then.
    held.recordings = held.recordings.map(entry => (entry === recording ? ended : entry))
    tell({ kind: status === 'finished' ? 'finished' : 'error', recording: ended })
  }
  // Adds to `held` itself and does not copy it. The functions above close over that object, so a
  // test's assignment to `recorder.recordings` has to land there.
  return Object.assign(held, { engine, end, tell })
}

function heldState() {
  let held = NO_DVR
  return {
    get: () => held,
    set(next: typeof held) {
      held = next
    },
  }
}

/**
 * Sets up one television with recording switched on and a share as its storage. The timers pass
 * through JSON, as they would after a restart, and `limits` come last so that they win over the
 * defaults.
 */
async function recording(
  timers: DvrSchedule[],
  prepare: (held: ReturnType<typeof recorder>) => void = () => {},
  limits: Partial<DvrSettings> = {},
) {
  const clock = handClock({ now: NOW })
  const held = recorder(clock)
  // Must come before the controller starts: its first listing and the first starts happen before
  // the caller gets the television back.
  prepare(held)
  const schedules = createMemoryPort(JSON.stringify(timers))
  const settings = createMemoryPort(JSON.stringify({ ...DEFAULT_DVR_SETTINGS, enabled: true, storage: NAS, ...limits }))
  return television({ clock, held, schedules, settings })
}

/**
 * What two televisions on one recorder have in common. State and failures are left out, as each
 * television makes its own.
 */
type Shared = {
  clock: ReturnType<typeof handClock>
  held: ReturnType<typeof recorder>
  schedules: TextPort
  settings: TextPort
}

async function television(shared: Shared) {
  const { clock, held, schedules, settings } = shared
  const failures: unknown[] = []
  // Does nothing until the controller subscribes; from then on it is the controller's own
  // listener.
  let wake: (state: string) => void = () => {}
  const state = heldState()
  const dvr = createDvrController({
    state,
    engine: held.engine,
    settings: createJsonDvrSettings(settings),
    schedules: createJsonDvrSchedules(schedules),
    clock,
    life: {
      onChange(next) {
        wake = next
        return () => {}
      },
    },
    isPlaying: ({ id }) => id === held.playing,
    onFailure: error => failures.push(error),
  })
  dvr.start()
  // Lets the reading and whatever is due at this moment run their course. A timer for NOW is
  // therefore usually recording already when a test gets its television.
  await clock.forward(0)
  const timersNow = () => state.get().schedules
  return {
    clock,
    dvr,
    recorder: held,
    failures,
    schedules,
    state: state.get,
    timers: timersNow,
    // Undefined when the timer is gone from the list, which is not the same as any status.
    status: (id = 'sched-a') => timersNow().find(entry => entry.id === id)?.status,
    notice: () => state.get().notice?.title,
    wake: () => wake('active'),
    /** Another one on the same recorder. */
    beside: (schedules = shared.schedules) => television({ ...shared, schedules }),
  }
}

// The programme begins after 3 minutes and is padded by 2, so the window opens at 60 s. After 30 s
// the timer still waits; after 75 s it records.
test('a timer records when its padded window opens, and is done when the recording has ended', async () => {
  const tv = await recording([timer({ startMs: NOW + 3 * MINUTE, padStartMin: 2 })])
  await tv.clock.forward(30 * SECOND)
  expect(tv.status()).toBe('scheduled')
  await tv.clock.forward(45 * SECOND)
  expect([tv.status(), tv.dvr.recordings.getState().length]).toEqual(['recording', 1])
  tv.recorder.end(tv.recorder.started[0], 'finished')
  await tv.clock.forward(0)
  expect(tv.status()).toBe('completed')
  // The store must hold the very list that the state shows, or a restart would begin from
  // something older.
  expect(JSON.parse((await tv.schedules.read()) ?? '')).toEqual(tv.timers())
})

// Six tries in all: the first at once and five after a wait. When the sixth breaks off too, the
// timer is given up as failed.
test('a stream that keeps breaking off is tried again after 10 s, 30 s, 1, 2 and 3 minutes', async () => {
  const tv = await recording([timer()])
  const waits: number[] = []
  for (let tries = 1; tries <= 6; tries++) {
    const from = tv.clock.now()
    // Goes on second by second until the next start. The ten minutes only keep the loop from
    // running for ever should no start come.
    while (tv.recorder.started.length < tries && tv.clock.now() - from < 10 * MINUTE) await tv.clock.forward(SECOND)
    // Rounded down to ten seconds, so a start noticed after 10 to 19 seconds counts as 10.
    waits.push(Math.floor((tv.clock.now() - from) / 10 / SECOND) * 10)
    tv.recorder.end(tv.recorder.started[tries - 1], 'partial', 'read ECONNRESET')
    await tv.clock.forward(0)
  }
  expect(waits).toEqual([0, 10, 30, 60, 120, 180])
  expect(tv.timers()).toMatchObject([{ status: 'failed', interruptedReason: 'Stream disconnected' }])
  expect(tv.notice()).toBe('Recording interrupted')
})

// The stored timer says 'recording', and the first listing decides what becomes of it. A partial
// recording with an error waits for its retry, so nothing has started yet. One without an error is
// resumed at once, and so is one that the list does not hold.
test.each([
  { when: 'it went on recording', status: 'recording', becomes: 'recording', starts: 0, notice: undefined },
  { when: 'it recorded all', status: 'finished', becomes: 'completed', starts: 0, notice: undefined },
  { when: 'it broke off', status: 'partial', error: 'x', becomes: 'scheduled', starts: 0, notice: 'Reconnecting DVR' },
  { when: 'it was closed too', status: 'partial', becomes: 'recording', starts: 1, notice: 'Resumed recording' },
  { when: 'it knows nothing', status: null, becomes: 'recording', starts: 1, notice: 'Resumed recording' },
] as const)('after the app was closed, the recorder says that $when: $becomes', async row => {
  const tv = await recording([timer({ status: 'recording', recordingId: 'rec-1', startMs: NOW - MINUTE })], held => {
    const facts = { title: 'Film', channelName: 'One', startedAtMs: NOW - MINUTE, durationMs: 0, bytes: 1 }
    const listed = { ...facts, id: 'rec-1', scheduleId: 'sched-a', playbackUrl: 'rec-1' }
    // Only one row has an `error`, so the field is looked for before it is read.
    const error = 'error' in row ? { error: row.error } : {}
    if (row.status) held.recordings = [{ ...listed, status: row.status, ...error }]
  })
  expect(tv.status()).toBe(row.becomes)
  expect(tv.recorder.started).toHaveLength(row.starts)
  expect(tv.notice()).toBe(row.notice)
})

// Yesterday's timer is matched to the finished r1, and today's to r2, which is still running. No
// start may follow, though the window of today's timer is open.
test('what the recorder began by itself is not begun again, and nothing of it is called missed', async () => {
  const yesterday = timer({ repeat: 'daily', startMs: NOW - DAY, id: 'sched-a-5' })
  // `setHours` returns milliseconds, here NOW itself. The id of a following day is the base id and
  // its start, so the old ending `-5` is replaced and not added to. The recorder's entry can be
  // matched only if both sides arrive at this id.
  const today = `sched-a-${new Date(NOW).setHours(20)}`
  const tv = await recording([yesterday], held => {
    const facts = { title: 'Film', channelName: 'One', durationMs: 0, bytes: 1 }
    held.recordings = [
      { ...facts, id: 'r2', scheduleId: today, startedAtMs: NOW, playbackUrl: '2', status: 'recording' },
      { ...facts, id: 'r1', scheduleId: 'sched-a-5', startedAtMs: NOW - DAY, playbackUrl: '1', status: 'finished' },
    ]
  })
  await tv.clock.forward(MINUTE)
  expect(tv.timers().map(({ id, status, recordingId }) => [id, status, recordingId])).toEqual([
    ['sched-a-5', 'completed', 'r1'],
    [today, 'recording', 'r2'],
  ])
  expect(tv.recorder.started).toEqual([])
})

// The programme was due three hours ago, but a failed listing leaves open whether it was recorded.
// The timer stays as it is until a listing succeeds; then it counts as missed and the next day
// gets its own.
test('a programme is missed only once the recorder has said so, and it is asked until it has', async () => {
  const tv = await recording([timer({ startMs: NOW - 3 * HOUR, repeat: 'daily' })], held => {
    held.canList = false
  })
  await tv.clock.forward(5 * MINUTE)
  expect(tv.status()).toBe('scheduled')
  tv.recorder.canList = true
  await tv.clock.forward(2 * MINUTE)
  expect(tv.timers()).toMatchObject([{ error: 'Missed — device was off or offline' }, { status: 'scheduled' }])
})

// By the true time, two days before NOW, the first timer is still an hour off and 'lost' is a day
// past. Both fail under the wrong clock, and the correction brings back only the first.
test('a clock that was two days ahead after boot costs no timer', async () => {
  const tv = await recording([timer({ startMs: NOW + HOUR - 2 * DAY }), timer({ id: 'lost', startMs: NOW - 3 * DAY })])
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.status('lost')]).toEqual(['failed', 'failed'])
  tv.clock.correct(-2 * DAY)
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.status('lost')]).toEqual(['scheduled', 'failed'])
  // Two minutes have passed since boot, so this reaches 62 minutes and the start at 60 lies
  // behind.
  await tv.clock.forward(HOUR)
  expect([tv.status(), tv.recorder.started.length]).toEqual(['recording', 1])
})

// Under the wrong clock the recordings seem 380 and 366 days old; in truth they are 15 and 1. With
// seven days to keep, neither may go before the clock is right, and afterwards only the older one.
test('a clock that is a year ahead after boot deletes no recording and brings back no cancelled airing', async () => {
  const cancelled = timer({ repeat: 'all_episodes', status: 'cancelled', startMs: NOW + HOUR - 365 * DAY })
  const tv = await recording([cancelled], held => {
    const facts = { title: 'Film', channelName: 'One', scheduleId: 'x', durationMs: 0, bytes: 1, playbackUrl: '' }
    held.recordings = [380, 366].map(days => ({
      ...facts,
      id: `${days}`,
      status: 'finished',
      startedAtMs: NOW - days * DAY,
    }))
  })
  await tv.dvr.saveSettings({ ...tv.state().settings, keepDays: 7 })
  await tv.clock.forward(MINUTE)
  expect([tv.recorder.recordings.length, tv.timers().length]).toEqual([2, 1])
  tv.clock.correct(-365 * DAY)
  await tv.clock.forward(HOUR)
  expect([tv.recorder.recordings.map(({ id }) => id), tv.timers().length]).toEqual([['366'], 1])
  // Two days on, the cancelled airing is over. Its entry was needed until then to keep the series
  // from setting it again, and now it leaves the list.
  tv.clock.correct(2 * DAY)
  await tv.dvr.updateSchedule('', {})
  expect(tv.timers()).toEqual([])
})

// Two recordings of 20 GB make 40, which is over 25 and under 100. They are 1 and 9 days old, so
// seven days are too few for one of them and thirty enough for both. Either strict limit costs one
// recording.
test.each([
  { limit: 'storage limit', strict: { maxStorageGb: 25 }, loose: { maxStorageGb: 100 } },
  { limit: 'age', strict: { keepDays: 7 }, loose: { keepDays: 30 } },
])('a $limit deletes what is beyond it once it has stood for ten minutes', async ({ strict, loose }) => {
  const tv = await recording(
    [],
    held => {
      const facts = { title: 'Film', channelName: 'One', scheduleId: 'x', durationMs: 0, bytes: 20 * 2 ** 30 }
      held.recordings = [1, 9].map(days => ({
        ...facts,
        id: `${days}`,
        playbackUrl: '',
        status: 'finished',
        startedAtMs: NOW - days * DAY,
      }))
    },
    strict,
  )
  // Moves the clock on by so many minutes and counts what the recorder still has.
  const left = async (minutes: number) => {
    await tv.clock.forward(minutes * MINUTE)
    return tv.recorder.recordings.length
  }
  const choose = (limits: Partial<DvrSettings>) => tv.dvr.saveSettings({ ...tv.state().settings, ...limits })
  expect(await left(9)).toBe(2)
  await choose(loose)
  expect(await left(60)).toBe(2)
  // On the way round to what was there before.
  await choose(strict)
  // The nine minutes from before do not count: the loose limit in between has made the wait begin
  // anew.
  expect(await left(9)).toBe(2)
  await choose(loose)
  expect(await left(60)).toBe(2)
  await choose(strict)
  expect(await left(9)).toBe(2)
  // A change that leaves the limits alone does not restart the wait. With the nine minutes before
  // and the two that follow, the limit has stood for eleven.
  await choose({ padEndMin: 10 })
  // Somebody watches it to its end.
  tv.recorder.playing = '9'
  expect(await left(2)).toBe(2)
  tv.recorder.playing = ''
  // And at another television.
  const { recordings } = tv.recorder
  // The mark comes with the recorder's list, since this television cannot know by itself what
  // another one plays.
  tv.recorder.recordings = recordings.map(recording => ({ ...recording, isWatched: true }))
  await tv.dvr.refresh()
  expect(await left(0)).toBe(2)
  tv.recorder.recordings = recordings
  await tv.dvr.refresh()
  // Nobody watches any more and the ten minutes are long over, so the recording goes without a
  // further wait.
  expect(await left(0)).toBe(1)

  // Another storage holds more than the limits allow.
  tv.recorder.recordings = recordings
  // With a new storage the wait starts from nothing: both are there after 9 minutes, one is gone
  // after 11.
  await choose({ storage: { kind: 'local', path: '/old films' } })
  expect(await left(9)).toBe(2)
  expect(await left(2)).toBe(1)
})

// The first try fails at NOW, so the retry is due some ten seconds later. With the clock an hour
// back that moment would be an hour away, yet the second try must come within a minute. The
// programme began two hours ago, so it is on the air by either clock.
test('a retry does not wait out the hour by which the clock was set back', async () => {
  const tv = await recording([timer({ startMs: NOW - 2 * HOUR, endMs: NOW + HOUR })], held => {
    held.onStart = () => (held.started.length === 1 ? 'Connection lost' : undefined)
  })
  expect(tv.timers()[0]?.retryCount).toBe(1)
  tv.clock.correct(-HOUR)
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.recorder.started.length]).toEqual(['recording', 2])
})

// The second window opens at 58 minutes, while the first recording still holds the only stream, so
// its starts are refused. Once the first has ended, the second begins within a second and does not
// sit out a retry wait.
test('with one stream at a time, the next programme is recorded as soon as the last one has ended', async () => {
  const pads = { padStartMin: 2, padEndMin: 5 }
  const tv = await recording(
    [timer(pads), timer({ ...pads, id: 'next', channelId: '2', startMs: NOW + HOUR })],
    held => {
      held.onStart = () => (held.recordings.some(({ status }) => status === 'recording') ? 'Refused' : undefined)
    },
  )
  await tv.clock.forward(HOUR + 5 * MINUTE)
  expect([tv.status(), tv.status('next')]).toEqual(['recording', 'scheduled'])
  tv.recorder.end(tv.recorder.recordings[0]?.id, 'finished')
  await tv.clock.forward(SECOND)
  expect([tv.status(), tv.status('next')]).toEqual(['completed', 'recording'])
})

// The sources go while the second recording is still starting. That one must be stopped as well
// when its start succeeds after all.
test('a television that was removed records nothing until it has its source again', async () => {
  let answer = () => {}
  const tv = await recording([timer({ repeat: 'daily' }), timer({ id: 'sched-b', channelId: '2' })], held => {
    // The promise runs its function at once, so `answer` can already settle it when the start
    // begins to wait. Later tests use the same trick.
    held.onStart = () => (held.started.length === 2 ? new Promise(resolve => (answer = resolve)) : undefined)
  })
  expect(tv.recorder.started).toHaveLength(2)
  await tv.dvr.loseSources()
  answer()
  await tv.clock.forward(MINUTE)
  // Sets, because neither the order of the stops nor a repeated stop matters.
  expect(new Set(tv.recorder.stopped)).toEqual(new Set(tv.recorder.started))
  expect(tv.timers().map(({ status }) => status)).toEqual(['completed', 'completed', 'scheduled'])

  // The service that records without a page reads what was written.
  const stored: DvrSchedule[] = JSON.parse((await tv.schedules.read()) ?? '')
  // All stored timers are moved to the present hour. If the loss of the source were not stored
  // with them, the one still scheduled would start here.
  const service = await recording(stored.map(entry => ({ ...entry, startMs: NOW, endMs: NOW + HOUR })))
  await service.clock.forward(MINUTE)
  expect(service.recorder.started).toEqual([])
  // Another source does not help: the timer waits for the one it was made with.
  await service.dvr.followSources([{ kind: 'media' }])
  await service.clock.forward(MINUTE)
  expect(service.recorder.started).toEqual([])
  await service.dvr.followSources([{ kind: 'demo' }])
  await service.clock.forward(MINUTE)
  // One and not three, since the other two timers are completed.
  expect(service.recorder.started).toHaveLength(1)
})

// Both timers have failed after twenty minutes. The film runs for an hour and is taken up again;
// the news ended after five minutes and stays failed.
test('what the old password was refused for goes on with the new one, as long as it is on the air', async () => {
  const provider = { kind: 'xtream', baseUrl: 'http://tv', username: 'ann', password: 'old' } as const
  // The source id carries no password and stays the same, while the stream address holds the old
  // one. The timer is found by the former.
  const from = { sourceId: 'xtream:http://tv|ann', streamUrl: 'http://tv/live/ann/old/1.ts' }
  const film = timer({ ...from, endMs: NOW + HOUR })
  const news = timer({ ...from, id: 'sched-news', endMs: NOW + 5 * MINUTE })
  const tv = await recording([film, news], held => {
    held.onStart = () => 'The provider refused this channel'
  })
  await tv.clock.forward(20 * MINUTE)
  expect(tv.timers().map(({ status }) => status)).toEqual(['failed', 'failed'])
  tv.recorder.onStart = () => undefined
  await tv.dvr.followSources([{ ...provider, password: 'new' }])
  await tv.clock.forward(0)
  expect(tv.timers().map(({ status }) => status)).toEqual(['recording', 'failed'])
})

// Each change must add to what the other television has written and not replace it. The source is
// lost before 'Match' and 'News' are added, so only 'Film' bears the mark.
test('two televisions that share a recorder keep one list of timers, and the same settings', async () => {
  const one = await recording([timer({ startMs: NOW + DAY })])
  const other = await one.beside()
  await one.dvr.loseSources()
  await other.dvr.scheduleRecording(timer({ title: 'Match', startMs: NOW + 2 * DAY }))
  await one.dvr.saveSettings({ ...one.state().settings, storage: { kind: 'local', path: '/new' } })
  // Built from this television's own settings, which must not bring back the storage that the
  // other one has just replaced.
  await other.dvr.saveSettings({ ...other.state().settings, padEndMin: 30 })
  await one.dvr.scheduleRecording(timer({ title: 'News', startMs: NOW + 3 * DAY }))
  // Told to every listener, so both televisions catch up before they are compared.
  one.recorder.tell({ kind: 'reconnected' })
  await one.clock.forward(0)
  for (const { timers, state } of [one, other]) {
    expect(timers().map(({ title, sourceLost = false }) => [title, sourceLost])).toEqual([
      ['Film', true],
      ['Match', false],
      ['News', false],
    ])
    expect(state()).toMatchObject({
      settings: { storage: { path: '/new' }, padEndMin: 30 },
      storageCheck: { ok: false },
    })
  }
})

// Both reach the start while the recorder has not answered yet. A success must leave both with the
// id of the one recording, and neither may stop it as a stranger. A failure must count as one try,
// not as one for each television.
test.each([{ failure: undefined }, { failure: 'Connection lost' }])(
  'two televisions that start the same timer make one recording, or one try: %o',
  async ({ failure }) => {
    let answer = () => {}
    const one = await recording([timer({ startMs: NOW + 10 * SECOND })], held => {
      held.onStart = () =>
        new Promise((resolve, reject) => {
          answer = () => (failure ? reject(new Error(failure)) : resolve())
        })
    })
    // It reads what the first one has written.
    const other = await one.beside({
      write: one.schedules.write,
      // Reads only after a delay, so the second television gets what is stored at that later
      // moment.
      read: () => new Promise(resolve => one.clock.after(10, () => resolve(one.schedules.read()))),
    })
    await one.clock.forward(20 * SECOND)
    answer()
    await one.clock.forward(SECOND)
    const [recordingId] = one.recorder.started
    expect(one.recorder.started).toHaveLength(1)
    expect(one.recorder.stopped).toEqual([])
    for (const { timers, wake } of [one, other]) {
      wake()
      // Little more than three seconds have passed since the answer, too few for the retry after
      // ten. The count of 1 is thus the first failure alone.
      await one.clock.forward(SECOND)
      expect(timers()).toMatchObject([failure ? { retryCount: 1 } : { status: 'recording', recordingId }])
    }
  },
)

// The caller hears of the failed write, but the timer stays in force.
test('what could not be written holds, and is written with the next change', async () => {
  const tv = await recording([timer({ startMs: NOW + DAY })])
  const { write } = tv.schedules
  tv.schedules.write = () => Promise.reject(new Error('disk full'))
  const match = timer({ title: 'Match', startMs: NOW + 2 * DAY })
  await expect(tv.dvr.scheduleRecording(match)).rejects.toThrow('disk full')
  // The store still holds one timer. Reading it again must not throw out the one that is waiting
  // to be written.
  await tv.dvr.refresh()
  expect(tv.timers()).toHaveLength(2)
  tv.schedules.write = write
  await tv.dvr.cancelSchedule('sched-a')
  // This one write carries both changes: 'Match' from before and the removal of the first timer.
  expect(JSON.parse((await tv.schedules.read()) ?? '')).toMatchObject([{ title: 'Match' }])
})

// A listing that fails is not an empty list. The timer keeps its recording and the viewer keeps
// the last known list, where an empty one would have led to a new start.
test('a NAS that sleeps makes no second recording', async () => {
  const tv = await recording([timer()])
  await tv.clock.forward(MINUTE)
  tv.recorder.canList = false
  tv.wake()
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.recorder.started.length, tv.dvr.recordings.getState().length]).toEqual(['recording', 1, 1])
})

// This promise is never settled, so the starts must not wait for it.
test('a recorder that still deletes from a server that is off holds up no timer', async () => {
  const tv = await recording([timer(), timer({ id: 'sched-b', channelId: '2' })], held => {
    held.engine.syncSchedules = () => new Promise(() => {})
  })
  expect([tv.status(), tv.status('sched-b')]).toEqual(['recording', 'recording'])
})

// The first start is still pending when its timer is removed. The recording that comes of it
// belongs to nobody and has to be stopped.
test('a timer cancelled while its recording starts leaves none running', async () => {
  let answer = () => {}
  const tv = await recording([timer(), timer({ id: 'sched-b', channelId: '2' })], held => {
    held.onStart = () => (held.started.length === 1 ? new Promise(resolve => (answer = resolve)) : undefined)
  })
  await tv.dvr.cancelSchedule('sched-a')
  // A timer added meanwhile is not lost either.
  await tv.dvr.scheduleRecording({ ...timer({ channelId: '3', startMs: NOW + DAY }), title: ' ' })
  answer()
  await tv.clock.forward(0)
  expect(tv.recorder.stopped).toEqual([tv.recorder.started[0]])
  // The blank title has been replaced by the name of the channel.
  expect(tv.timers().map(({ status, title }) => [status, title])).toEqual([
    ['recording', 'Film'],
    ['scheduled', 'One'],
  ])
})

// When the start succeeds, the timer no longer asks for that hour. The recording is stopped
// without marking the timer as done, and a day later there is a second start.
test('a timer moved to tomorrow while its recording starts is recorded tomorrow', async () => {
  let answer = () => {}
  const tv = await recording([timer()], held => {
    held.onStart = () => (held.started.length === 1 ? new Promise(resolve => (answer = resolve)) : undefined)
  })
  await tv.dvr.updateSchedule('sched-a', { startMs: NOW + DAY, endMs: NOW + DAY + HOUR })
  answer()
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.recorder.stopped]).toEqual(['scheduled', tv.recorder.started])
  await tv.clock.forward(DAY)
  expect([tv.status(), tv.recorder.started.length]).toEqual(['recording', 2])
})

// A partial recording without an error would be resumed if it were found after a restart. Here the
// controller has to remember that the viewer wanted the stop.
test('a recording that the viewer stopped is not resumed, though the list tells of it first', async () => {
  const tv = await recording([timer()])
  // Changes only the list and tells no event, so the controller learns of the end from a listing.
  tv.recorder.engine.stopRecording = async () => {
    tv.recorder.recordings = tv.recorder.recordings.map(entry => ({ ...entry, status: 'partial' }))
  }
  await tv.dvr.stopRecording(tv.recorder.started[0] ?? '')
  await tv.clock.forward(20 * SECOND)
  tv.wake()
  await tv.clock.forward(MINUTE)
  expect([tv.status(), tv.recorder.started.length]).toEqual(['completed', 1])
})

// The second try is running after 20 seconds, as the first retry comes after 10. The late event
// bears the id of the first recording, so it may neither end the timer nor raise its count from 1.
test('a late event of the first try leaves the second alone', async () => {
  const tv = await recording([timer()])
  const [first] = tv.recorder.recordings
  tv.recorder.end(first?.id, 'partial')
  await tv.clock.forward(20 * SECOND)
  expect(tv.status()).toBe('recording')
  if (first) tv.recorder.tell({ kind: 'error', recording: { ...first, status: 'failed' } })
  await tv.clock.forward(0)
  expect(tv.timers()[0]).toMatchObject({ status: 'recording', recordingId: tv.recorder.started[1], retryCount: 1 })
})

// Giving up on one evening still sets the next one. The retry by hand then finishes the first
// evening and must not add that next day a second time.
test('a daily timer goes on after an evening without the NAS, and stops when it is cancelled', async () => {
  const tv = await recording([timer({ repeat: 'daily' })], held => {
    held.onStart = () => 'Storage unreachable'
  })
  await tv.clock.forward(5 * MINUTE)
  expect(tv.timers().map(({ status }) => status)).toEqual(['failed', 'scheduled'])
  // Resumed by hand, it has its next day already.
  tv.recorder.onStart = () => undefined
  await tv.dvr.retrySchedule('sched-a')
  await tv.clock.forward(0)
  tv.recorder.end(tv.recorder.recordings[0]?.id, 'finished')
  await tv.clock.forward(0)
  expect(tv.timers().map(({ status }) => status)).toEqual(['completed', 'scheduled'])

  // Now the second evening is recording. Cancelling it stops the recording and ends the
  // repetition, so no further day appears.
  await tv.clock.forward(DAY)
  const running = tv.timers().find(({ status }) => status === 'recording')
  await tv.dvr.cancelSchedule(running?.id ?? '')
  await tv.clock.forward(0)
  expect(tv.timers().map(({ status }) => status)).toEqual(['completed'])
  expect(tv.recorder.recordings[0]?.status).toBe('partial')
})

// 'Film' stands for a series and a single timer, 'News' for a daily slot. A change at one timer
// reaches the others of its series or slot, even completed ones, while the single timer keeps its
// 3 throughout.
test('how much to keep is said of a whole series or slot, at any of its timers', async () => {
  const series = { repeat: 'all_episodes', keepCount: 3 } as const
  const slot = { repeat: 'daily', title: 'News', keepCount: 3 } as const
  const tv = await recording([
    timer({ ...series, id: 'past', status: 'completed', startMs: NOW - DAY }),
    timer({ ...series, id: 'next', startMs: NOW + DAY }),
    timer({ ...slot, id: 'slot', status: 'completed', startMs: NOW - DAY }),
    timer({ ...slot, id: `slot-${NOW + DAY}`, startMs: NOW + DAY }),
    timer({ id: 'single', keepCount: 3, startMs: NOW + DAY }),
  ])
  // The count is wrapped in an array, so that a null stays in the result as a value to compare.
  const kept = (title: string) => tv.timers().flatMap(entry => (entry.title === title ? [entry.keepCount] : []))
  await tv.dvr.updateSchedule('next', { keepCount: null })
  await tv.dvr.updateSchedule(`slot-${NOW + DAY}`, { keepCount: 5 })
  // The guide's next airing is made after the oldest.
  const airing = { title: 'Film', startMs: NOW + 9 * DAY, endMs: NOW + 9 * DAY + HOUR }
  await tv.dvr.syncSeriesFromGuide('demo', new Map([['1', [airing]]]))
  // The third value is the single timer's. The last null belongs to the airing just added, which
  // took over the changed count.
  expect([kept('Film'), kept('News')]).toEqual([
    [null, null, 3, null],
    [5, 5],
  ])
  await tv.dvr.scheduleRecording(timer({ ...series, keepCount: 10, startMs: NOW + 10 * DAY }))
  expect(kept('Film')).toEqual([10, 10, 3, 10, 10])
})

/**
 * Airings on the given days after NOW, as the arguments of `syncSeriesFromGuide`. Their title has
 * an ending that the timers lack, and they must be matched to the series all the same.
 */
const guide = (...days: number[]) => {
  const airings = days.map(day => ({ title: 'Film (R)', startMs: NOW + day * DAY, endMs: NOW + day * DAY + HOUR }))
  return ['demo', new Map([['1', airings]])] as const
}

// With every airing cancelled, a fourth in the guide gets no timer. Setting the series again at
// one airing revives the cancelled ones too, and the guide then adds the fourth.
test('a series that was cancelled airing by airing comes back whole when it is set again', async () => {
  const tv = await recording([timer({ repeat: 'all_episodes', startMs: NOW + DAY })])
  await tv.dvr.syncSeriesFromGuide(...guide(1, 2, 3))
  for (const { id } of tv.timers()) await tv.dvr.cancelSchedule(id)
  await tv.dvr.syncSeriesFromGuide(...guide(1, 2, 3, 4))
  expect(tv.timers().map(({ status }) => status)).toEqual(['cancelled', 'cancelled', 'cancelled'])
  await tv.dvr.scheduleRecording(timer({ repeat: 'all_episodes', startMs: NOW + 2 * DAY }))
  await tv.dvr.syncSeriesFromGuide(...guide(1, 2, 3, 4))
  expect(tv.timers().map(({ status }) => status)).toEqual(['scheduled', 'scheduled', 'scheduled', 'scheduled'])
})

// The airing ends as completed whether it was recording or waiting for a retry. The guide still
// lists it as day 0, which must not set it again, while day 7 gets its timer.
test.each([{ breaksOff: false }, { breaksOff: true }])(
  'cancelled while it is on the air, only this airing of a series ends: %o',
  async ({ breaksOff }) => {
    const tv = await recording([timer({ repeat: 'all_episodes' })])
    if (breaksOff) tv.recorder.end(tv.recorder.started[0], 'partial', 'read ECONNRESET')
    await tv.clock.forward(0)
    await tv.dvr.cancelSchedule('sched-a')
    await tv.dvr.syncSeriesFromGuide(...guide(0, 7))
    await tv.clock.forward(MINUTE)
    expect(tv.timers().map(({ status }) => status)).toEqual(['completed', 'scheduled'])
  },
)

// The change is made at the second timer only. The guide's third airing gets a timer as well,
// which makes three, without doubling the first two.
test('"All episodes" said at one airing is said of the series', async () => {
  const tv = await recording([
    timer({ repeat: 'new_episodes', startMs: NOW + DAY }),
    timer({ repeat: 'new_episodes', id: 'later', startMs: NOW + 2 * DAY }),
  ])
  await tv.dvr.updateSchedule('later', { repeat: 'all_episodes' })
  await tv.dvr.syncSeriesFromGuide(...guide(1, 2, 3))
  expect(tv.timers()).toHaveLength(3)
})

// A move to tomorrow leaves the running airing alone and gives the new time a timer of its own. A
// move by fifteen minutes only shifts the running one. The recording goes on in both cases.
test.each([
  { moved: 'tomorrow', byMs: DAY, startsAtMs: [NOW, NOW + DAY] },
  { moved: 'by a quarter of an hour', byMs: 15 * MINUTE, startsAtMs: [NOW + 15 * MINUTE] },
])('a timer that has begun meanwhile is moved $moved', async ({ byMs, startsAtMs }) => {
  const tv = await recording([timer({ repeat: 'daily' })])
  await tv.dvr.updateSchedule('sched-a', { startMs: NOW + byMs, endMs: NOW + byMs + HOUR })
  expect(tv.timers().map(({ startMs }) => startMs)).toEqual(startsAtMs)
  expect([tv.status(), tv.recorder.stopped]).toEqual(['recording', []])
  tv.recorder.end(tv.recorder.started[0], 'finished')
  await tv.clock.forward(0)
  // The next day keeps the new time of day. For a whole day the remainder is 0, which gives NOW
  // plus a day; for fifteen minutes it gives NOW plus a day and those fifteen minutes.
  expect(tv.timers().flatMap(({ status, startMs }) => (status === 'scheduled' ? [startMs] : []))).toEqual([
    NOW + (byMs % DAY) + DAY,
  ])
})

// The same news comes by an event or, if that was missed, by the list that is read on waking.
// Either way the failed timer becomes completed.
test.each([
  { when: 'it is told', isWatched: true },
  { when: 'the television is on again', isWatched: false },
])('a recording that reaches its NAS late is done with as soon as $when', async ({ isWatched }) => {
  const tv = await recording([timer({ repeat: 'daily' })])
  const [film] = tv.recorder.recordings
  if (!film) throw new Error('nothing was recorded')
  await tv.clock.forward(HOUR)
  // Finished but with an error: the recording itself is whole and only its way to the share has
  // failed. The timer counts as failed for the time being.
  const late: DvrRecording = { ...film, status: 'finished', error: 'upload failed: This server is unreachable.' }
  tv.recorder.recordings = [late]
  tv.recorder.tell({ kind: 'error', recording: late })
  await tv.clock.forward(MINUTE)
  expect(tv.timers().map(({ status }) => status)).toEqual(['failed', 'scheduled'])
  await tv.dvr.cancelSchedule(tv.timers()[1]?.id ?? '')
  const arrived: DvrRecording = { ...film, status: 'finished' }
  tv.recorder.recordings = [arrived]
  if (isWatched) tv.recorder.tell({ kind: 'finished', recording: arrived })
  else tv.wake()
  await tv.clock.forward(0)
  // What was cancelled meanwhile stays so.
  expect(tv.timers()).toMatchObject([{ status: 'completed', recordingId: film.id }])
})

// The list is unknown when the new timer is added. Writing the new one alone would wipe out the
// stored one, so both must be there in the end.
test('timers that could not be read at first are kept', async () => {
  const clock = handClock({ now: NOW })
  const port = createMemoryPort(JSON.stringify([timer({ startMs: NOW + DAY })]))
  let failures = 2
  const flaky = {
    write: port.write,
    // Counts down from 2: two readings are rejected, the third gets through.
    read: () => (failures-- > 0 ? Promise.reject(new Error('key store locked')) : port.read()),
  }
  const state = heldState()
  const dvr = createDvrController({
    state,
    engine: recorder(clock).engine,
    settings: createJsonDvrSettings(createMemoryPort()),
    schedules: createJsonDvrSchedules(flaky),
    clock,
    life: { onChange: () => () => {} },
    onFailure() {},
  })
  dvr.start()
  // Not awaited yet, since the repeated reading needs the clock to move first.
  const added = dvr.scheduleRecording(timer({ id: 'b', startMs: NOW + 2 * DAY }))
  await clock.forward(MINUTE)
  await added
  expect(JSON.parse((await port.read()) ?? '')).toHaveLength(2)
  // Asking for a recording turned recording on, into the recorder's own folder.
  expect(state.get().settings.storage).toMatchObject({ path: '/videos', label: 'Default folder' })
})

// The recorder refuses, so the entry must stay where the viewer can try again. The recorder's own
// message is turned into words of advice in the notice.
test('a recording that cannot be deleted stays in the list, with the reason', async () => {
  const tv = await recording([timer()])
  tv.recorder.end(tv.recorder.started[0], 'finished')
  await tv.clock.forward(0)
  const [film] = tv.dvr.recordings.getState()
  if (!film) throw new Error('nothing was recorded')
  tv.recorder.canDelete = false
  await tv.dvr.deleteRecording(film)
  expect(tv.dvr.recordings.getState()).toHaveLength(1)
  expect(tv.state().notice).toMatchObject({
    title: 'Film',
    detail: 'Storage permission denied — check share login',
    tone: 'warning',
  })
  tv.recorder.canDelete = true
  await tv.dvr.deleteRecording(film)
  expect(tv.dvr.recordings.getState()).toEqual([])
})

// The number of free bytes is the number of the check, which shows whose answer was taken. Nothing
// is answered until the end, so refreshing and deleting must not wait for a check.
test('how much room there is, is looked up anew at "Refresh" and when a recording has ended or gone', async () => {
  let checks = 0
  const answers: (() => void)[] = []
  const tv = await recording([timer()], held => {
    held.engine.testStorage = () => {
      const freeBytes = ++checks
      return new Promise(resolve => answers.push(() => resolve({ ok: true, freeBytes, totalBytes: null })))
    }
  })
  await tv.clock.forward(HOUR / 2)
  tv.wake()
  await tv.clock.forward(0)
  // Neither half an hour nor waking has asked again.
  expect(checks).toBe(1)
  tv.recorder.end(tv.recorder.started[0], 'finished')
  await tv.dvr.refresh()
  // One more check for the end of the recording and one for the refresh.
  expect(checks).toBe(3)
  const [ended] = tv.dvr.recordings.getState()
  if (ended) await tv.dvr.deleteRecording(ended)
  expect(checks).toBe(4)
  // The last one to be asked has the last word.
  for (const answer of answers.reverse()) {
    // The fourth answer comes first and the older ones after it. None of them may overwrite the 4.
    answer()
    await tv.clock.forward(0)
    expect(tv.state().storageCheck?.freeBytes).toBe(4)
  }
})

// The share in use has passed its check and the tried folder fails. The failure goes to the caller
// only, and the check shown for the share stays as it was.
test('trying another folder says nothing about the one in use', async () => {
  const tv = await recording([])
  expect(tv.state().storageCheck?.ok).toBe(true)
  const tried = tv.dvr.testStorage({ kind: 'local', path: '/full' })
  // Read before the answer is awaited: the mark has to be set as soon as the check is asked for.
  expect(tv.state().testingStorage).toBe(true)
  expect((await tried).ok).toBe(false)
  expect(tv.state()).toMatchObject({ testingStorage: false, storageCheck: { ok: true } })
})
