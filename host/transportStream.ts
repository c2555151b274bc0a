// Reads from the first packets of a transport stream what is in it. Engines only say that they found nothing to play.

export const PACKET_BYTES = 188
const SYNC = 0x47
export const CLOCK_HZ = 90_000
const CLOCK_ROUND = 2 ** 33

const VIDEO_TYPES: Record<number, string> = {
  1: 'mpeg1video',
  2: 'mpeg2video',
  16: 'mpeg4',
  27: 'h264',
  36: 'hevc',
  51: 'vvc',
  234: 'vc1',
}

/** Where the first packet begins, or -1 for something else. Live streams may begin inside one. */
export function firstPacket(bytes: Uint8Array): number {
  for (let at = 0; at < PACKET_BYTES && at + PACKET_BYTES < bytes.length; at++) {
    const next = [0, 1, 2, 3].map(count => bytes[at + count * PACKET_BYTES])
    if (next.every(byte => byte === SYNC || byte === undefined)) return at
  }
  return -1
}

/** The video's codec; null for a stream without video, undefined while its table has not come. */
export function videoOf(bytes: Uint8Array): string | null | undefined {
  let tablePid: number | undefined
  for (let at = firstPacket(bytes); at >= 0 && at + PACKET_BYTES <= bytes.length; at += PACKET_BYTES) {
    const packet = bytes.subarray(at, at + PACKET_BYTES)
    const pid = word(packet, 1) & 0x1fff
    if (pid !== 0 && pid !== tablePid) continue
    const section = sectionIn(packet)
    if (!section) continue
    if (pid === 0) tablePid = programmeTable(section)
    else return videoIn(section)
  }
  return undefined
}

/** When the pictures and sounds that begin in these packets are due, in ticks of the stream's clock. */
export function timesIn(bytes: Uint8Array): number[] {
  const times: number[] = []
  for (let at = firstPacket(bytes); at >= 0 && at + PACKET_BYTES <= bytes.length; at += PACKET_BYTES) {
    const time = timeIn(bytes.subarray(at, at + PACKET_BYTES))
    if (time !== undefined) times.push(time)
  }
  return times
}

/** When the picture or sound that begins in a packet is due. Most packets only go on with one. */
export function timeIn(packet: Uint8Array): number | undefined {
  const content = startingContent(packet)
  // A packet of pictures or sound begins with 0, 0, 1 and a letter of its sort; bit 7 says that a time follows.
  const isMedia = content && word(content, 0) === 0 && content[2] === 1 && (content[3] ?? 0) >= 0xc0
  if (!isMedia || ((content[7] ?? 0) & 0x80) === 0) return undefined
  const high = ((content[9] ?? 0) >> 1) & 7
  return high * 2 ** 30 + (word(content, 10) >> 1) * 2 ** 15 + (word(content, 12) >> 1)
}

/** Which of the stream's pictures and sounds a packet belongs to. */
export function contentIdOf(packet: Uint8Array): number {
  return word(packet, 1) & 0x1fff
}

/** Whether a player can begin with the picture that starts in this packet. */
export function isEntryPoint([, , , flags = 0, extraBytes = 0, extraFlags = 0]: Uint8Array): boolean {
  return (flags & 0x20) !== 0 && extraBytes > 0 && (extraFlags & 0x40) !== 0
}

/** Ticks from one time to another. The clock has 33 bits and starts again from zero. */
export function ticksBetween(from: number, to: number): number {
  const ticks = (to - from + CLOCK_ROUND) % CLOCK_ROUND
  return ticks > CLOCK_ROUND / 2 ? ticks - CLOCK_ROUND : ticks
}

function sectionIn(packet: Uint8Array): Uint8Array | undefined {
  const content = startingContent(packet)
  return content?.subarray(1 + (content[0] ?? 0))
}

function startingContent(packet: Uint8Array): Uint8Array | undefined {
  const [, second = 0, , fourth = 0, fifth = 0] = packet
  const startsHere = (second & 0x40) !== 0
  const hasContent = (fourth & 0x10) !== 0
  if (!startsHere || !hasContent) return undefined
  return packet.subarray((fourth & 0x20) !== 0 ? 5 + fifth : 4)
}

function programmeTable(section: Uint8Array): number | undefined {
  const end = 3 + (word(section, 1) & 0xfff) - 4
  for (let at = 8; at + 4 <= end; at += 4) if (word(section, at) !== 0) return word(section, at + 2) & 0x1fff
  return undefined
}

function videoIn(section: Uint8Array): string | null {
  const end = Math.min(3 + (word(section, 1) & 0xfff) - 4, section.length)
  for (let at = 12 + (word(section, 10) & 0xfff); at + 5 <= end; at += 5 + (word(section, at + 3) & 0xfff)) {
    const name = VIDEO_TYPES[section[at] ?? 0]
    if (name) return name
  }
  return null
}

function word(bytes: Uint8Array, at: number): number {
  return ((bytes[at] ?? 0) << 8) | (bytes[at + 1] ?? 0)
}
