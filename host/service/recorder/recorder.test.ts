/*
 * Drives a whole recorder through the calls a television makes, against a test provider, a Samba
 * share and WebDAV servers that can go on and off. Each test gets a new folder, secret store and
 * provider, while the Samba server is shared by all of them. Recordings are started and stopped
 * through `watch()`, followed by the events it collects, and checked in the lists, the playlists
 * and the stored files. Closing the recorder and calling `turnOn()` over the same folder and
 * secrets is a restart, and what a test changes in between is what the next recorder finds.
 */
import { once } from 'node:events'
import { chmod, mkdir, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { DvrEvent, DvrRecording, DvrSchedule, DvrStorage } from '../../../src/dvr/records'
import { type Plugged, plugIn } from '../../../test/driver/plug'
import type { StandIn } from '../../../test/servers/listen'
import { startM3u } from '../../../test/servers/m3u'
import { NAS_LOGIN, type Nas, startSamba, startWebdav } from '../../../test/servers/nas'
import { timerOf } from '../../../test/timer'
import type { Page } from '../calls'
import { openRecorder } from './recorder'

const PATIENCE = { startMs: 10_000, silenceMs: 5000, breakMs: 3000, arrivalMs: 2000 }

let folder: string
let provider: Plugged<StandIn>
/**
 * Outlives a recorder, so the ledger of recordings, the settings and the timers are still there
 * after a restart.
 */
let secrets: Map<string, string>
/**
 * Every text that was stored, in order, so that a test can go back to an earlier state of the
 * ledger.
 */
let written: string[]
/**
 * While true, each write to the secret store fails as on a full disk. Reads go on.
 */
let isFull: boolean
let recorder: Awaited<ReturnType<typeof openRecorder>>
let smb: Nas
/**
 * Servers that a single test has started. They are closed after the recorder, which may still be
 * sending to them.
 */
const closing: (() => Promise<void>)[] = []

// One Samba server for the whole file: what a test leaves on its share is still there for the
// next, so a new test on the share needs a file name that no earlier one left behind.
beforeAll(async () => {
  smb = await startSamba()
})
afterAll(() => smb.close())

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavri-recorder-'))
  await mkdir(join(folder, 'disk'))
  secrets = new Map()
  written = []
  isFull = false
  provider = await plugIn(port => startM3u({ port }))
  await turnOn()
})
afterEach(async () => {
  await recorder.close()
  // `splice(0)` empties the list as it is read, so no server is closed again after the next test.
  for (const close of closing.splice(0)) await close()
  await provider.unplug()
  await rm(folder, { recursive: true })
})

/**
 * By default the recorder looks after the timers itself only after a minute without a television.
 * The test of just that passes 50 ms.
 */
async function turnOn(aloneAfterMs = 60_000) {
  const port = {
    read: async (key: string) => secrets.get(key) ?? null,
    async write(key: string, text: string) {
      if (isFull) throw Object.assign(new Error('write'), { code: 'ENOSPC' })
      secrets.set(key, text)
      written.push(text)
    },
  }
  recorder = await openRecorder(join(folder, 'recorder'), port, { devices: [], patience: PATIENCE, aloneAfterMs })
}

/** A television that is on, and what it hears. */
function watch() {
  // The first event is always `reconnected`, which the recorder tells each page as it is served.
  // Tests that count events have to allow for it.
  const events: DvrEvent[] = []
  const gone = new AbortController()
  const page: Page = {
    gone: gone.signal,
    emit: (_name, event) => events.push(JSON.parse((event as { payload: string }).payload)),
  }
  const calls = recorder.serve(page)
  const ended = () => events.find(({ kind }) => kind === 'finished' || kind === 'error')
  return {
    calls,
    events,
    turnOff: () => gone.abort(),
    list: async (storage: DvrStorage): Promise<DvrRecording[]> =>
      JSON.parse((await calls.listRecordings(JSON.stringify(storage))) ?? ''),
    // Waits for an event of this kind, but returns the recording of the first `finished` or
    // `error` event. A test that ends several recordings on one television can't use it for the
    // later ones.
    async heard(kind: DvrEvent['kind']) {
      await expect.poll(() => events.some(event => event.kind === kind), { interval: 20 }).toBe(true)
      return ended()?.recording as DvrRecording
    },
  }
}

/**
 * A function, as is `share`, because the folder and the server exist only once the hooks have run,
 * while the tables of `test.each` are built before that.
 */
const disk = (): DvrStorage => ({ kind: 'local', path: join(folder, 'disk') })
const share = (): DvrStorage => ({ kind: 'smb', host: smb.address, share: 'dvr', ...NAS_LOGIN })

/**
 * Every request has the timer `sched-1` unless a test changes it, so two requests with different
 * ids still belong to one timer. The end is a minute away, so a recording normally runs until it
 * is stopped.
 */
const request = (storage: DvrStorage, recordingId = 'rec-1') => ({
  recordingId,
  scheduleId: 'sched-1',
  channelId: '1',
  channelName: 'One',
  title: 'The film',
  storage,
  fileName: `${recordingId}.ts`,
  streamUrl: provider.address.replace('playlist.m3u', 'live/viewer/viewer/1.ts'),
  recordEndMs: Date.now() + 60_000,
})

/**
 * Reads the body to its end, so `content` is all that was sent. Without a range the whole file or
 * playlist is asked for.
 */
async function get(url: string, range?: string) {
  const headers: [string, string][] = range ? [['Range', range]] : []
  const signal = new AbortController().signal
  const answer = await recorder.answer({ method: 'GET', url, headers, signal, decompress: false })
  const chunks: Buffer[] = []
  for await (const chunk of answer.body) chunks.push(chunk)
  return { ...answer, content: Buffer.concat(chunks) }
}

/**
 * Adds up the lengths of all pieces: `#EXTINF:2.0` and `#EXTINF:1.96` give 3.96.
 */
const seconds = (playlist: string) =>
  [...playlist.matchAll(/#EXTINF:([\d.]+)/g)].reduce((sum, [, length]) => sum + Number(length), 0)

test('a recording on a share is watched while it grows, arrives, plays from there and is deleted', async () => {
  const tv = watch()
  // The recorder has no note of this file, so it must survive both deletions below.
  await writeFile(join(smb.folder, 'holiday.ts'), 'somebody’s own')
  await tv.calls.startRecording(JSON.stringify(request(share())))
  // Whatever storage is asked for: the app would take a missing one for lost.
  expect(await tv.list(disk())).toMatchObject([{ id: 'rec-1', status: 'recording' }])
  const [{ playbackUrl } = { playbackUrl: '' }] = await tv.list(share())
  const growing = `${(await get(playbackUrl)).content}`
  // Nothing was waited for since the start, so `startRecording` resolves only when there is
  // something to play.
  expect(seconds(growing)).toBeGreaterThan(3.9)
  // Without the end mark a player takes the stream for a live one and loads the playlist again.
  expect(growing).not.toContain('ENDLIST')

  await tv.calls.stopRecording('rec-1')
  const recording = await tv.heard('finished')
  // The address is the same as while it was growing, so a place remembered under it still holds.
  expect(recording).toMatchObject({ status: 'finished', playbackUrl })
  // Once the file has arrived on the share, only the list of its pieces stays here.
  await expect.poll(() => readdir(join(folder, 'recorder', 'unsent'))).toEqual([expect.stringMatching(/\.pieces$/)])
  const file = await readFile(join(smb.folder, 'rec-1.ts'))
  expect(recording.bytes).toBe(file.length)

  const playlist = `${(await get(playbackUrl)).content}`
  expect(playlist).toContain('#EXT-X-ENDLIST')
  // A precision of -2 allows a difference of less than 50 ms.
  expect(seconds(playlist) * 1000).toBeCloseTo(recording.durationMs, -2)
  const [, length, from] = /BYTERANGE:(\d+)@(\d+)\n/.exec(playlist) ?? []
  // A playlist gives length and offset, a Range header the first and last byte. A piece
  // `1880@3760` is thus asked for as `bytes=3760-5639`.
  const piece = await get(playbackUrl.replace('m3u8', 'ts'), `bytes=${from}-${Number(from) + Number(length) - 1}`)
  expect(piece.status).toBe(206)
  expect(piece.content.equals(file.subarray(Number(from), Number(from) + Number(length)))).toBe(true)

  await tv.calls.deleteRecording(JSON.stringify(share()), JSON.stringify(recording))
  expect(await readdir(smb.folder)).toEqual(['holiday.ts'])
  expect(await tv.list(share())).toEqual([])
  // A row that the app made up is nobody's recording.
  await tv.calls.deleteRecording(JSON.stringify(share()), JSON.stringify({ ...recording, id: 'holiday' }))
  expect(await readdir(smb.folder)).toEqual(['holiday.ts'])
})

test('a server that is off during a recording and over a restart gets it when it is back', async () => {
  // The server works as another user.
  await chmod(folder, 0o755)
  const dav = await plugIn(port => startWebdav({ port, folder: join(folder, 'dav') }))
  closing.push(dav.unplug)
  const storage: DvrStorage = { kind: 'webdav', url: dav.address, ...NAS_LOGIN }
  let tv = watch()
  // The end is now, so the recording ends by itself without a call to stop it.
  await tv.calls.startRecording(JSON.stringify({ ...request(storage), recordEndMs: Date.now() }))
  await dav.unplug()
  expect((await tv.heard('error')).error).toBe('upload failed: This server is unreachable.')
  // The new recorder knows of the recording only from the secrets and the folder, and has to take
  // up the sending again by itself.
  await recorder.close()
  await turnOn()
  tv = watch()
  expect(await tv.list(storage)).toMatchObject([{ status: 'finished' }])
  // The server is still off here, so this is answered from what the recorder has kept in its own
  // folder.
  expect((await get('http://recordings.invalid/rec-1.m3u8')).status).toBe(200)
  await dav.plug()
  await tv.heard('finished')
  expect(await readdir(join(folder, 'dav', 'share'))).toEqual(['rec-1.ts'])
  // The failed upload was noted on the recording, and its arrival must clear that.
  expect((await tv.list(storage))[0]?.error).toBeUndefined()
})

test.each([
  { where: 'a disk', storage: disk, files: () => join(folder, 'disk') },
  { where: 'a share', storage: share, files: () => smb.folder },
])('a recording on $where that a restart cuts off is a part, arrives whole, and plays', async ({ storage, files }) => {
  await watch().calls.startRecording(JSON.stringify(request(storage())))
  // Time for something to be written. Below, the part must have more than 50,000 bytes.
  await new Promise(done => setTimeout(done, 500))
  await recorder.close()
  await turnOn()
  const tv = watch()
  const [part] = await tv.list(storage())
  expect(part).toMatchObject({ id: 'rec-1', status: 'partial' })
  expect(part?.bytes).toBeGreaterThan(50_000)
  expect(`${(await get(part?.playbackUrl ?? '')).content}`).toContain('#EXT-X-ENDLIST')
  const held = () => readdir(join(folder, 'recorder', 'unsent'))
  // No name ending in `ts` is left among the unsent files, so the part has gone to its storage.
  await expect.poll(held).not.toContainEqual(expect.stringMatching(/ts$/))
  expect((await stat(join(files(), 'rec-1.ts'))).size).toBe(part?.bytes)
  // The folder's disk isn't mounted for a moment.
  await rename(join(files(), 'rec-1.ts'), join(folder, 'rec-1.ts'))
  await expect.poll(() => tv.list(storage())).toEqual([])
  // Counted once the absence has been noticed. From here the second listing and the return of the
  // file may bring one `reconnected` between them, and no more.
  const told = tv.events.length
  await tv.list(storage())
  await rename(join(folder, 'rec-1.ts'), join(files(), 'rec-1.ts'))
  // It is the same recording as before, but for `isWatched`, which comes from the playlist fetched
  // above.
  await expect.poll(() => tv.list(storage())).toEqual([{ ...part, isWatched: true }])
  expect(`${(await get(part?.playbackUrl ?? '')).content}`).toContain('#EXT-X-ENDLIST')
  expect(tv.events.slice(told)).toEqual([{ kind: 'reconnected' }])
})

test.each([
  { what: 'a recording', noted: (ledger: string) => ledger },
  // It noted nothing of where a drive is mounted.
  { what: 'an older version’s recording', noted: (ledger: string) => ledger.replace(/,"mount":"[^"]*"/, '') },
])('$what that a power cut ended plays, though its drive is mounted after the start', async ({ noted }) => {
  await watch().calls.startRecording(JSON.stringify(request(disk())))
  await recorder.close()
  // The ledger is changed after the old recorder has closed and before the new one reads it. Any
  // earlier, the closing could write over it.
  secrets.set('recordings', noted(secrets.get('recordings') ?? ''))
  await rename(join(folder, 'disk'), join(folder, 'unplugged'))
  await turnOn()
  const tv = watch()
  // With its file out of reach the recording is still listed, with 0 bytes. The size comes from
  // the file as soon as the folder is back.
  expect(await tv.list(disk())).toMatchObject([{ id: 'rec-1', status: 'partial', bytes: 0 }])
  await rename(join(folder, 'unplugged'), join(folder, 'disk'))
  const [part] = await tv.list(disk())
  expect(part?.bytes).toBe((await stat(join(folder, 'disk', 'rec-1.ts'))).size)
  const { url, content } = await get(part?.playbackUrl ?? '')
  expect(seconds(`${content}`)).toBeGreaterThan(3.9)
  // Both ends of a range count, so this is 188 bytes, one packet of a transport stream.
  expect((await get(url.replace('m3u8', 'ts'), 'bytes=0-187')).status).toBe(206)
})

/** What the app has the recorder do when the viewer chooses a storage. */
async function choose(tv: ReturnType<typeof watch>, storage: DvrStorage) {
  // Has to come before the call: the recorder ignores the arguments of `syncSchedules` and goes by
  // what stands in the secret store.
  secrets.set('dvr-settings', JSON.stringify({ enabled: true, storage }))
  await tv.calls.syncSchedules(JSON.stringify(storage), '[]')
}

test('a server under a new address still has what it had', async () => {
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify({ ...request(share(), 'rec-8'), recordEndMs: Date.now() }))
  const recording = await tv.heard('finished')
  // The same server and share, with only the host written differently. The recorder can't tell
  // that from the address and has to find the file there.
  const elsewhere: DvrStorage = {
    kind: 'smb',
    host: smb.address.replace('localhost', '127.0.0.1'),
    share: 'dvr',
    ...NAS_LOGIN,
  }
  await choose(tv, elsewhere)
  await expect.poll(() => tv.list(elsewhere)).toEqual([recording])
  // A file of the same name that is no whole copy is not the recording.
  await writeFile(join(folder, 'disk', 'rec-8.ts'), 'a part')
  // Goes by way of the disk, where the six bytes of `a part` lie under the recording's name. They
  // must neither be listed as the recording nor be deleted with it below.
  await choose(tv, disk())
  await tv.list(disk())
  await choose(tv, elsewhere)
  expect(await tv.list(elsewhere)).toEqual([recording])
  await tv.calls.deleteRecording(JSON.stringify(elsewhere), JSON.stringify(recording))
  expect(await readdir(smb.folder)).not.toContain('rec-8.ts')
  expect(await readdir(join(folder, 'disk'))).toEqual(['rec-8.ts'])
})

test.each([
  {
    from: 'a server that is off',
    // Nothing is expected to listen on this port, so each connection is refused at once.
    first: (): DvrStorage => ({ kind: 'webdav', url: 'http://localhost:1/tv' }),
    last: share,
  },
  { from: 'a share that has a part of it', first: share, last: disk },
])('what $from was to get goes where the household records now', async ({ first, last }) => {
  const tv = watch()
  const folderOf = (storage: DvrStorage) => (storage.kind === 'local' ? storage.path : smb.folder)
  // Takes the name at the destination, so the recording has to arrive as `film-2.ts` and leave
  // this file as it is.
  await writeFile(join(folderOf(last()), 'film.ts'), 'somebody’s own')
  await choose(tv, first())
  await tv.calls.startRecording(JSON.stringify(request(first(), 'film')))
  // Waits until the share really has a part. Otherwise its absence at the end would prove nothing.
  if (first().kind === 'smb') await expect.poll(() => readdir(smb.folder)).toContain('film.ts')
  // The storage changes while the recording is running, so the recorder must give up the first one
  // without ending the recording.
  await choose(tv, last())
  expect(await tv.list(last())).toMatchObject([{ id: 'film', status: 'recording' }])
  await tv.calls.stopRecording('film')
  const { bytes } = await tv.heard('finished')
  expect(await tv.list(last())).toMatchObject([{ id: 'film', status: 'finished' }])
  const arrived = join(folderOf(last()), 'film-2.ts')
  await expect.poll(async () => (await stat(arrived)).size).toBe(bytes)
  expect(await readFile(join(folderOf(last()), 'film.ts'), 'utf8')).toBe('somebody’s own')
  // Where the share is the destination, this file lies in the very folder that is searched next
  // and would be taken for a leftover part.
  await rm(join(folderOf(last()), 'film.ts'))
  // What the first one had of it is gone.
  expect(await readdir(smb.folder)).not.toContain('film.ts')
})

// An unplugged drive shows in two ways: its folder is missing, or an empty folder is left in its
// place. The second looks like a disk from which everything was deleted.
test.each([
  { what: 'and its folder', unplug: async () => {} },
  { what: 'and leaves its mount point', unplug: () => mkdir(join(folder, 'disk')) },
])('a drive is unplugged $what: what lies on it can’t be deleted, and is back with it', async ({ unplug }) => {
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify(request(disk())))
  await tv.calls.stopRecording('rec-1')
  const recording = await tv.heard('finished')
  await rename(join(folder, 'disk'), join(folder, 'unplugged'))
  await unplug()
  const deleted = tv.calls.deleteRecording(JSON.stringify(disk()), JSON.stringify(recording))
  await expect(deleted).rejects.toThrow('Is its drive not mounted?')
  const { playbackUrl } = recording
  // The address of a recording that never existed. With the absent one and a stranger's address it
  // makes up the three cases asked about.
  const never = playbackUrl.replace('rec-1', 'rec-0')
  const asked = JSON.stringify([playbackUrl, never, 'http://tv.example/rec-0.m3u8'])
  // Home keeps what is only absent.
  expect(await tv.calls.deletedRecordings(asked)).toBe(JSON.stringify([never]))
  // This call goes by the form of the address alone, so the absent recording and the one that
  // never existed both count, and only the stranger's address is dropped.
  expect(await tv.calls.recordingsAmong(asked)).toBe(JSON.stringify([playbackUrl, never]))
  // `force` is for the case in which no folder was left behind.
  await rm(join(folder, 'disk'), { recursive: true, force: true })
  await rename(join(folder, 'unplugged'), join(folder, 'disk'))
  await expect.poll(() => tv.list(disk())).toEqual([recording])
})

test('what is recorded while its drive is unplugged waits for it, and not under its mount point', async () => {
  const drive = join(folder, 'disk')
  const record = async (id: string) => {
    const tv = watch()
    await tv.calls.startRecording(JSON.stringify(request(disk(), id)))
    await tv.calls.stopRecording(id)
    await tv.heard('finished')
    return tv
  }
  await record('rec-1')
  await recorder.close()
  const plugged = secrets.get('recordings') ?? ''
  // The first entry tells where the folder's disk is really mounted. The value is kept, because it
  // has to be put back before the drive returns.
  const [entry] = JSON.parse(plugged)
  // No test may mount anything, so it says that the folder was one.
  secrets.set('recordings', JSON.stringify([{ ...entry, mount: drive }]))
  await rename(drive, join(folder, 'unplugged'))
  // The empty folder stands for the mount point of a drive that is away.
  await mkdir(drive)
  await turnOn()
  const tv = await record('rec-2')
  // Only the new recording is listed. The first one lies on the drive that is away.
  await expect.poll(() => tv.list(disk())).toMatchObject([{ id: 'rec-2', status: 'finished' }])
  expect(await tv.calls.testStorage(JSON.stringify(disk()))).toContain('Is its drive not mounted?')
  // A file written here would be hidden as soon as the drive is mounted over it.
  expect(await readdir(drive)).toEqual([])
  await recorder.close()
  await rm(drive, { recursive: true })
  await rename(join(folder, 'unplugged'), drive)
  // Puts back the real mount. With the invented one the recorder would go on taking the drive for
  // absent, even with its folder in place again.
  secrets.set('recordings', (secrets.get('recordings') ?? '').replace(`"mount":"${drive}"`, `"mount":"${entry.mount}"`))
  await turnOn()
  await expect.poll(() => readdir(drive)).toEqual(['rec-1.ts', 'rec-2.ts'])
  // Lists have the newest recording first.
  await expect.poll(() => watch().list(disk())).toMatchObject([{ id: 'rec-2' }, { id: 'rec-1' }])
})

test('what the viewer stops has ended at once, though its server is off', async () => {
  const tv = watch()
  const storage: DvrStorage = { kind: 'webdav', url: 'http://localhost:1/tv' }
  await tv.calls.startRecording(JSON.stringify(request(storage)))
  const stoppedAt = performance.now()
  await tv.calls.stopRecording('rec-1')
  await tv.heard('finished')
  // Half of `arrivalMs` is 1000 ms, so the end must be told without waiting out the time allowed
  // for the file to arrive.
  expect(performance.now() - stoppedAt).toBeLessThan(PATIENCE.arrivalMs / 2)
  expect(await tv.list(storage)).toMatchObject([{ id: 'rec-1', status: 'finished' }])
})

test('a recording is there also where the power went before anybody could note that it had arrived', async () => {
  const { calls, heard } = watch()
  await calls.startRecording(JSON.stringify(request(share(), 'rec-7')))
  await calls.stopRecording('rec-7')
  const recording = await heard('finished')
  // A single entry is left once the file itself has gone to the share, so the recording has
  // arrived before the ledger is turned back.
  await expect.poll(() => readdir(join(folder, 'recorder', 'unsent'))).toHaveLength(1)
  await recorder.close()
  // The last ledger that still called the recording unsent. The recorder started on it must find
  // the file on the share by itself.
  secrets.set('recordings', written.findLast(text => text.includes('"isUnsent":true')) ?? '')
  await turnOn()
  expect(await watch().list(share())).toEqual([recording])
})

test('a recording that is long on its way is no failure', async () => {
  // Accepts connections and never answers, unlike a server that is off and refuses them. That one
  // brings an `error` event, this one must not.
  const slow = createServer().listen(0)
  // The closing is not waited for, since a server has closed only when its last connection has
  // ended.
  closing.push(async () => void slow.close())
  await once(slow, 'listening')
  const storage: DvrStorage = { kind: 'webdav', url: `http://localhost:${(slow.address() as AddressInfo).port}` }
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify({ ...request(storage), recordEndMs: Date.now() }))
  expect(await tv.heard('finished')).toMatchObject({ status: 'finished' })
  expect(tv.events.map(({ kind }) => kind)).not.toContain('error')
})

test('two televisions that start one timer make one recording', async () => {
  // Each start comes from a television of its own and with an id of its own. Only the timer
  // `sched-1` is common to them.
  const start = (id: string) => watch().calls.startRecording(JSON.stringify(request(disk(), id)))
  await Promise.all([start('rec-1'), start('rec-2')])
  // Comes when the recording is already running, while the two above come at the same moment. Both
  // ways must end in the first recording, and without an error.
  await start('rec-3')
  const tv = watch()
  expect(await tv.list(disk())).toMatchObject([{ id: 'rec-1', status: 'recording' }])
  expect(await readdir(join(folder, 'disk'))).toEqual(['rec-1.ts'])
  // Once it has ended, the timer may start anew.
  await tv.calls.stopRecording('rec-1')
  await start('rec-4')
  expect(await tv.list(disk())).toMatchObject([{ id: 'rec-4' }, { id: 'rec-1' }])
})

test('a start that fails leaves nothing behind', async () => {
  const tv = watch()
  const { calls } = tv
  await writeFile(join(folder, 'disk', 'rec-1.ts'), 'somebody’s own')
  // Each of the three calls below spoils one thing: the name is taken, the name leads out of the
  // folder, the provider has no such stream.
  const start = (changes: object) => calls.startRecording(JSON.stringify({ ...request(disk()), ...changes }))
  await expect(start({})).rejects.toThrow('already a file')
  await expect(start({ fileName: '../rec-2.ts' })).rejects.toThrow('names')
  await expect(start({ fileName: 'rec-3.ts', streamUrl: `${provider.address}/nothing` })).rejects.toThrow('provider')
  // The last of the three fails only at the provider, so it must leave no `rec-3.ts` behind
  // either.
  expect(await readdir(join(folder, 'disk'))).toEqual(['rec-1.ts'])
  expect(await tv.list(disk())).toEqual([])
})

/**
 * Has started a second ago and is therefore due. It has the same id as the timer in `request`.
 */
const timer = (changes: Partial<DvrSchedule>) => timerOf({ id: 'sched-1', startMs: Date.now() - 1000, ...changes })

const timers = (): DvrSchedule[] => JSON.parse(secrets.get('dvr-schedules') ?? '[]')

test('with the television off, a due timer is recorded, and the one that is turned on finds it so', async () => {
  // The recorder from `beforeEach` would wait a minute, so it makes way for one that waits 50 ms
  // and finds settings and timers already stored.
  await recorder.close()
  const { streamUrl } = request(disk())
  secrets.set('dvr-settings', JSON.stringify({ enabled: true, storage: disk() }))
  secrets.set('dvr-schedules', JSON.stringify([timer({ streamUrl, repeat: 'daily' })]))
  await turnOn(50)
  await expect.poll(() => timers()[0]?.status).toBe('recording')
  // Serving a television ends the recorder's time alone, and with it its writing to the timers.
  const tv = watch()
  const [recording] = await tv.list(disk())
  expect(recording).toMatchObject({ scheduleId: 'sched-1', status: 'recording', id: timers()[0]?.recordingId })
  // From now on the timers are the app's.
  const before = secrets.get('dvr-schedules')
  await tv.calls.stopRecording(recording?.id ?? '')
  await tv.heard('finished')
  // The recording has ended, yet its timer still stands as it did: noting the end there is now up
  // to the app.
  expect(secrets.get('dvr-schedules')).toBe(before)
})

test('a recording that ends on a full disk is told of all the same, and the next one is refused in words', async () => {
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify(request(disk())))
  // Only now, since starting a recording needs a ledger that can be written, as the refusal of
  // `rec-2` shows.
  isFull = true
  await tv.calls.stopRecording('rec-1')
  expect((await tv.heard('finished')).bytes).toBeGreaterThan(0)
  await expect(tv.calls.startRecording(JSON.stringify(request(disk(), 'rec-2')))).rejects.toThrow('Disk full')
  expect(await tv.list(disk())).toMatchObject([{ id: 'rec-1', status: 'finished' }])
  // The television is turned off and on, and the disk is as full as before.
  await recorder.close()
  await turnOn()
  // The end could not be stored, so the ledger still has the recording as running, and a restart
  // makes a part of it.
  expect(await watch().list(disk())).toMatchObject([{ id: 'rec-1', status: 'partial' }])
})

test('a recording that ends after the viewer has chosen another folder is not taken for lost', async () => {
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify(request(disk())))
  await tv.calls.stopRecording('rec-1')
  await tv.heard('finished')
  // Another folder than the one recorded to, so at first the recording isn't listed for it.
  const elsewhere: DvrStorage = { kind: 'local', path: folder }
  expect(await tv.list(elsewhere)).toEqual([])
  // Had the app missed the news, it would record the rest of the programme once more.
  secrets.set('dvr-schedules', JSON.stringify([timer({ status: 'recording', recordingId: 'rec-1' })]))
  // The timer still says `recording`, so the app hasn't taken note of the end. Until it has, the
  // recording is listed whatever storage is asked for.
  expect(await tv.list(elsewhere)).toMatchObject([{ id: 'rec-1', status: 'finished' }])
})

test('a television hears that another one has changed the timers, or deleted a recording', async () => {
  const [one, other] = [watch(), watch()]
  await one.calls.syncSchedules('', '[]')
  await one.calls.deleteRecording(JSON.stringify(disk()), '{"id":"rec-1"}')
  // Each has one `reconnected` from its own start. The other one gets two more, one for each
  // change, and the one that made them gets none.
  expect([one.events.length, other.events.length]).toEqual([1, 3])
  expect(other.events.slice(1)).toEqual([{ kind: 'reconnected' }, { kind: 'reconnected' }])
})

test('of a daily slot only the latest are kept, and nothing else goes', async () => {
  const tv = watch()
  const record = async (id: string, scheduleId: string) => {
    // Looks only at events after this point, because `heard` would be content with the end of an
    // earlier recording.
    const events = tv.events.length
    await tv.calls.startRecording(JSON.stringify({ ...request(disk(), id), scheduleId }))
    await tv.calls.stopRecording(id)
    await expect.poll(() => tv.events.slice(events).some(({ kind }) => kind === 'finished')).toBe(true)
  }
  secrets.set(
    'dvr-schedules',
    JSON.stringify([
      timer({ id: 'news-1', repeat: 'daily', keepCount: 2 }),
      timer({ id: 'news-2', repeat: 'daily', keepCount: 2, startMs: Date.now() }),
      timer({ id: 'film' }),
    ]),
  )
  await record('film', 'film')
  // The first day belongs to `news-1` and the others to `news-2`, two timers for the same daily
  // slot. They are counted together, so with a `keepCount` of 2 the third day drives out `news1`.
  for (const day of ['1', '2', '3']) await record(`news${day}`, day === '1' ? 'news-1' : 'news-2')
  await expect.poll(async () => (await tv.list(disk())).map(({ id }) => id)).toEqual(['news3', 'news2', 'film'])
  expect(await readdir(join(folder, 'disk'))).toHaveLength(3)
  // One that is away for a moment costs no other its place.
  await rename(join(folder, 'disk', 'news3.ts'), join(folder, 'news3.ts'))
  // With `news3` away, `news4` and `news2` make up the two. Were the absent one counted, `news2`
  // would have been deleted.
  await record('news4', 'news-2')
  await expect.poll(async () => (await tv.list(disk())).map(({ id }) => id)).toEqual(['news4', 'news2', 'film'])
  expect(await readdir(join(folder, 'disk'))).toHaveLength(3)
  // Nor does one go that somebody watches.
  await get((await tv.list(disk())).find(({ id }) => id === 'news2')?.playbackUrl ?? '')
  expect((await tv.list(disk())).map(({ isWatched }) => isWatched)).toEqual([undefined, true, undefined])
  // `news4` goes and `news2` stays. The watched one takes up no place either, for both `news5` and
  // `news6` are kept beside it.
  for (const id of ['news5', 'news6']) await record(id, 'news-2')
  const left = ['news6', 'news5', 'news2', 'film']
  await expect.poll(async () => (await tv.list(disk())).map(({ id }) => id)).toEqual(left)
})

test('the latest of a series are kept though its channel has another number by now', async () => {
  const tv = watch()
  const record = async (id: string, scheduleId: string) => {
    await tv.calls.startRecording(JSON.stringify({ ...request(disk(), id), scheduleId }))
    await tv.calls.stopRecording(id)
  }
  const news = (id: string, channelId: string) =>
    timer({ id, channelId, title: 'News', repeat: 'all_episodes', keepCount: 2 })
  const setTimers = (...timers: DvrSchedule[]) => secrets.set('dvr-schedules', JSON.stringify(timers))
  setTimers(news('one', '1'), news('two', '2'))
  for (const id of ['one-a', 'one-b']) await record(id, 'one')
  for (const id of ['two-a', 'two-b']) await record(id, 'two')
  // The two channels swap their numbers. Going by number, the recordings of one series would now
  // count for the other.
  setTimers(news('one', '2'), news('two', '1'))
  // Lets the recorder see the new numbers before the next recording ends and the old ones are
  // sorted out.
  await tv.calls.syncSchedules('', '')
  await record('one-c', 'one')
  // Only `one-a` is gone: the series `one` keeps its latest two, and both of `two` are untouched.
  await expect
    .poll(async () => (await tv.list(disk())).map(({ id }) => id))
    .toEqual(['one-c', 'two-b', 'two-a', 'one-b'])
})

/** What the app has the recorder do after each change of a timer. */
async function sync(tv: ReturnType<typeof watch>, changes: Partial<DvrSchedule>) {
  // Replaces the whole list by this one timer. A field that isn't passed is back at its default,
  // so `sync(tv, {})` takes a lock off again.
  secrets.set('dvr-schedules', JSON.stringify([timer({ status: 'recording', recordingId: 'rec-1', ...changes })]))
  await tv.calls.syncSchedules('', '')
}

test('a recording follows the locks of its timer, and once it has ended it is only locked', async () => {
  const tv = watch()
  await tv.calls.startRecording(JSON.stringify(request(disk())))
  await sync(tv, { adult: true })
  expect(tv.events.at(-1)?.recording).toMatchObject({ status: 'recording', adult: true })
  await sync(tv, {})
  // While the recording runs, its lock can also be taken off.
  expect(tv.events.at(-1)?.recording?.adult).toBeUndefined()
  await sync(tv, { adult: true })
  await tv.calls.stopRecording('rec-1')
  await tv.heard('finished')
  await sync(tv, {})
  // The timer had lost its lock just before, but the recording had already ended and stays locked.
  expect(await tv.list(disk())).toMatchObject([{ adult: true }])
  // Another television had locked the channel while this one was off.
  await sync(tv, { status: 'completed', guarded: true })
  // `guarded` is added, and `adult` stays although the timer no longer has it.
  expect(await tv.list(disk())).toMatchObject([{ adult: true, guarded: true }])
})

test('a recording goes by what its timer says now, not by what it said at the start', async () => {
  const tv = watch()
  const now = Date.now()
  const { requested, cut } = provider.server
  // Would end after 1.5 seconds if the request had the last word.
  await tv.calls.startRecording(JSON.stringify({ ...request(disk()), recordEndMs: now + 1500 }))
  // The provider has a new password.
  const streamUrl = request(disk()).streamUrl.replace('1.ts', '2.ts')
  await sync(tv, { endMs: now + 60_000, streamUrl })
  // Breaks the running stream, so that the recorder has to connect again. It must then use the
  // address that the timer has now.
  cut('live/1.ts')
  await expect.poll(() => requested).toEqual(['live/1.ts', 'live/2.ts'])
  // Waits until 2.5 seconds after `now`, a second past the end that was first asked for.
  await new Promise(done => setTimeout(done, now + 2500 - Date.now()))
  expect(await tv.list(disk())).toMatchObject([{ status: 'recording' }])
  // The timer's end now lies a minute in the past, which has to end the recording without a call
  // to stop it.
  await sync(tv, { startMs: now - 120_000, endMs: now - 60_000 })
  await tv.heard('finished')
})
