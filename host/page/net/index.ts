// Gives the app the network as the device has it. A browser alone would refuse most of what it asks for: headers such as
// User-Agent, and every server that does not name our page.

import { createFetch } from './fetch'
import { createHttpRequestClass } from './httpRequest'
import { createLink } from './link'
import { createSocketClass } from './socket'

/** What the service wrote into the page. */
export type HostSettings = { token: string; controlPlaneUrl: string; crashReportUrl: string }

declare global {
  var kavriHost: HostSettings | undefined
}

const settings = globalThis.kavriHost ?? { token: '', controlPlaneUrl: '', crashReportUrl: '' }
export const serviceToken = settings.token
export const serviceSocketAddress = globalThis.location?.origin.replace(/^http/, 'ws') ?? ''

export const NativeWebSocket = globalThis.WebSocket
export const link = createLink(serviceSocketAddress, serviceToken, NativeWebSocket)

/** Call before the app's own modules load. */
export function installNetwork() {
  globalThis.fetch = createFetch(link, globalThis.fetch.bind(globalThis))
  globalThis.XMLHttpRequest = createHttpRequestClass(link) as unknown as typeof XMLHttpRequest
  globalThis.WebSocket = createSocketClass(serviceSocketAddress, serviceToken, NativeWebSocket)
}
