// Servers behind https, with a certificate that only their own household trusts.

import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { generate } from 'selfsigned'
import type { Handler, StandIn } from '../listen'

let made: ReturnType<typeof generate> | undefined

/** The same one for as long as the process runs, as a server keeps its own. */
export async function homeCertificate(): Promise<{ cert: string; key: string }> {
  // The pending result is stored before it is awaited, so servers started at the same time share
  // one certificate. Clients compare the address with the alternative name, where type 7 is an IP
  // address.
  made ??= generate([{ name: 'commonName', value: '127.0.0.1' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 7, ip: '127.0.0.1' }] }],
  })
  const { cert, private: key } = await made
  return { cert, key }
}

export type SecureStandIn = StandIn & {
  /** Whoever calls has to trust it. */
  certificate: string
}

export async function listenSecurely(
  handler: Handler,
  upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer) => void,
  port = 0,
): Promise<SecureStandIn> {
  const { cert, key } = await homeCertificate()
  const server = createServer({ cert, key }, (request, response) => {
    // `request.url` holds only path and query, and `URL` needs a base to parse them.
    const url = new URL(request.url ?? '/', 'https://stand-in')
    Promise.resolve(handler(request, response, url)).catch(() => response.destroy())
  })
  // `closeAllConnections` does not reach sockets that were upgraded, so they are kept here and
  // destroyed on close.
  const sockets = new Set<Duplex>()
  server.on('upgrade', (request, socket, head) => {
    sockets.add(socket)
    socket.once('close', () => sockets.delete(socket))
    upgrade(request, socket, head)
  })
  // With port 0 the system picks a free one, which is known only after 'listening'.
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `https://127.0.0.1:${(server.address() as AddressInfo).port}`,
    certificate: cert,
    async close() {
      for (const socket of sockets) socket.destroy()
      server.closeAllConnections()
      await new Promise(done => server.close(done))
    },
  }
}
