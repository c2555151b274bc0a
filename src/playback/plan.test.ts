import { expect, test } from 'vitest'
import type { MediaFormat } from '../live/descriptor'
import { ANDROID_TV, type DeviceProfile, playbackPlan, unsupportedMessage } from './plan'

test.each([
  ['http://a/film.mp4', undefined, 'native'],
  ['http://a/list.m3u8?next=.ts', undefined, 'native'],
  ['http://a/FILM.MKV?token=1', undefined, 'stream'],
  ['http://a/film.mp4', true, 'stream'],
] as const)('the engine for %s, live %s', (url, live, kind) => {
  const format = { container: 'mkv', videoCodec: 'hevc', height: 2160, audioCodecs: [] }
  expect(playbackPlan(undefined, ANDROID_TV, { url, live }).kind).toBe(kind)
  expect(playbackPlan(format, ANDROID_TV, { url, live }).kind).toBe(kind)
})

const tabled: DeviceProfile = {
  name: 'Box',
  native: { containers: ['mp4'], video: ['h264'], audio: ['aac'], refusedTags: ['hev1'] },
  streamHardware: ['hevc', 'h264'],
  streamSoftware: [{ codec: 'vc1', maxHeight: 1080 }],
  streamCannot: ['av1'],
  unlisted: 'stream',
}

test.each<[MediaFormat, unknown]>([
  [{ container: 'mov,mp4', videoCodec: 'h264', audioCodecs: [] }, { kind: 'native' }],
  [
    { container: 'mp4', videoCodec: 'h264' },
    { kind: 'stream', decode: 'hardware' },
  ],
  [
    { container: 'mp4', videoCodec: 'h264', videoTag: 'hev1', audioCodecs: ['aac'] },
    { kind: 'stream', decode: 'hardware' },
  ],
  [
    { videoCodec: 'vc1', height: 1080 },
    { kind: 'stream', decode: 'software' },
  ],
  [
    { videoCodec: 'vc1', height: 2160 },
    { kind: 'unsupported', codec: 'vc1', height: 2160 },
  ],
  [{ videoCodec: 'vc1' }, { kind: 'unsupported', codec: 'vc1' }],
  [{ videoCodec: 'av1' }, { kind: 'unsupported', codec: 'av1' }],
  [{ videoCodec: 'theora' }, { kind: 'stream', decode: 'software' }],
  [{ container: 'mkv' }, { kind: 'native' }],
])('a device with tables plans %j', (format, plan) => {
  expect(playbackPlan(format, tabled, { url: 'http://a/film' })).toEqual(plan)
})

test.each([
  [{ kind: 'unsupported', codec: 'hevc', height: 2160 }, 'This Android TV can’t play HEVC at 4K'],
  [{ kind: 'unsupported', codec: 'vc1', height: 1080 }, 'This Android TV can’t play VC-1 at 1080p'],
  [{ kind: 'unsupported', codec: 'theora' }, 'This Android TV can’t play THEORA'],
  [{ kind: 'unsupported', container: 'wmv' }, 'This Android TV can’t play WMV files'],
] as const)('%j', (reason, words) => expect(unsupportedMessage(ANDROID_TV, reason)).toBe(words))
