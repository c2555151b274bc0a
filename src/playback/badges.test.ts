/*
 * Pins down the badge row, the resolution label and the connection verdict with tables of facts
 * and expected results. Each badge case lays a few facts over a stream of which nothing is known,
 * so what shows up comes from the facts in its own row.
 */
import { expect, test } from 'vitest'
import type { StreamStats } from './adapter'
import { connectionQuality, resolutionLabel, streamBadges } from './badges'

const unknown: StreamStats = {
  width: null,
  height: null,
  frameRate: null,
  observedBitrate: null,
  indicatedBitrate: null,
  audioChannels: null,
  dynamicRange: null,
  videoCodec: null,
  audioCodec: null,
  decoder: null,
  droppedFrames: null,
  startSeek: null,
  startJumps: null,
}

test.each<[Partial<StreamStats>, string[]]>([
  [{}, ['CC']],
  [{ height: 1080 }, ['CC']],
  [{ width: 3840, height: 1600, dynamicRange: 'HDR10' }, ['4K', 'HDR10', 'CC']],
  [
    {
      width: 1920,
      height: 1080,
      frameRate: 59.94,
      videoCodec: 'Hvc1 ',
      audioCodec: 'audio/eac3-joc',
      audioChannels: 6,
    },
    ['1080p', '60 fps', 'HEVC', '5.1', 'E-AC3', 'CC'],
  ],
  [{ videoCodec: 'theora', audioCodec: '.mp3', audioChannels: 3 }, ['3 ch', 'MP3', 'CC']],
])('the badges of %j', (stream, labels) => {
  // Captions are on in every case, so CC ends each row. The comparison covers the order of the
  // badges, too.
  expect(streamBadges({ ...unknown, ...stream }, { captions: true }).map(({ label }) => label)).toEqual(labels)
})

test('the resolution carries its frame rate', () => {
  expect(resolutionLabel({ width: 1280, height: 720, frameRate: 59.94 })).toEqual({ resolution: '720p60', tier: 'HD' })
  expect(resolutionLabel({ width: 720, height: 576, frameRate: null })).toEqual({ resolution: '576p', tier: 'SD' })
})

test.each([
  { observed: 5, indicated: 5, stalls: 0, quality: 'poor' },
  { observed: 7, indicated: 5, stalls: 0, quality: 'fair' },
  { observed: 8, indicated: 5, stalls: 0, quality: 'good' },
  { observed: 10, indicated: 5, stalls: 1, quality: 'fair' },
  { observed: 10, indicated: 5, stalls: 2, quality: 'poor' },
  { observed: 10, indicated: null, stalls: 0, quality: 'good' },
  { observed: null, indicated: null, stalls: 1, quality: 'fair' },
  { observed: null, indicated: 5, stalls: 0, quality: null },
])('$observed of $indicated Mb/s and $stalls stalls are $quality', ({ observed, indicated, stalls, quality }) => {
  // The ratio of the two rates counts, not their size: 5 of 5 is 1.0 and poor, 7 of 5 is 1.4 and
  // fair, 8 of 5 is 1.6 and good.
  const facts = { observedBitrate: observed, indicatedBitrate: indicated, recentStalls: stalls }
  expect(connectionQuality(facts)).toBe(quality)
})
