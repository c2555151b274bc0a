// The app's way to media servers, outside a television.

import http from 'node:http'
import https from 'node:https'
import type { MediaHttp } from '../../src/platform/ports/mediaHttp'

/** `trusted` is one more certificate to believe, beside the usual ones. */
export function createNodeMediaHttp({ trusted }: { trusted?: string } = {}): MediaHttp {
  // Resolves with any status the server sends, 404 or 500 included; only a failed exchange
  // rejects.
  return (url, { method = 'GET', headers, body, signal } = {}) =>
    new Promise((resolve, reject) => {
      const secure = url.startsWith('https:')
      const request = (secure ? https : http).request(
        url,
        { method, headers, signal, ...(secure && trusted && { ca: trusted }) },
        async answer => {
          try {
            // Joined before decoding, since a character of several bytes may be split between two
            // pieces.
            const pieces: Buffer[] = []
            for await (const piece of answer) pieces.push(piece)
            const text = Buffer.concat(pieces).toString('utf8')
            const { statusCode: status = 0 } = answer
            resolve({
              status,
              ok: status >= 200 && status < 300,
              text: async () => text,
              json: async () => JSON.parse(text),
            })
          } catch (error) {
            // A connection that breaks off in the middle of the answer ends the loop above with an
            // error and lands here.
            reject(error)
          }
        },
      )
      // Catches what fails before an answer comes, such as a refused connection or an aborted
      // `signal`.
      request.on('error', reject)
      request.end(body)
    })
}
