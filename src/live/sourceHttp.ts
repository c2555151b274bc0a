// The way to a provider's server. Every failure on it becomes the one network error that viewers are told about.

import type { BodyReader, SourceHttp } from '../platform/ports/sourceHttp'
import { diskFull } from './diskFull'
import { networkReason } from './networkReason'
import { SourceError } from './records'

export type SourceRequests = {
  request(url: string): Promise<{ status: number; body: string }>
  /** `take` reads the body, which is released when it is done or fails. */
  requestLarge<T>(url: string, take: (status: number, reader: BodyReader) => Promise<T>): Promise<T>
}

export function createSourceRequests(http: SourceHttp): SourceRequests {
  const request = async (url: string) => {
    const { status, body } = await http.get(url).catch(failAsUnreachable)
    return { status, body: withoutMark(body) }
  }
  return {
    request,
    async requestLarge(url, take) {
      const { status, reader } = http.stream
        ? await http.stream(url).catch(failAsUnreachable)
        : await request(url).then(answer => ({ status: answer.status, reader: wholeBody(answer.body) }))
      try {
        return await take(status, providerBody(reader))
      } finally {
        try {
          await reader.close()
        } catch {
          // What is left of a download costs only disk; the answer is whole all the same.
        }
      }
    },
  }
}

export function isSuccess(status: number): boolean {
  return status >= 200 && status < 300
}

export function unreachable(reason?: ReturnType<typeof networkReason>): SourceError {
  return new SourceError(
    'network',
    'This server could not be reached. Check the address, http or https, and the port.',
    reason,
  )
}

function failAsUnreachable(cause: unknown): never {
  if (cause instanceof SourceError) throw cause
  throw diskFull(cause) ?? unreachable(networkReason(failureText(cause)))
}

function failureText(cause: unknown): string {
  return cause instanceof Error ? cause.message : String(cause)
}

function wholeBody(body: string): BodyReader {
  let taken = false
  return {
    size: body.length,
    get read() {
      return taken ? body.length : 0
    },
    inCharacters: true,
    async next() {
      if (taken) return null
      taken = true
      return body
    },
    close() {},
  }
}

/** Panels whose scripts were saved with a byte order mark send it before each answer, and JSON knows none. */
const withoutMark = (text: string) => (text.startsWith('\uFEFF') ? text.slice(1) : text)

function providerBody(reader: BodyReader): BodyReader {
  let hasBegun = false
  return {
    get size() {
      return reader.size
    },
    get read() {
      return reader.read
    },
    inCharacters: reader.inCharacters,
    async next() {
      const piece = await reader.next().catch(cause => {
        throw cause instanceof SourceError ? cause : unreachable()
      })
      if (hasBegun || !piece) return piece
      hasBegun = true
      return withoutMark(piece)
    },
    close: () => reader.close(),
  }
}
