// fetch as the device has it: any server and any header.

import type { AnswerHead } from '../../service/protocol'
import { absolute, bodyOf, type RequestBody } from './body'
import type { Link, RunningRequest } from './link'

/**
 * Response refuses any body with these statuses, even an empty stream, so `responseOf` passes null
 * for them.
 */
const WITHOUT_BODY = [204, 205, 304]

export function createFetch(link: Link, nativeFetch: typeof fetch): typeof fetch {
  return async (input, init) => {
    const given = input instanceof Request ? input : undefined
    const url = absolute(given?.url ?? String(input))
    // What the page holds in memory is nothing that the service could reach.
    if (!/^https?:/i.test(url)) return nativeFetch(input, init)
    const method = (init?.method ?? given?.method ?? 'GET').toUpperCase()
    const headers = [...new Headers(init?.headers ?? given?.headers)]
    const body = init?.body instanceof Blob ? await init.body.arrayBuffer() : init?.body
    // A Request's own body is read only when `init` brings none, because reading uses it up.
    const { bytes, type } = bodyOf((body as RequestBody | null | undefined) ?? (await bodyOfRequest(given)))
    // Headers hands its names out in lower case, so a plain comparison finds the caller's content
    // type.
    if (type && !headers.some(([name]) => name === 'content-type')) headers.push(['content-type', type])
    const signal = init?.signal ?? given?.signal
    // A signal that has already fired sends no second event, so the listener set in `open` would
    // miss an abort that came while the body was read.
    signal?.throwIfAborted()
    return open(link, { method, url, headers }, bytes, signal ?? undefined)
  }
}

async function bodyOfRequest(request: Request | undefined): Promise<ArrayBuffer | undefined> {
  return request?.body ? request.arrayBuffer() : undefined
}

type Head = { method: string; url: string; headers: [string, string][] }

function open(link: Link, head: Head, bytes: Uint8Array | undefined, signal: AbortSignal | undefined) {
  return new Promise<Response>((resolve, reject) => {
    let running: RunningRequest
    let controller: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>
    let unread = 0
    const content = new ReadableStream<Uint8Array<ArrayBuffer>>(
      {
        // Runs inside the constructor, so `controller` is set before the request below can deliver
        // anything.
        start: created => {
          controller = created
        },
        // Called when what arrived has been read: only then may more come.
        pull: () => {
          // Chunks of 300 and 500 bytes that arrived since the last pull are acknowledged together
          // as 800. The first pull may come before any bytes and then reports nothing.
          if (unread > 0) running.taken(unread)
          unread = 0
        },
        cancel: () => running.cancel(),
      },
      { highWaterMark: 1 },
    )
    const abort = () => {
      running.cancel()
      fail(signal?.reason)
    }
    // Serves both phases. Before the head the caller sees the rejection; after it the promise is
    // settled, `reject` does nothing, and the reader gets the error from the stream.
    const fail = (error: unknown) => {
      signal?.removeEventListener('abort', abort)
      controller.error(error)
      reject(error)
    }
    running = link.request(head, bytes, {
      // The promise settles with the head, while the body is still arriving through `content`.
      onHead: answer => resolve(responseOf(answer, head.method, content)),
      onBytes: chunk => {
        unread += chunk.length
        // A view into a larger buffer would surprise readers that take the buffer itself.
        controller.enqueue(chunk.slice())
      },
      onEnd: () => {
        // One signal may serve many requests, so a finished one must not stay attached to it.
        signal?.removeEventListener('abort', abort)
        controller.close()
      },
      onFailure: ({ message, errno }) => {
        // Callers find the system's number under `cause.errno`, as `openStream` does.
        fail(Object.assign(new TypeError('Network request failed'), { cause: { message, errno } }))
      },
    })
    signal?.addEventListener('abort', abort, { once: true })
  })
}

function responseOf(
  { status, statusText, headers, url }: AnswerHead,
  method: string,
  content: ReadableStream,
): Response {
  const hasBody = method !== 'HEAD' && !WITHOUT_BODY.includes(status)
  // Some servers answer with numbers that the constructor refuses.
  const accepted = status >= 200 && status <= 599
  // A status of 999 is built as 500, so `ok` is false, and the properties defined below show 999
  // again.
  const response = new Response(hasBody ? content : null, { status: accepted ? status : 500 })
  for (const [name, value] of headers) {
    try {
      response.headers.append(name, value)
    } catch {
      // A malformed header costs only itself.
    }
  }
  return Object.defineProperties(response, {
    url: { value: url },
    status: { value: status },
    statusText: { value: statusText },
  })
}
