// Joins a WebSocket of the app with the server it asked for. The page's own socket opens only once the far one has, so
// opening, closing and failing look to the app as if it were connected directly.

import type { Duplex } from 'node:stream'
import { type RawData, WebSocket } from 'ws'
import { trustedContext } from './trust'

export function relaySocket(asked: URLSearchParams, pageConnection: Duplex, accept: () => Promise<WebSocket>) {
  let far: WebSocket
  try {
    // The library would also open the sockets of programs on this computer, by a file's name.
    const url = asked.get('url') ?? ''
    if (!/^(ws|http)s?:/i.test(url)) throw new SyntaxError('Not a web address.')
    far = new WebSocket(url, asked.getAll('protocol'), {
      headers: Object.fromEntries(JSON.parse(asked.get('headers') ?? '[]')),
      ...trustedContext(),
    })
  } catch {
    pageConnection.end('HTTP/1.1 400 Bad Request\r\nConnection: close\r\n\r\n')
    return
  }
  const leave = () => far.terminate()
  pageConnection.once('close', leave)
  far.on('error', () => pageConnection.destroy())
  far.once('open', async () => {
    // What the server says at once must wait until someone listens.
    far.pause()
    const near = await accept()
    pageConnection.off('close', leave)
    join(near, far)
    join(far, near)
    far.resume()
  })
}

function join(from: WebSocket, to: WebSocket) {
  from.on('message', (data: RawData, binary: boolean) => to.send(data, { binary }))
  from.on('close', (code, reason) => {
    // Some codes only say that no proper goodbye came; none may be sent.
    if (code === 1005) to.close()
    else if (code === 1006 || code === 1015) to.terminate()
    else to.close(code, reason)
  })
  from.on('error', () => to.terminate())
}
