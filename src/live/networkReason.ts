// Players, platforms and gateways each word a broken connection differently; viewers need to hear which of four it was.

import type { NetworkReason } from './records'

export function networkReason(text?: string | null): NetworkReason | undefined {
  if (!text) return undefined
  const words = withoutAddresses(text)
  return REASONS.find(([, phrases]) => phrases.test(words))?.[0]
}

/** The reason in a gateway's error answer. Only a short plain line says one; a page would match by accident. */
export function gatewayReason(body: string): NetworkReason | undefined {
  const line = body.trim()
  return line.length > 200 || line.includes('<') || line.includes('\n') ? undefined : networkReason(line)
}

// The first that matches counts: a handshake that timed out is a time-out.
const REASONS: [NetworkReason, RegExp][] = [
  ['timeout', /timed out|\btimeout\b|SocketTimeoutException|ETIMEDOUT|ERR_CONNECTION_TIMED_OUT|ERR_TIMED_OUT/i],
  [
    'tls',
    /\bSSL\w*Exception\b|\bSSL error\b|\bTLS\b|certificate|trust anchor|not verified|ERR_CERT_|ERR_SSL_|self[- ]signed/i,
  ],
  [
    'not-found',
    /unable to resolve host|UnknownHostException|hostname could not be found|ERR_NAME_NOT_RESOLVED|ENOTFOUND/i,
  ],
  ['refused', /connection refused|failed to connect|could not connect to|ECONNREFUSED|ERR_CONNECTION_REFUSED/i],
]

/** A host may be called timeout.example; its name must not decide. */
function withoutAddresses(text: string): string {
  return text
    .replace(/"[^"]*"/g, '""')
    .replace(/\bconnect to \S+/gi, 'connect to')
    .replace(/Hostname \S+ not verified/gi, 'Hostname not verified')
    .replace(/(ENOTFOUND|ECONNREFUSED|ETIMEDOUT) \S+/g, '$1')
}
