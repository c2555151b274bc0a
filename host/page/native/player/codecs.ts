// Names of codecs, and which of them this browser decodes. A stream that it cannot decode is told from a broken one.

/** How files and playlists name a codec, and how the app's messages do. */
const NAMES: Record<string, string> = {
  avc1: 'h264',
  avc3: 'h264',
  hvc1: 'hevc',
  hev1: 'hevc',
  dvh1: 'hevc',
  dvhe: 'hevc',
  vp08: 'vp8',
  vp09: 'vp9',
  av01: 'av1',
  mp4v: 'mpeg4',
  'vc-1': 'vc1',
}

/** One that is typical of each, to ask the browser about. */
const SAMPLES: Record<string, string> = {
  h264: 'video/mp4; codecs="avc1.640028"',
  hevc: 'video/mp4; codecs="hvc1.1.6.L120.B0"',
  vp8: 'video/webm; codecs="vp8"',
  vp9: 'video/mp4; codecs="vp09.00.40.08"',
  av1: 'video/mp4; codecs="av01.0.08M.08"',
}

/** `code` is as a playlist or a file's header writes it, such as "avc1.64001f". */
export function codecName(code: string): string {
  const [sort = ''] = code.trim().toLowerCase().split('.')
  return NAMES[sort] ?? sort
}

export function isVideoCode(code: string): boolean {
  return /^(avc|hvc1|hev1|dvh|vp0?[89]|av01|mp4v|vc-1|vvc|vvi)/i.test(code.trim())
}

export function canDecodeVideo(name: string): boolean {
  const sample = SAMPLES[name]
  return sample !== undefined && MediaSource.isTypeSupported(sample)
}
