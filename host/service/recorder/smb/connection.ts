// One line to an SMB server: numbers and signs each message, sends no more at once than the server allows, and finds the
// answer to each.

import { createHmac } from 'node:crypto'
import { connect } from 'node:net'
import { StorageFailure, storageFailure } from '../failures'
import { STATUS, smbFailure } from './status'
import { COMMANDS, type Command, pack } from './wire'

/** `message` is the whole of it: places told inside a message count from its beginning. */
export type SmbAnswer = { status: number; message: Buffer; body: Buffer }
export type SendOptions = {
  share?: number
  /** Statuses that are no failure here, besides success. */
  accepts?: readonly number[]
}
export type SmbConnection = ReturnType<typeof connectSmb>

type Waiting = {
  command: Command
  accepts: readonly number[]
  isSigned: boolean
  timer: NodeJS.Timeout
  resolve(answer: SmbAnswer): void
  reject(error: StorageFailure): void
}

const MARK = Buffer.from('\xfeSMB', 'latin1')
const HEAD_BYTES = 64
const SIGNATURE_AT = 48
const SIGNATURE_BYTES = 16
const SIGNED = 8
const CREDITS_WANTED = 64

const CONNECT_MS = 8_000
/** A sleeping disk takes a while to spin up. */
const ANSWER_MS = 30_000

export function connectSmb(host: string, port: number) {
  const socket = connect({ host, port })
  socket.setNoDelay(true)
  const waiting = new Map<bigint, Waiting>()
  const queue: { write(): void; reject(error: StorageFailure): void }[] = []
  let received = Buffer.alloc(0)
  let chunks: Buffer[] = []
  let chunkBytes = 0
  let lost: StorageFailure | undefined
  let nextId = 0n
  /** How many further messages the server takes now. */
  let credits = 1
  let session = 0n
  let key: Buffer | undefined

  const connecting = setTimeout(() => end(new StorageFailure('unreachable')), CONNECT_MS)
  socket.once('connect', () => clearTimeout(connecting))
  socket.on('error', error => end(storageFailure(error)))
  socket.on('close', () => end(new StorageFailure('unreachable')))
  socket.on('data', chunk => {
    chunks.push(chunk)
    chunkBytes += chunk.length
    // Joined once a whole message is there: a large one comes in many chunks.
    if (received.length + chunkBytes < bytesNeeded()) return
    received = Buffer.concat([received, ...chunks])
    chunks = []
    chunkBytes = 0
    try {
      for (let bytes = bytesNeeded(); received.length >= bytes; bytes = bytesNeeded()) {
        const message = received.subarray(4, bytes)
        received = received.subarray(bytes)
        receive(message)
      }
    } catch {
      end(new StorageFailure('failed'))
    }
  })

  return {
    send(command: Command, body: Buffer, { share = 0, accepts = [] }: SendOptions = {}): Promise<SmbAnswer> {
      return new Promise((resolve, reject) => {
        if (lost) return reject(lost)
        const write = () => {
          const id = nextId++
          const timer = setTimeout(() => end(new StorageFailure('unreachable')), ANSWER_MS)
          waiting.set(id, { command, accepts, isSigned: key !== undefined, timer, resolve, reject })
          writeMessage(command, id, share, body)
        }
        queue.push({ write, reject })
        writeNext()
      })
    },
    joinSession(id: bigint): void {
      session = id
    },
    /** From here on both sides prove that nobody between them changed a message. */
    signWith(secret: Buffer): void {
      key = secret
    },
    isOpen: () => lost === undefined,
    close: () => end(new StorageFailure('unreachable')),
  }

  function bytesNeeded(): number {
    if (received.length >= 4) return 4 + (received.readUInt32BE(0) & 0xffffff)
    return 4
  }

  function writeNext(): void {
    while (credits > 0 && queue.length > 0) {
      credits -= 1
      queue.shift()?.write()
    }
  }

  function writeMessage(command: Command, id: bigint, share: number, body: Buffer): void {
    const charge = command === 'negotiate' ? 0 : 1
    const head = pack(
      MARK,
      pack([2, HEAD_BYTES], [2, charge], [4, 0], [2, COMMANDS[command]], [2, CREDITS_WANTED]),
      ...[
        pack([4, key ? SIGNED : 0], [4, 0], [8, id], [4, 0], [4, share], [8, session]),
        Buffer.alloc(SIGNATURE_BYTES),
      ],
    )
    if (key) signature(key, head, body).copy(head, SIGNATURE_AT)
    const length = Buffer.alloc(4)
    length.writeUInt32BE(head.length + body.length)
    socket.cork()
    socket.write(length)
    socket.write(head)
    socket.write(body)
    socket.uncork()
  }

  function receive(message: Buffer): void {
    const status = message.readUInt32LE(8)
    credits += message.readUInt16LE(14)
    // "I am at it": the real answer follows.
    const id = message.readBigUInt64LE(24)
    const asked = status === STATUS.pending ? undefined : waiting.get(id)
    if (asked) {
      if (key && asked.isSigned && !isSigned(message, key)) throw new Error('Somebody changed this message.')
      waiting.delete(id)
      clearTimeout(asked.timer)
      if (status === 0 || asked.accepts.includes(status)) {
        asked.resolve({ status, message, body: message.subarray(HEAD_BYTES) })
      } else asked.reject(smbFailure(asked.command, status))
    }
    writeNext()
  }

  function end(failure: StorageFailure): void {
    if (lost) return
    lost = failure
    clearTimeout(connecting)
    socket.destroy()
    for (const { timer, reject } of waiting.values()) {
      clearTimeout(timer)
      reject(failure)
    }
    waiting.clear()
    for (const { reject } of queue.splice(0)) reject(failure)
  }
}

function signature(key: Buffer, ...parts: Buffer[]): Buffer {
  const hash = createHmac('sha256', key)
  for (const part of parts) hash.update(part)
  return hash.digest().subarray(0, SIGNATURE_BYTES)
}

function isSigned(message: Buffer, key: Buffer): boolean {
  const told = Buffer.from(message.subarray(SIGNATURE_AT, SIGNATURE_AT + SIGNATURE_BYTES))
  message.fill(0, SIGNATURE_AT, SIGNATURE_AT + SIGNATURE_BYTES)
  return signature(key, message).equals(told)
}
