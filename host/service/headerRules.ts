// Which headers of a request may go on to another origin. Used by the service for redirects and by the page for the
// pieces of a stream.

import type { Pair } from './protocol'

// What a stream needs wherever its pieces lie. All else may be a login or the device's secret.
const FOR_ANYONE = ['user-agent', 'referer', 'origin', 'range', 'accept', 'accept-language', 'accept-encoding']

export function headersFor(headers: Pair[], meantFor: string, address: string): Pair[] {
  if (new URL(meantFor).origin === new URL(address).origin) return headers
  return headers.filter(([name]) => FOR_ANYONE.includes(name.toLowerCase()))
}
