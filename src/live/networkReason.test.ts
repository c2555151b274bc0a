/*
 * Pins down which reason the text of a network error gives, and when the body of a gateway error
 * may give one.
 */
import { expect, test } from 'vitest'
import { gatewayReason, networkReason } from './networkReason'

// Words inside host names do not count, nor does 'timeouts' pass for 'timeout'. Where a text fits
// two reasons, as in the last SSL row, the timeout wins.
test.each([
  ['Request timed out.', 'timeout'],
  ['Request failed.', undefined],
  ['Unable to resolve host "timeout.example": No address associated with hostname', 'not-found'],
  ['Failed to connect to /certificate.example:80', 'refused'],
  ['Hostname timeout.example not verified', 'tls'],
  ['getaddrinfo ENOTFOUND tls.example', 'not-found'],
  ['javax.net.ssl.SSLHandshakeException: handshake', 'tls'],
  ['a self signed one', 'tls'],
  ['timeouts', undefined],
  ['SSL handshake timed out, certificate unknown', 'timeout'],
  ['', undefined],
])('%s: %s', (text, reason) => {
  expect(networkReason(text)).toBe(reason)
})

// Markup or length rules a body out. The long one has 208 characters, and its final full stop
// keeps trimming from shortening it.
test.each([
  { what: 'one plain line', body: ' upstream: connection refused\n', reason: 'refused' },
  { what: 'a page', body: '<h1>Gateway timeout</h1>', reason: undefined },
  { what: 'a long text', body: `timeout${' '.repeat(200)}.`, reason: undefined },
])('gateway: $what', ({ body, reason }) => {
  expect(gatewayReason(body)).toBe(reason)
})
