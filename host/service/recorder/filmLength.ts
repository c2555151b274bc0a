import { open } from 'node:fs/promises'

const LOOKED_AT_BYTES = 1024 * 1024

/** How long an MP4 film says it is. Its description stands at the beginning, or behind the pictures. */
export async function filmSeconds(path: string): Promise<number | undefined> {
  const file = await open(path)
  try {
    const { size } = await file.stat()
    for (const start of [0, Math.max(0, size - LOOKED_AT_BYTES)]) {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(LOOKED_AT_BYTES), 0, LOOKED_AT_BYTES, start)
      const at = buffer.subarray(0, bytesRead).indexOf('mvhd') + 4
      if (at < 4 || at + 32 > bytesRead) continue
      const isLong = buffer.readUInt8(at) === 1
      const unit = buffer.readUInt32BE(at + (isLong ? 20 : 12))
      const length = isLong ? Number(buffer.readBigUInt64BE(at + 24)) : buffer.readUInt32BE(at + 16)
      return unit > 0 ? length / unit : undefined
    }
    return undefined
  } finally {
    await file.close()
  }
}
