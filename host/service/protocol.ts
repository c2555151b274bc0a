// What the page and the service say to each other. Both sides import this file, so it uses neither Node nor the browser.
//
// Calls and requests share one socket. Texts are JSON; binary frames carry the bytes of a request's or an answer's body
// behind the number of the request they belong to. Requests go this way, and not over HTTP, because a browser opens only
// six connections to one host: four running streams and a few slow pictures would leave none for the app.

export type Pair = [name: string, value: string]

export type RequestHead = { method: string; url: string; headers: Pair[]; hasBody: boolean }
export type AnswerHead = { status: number; statusText: string; headers: Pair[]; url: string }
/** `message` holds the cause's own words; `errno` is the system's number for it, where it has one. */
export type Failure = { message: string; code?: string; errno?: number }

export type PageMessage =
  | { id: number; call: string; args: unknown[] }
  | { id: number; request: RequestHead }
  /** The page has used this many bytes of the answer's body. */
  | { id: number; taken: number }
  | { id: number; cancel: true }

export type ServiceMessage =
  | { id: number; result: unknown }
  | { id: number; failure: Failure }
  | { id: number; head: AnswerHead }
  | { id: number; end: true }
  /** An event of a native module, as its listeners in the app get it. */
  | { event: string; payload: unknown }

/** Bytes of one answer that may be on their way to the page; the source is read no faster than the page takes them. */
export const BODY_WINDOW_BYTES = 4 * 1024 * 1024

export const ID_BYTES = 4

export function bodyFrame(id: number, bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const frame = new Uint8Array(ID_BYTES + bytes.length)
  new DataView(frame.buffer).setUint32(0, id)
  frame.set(bytes, ID_BYTES)
  return frame
}

export function readBodyFrame(frame: Uint8Array): { id: number; bytes: Uint8Array } {
  const id = new DataView(frame.buffer, frame.byteOffset).getUint32(0)
  return { id, bytes: frame.subarray(ID_BYTES) }
}
