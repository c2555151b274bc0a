// What the player's chrome says about a stream: a row of short badges, and how good the connection is.

import type { StreamStats } from './adapter'
import type { PlayingState } from './controller'

export type StreamBadge = {
  kind: 'resolution' | 'frameRate' | 'dynamicRange' | 'videoCodec' | 'audioChannels' | 'audioCodec' | 'captions'
  label: string
}

export type ResolutionLabel = { resolution: string; tier: '4K' | 'HD' | 'SD' }

export type ConnectionQuality = 'poor' | 'fair' | 'good'

// Players name codecs by short names, by sample entries and by MIME types.
const CODEC_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'H.264': ['h264', 'avc1', 'avc3', 'video/avc'],
    HEVC: ['hevc', 'hvc1', 'hev1', 'dvh1', 'dvhe', 'video/hevc', 'video/dolby-vision'],
    AV1: ['av1', 'av01', 'video/av01'],
    VP9: ['vp9', 'vp09', 'video/x-vnd.on2.vp9'],
    'MPEG-2': ['mpeg2video', 'video/mpeg2'],
    'MPEG-4': ['mpeg4', 'msmpeg4v3'],
    'VC-1': ['vc1', 'wmv3'],
    AAC: ['aac', 'mp4a', 'audio/mp4a-latm'],
    AC3: ['ac3', 'ac-3', 'audio/ac3'],
    'E-AC3': ['eac3', 'ec-3', 'audio/eac3', 'audio/eac3-joc'],
    MP3: ['mp3', 'mp3>pcm', '.mp3', 'audio/mpeg'],
    MP2: ['mp2', 'mp2>pcm', 'audio/mpeg-l2'],
    Opus: ['opus', 'audio/opus'],
    DTS: ['dts', 'audio/vnd.dts', 'audio/vnd.dts.hd'],
    FLAC: ['flac', 'audio/flac'],
    TrueHD: ['truehd', 'audio/true-hd'],
    Vorbis: ['vorbis', 'audio/vorbis'],
    PCM: ['pcm', 'audio/raw'],
  }).flatMap(([label, codes]) => codes.map(code => [code, label] as const)),
)

const CHANNEL_LAYOUTS: ReadonlyMap<number, string> = new Map([
  [1, 'Mono'],
  [2, 'Stereo'],
  [6, '5.1'],
  [8, '7.1'],
])

/**
 * Without a stream only the captions badge can appear, because each other label then comes out
 * null or undefined.
 */
export function streamBadges(stream: StreamStats | null | undefined, { captions = false } = {}): StreamBadge[] {
  const resolution = stream && resolutionLabel(stream)
  const { frameRate, audioChannels } = stream ?? {}
  // The order of these pairs is the order of the row. A 4K picture is named by its tier, since its
  // line count may be far below 2160.
  const labels: [StreamBadge['kind'], string | null | undefined][] = [
    ['resolution', resolution && (resolution.tier === '4K' ? '4K' : `${stream.height}p`)],
    ['frameRate', isPositive(frameRate) ? `${Math.round(frameRate)} fps` : null],
    ['dynamicRange', stream?.dynamicRange],
    ['videoCodec', codecLabel(stream?.videoCodec)],
    ['audioChannels', isPositive(audioChannels) ? (CHANNEL_LAYOUTS.get(audioChannels) ?? `${audioChannels} ch`) : null],
    ['audioCodec', codecLabel(stream?.audioCodec)],
    ['captions', captions ? 'CC' : null],
  ]
  // Drops the pairs without a label, so an unknown fact or codec leaves no gap.
  return labels.flatMap(([kind, label]) => (label ? [{ kind, label }] : []))
}

export function resolutionLabel({
  width,
  height,
  frameRate,
}: Pick<StreamStats, 'width' | 'height' | 'frameRate'>): ResolutionLabel | null {
  // Both sides are needed: a height of 1080 without a width gives no label.
  if (!isPositive(height) || !isPositive(width)) return null
  // 1280 by 720 at 59.94 frames gives 720p60 and HD, while 3840 by 1600 is 4K by its width alone.
  return {
    resolution: `${height}p${isPositive(frameRate) ? Math.round(frameRate) : ''}`,
    // Wide films are 4K with far fewer lines.
    tier: height >= 2160 || width >= 3840 ? '4K' : height >= 720 ? 'HD' : 'SD',
  }
}

/** null when there is nothing to judge by. */
export function connectionQuality({
  observedBitrate,
  indicatedBitrate,
  recentStalls = 0,
}: Partial<
  Pick<StreamStats, 'observedBitrate' | 'indicatedBitrate'> & Pick<PlayingState, 'recentStalls'>
>): ConnectionQuality | null {
  // How many times the stream's own rate the connection delivers. It is null when either rate is
  // missing or zero, and then the stalls decide.
  const headroom = isPositive(indicatedBitrate) && observedBitrate ? observedBitrate / indicatedBitrate : null
  // The worst verdict is tried first, so two stalls are poor even at 10 of 5, a ratio of 2.
  if (recentStalls >= 2 || (headroom !== null && headroom < 1.1)) return 'poor'
  if (recentStalls === 1 || (headroom !== null && headroom < 1.5)) return 'fair'
  // A measured rate without an indicated one counts as good as long as nothing stalled.
  return observedBitrate ? 'good' : null
}

/**
 * Players vary in case and padding: 'Hvc1 ' becomes 'hvc1' and so HEVC. A code missing from the
 * table, such as theora, gives undefined and thereby no badge.
 */
function codecLabel(code: string | null | undefined): string | undefined {
  return code ? CODEC_LABELS.get(code.trim().toLowerCase()) : undefined
}

/**
 * Also turns away zero and NaN, which would otherwise end up in a label or a division.
 */
function isPositive(value: number | null | undefined): value is number {
  return typeof value === 'number' && value > 0
}
