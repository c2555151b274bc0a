// The database's own way between page, service and thread. Both sides import this file. Every frame begins with the
// number of its call and what follows; the service hands frames to the thread unread.

import { type Batch, writeBatch } from './batchBlock'

export type SqlValue = string | number | null
export type SqlAnswer = { columns: string[]; rows: SqlValue[][] }
export type DatabaseFailure = { message: string; code: string }

export type Query = { sql: string; params: SqlValue[]; types: string }
export type DatabaseCall =
  { kind: 'exec'; content: string[] } | { kind: 'all'; content: Query } | { kind: 'batch'; content: Batch }
export type ReceivedCall = Exclude<DatabaseCall, { kind: 'batch' }> | { kind: 'batch'; content: Uint8Array }

/** A call goes out in pieces of this size, and a shorter one ends it. Chromium takes twice as long over larger ones. */
export const PIECE_BYTES = 16 * 1024

const HEAD_BYTES = 8
const KINDS = ['exec', 'all', 'batch'] as const
const DONE = 10
const FAILED = 11

const encoder = new TextEncoder()
const decoder = new TextDecoder()

/** Frames of one page share their room, since fresh memory costs more than the writing. Each must be sent at once. */
export function createCallWriter() {
  let room = new Uint8Array(1024 * 1024)
  const roomFor = (bytes: number) => {
    if (room.length < bytes) room = new Uint8Array(bytes * 2)
    return room
  }
  return (id: number, call: DatabaseCall): Uint8Array<ArrayBuffer> => {
    const end =
      call.kind === 'batch'
        ? writeBatch(call.content, HEAD_BYTES, roomFor)
        : writeJson(call.content, HEAD_BYTES, roomFor)
    setHead(room, id, KINDS.indexOf(call.kind))
    return room.subarray(0, end)
  }
}

export function kindOfCall(frame: Uint8Array): DatabaseCall['kind'] | undefined {
  return KINDS[frame[4] ?? -1]
}

export function readCall(frame: Uint8Array): { id: number; call: ReceivedCall } {
  const kind = kindOfCall(frame)
  if (!kind) throw new RangeError('There is no such call.')
  const content = kind === 'batch' ? frame.subarray(HEAD_BYTES) : readJson(frame)
  return { id: idOf(frame), call: { kind, content } as ReceivedCall }
}

export function writeAnswer(id: number, answer: SqlAnswer | null): Uint8Array<ArrayBuffer> {
  return answerFrame(id, DONE, answer)
}

export function writeFailure(id: number, failure: DatabaseFailure): Uint8Array<ArrayBuffer> {
  return answerFrame(id, FAILED, failure)
}

export function readAnswer(frame: Uint8Array): { id: number; answer?: SqlAnswer | null; failure?: DatabaseFailure } {
  const content = readJson(frame)
  return frame[4] === DONE
    ? { id: idOf(frame), answer: content as SqlAnswer | null }
    : { id: idOf(frame), failure: content as DatabaseFailure }
}

function answerFrame(id: number, kind: number, content: unknown): Uint8Array<ArrayBuffer> {
  const text = encoder.encode(JSON.stringify(content))
  const frame = new Uint8Array(HEAD_BYTES + text.length)
  frame.set(text, HEAD_BYTES)
  return setHead(frame, id, kind)
}

function writeJson(content: unknown, start: number, roomFor: (bytes: number) => Uint8Array): number {
  const text = JSON.stringify(content)
  return start + encoder.encodeInto(text, roomFor(start + text.length * 3).subarray(start)).written
}

function readJson(frame: Uint8Array): unknown {
  return JSON.parse(decoder.decode(frame.subarray(HEAD_BYTES)))
}

function setHead<T extends Uint8Array>(frame: T, id: number, kind: number): T {
  new DataView(frame.buffer, frame.byteOffset).setUint32(0, id)
  frame[4] = kind
  return frame
}

function idOf(frame: Uint8Array): number {
  return new DataView(frame.buffer, frame.byteOffset).getUint32(0)
}
