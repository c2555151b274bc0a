// Gives the app the network as the device has it. A browser alone would refuse most of what it asks for: headers such as
// User-Agent, and every server that does not name our page.

import { createFetch } from './fetch'
import { createHttpRequestClass } from './httpRequest'
import { serviceToken } from './key'
import { createLink } from './link'
import { createSocketClass } from './socket'

export { serviceToken }
export const serviceSocketAddress = location.origin.replace(/^http/, 'ws')

export const NativeWebSocket = globalThis.WebSocket
export const link = createLink(serviceSocketAddress, serviceToken, NativeWebSocket)

/** Call before the app's own modules load. */
export function installNetwork() {
  globalThis.fetch = createFetch(link, globalThis.fetch.bind(globalThis))
  globalThis.XMLHttpRequest = createHttpRequestClass(link) as unknown as typeof XMLHttpRequest
  globalThis.WebSocket = createSocketClass(serviceSocketAddress, serviceToken, NativeWebSocket)
}
