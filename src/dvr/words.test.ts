import { expect, test } from 'vitest'
import type { DvrStorage } from './records'
import { describeDvrStorage, formatBytes, formatDurationMs, friendlyDvrFailureReason } from './words'

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1_048_575, '1024 KB'],
  [2 ** 30, '1.0 GB'],
  [-1, ''],
  [null, ''],
])('%s bytes are "%s"', (bytes, text) => expect(formatBytes(bytes)).toBe(text))

test.each([
  [59_999, '< 1m'],
  [3_600_000, '1h'],
  [5_400_000, '1h 30m'],
  [-1, '< 1m'],
])('%s ms are "%s"', (ms, text) => expect(formatDurationMs(ms)).toBe(text))

test.each<[DvrStorage | null, string]>([
  [null, 'Not configured'],
  [{ kind: 'local', path: '/tv', label: ' ' }, '/tv'],
  [{ kind: 'smb', host: 'nas', share: 'tv', path: '//new', password: 'p' }, 'smb://nas/tv/new'],
  [{ kind: 'webdav', url: 'http://me:secret@NAS:80/' }, 'nas'],
  [{ kind: 'webdav', url: 'https://nas:5006/dvr' }, 'nas:5006/dvr'],
])('a storage target is named without its login: %j', (storage, text) => {
  expect(describeDvrStorage(storage)).toBe(text)
})

test.each([
  ['ENOSPC: no space left', 'stream', 'Storage full — free up space or raise your limit'],
  ['Authentication failed', 'stream', 'Authentication failed'],
  ['Authentication failed', 'storage', 'Storage permission denied — check share login'],
  ['upload failed', 'stream', 'Storage unreachable — check your NAS or drive'],
  ['The request timed out', 'stream', 'Stream disconnected'],
  ['no stream data', 'stream', 'Channel stream returned no video'],
  [undefined, 'stream', 'Stream disconnected'],
  ['x'.repeat(100), 'stream', `${'x'.repeat(77)}…`],
  ['GET http://tv.example/live/me/secret/1.ts: 403', 'stream', 'GET http://tv.example/[redacted] 403'],
] as const)('"%s" (%s) reads "%s"', (error, kind, text) => {
  expect(friendlyDvrFailureReason(error, kind)).toBe(text)
})
