// XMLHttpRequest as the device has it: any server, any header, all of the answer's headers, and the cause of a failure
// in `responseText`.

import { charsetOf, decoderFor } from '../../service/charsets'
import type { AnswerHead } from '../../service/protocol'
import { absolute, bodyOf, type RequestBody } from './body'
import type { Link, RunningRequest } from './link'

/**
 * The list gives both the event type and, at the end, the handler properties on the prototype.
 */
const EVENTS = ['readystatechange', 'loadstart', 'progress', 'load', 'error', 'timeout', 'abort', 'loadend'] as const
type EventName = (typeof EVENTS)[number]
type Handler = ((event: ProgressEvent) => void) | null

export function createHttpRequestClass(link: Link) {
  class HttpRequest extends EventTarget {
    static readonly UNSENT = 0
    static readonly OPENED = 1
    static readonly HEADERS_RECEIVED = 2
    static readonly LOADING = 3
    static readonly DONE = 4
    readonly UNSENT = 0
    readonly OPENED = 1
    readonly HEADERS_RECEIVED = 2
    readonly LOADING = 3
    readonly DONE = 4

    /**
     * `declare` creates no field. A real one would be an own property on each instance and hide
     * the null that the prototype holds.
     */
    declare onreadystatechange: Handler
    declare onloadstart: Handler
    declare onprogress: Handler
    declare onload: Handler
    declare onerror: Handler
    declare ontimeout: Handler
    declare onabort: Handler
    declare onloadend: Handler

    readyState = 0
    responseType: XMLHttpRequestResponseType = ''
    timeout = 0
    withCredentials = false
    /** The system's number for the cause of a failure. */
    errno = 0
    readonly upload = new EventTarget()

    #method = 'GET'
    #url = ''
    #headers: [string, string][] = []
    #head: AnswerHead | undefined
    #chunks: Uint8Array<ArrayBuffer>[] = []
    /**
     * The sum of the lengths in `#chunks`. `#bytes` allocates by it, so the two must change
     * together.
     */
    #received = 0
    #failure = ''
    #text: string | undefined
    #charset: string | undefined
    #running: RunningRequest | undefined
    #timer: ReturnType<typeof setTimeout> | undefined

    /**
     * A request still running is cancelled without an abort event. `timeout` and `responseType`
     * keep their values.
     */
    open(method: string, url: string | URL) {
      this.#drop()
      this.#method = method.toUpperCase()
      this.#url = absolute(url)
      this.#headers = []
      this.#reset()
      this.#enter(1)
    }

    setRequestHeader(name: string, value: string) {
      // `readyState` stays 1 after `send` until the head arrives, so only `#running` tells a sent
      // request from an open one.
      if (this.readyState !== 1 || this.#running)
        throw new DOMException('The request is not open.', 'InvalidStateError')
      this.#headers.push([name, String(value)])
    }

    overrideMimeType(type: string) {
      this.#charset = charsetOf(type)
    }

    send(body?: RequestBody | null) {
      if (this.readyState !== 1 || this.#running)
        throw new DOMException('The request is not open.', 'InvalidStateError')
      // GET and HEAD send no body, and so gain no content type from one either.
      const { bytes, type } = bodyOf(this.#method === 'GET' || this.#method === 'HEAD' ? null : body)
      if (type && !this.#headers.some(([name]) => name.toLowerCase() === 'content-type')) {
        this.#headers.push(['Content-Type', type])
      }
      const head = { method: this.#method, url: this.#url, headers: this.#headers }
      const running = link.request(head, bytes, {
        onHead: answer => {
          this.#head = answer
          this.#enter(2)
        },
        onBytes: chunk => {
          this.#chunks.push(chunk)
          this.#received += chunk.length
          // The decoded text covers only the earlier chunks, so the next read of `responseText`
          // must decode anew.
          this.#text = undefined
          // All chunks are kept here until the end, so each is acknowledged at once and not when
          // somebody reads it. `running` must be assigned by then, so the link may not call this
          // before `request` returns.
          running.taken(chunk.length)
          this.#enter(3)
          this.#emit('progress')
        },
        onEnd: () => {
          // Cleared before the listeners run, so that an `open` or `abort` from one of them finds
          // nothing to cancel.
          this.#running = undefined
          this.#finish('load')
        },
        onFailure: ({ message, errno = 0 }) => {
          this.errno = errno
          this.#fail('error', message)
        },
      })
      this.#running = running
      // Read once, at sending. The time covers the whole answer and does not start over when bytes
      // arrive.
      if (this.timeout > 0) this.#timer = setTimeout(() => this.#fail('timeout', 'ETIMEDOUT'), this.timeout)
      this.#emit('loadstart')
    }

    abort() {
      if (!this.#running) {
        // After the end there is nothing to cancel: the state goes back to 0 without an event, and
        // the answer stays readable.
        if (this.readyState === 4) this.readyState = 0
        return
      }
      this.#fail('abort', '')
      // Listeners have seen state 4 with `abort` and `loadend` by now; this last change is not
      // announced.
      this.readyState = 0
    }

    get status() {
      return this.#head?.status ?? 0
    }
    get statusText() {
      return this.#head?.statusText ?? ''
    }
    get responseURL() {
      return this.#head?.url ?? ''
    }

    getResponseHeader(name: string): string | null {
      const wanted = name.toLowerCase()
      const values = (this.#head?.headers ?? []).filter(([other]) => other.toLowerCase() === wanted)
      return values.length > 0 ? values.map(([, value]) => value).join(', ') : null
    }

    getAllResponseHeaders(): string {
      return (this.#head?.headers ?? []).map(([name, value]) => `${name.toLowerCase()}: ${value}\r\n`).join('')
    }

    get responseText(): string {
      if (this.responseType !== '' && this.responseType !== 'text') {
        throw new DOMException('The answer was not asked for as text.', 'InvalidStateError')
      }
      if (this.#failure) return this.#failure
      // A charset from `overrideMimeType` wins over the one in the header. The text is kept until
      // more bytes arrive, and may be read while the answer is still loading.
      this.#text ??= decoderFor(this.#charset ?? charsetOf(this.getResponseHeader('content-type'))).decode(
        this.#bytes(),
      )
      return this.#text
    }

    get response(): unknown {
      if (this.responseType === '' || this.responseType === 'text') return this.responseText
      // Unlike text, these forms exist only once the answer is complete; a failed or aborted
      // request gives null.
      if (this.readyState !== 4 || this.#failure || !this.#head) return null
      // Handing out the buffer is right only because `#bytes` returns an array that fills its
      // buffer entirely.
      if (this.responseType === 'arraybuffer') return this.#bytes().buffer
      if (this.responseType === 'blob') {
        return new Blob(this.#chunks, { type: this.getResponseHeader('content-type') ?? '' })
      }
      try {
        // JSON is read as UTF-8, whatever charset the answer names, and malformed JSON gives null.
        return JSON.parse(new TextDecoder().decode(this.#bytes()))
      } catch {
        return null
      }
    }

    get responseXML() {
      return null
    }

    #bytes(): Uint8Array<ArrayBuffer> {
      const [only] = this.#chunks
      // A single chunk of 100 bytes is returned as it is if its buffer also has 100. As a view
      // into 4096 it is copied, or `response` would expose the other bytes.
      if (only && this.#chunks.length === 1 && only.byteOffset === 0 && only.length === only.buffer.byteLength)
        return only
      // Chunks of 100, 50 and 25 bytes land at 0, 100 and 150 of 175. No chunks give an empty
      // array.
      const all = new Uint8Array(this.#received)
      let at = 0
      for (const chunk of this.#chunks) {
        all.set(chunk, at)
        at += chunk.length
      }
      // The joined array replaces its parts, so the next call returns it directly, and later
      // chunks still follow in order.
      this.#chunks = [all]
      return all
    }

    /**
     * The order matters: `#reset` empties `#failure`, so the cause is set after it, and before
     * listeners run. They see status 0 and no bytes, and after a timeout the text `ETIMEDOUT`.
     */
    #fail(event: 'error' | 'timeout' | 'abort', cause: string) {
      this.#drop()
      this.#reset()
      this.#failure = cause
      this.#finish(event)
    }

    #finish(event: EventName) {
      clearTimeout(this.#timer)
      this.#enter(4)
      // A listener may have opened the request anew.
      if (this.readyState !== 4) return
      this.#emit(event)
      // Checked again, since a listener of the event before may also have called `open`; `loadend`
      // would then fall into the new request.
      if (this.readyState === 4) this.#emit('loadend')
    }

    #drop() {
      clearTimeout(this.#timer)
      this.#running?.cancel()
      this.#running = undefined
    }

    #reset() {
      this.#head = undefined
      this.#chunks = []
      this.#received = 0
      this.#failure = ''
      this.#text = undefined
    }

    #enter(state: number) {
      this.readyState = state
      this.#emit('readystatechange')
    }

    #emit(name: EventName) {
      // Without a content length the total is 0 and the progress not computable.
      const declared = Number(this.getResponseHeader('content-length') ?? 0)
      const event = new ProgressEvent(name, {
        lengthComputable: declared > 0,
        loaded: this.#received,
        total: declared,
      })
      ;(this as unknown as Record<string, Handler>)[`on${name}`]?.call(this, event)
      this.dispatchEvent(event)
    }
  }

  // Writable, because assigning a handler to an instance would throw in strict code if the
  // inherited property were read-only.
  for (const name of EVENTS) Object.defineProperty(HttpRequest.prototype, `on${name}`, { value: null, writable: true })
  return HttpRequest
}
