// One page's socket: its calls of the native modules, and its requests to the outside.

import type { WebSocket } from 'ws'
import { asFailure, type OpenRequest } from './outgoing'
import {
  BODY_WINDOW_BYTES,
  bodyFrame,
  type PageMessage,
  type RequestHead,
  readBodyFrame,
  type ServiceMessage,
} from './protocol'

/** The modules' functions by name, such as "SecretStoreModule.read". Only what stands in here can be called. */
export type Calls = ReadonlyMap<string, (...args: never[]) => Promise<unknown>>

/** The page at the other end. What a module does for it alone ends with it. */
export type Page = { gone: AbortSignal; emit(event: string, payload: unknown): void }

type Running = { stop: AbortController; taken(bytes: number): void }

export function serveCalls(socket: WebSocket, callsFor: (page: Page) => Calls, open: OpenRequest) {
  const gone = new AbortController()
  const running = new Map<number, Running>()
  // A request's body arrives right behind its head.
  const awaitingBody = new Map<number, RequestHead>()
  const send = (message: ServiceMessage) => socket.send(JSON.stringify(message))
  const fail = (id: number, error: unknown) => send({ id, failure: asFailure(error) })

  const calls = callsFor({ gone: gone.signal, emit: (event, payload) => send({ event, payload }) })

  socket.on('message', (data: Buffer, isBinary) => {
    try {
      receive(data, isBinary)
    } catch {
      // What cannot be read may have asked for anything: only a fresh start brings both sides together again.
      socket.terminate()
    }
  })
  socket.on('close', () => {
    gone.abort()
    for (const { stop } of running.values()) stop.abort()
  })

  function receive(data: Buffer, isBinary: boolean) {
    if (isBinary) {
      const { id, bytes } = readBodyFrame(data)
      const head = awaitingBody.get(id)
      awaitingBody.delete(id)
      if (head) void answerRequest(id, head, bytes)
      return
    }
    const message = JSON.parse(data.toString()) as PageMessage
    const { id } = message
    if ('call' in message) {
      const call = calls.get(message.call)
      if (!call) return fail(id, new Error('There is no such call.'))
      call(...(message.args as never[])).then(
        result => send({ id, result: result ?? null }),
        error => fail(id, error),
      )
    } else if ('request' in message) {
      if (message.request.hasBody) awaitingBody.set(id, message.request)
      else void answerRequest(id, message.request)
    } else if ('taken' in message) running.get(id)?.taken(message.taken)
    else {
      awaitingBody.delete(id)
      running.get(id)?.stop.abort()
    }
  }

  async function answerRequest(id: number, { method, url, headers }: RequestHead, body?: Uint8Array) {
    const stop = new AbortController()
    let onItsWay = 0
    let goOn = () => {}
    const taken = (bytes: number) => {
      onItsWay -= bytes
      if (onItsWay < BODY_WINDOW_BYTES) goOn()
    }
    stop.signal.addEventListener('abort', () => goOn())
    running.set(id, { stop, taken })
    try {
      const request = { method, url, headers, signal: stop.signal, decompress: true }
      const { body: content, ...head } = await open(body ? { ...request, body } : request)
      send({ id, head })
      for await (const chunk of content as AsyncIterable<Buffer>) {
        socket.send(bodyFrame(id, chunk))
        onItsWay += chunk.length
        if (onItsWay < BODY_WINDOW_BYTES) continue
        await new Promise<void>(resolve => {
          goOn = resolve
        })
      }
      send({ id, end: true })
    } catch (error) {
      // An answer that breaks off ends here too: half a text must not pass for the whole.
      if (!stop.signal.aborted) fail(id, error)
    } finally {
      running.delete(id)
    }
  }
}
