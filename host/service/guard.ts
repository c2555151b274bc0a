// Who may talk to the service. It can reach and write whatever its user can, and any page that the user has open can
// send requests to this machine, so three things must hold: the address asked for, where the asker comes from, and the
// token that only our own page was given.

import { timingSafeEqual } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'

export type Caller = { headers: IncomingHttpHeaders; token: string | undefined }

/** Whether a request was addressed to this service by its own name. A foreign name that was pointed at this machine
 *  would let its page count as ours. */
export function isOurHost(headers: IncomingHttpHeaders, port: number): boolean {
  return headers.host === `127.0.0.1:${port}` || headers.host === `localhost:${port}`
}

/** Whether the caller is our own page: right host, right origin and the token of this start. */
export function isOurPage({ headers, token }: Caller, port: number, expectedToken: string): boolean {
  if (!isOurHost(headers, port)) return false
  // Browsers name the origin wherever a foreign page could do harm; media elements of our own page send none.
  if (headers.origin !== undefined && headers.origin !== `http://${headers.host}`) return false
  const site = headers['sec-fetch-site']
  if (site !== undefined && site !== 'same-origin') return false
  return token !== undefined && sameText(token, expectedToken)
}

function sameText(a: string, b: string): boolean {
  const left = Buffer.from(a)
  const right = Buffer.from(b)
  return left.length === right.length && timingSafeEqual(left, right)
}
