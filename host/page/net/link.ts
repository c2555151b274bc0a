// The page's line to the service: calls of native modules, and requests to the outside.

import {
  type AnswerHead,
  bodyFrame,
  type Failure,
  type PageMessage,
  type RequestHead,
  readBodyFrame,
  type ServiceMessage,
} from '../../service/protocol'

export type AnswerListener = {
  onHead(head: AnswerHead): void
  /** Say with `taken` once the bytes are used: the service sends no more than a few megabytes ahead. */
  onBytes(bytes: Uint8Array<ArrayBuffer>): void
  onEnd(): void
  onFailure(failure: Failure): void
}

export type RunningRequest = { taken(bytes: number): void; cancel(): void }

export type Link = {
  call(name: string, args: unknown[]): Promise<unknown>
  request(head: Omit<RequestHead, 'hasBody'>, body: Uint8Array | undefined, listener: AnswerListener): RunningRequest
  /** Hears the events of the service's modules, and keeps the line open for them. Answers what ends it. */
  listen(listener: (event: string, payload: unknown) => void): () => void
}

/**
 * A call fills `onResult` and a request fills `answer`; both need `onFailure`, because a lost line
 * ends either kind.
 */
type Waiting = { onResult?(result: unknown): void; onFailure(failure: Failure): void; answer?: AnswerListener }

const FIRST_RETRY_MS = 500
const LONGEST_RETRY_MS = 15_000

const SERVICE_GONE: Failure = { message: 'ECONNRESET: the television’s service has stopped', code: 'ECONNRESET' }

/** `address` is the service's own, such as "ws://127.0.0.1:8100". */
export function createLink(address: string, token: string, Socket: typeof WebSocket): Link {
  // An entry lives until its result, failure or end arrives, it is cancelled, or the line closes.
  // Calls and requests share one sequence of ids, so an id alone finds the right entry.
  const waiting = new Map<number, Waiting>()
  const listeners = new Set<(event: string, payload: unknown) => void>()
  let lastId = 0
  let socket: WebSocket | undefined
  let retryMs = FIRST_RETRY_MS

  return {
    call(name, args) {
      return new Promise((resolve, reject) => {
        const id = ++lastId
        waiting.set(id, { onResult: resolve, onFailure: failure => reject(asError(failure)) })
        send({ id, call: name, args })
      })
    },
    request(head, body, answer) {
      const id = ++lastId
      waiting.set(id, { onFailure: answer.onFailure, answer })
      send({ id, request: { ...head, hasBody: body !== undefined } }, body)
      return {
        // Once the entry is gone this sends nothing. Without that check, a late `taken` after a
        // lost line would open a new one through `send`.
        taken: bytes => waiting.has(id) && send({ id, taken: bytes }),
        // `delete` answers true only the first time, so a second cancel sends nothing. The
        // listener hears no more, not even a failure.
        cancel: () => waiting.delete(id) && send({ id, cancel: true }),
      }
    },
    listen(listener) {
      listeners.add(listener)
      socket ??= connect()
      return () => listeners.delete(listener)
    },
  }

  function send(message: PageMessage, body?: Uint8Array) {
    socket ??= connect()
    // The write stays bound to this socket. If it closes before it opens, the write never runs,
    // and the close handler fails the waiting entry instead.
    const open = socket
    const write = () => {
      open.send(JSON.stringify(message))
      // Straight after its message, so that no other message comes between the two. An empty array
      // is still a body: `hasBody` is true and a frame goes out.
      if (body) open.send(bodyFrame(message.id, body))
    }
    if (open.readyState === open.CONNECTING) open.addEventListener('open', write, { once: true })
    else write()
  }

  function connect(): WebSocket {
    const fresh = new Socket(`${address}/calls`, ['kavri', token])
    // The default is a Blob, which the synchronous frame reading below could not use.
    fresh.binaryType = 'arraybuffer'
    fresh.addEventListener('message', ({ data }) => {
      if (typeof data === 'string') receive(JSON.parse(data))
      else {
        const { id, bytes } = readBodyFrame(new Uint8Array(data as ArrayBuffer))
        waiting.get(id)?.answer?.onBytes(bytes as Uint8Array<ArrayBuffer>)
      }
    })
    fresh.addEventListener('open', () => {
      retryMs = FIRST_RETRY_MS
    })
    fresh.addEventListener('close', () => {
      // The next call tries anew: the computer may only have slept. Listeners have no next call.
      socket = undefined
      // A call may have opened a socket during the pause; `??=` then keeps that one.
      setTimeout(() => {
        if (listeners.size > 0) socket ??= connect()
      }, retryMs)
      // Doubled after the timer took the old value: 500, 1000, 2000, 4000, 8000, then 15000 ms
      // until a line opens.
      retryMs = Math.min(retryMs * 2, LONGEST_RETRY_MS)
      // Copied and cleared before anyone is told: a failure handler may start a new request at
      // once, and its entry must survive.
      const lost = [...waiting.values()]
      waiting.clear()
      for (const { onFailure } of lost) onFailure(SERVICE_GONE)
    })
    return fresh
  }

  function receive(message: ServiceMessage) {
    if ('event' in message) {
      for (const listener of [...listeners]) listener(message.event, message.payload)
      return
    }
    const entry = waiting.get(message.id)
    if (!entry) return
    // A head leaves the entry in place, since bytes and an end follow. The other answers are
    // final.
    if ('head' in message) return entry.answer?.onHead(message.head)
    waiting.delete(message.id)
    if ('result' in message) entry.onResult?.(message.result)
    else if ('failure' in message) entry.onFailure(message.failure)
    else entry.answer?.onEnd()
  }
}

function asError({ message, code }: Failure): Error {
  return Object.assign(new Error(message), code && { code })
}
