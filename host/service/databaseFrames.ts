// The database's own way between page, service and thread. A catalogue load sends hundreds of thousands of rows, so a
// batch travels as one block of bytes that the service hands to the thread unread. Both sides import this file.

export type SqlValue = string | number | null
export type SqlAnswer = { columns: string[]; rows: SqlValue[][] }
export type DatabaseFailure = { message: string; code: string }

export type DatabaseCall =
  | { kind: 'exec'; statements: string[] }
  | { kind: 'all'; sql: string; params: SqlValue[]; types: string }
  | { kind: 'batch'; sqls: string[]; sqlIndex: number[]; paramLists: SqlValue[][]; typeStrings: string[] }

/** Every frame begins with the number of its call and one byte that says what follows. */
const HEAD_BYTES = 5
const KINDS = ['exec', 'all', 'batch'] as const
const DONE = 0
const FAILED = 1

const encoder = new TextEncoder()
const decoder = new TextDecoder()

export function encodeCall(id: number, { kind, ...call }: DatabaseCall): Uint8Array<ArrayBuffer> {
  return frameOf(id, KINDS.indexOf(kind), call)
}

export function kindOfCall(frame: Uint8Array): DatabaseCall['kind'] | undefined {
  return KINDS[frame[4] ?? -1]
}

export function decodeCall(frame: Uint8Array): { id: number; call: DatabaseCall } {
  return { id: idOf(frame), call: { kind: kindOfCall(frame), ...(contentOf(frame) as object) } as DatabaseCall }
}

export function encodeAnswer(id: number, answer: SqlAnswer | null): Uint8Array<ArrayBuffer> {
  return frameOf(id, DONE, answer)
}

export function encodeFailure(id: number, failure: DatabaseFailure): Uint8Array<ArrayBuffer> {
  return frameOf(id, FAILED, failure)
}

export function decodeAnswer(frame: Uint8Array): { id: number; answer?: SqlAnswer | null; failure?: DatabaseFailure } {
  const content = contentOf(frame)
  return frame[4] === DONE
    ? { id: idOf(frame), answer: content as SqlAnswer | null }
    : { id: idOf(frame), failure: content as DatabaseFailure }
}

function frameOf(id: number, kind: number, content: unknown): Uint8Array<ArrayBuffer> {
  const bytes = encoder.encode(JSON.stringify(content))
  const frame = new Uint8Array(HEAD_BYTES + bytes.length)
  new DataView(frame.buffer).setUint32(0, id)
  frame[4] = kind
  frame.set(bytes, HEAD_BYTES)
  return frame
}

function idOf(frame: Uint8Array): number {
  return new DataView(frame.buffer, frame.byteOffset).getUint32(0)
}

function contentOf(frame: Uint8Array): unknown {
  return JSON.parse(decoder.decode(frame.subarray(HEAD_BYTES)))
}
