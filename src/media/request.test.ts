/*
 * Drives the request layer with a scripted http function and fake timers, so that retries and the
 * time limit play out at once. Each row queues the answers that http gives in turn, makes one
 * read, and compares its result or its error as well as the number of requests. A separate test
 * holds the form encoding of query values against what URLSearchParams makes of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MediaHttp, MediaRequest } from '../platform/ports/mediaHttp'
import { formQuery } from './formQuery'
import { createMediaRequests } from './request'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const dropped = () => Promise.reject(new TypeError('Network request failed'))
/**
 * Settles only by the abort signal, so the request's own time limit has to end it.
 */
const silent = (_: string, { signal }: MediaRequest = {}) =>
  new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(new Error('Aborted'))))
const answering =
  (status: number, text = '{}') =>
  async () => ({
    status,
    ok: status < 300,
    text: async () => text,
    json: async () => JSON.parse(text),
  })

test.each([
  { when: 'a GET dropped once', answers: [dropped, answering(200)], asked: 2, result: {} },
  { when: 'a GET dropped twice', answers: [dropped, dropped], asked: 2, result: { network: 'dropped' } },
  { when: 'a dropped POST', answers: [dropped], method: 'POST', asked: 1, result: { network: 'dropped' } },
  { when: 'a silent server', answers: [silent], asked: 1, result: { network: 'timeout' } },
  { when: 'a refused login', answers: [answering(403)], asked: 1, result: { code: 'provider-auth-required' } },
  { when: 'a missing title', answers: [answering(404)], asked: 1, result: { kind: 'gone' } },
  { when: 'a broken server', answers: [answering(503)], asked: 1, result: { code: 'server-unavailable', status: 503 } },
  { when: 'a web page', answers: [answering(200, '<p>')], asked: 1, result: { code: 'invalid-provider-response' } },
] as const)('$when', async ({ answers, asked, result, ...call }) => {
  const http = vi.fn<MediaHttp>()
  for (const answer of answers) http.mockImplementationOnce(answer)
  // The pause before a retry is replaced by one that resolves at once and needs no timer.
  const requests = createMediaRequests(http, async () => {})
  // The catch is attached before the clock moves, so a rejection is handled in time and errors can
  // be matched like answers.
  const answer = requests.read('http://den/', { headers: {}, ...call }).catch(error => error)
  // Exactly the default limit: a silent server is aborted at this very millisecond.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await answer).toMatchObject(result)
  expect(http).toHaveBeenCalledTimes(asked)
})

test('values are encoded as a form does, in their order', () => {
  // The undefined value is left out, key and all, and the number 5 is written as text.
  const values = { url: "/a b/(c)'!~*é", 'updatedAt>>': 5, none: undefined }
  expect(formQuery(values)).toBe('url=%2Fa+b%2F%28c%29%27%21%7E*%C3%A9&updatedAt%3E%3E=5')
  expect(formQuery(values)).toBe(new URLSearchParams({ url: values.url, 'updatedAt>>': '5' }).toString())
})
