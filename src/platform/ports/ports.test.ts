import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type KavriNativeModules, nativeModules } from '../native'
import { createNativeFileStore } from './fileStore'
import { createMediaHttp } from './mediaHttp'
import { createNativeSecretStore, nativeRandomHex } from './secretStore'
import { createSourceHttp } from './sourceHttp'

/** The platform's request, answered by hand. */
class HandRequest {
  /**
   * The ports create their requests internally, so the constructor leaves the newest one here for
   * the test to reach.
   */
  static last: HandRequest
  onload = () => {}
  onerror = () => {}
  onabort = () => {}
  onprogress = () => {}
  status = 0
  responseText = ''
  headers: string[] = []
  /**
   * A starting value other than undefined shows the difference between a request sent without a
   * body and one never sent.
   */
  sent: unknown = 'nothing'
  constructor() {
    HandRequest.last = this
  }
  open() {}
  setRequestHeader(name: string, value: string) {
    this.headers.push(`${name}: ${value}`)
  }
  send(body: unknown) {
    this.sent = body
  }
  abort() {
    this.onabort()
  }
  /**
   * Status and text are set before `onload`, because the handler reads them from the request.
   */
  answer(status: number, text: string) {
    Object.assign(this, { status, responseText: text })
    this.onload()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', HandRequest)
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  delete nativeModules.FileCacheModule
})

const linkFiles = (files: object) => {
  nativeModules.FileCacheModule = files as KavriNativeModules['FileCacheModule']
}

test('a host without its stores is told at once, and random bytes are refused later', async () => {
  expect(() => createNativeSecretStore('list')).toThrow('SecretStoreModule is not linked')
  expect(() => createNativeFileStore()).toThrow('FileCacheModule is not linked')
  await expect(nativeRandomHex()).rejects.toThrow('SecretStoreModule is not linked')
})

test('a file store offers what its host offers, and a missing file is null', async () => {
  // The host answers undefined for a missing file and has no `removeKey`, so the store must give
  // null and lack `remove`.
  linkFiles({ read: async () => undefined, appendKey: async () => {} })
  const store = createNativeFileStore()
  expect(await store.read('guide')).toBeNull()
  expect([typeof store.append, typeof store.remove]).toEqual(['function', 'undefined'])
})

test('a source request ends after 30 s without data, however long it ran', async () => {
  const answer = createSourceHttp().get('http://provider.example/list')
  // The request is rejected while the timers advance, before the expectation below listens. This
  // handler keeps that from being reported as an unhandled rejection.
  answer.catch(() => {})
  // Ten waits of 29 s make 290 s in all, but data arrives after each one, so the limit of 30 s
  // starts anew.
  for (let at = 0; at < 10; at++) {
    vi.advanceTimersByTime(29_000)
    HandRequest.last.onprogress()
  }
  vi.advanceTimersByTime(30_000)
  await expect(answer).rejects.toThrow('Request timed out.')
})

test.each([
  { words: 'connect ECONNREFUSED', shown: 'connect ECONNREFUSED' },
  { words: '', shown: 'Request failed.' },
])('a failed source request tells "$shown"', async ({ words, shown }) => {
  const answer = createSourceHttp().get('http://provider.example/list')
  // The text of a failed request carries the reason. When it is empty, a general sentence takes
  // its place.
  HandRequest.last.responseText = words
  HandRequest.last.onerror()
  await expect(answer).rejects.toThrow(shown)
})

test('a download is read piece by piece, and removed once', async () => {
  const texts = ['<tv>', '', '</tv>']
  const remove = vi.fn(async () => {})
  // Offsets 0, 10 and 20 give the three texts. Offset 30 gives an empty text with a negative
  // `next`, which marks the end.
  const readPiece = vi.fn(async (_id: string, offset: number) => ({
    text: texts[offset / 10] ?? '',
    next: offset === 30 ? -1 : offset + 10,
  }))
  linkFiles({ download: async () => ({ status: 200, id: 'd1', size: 34 }), readPiece, remove })
  const answer = await createSourceHttp().stream?.('http://provider.example/guide')
  const seen = []
  for (let at = 0; at < 5; at++) seen.push(await answer?.reader.next(), answer?.reader.read)
  // Pairs of text and position after each read. The empty piece in the middle is not the end: only
  // the negative `next` gives null, and the position then becomes the full size of 34. Reading on
  // after the end repeats that.
  expect(seen).toEqual(['<tv>', 10, '', 20, '</tv>', 30, null, 34, null, 34])
  // Reading starts at offset 0 in pieces of up to 1,048,576 bytes, and a download that names no
  // charset passes null.
  expect(readPiece).toHaveBeenCalledWith('d1', 0, 1_048_576, null)
  await answer?.reader.close()
  await answer?.reader.close()
  expect(remove).toHaveBeenCalledTimes(1)
})

test('a media request sends plain headers and text only, and answers for every status', async () => {
  const http = createMediaHttp()
  const sent = http('http://home/', { method: 'POST', headers: { 'X-Token': 'a' }, body: '{}' })
  expect([HandRequest.last.headers, HandRequest.last.sent]).toEqual([['X-Token: a'], '{}'])
  HandRequest.last.answer(404, 'gone')
  const answer = await sent
  expect([answer.status, answer.ok, await answer.text()]).toEqual([404, false, 'gone'])
  // The body `gone` isn't JSON, and parsing is put off until `json()` is called, so the answer
  // itself still arrives.
  await expect(answer.json()).rejects.toThrow()

  // A `Headers` object and a list of pairs don't hold their pairs as plain properties, so nothing
  // of them is sent. A body that isn't text is dropped too.
  for (const headers of [new Headers({ a: 'b' }), [['a', 'b']]]) {
    void http('http://home/', { headers: headers as never, body: new Uint8Array(3) as never })
    expect([HandRequest.last.headers, HandRequest.last.sent]).toEqual([[], undefined])
  }
})

test('a media request stops with its signal', async () => {
  const stop = new AbortController()
  const running = createMediaHttp()('http://home/', { signal: stop.signal })
  // Held on to, so that the end of the test can tell whether another request was created.
  const request = HandRequest.last
  stop.abort()
  await expect(running).rejects.toMatchObject({ name: 'AbortError', message: 'Aborted' })
  await expect(createMediaHttp()('http://home/', { signal: stop.signal })).rejects.toMatchObject({ name: 'AbortError' })
  // A signal that has already stopped rejects before any request is created, so the last one is
  // still the first.
  expect(HandRequest.last).toBe(request)
})
