/*
 * Tests how stored settings, storage places and timers are read when parts of them are damaged.
 * Each case feeds in plain values as they might come from storage and compares the whole result,
 * so a field that is wrongly kept, lost or defaulted shows up.
 */
import { expect, test } from 'vitest'
import { parseDvrSchedules, parseDvrSettings, parseStorage } from './readers'
import { DEFAULT_DVR_SETTINGS } from './records'

test('one damaged setting does not cost the others', () => {
  // The text 'true' isn't the boolean, so enabled is off, while 0 isn't false, so autoResume stays
  // on. The 0.6 lies under the least limit of 1 and becomes null, and the rest are pulled to their
  // nearest bounds.
  const stored = { enabled: 'true', padStartMin: 45, padEndMin: -3, maxStorageGb: 0.6, keepDays: 5000, autoResume: 0 }
  expect(parseDvrSettings(stored)).toEqual({
    enabled: false,
    storage: null,
    padStartMin: 30,
    padEndMin: 0,
    maxStorageGb: null,
    keepDays: 3650,
    autoResume: true,
  })
  expect(parseDvrSettings({ padStartMin: '5' })).toEqual(DEFAULT_DVR_SETTINGS)
  expect(parseDvrSettings([])).toEqual(DEFAULT_DVR_SETTINGS)
})

// Blank fields vanish, but the password keeps its blanks. A share of slashes alone has no name
// left, so the whole place is refused.
test.each([
  [
    { kind: 'smb', host: ' nas ', share: '/tv/', path: ' ', username: '', password: ' p ', label: ' ' },
    { kind: 'smb', host: 'nas', share: 'tv', password: ' p ' },
  ],
  [{ kind: 'smb', host: 'nas', share: '//' }, null],
  [
    { kind: 'webdav', url: 'HTTPS://NAS/dav///' },
    { kind: 'webdav', url: 'HTTPS://NAS/dav' },
  ],
  [{ kind: 'webdav', url: 'ftp://nas' }, null],
  [{ kind: 'local', path: ' ' }, null],
])('%j is read as %j', (stored, storage) => {
  expect(parseStorage(stored)).toEqual(storage)
})

test('timers keep what is sound in them, and one without a title goes', () => {
  const sound = {
    id: 'a',
    sourceId: 's',
    channelId: '1',
    channelName: 'One',
    streamUrl: 'http://tv/1',
    title: 'Film',
    startMs: 5,
    endMs: 6,
  }
  // The padding of 45 stays, as the cap of 30 holds for the settings and not for a timer. The two
  // zeros leave no count, and createdAtMs falls back to the start, 5.
  const damaged = { repeat: 'hourly', status: 'lost', padStartMin: 45, keepCount: 0, retryCount: 0, adult: 1 }
  expect(
    parseDvrSchedules([
      { ...sound, title: null },
      { ...sound, ...damaged, streamHeaders: { a: 'x', b: 1 } },
    ]),
  ).toEqual([
    {
      ...sound,
      streamHeaders: { a: 'x' },
      repeat: 'once',
      status: 'scheduled',
      padStartMin: 45,
      padEndMin: 5,
      keepCount: null,
      createdAtMs: 5,
    },
  ])
  expect(parseDvrSchedules({ 0: sound })).toEqual([])
})
