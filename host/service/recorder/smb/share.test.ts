import { expect, test } from 'vitest'
import type { SmbConnection } from './connection'
import { openShare } from './share'

test('a folder whose entries lie over each other is refused', async () => {
  const HEAD_BYTES = 64
  const message = Buffer.alloc(1024)
  const first = HEAD_BYTES + 8
  message.writeUInt16LE(first, HEAD_BYTES + 2)
  for (let at = first; at < 200; at += 4) message.writeUInt32LE(4, at)
  message.writeUInt32LE(900, first + 60)
  const answers = [{ status: 0, message, body: message.subarray(HEAD_BYTES) }]
  const opened = { status: 0, message: Buffer.alloc(200), body: Buffer.alloc(136) }
  const noMore = { ...opened, status: 0x80000006 }
  const connection = {
    send: async (command: string) => (command === 'list' ? (answers.shift() ?? noMore) : opened),
  } as unknown as SmbConnection
  await expect(openShare(connection, 1).list('')).rejects.toMatchObject({ fault: 'failed' })
})
