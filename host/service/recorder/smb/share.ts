// The files and folders of one share.

import { StorageFailure } from '../failures'
import type { SmbConnection } from './connection'
import { STATUS } from './status'
import { pack, wide } from './wire'

export type SmbShare = ReturnType<typeof openShare>
export type SmbEntry = { name: string; bytes: number; isFolder: boolean }
export type Space = { freeBytes: number | null; totalBytes: number | null }

/** Every server takes as much at once, and signs it in one go. */
const PIECE_BYTES = 65_536
const FOLDER = 0x21
const FILE = 0x40
const REMOVE_WHEN_CLOSED = 0x1000
const OPEN_EXISTING = 1
const CREATE_NEW = 2
const IS_FOLDER = 16

type Opening = {
  access: number
  disposition: number
  options: number /** Who else may open it meanwhile. */
  others?: number
}

const MAY_READ = 0x120089
const MAY_READ_AND_WRITE = 0x12019f
const MAY_LOOK = 0x100081
const MAY_REMOVE = 0x110080

export function openShare(connection: SmbConnection, share: number) {
  async function open(path: string, { access, disposition, options, others = 7 }: Opening) {
    const name = wide(path.replaceAll('/', '\\'))
    const { body } = await connection.send(
      'open',
      pack(
        pack([2, 57], [1, 0], [1, 0], [4, 2], [8, 0], [8, 0], [4, access], [4, 0], [4, others]),
        pack([4, disposition], [4, options], [2, 120], [2, name.length], [4, 0], [4, 0]),
        // An empty name still needs a place.
        name.length > 0 ? name : Buffer.alloc(2),
      ),
      { share },
    )
    return handleOf(Buffer.from(body.subarray(64, 80)), Number(body.readBigUInt64LE(48)))
  }

  function handleOf(id: Buffer, bytes: number) {
    return {
      bytes,
      close: () => connection.send('close', pack([2, 24], [2, 0], [4, 0], id), { share }),

      async write(content: Buffer, at: number): Promise<void> {
        const pieces = piecesOf(content.length).map(async ({ from, length }) => {
          const { body } = await connection.send(
            'write',
            pack(
              pack([2, 49], [2, 112], [4, length], [8, at + from], id, [4, 0], [4, 0], [2, 0], [2, 0], [4, 0]),
              content.subarray(from, from + length),
            ),
            { share },
          )
          if (body.readUInt32LE(4) !== length) throw new StorageFailure('full')
        })
        await Promise.all(pieces)
      },

      /** Fewer bytes than asked for only at the end of the file. */
      async read(at: number, length: number): Promise<Buffer> {
        const pieces = piecesOf(length).map(async ({ from, length: wanted }) => {
          const { status, message, body } = await connection.send(
            'read',
            pack(
              pack([2, 49], [1, 0x50], [1, 0], [4, wanted], [8, at + from], id),
              pack([4, 0], [4, 0], [4, 0], [2, 0], [2, 0], [1, 0]),
            ),
            { share, accepts: [STATUS.endOfFile] },
          )
          const start = body.readUInt8(2)
          return status === 0 ? message.subarray(start, start + body.readUInt32LE(4)) : Buffer.alloc(0)
        })
        return Buffer.concat(await Promise.all(pieces))
      },

      async ask(question: Buffer): Promise<Buffer> {
        const ASK_PIPE = 0x11c017
        const { message, body } = await connection.send(
          'control',
          pack(
            pack([2, 57], [2, 0], [4, ASK_PIPE], id, [4, 120], [4, question.length], [4, 0], [4, 0], [4, 0]),
            pack([4, PIECE_BYTES - 1024], [4, 1], [4, 0], question),
          ),
          { share, accepts: [STATUS.longerThanAsked] },
        )
        const start = body.readUInt32LE(32)
        return message.subarray(start, start + body.readUInt32LE(36))
      },

      async entries(): Promise<SmbEntry[]> {
        const found: SmbEntry[] = []
        const all = wide('*')
        for (;;) {
          const { status, message, body } = await connection.send(
            'list',
            pack([2, 33], [1, 1], [1, 0], [4, 0], id, [2, 96], [2, all.length], [4, PIECE_BYTES], all),
            { share, accepts: [STATUS.noMoreFiles] },
          )
          if (status !== 0) return found.filter(({ name }) => name !== '.' && name !== '..')
          for (let at = body.readUInt16LE(2), step = 1; step > 0; at += step) {
            step = message.readUInt32LE(at)
            const nameBytes = message.readUInt32LE(at + 60)
            // Entries that lay over each other would make gigabytes of names out of one answer.
            if (step > 0 && step < 64 + nameBytes) throw new StorageFailure('failed')
            found.push({
              name: message.toString('utf16le', at + 64, at + 64 + nameBytes),
              bytes: Number(message.readBigUInt64LE(at + 40)),
              isFolder: (message.readUInt32LE(at + 56) & IS_FOLDER) !== 0,
            })
          }
        }
      },

      async space(): Promise<Space> {
        const { message, body } = await connection.send(
          'info',
          pack([2, 41], [1, 2], [1, 7], [4, 64], [2, 0], [2, 0], [4, 0], [4, 0], [4, 0], id),
          { share },
        )
        const at = body.readUInt16LE(2)
        const unit = message.readUInt32LE(at + 24) * message.readUInt32LE(at + 28)
        const units = (place: number) => Number(message.readBigUInt64LE(place)) * unit
        return { totalBytes: units(at), freeBytes: units(at + 8) }
      },
    }
  }

  type Handle = Awaited<ReturnType<typeof open>>
  async function within<Result>(path: string, how: Opening, use: (handle: Handle) => Promise<Result>): Promise<Result> {
    const handle = await open(path, how)
    try {
      return await use(handle)
    } finally {
      await handle.close()
    }
  }
  const folder = { access: MAY_LOOK, disposition: OPEN_EXISTING, options: FOLDER }
  const nothing = async () => {}

  return {
    /** Fails where the name is taken. Others may read meanwhile. */
    create: (path: string) =>
      open(path, { access: MAY_READ_AND_WRITE, disposition: CREATE_NEW, options: FILE, others: 1 }),
    openToWrite: (path: string) =>
      open(path, { access: MAY_READ_AND_WRITE, disposition: OPEN_EXISTING, options: FILE, others: 1 }),
    openToRead: (path: string) => open(path, { access: MAY_READ, disposition: OPEN_EXISTING, options: FILE }),
    openPipe: (name: string) => open(name, { access: MAY_READ_AND_WRITE, disposition: OPEN_EXISTING, options: 0 }),
    list: (path: string): Promise<SmbEntry[]> => within(path, folder, handle => handle.entries()),
    space: (path: string): Promise<Space> => within(path, folder, handle => handle.space()),
    createFolder: (path: string) =>
      within(path, { access: MAY_LOOK, disposition: CREATE_NEW, options: FOLDER }, nothing),
    remove: (path: string) =>
      within(path, { access: MAY_REMOVE, disposition: OPEN_EXISTING, options: FILE | REMOVE_WHEN_CLOSED }, nothing),
  }
}

function piecesOf(length: number): { from: number; length: number }[] {
  return Array.from({ length: Math.ceil(length / PIECE_BYTES) }, (_, piece) => {
    const from = piece * PIECE_BYTES
    return { from, length: Math.min(PIECE_BYTES, length - from) }
  })
}
