import * as Sentry from '@sentry/browser'
import { afterEach, expect, test } from 'vitest'
import { type CrashReportClient, failureReport } from './crashReports'
import { createSentryClient, sentryOptions } from './sentry'
import { createTelemetry } from './telemetry'

test.each([
  {
    why: 'a code groups by itself',
    report: failureReport('channel-item', undefined, { code: 'ended-early', step: 'ended', listed: null }),
    error: 'HandledFailure: channel-item: ended-early',
    fingerprint: ['failure', 'channel-item', 'ended-early'],
    tags: { failure: 'channel-item', 'failure.code': 'ended-early', 'failure.step': 'ended' },
    context: { kind: 'channel-item', code: 'ended-early', step: 'ended', listed: null },
  },
  {
    why: 'an error groups by its stack',
    report: failureReport('guide', new TypeError('x')),
    error: 'TypeError: x',
    fingerprint: ['{{ default }}'],
  },
  {
    why: 'a text is the message',
    report: failureReport('guide', 'no guide'),
    error: 'HandledFailure: no guide',
    fingerprint: ['failure', 'guide', 'HandledFailure'],
  },
  {
    why: 'nothing is known',
    report: failureReport('guide', ''),
    error: 'HandledFailure: guide: failed',
    fingerprint: ['failure', 'guide', 'HandledFailure'],
  },
])('a report where $why', ({ why: _, report, error, ...rest }) => {
  expect(String(report.error)).toBe(error)
  expect(report).toMatchObject(rest)
})

const Root = () => null

test('a client that fails never reaches the caller', () => {
  const broken = new Proxy(
    {},
    {
      get: () => () => {
        throw new Error('no client')
      },
    },
  ) as CrashReportClient
  const telemetry = createTelemetry(broken)
  telemetry.init()
  telemetry.failure('guide', null)
  telemetry.note('Guide read')
  telemetry.state('memory', {})
  expect(telemetry.wrap(Root)).toBe(Root)
})

afterEach(() => Sentry.close())

test('what leaves the TV is scrubbed whole, and still a report', async () => {
  const sent: string[] = []
  const transport = () =>
    Sentry.createTransport({ recordDroppedEvent() {} }, async request => {
      sent.push(String(request.body))
      return { statusCode: 200 }
    })
  const options = sentryOptions('https://key@reports.example/1', 'store')
  Sentry.init({ ...(options as Sentry.BrowserOptions), transport })
  const telemetry = createTelemetry(createSentryClient('', 'store'))

  const address = 'http://joe:hunter2@192.168.1.20:8080/live/joe/hunter2/7.ts?token=t0ken'
  telemetry.state('memory', { live: 3, 'http.query': 't0ken' })
  telemetry.note(`Playing ${address}`, { source: address })
  Sentry.addBreadcrumb({ category: 'touch', message: 'hunter2' })
  telemetry.failure('source-load', new Error(`No answer from ${address}`), { code: 'error', source: address })
  await Sentry.flush()

  const all = sent.join('\n')
  expect(all).not.toMatch(/joe|hunter2|t0ken|192\.168/)
  const event = sent.flatMap(envelope => envelope.split('\n')).find(line => line.includes('"exception"')) ?? '{}'
  expect(JSON.parse(event)).toMatchObject({
    environment: 'production',
    fingerprint: ['failure', 'source-load', 'error'],
    exception: { values: [{ type: 'Error', value: 'No answer from http://[ip]:8080/[redacted]' }] },
    contexts: { failure: { kind: 'source-load', source: 'http://[ip]:8080/[redacted]' }, memory: { live: 3 } },
    breadcrumbs: [{ category: 'kavri', message: 'Playing http://[ip]:8080/[redacted]' }],
  })
})
