// Reads from a film's header what is in it.

import { codecName } from './codecs'

export type FileTrack = { kind: 'video'; code: string; height: number } | { kind: 'audio'; code: string }

type VideoCodec = { name: string; height?: number }
type ReadFrom = (from: number) => Promise<Uint8Array>

const latin = new TextDecoder('latin1')

/** `read` gives some of the file from a place on. */
export async function videoCodecOf(start: Uint8Array, read: ReadFrom): Promise<VideoCodec | undefined> {
  return isBoxed(start) ? boxedCodec(read) : matroskaCodec(latin.decode(await read(0)))
}

const isBoxed = (start: Uint8Array) => latin.decode(start.subarray(4, 8)) === 'ftyp'

/** MP4 is made of boxes. The one that describes the tracks may stand at the end, behind the pictures. */
async function boxedCodec(read: ReadFrom): Promise<VideoCodec | undefined> {
  let from = 0
  for (let box = 0; box < 20; box++) {
    const bytes = await read(from)
    if (bytes.length < 16) return undefined
    const view = new DataView(bytes.buffer, bytes.byteOffset)
    const size = view.getUint32(0) === 1 ? Number(view.getBigUint64(8)) : view.getUint32(0)
    if (latin.decode(bytes.subarray(4, 8)) === 'moov') {
      const video = tracksIn(bytes).find(track => track.kind === 'video')
      return video && { name: codecName(video.code), height: video.height }
    }
    if (size < 8) return undefined
    from += size
  }
  return undefined
}

// The list of sample descriptions: its head, then entries of size and code. Pictures have their height at a fixed place.
// Sound has a number of channels too, but most writers put 2 there whatever it is.
export function tracksIn(boxes: Uint8Array): FileTrack[] {
  const text = latin.decode(boxes)
  const word = (at: number) => ((boxes[at] ?? 0) << 8) | (boxes[at + 1] ?? 0)
  const tracks: FileTrack[] = []
  for (let at = text.indexOf('stsd'); at >= 0; at = text.indexOf('stsd', at + 4)) {
    const code = text.slice(at + 16, at + 20)
    const [pictures, sound] = [text.lastIndexOf('vmhd', at), text.lastIndexOf('smhd', at)]
    if (pictures > sound) tracks.push({ kind: 'video', code, height: word(at + 46) })
    else if (sound > pictures) tracks.push({ kind: 'audio', code })
  }
  return tracks
}

const MATROSKA: Record<string, string> = {
  'V_MPEG4/ISO/AVC': 'h264',
  'V_MPEGH/ISO/HEVC': 'hevc',
  V_MPEG2: 'mpeg2video',
  V_MPEG1: 'mpeg1video',
  V_AV1: 'av1',
  V_VP8: 'vp8',
  V_VP9: 'vp9',
  'V_MS/VFW/FOURCC': 'mpeg4',
}

function matroskaCodec(header: string): VideoCodec | undefined {
  const code = /V_[A-Z0-9]+(?:\/[A-Z0-9]+)*/.exec(header)?.[0] ?? ''
  const known = Object.keys(MATROSKA).find(name => code.startsWith(name))
  return known ? { name: MATROSKA[known] ?? known } : undefined
}
