// Pictures of media servers come with the device's secret in their headers, which a browser's own pictures cannot send.

import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestPage, type TestPage } from '../../host/page/native/testPage'

/**
 * One pixel wide, which is why a picture that arrives is reported as shown 1.
 */
const PIXEL = Buffer.from('R0lGODlhAQABAIAAAP8AAP8AACwAAAAAAQABAAACAkQBADs=', 'base64')

/** What each server was sent as the secret. */
const heard: { [server: string]: (string | undefined)[] } = { own: [], foreign: [] }

function serve(name: string, redirectTo?: () => string) {
  const server = createServer((request, response) => {
    const secret = request.headers['x-device-secret']
    // Noted before the answer is chosen, so refused and redirected requests count too. A request
    // without the header leaves undefined, which keeps the list as long as the number of requests.
    heard[name]?.push(typeof secret === 'string' ? secret : undefined)
    // The redirect is answered before the secret is looked at. Its target is a function, asked for
    // when the request comes.
    if (request.url === '/away' && redirectTo) return response.writeHead(302, { Location: redirectTo() }).end()
    // The foreign server gives its picture to anyone, so a secret that was carried along would not
    // show in the result, but in what was heard.
    const isAllowed = name === 'foreign' || secret === 'open sesame'
    response.writeHead(isAllowed ? 200 : 403, { 'Content-Type': 'image/gif' }).end(isAllowed ? PIXEL : '')
  })
  return new Promise<{ address: string; close(): void }>(ready =>
    server.listen(0, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo
      ready({ address: `http://127.0.0.1:${port}`, close: () => server.close() })
    }),
  )
}

let servers: { address: string; close(): void }[]
let television: TestPage

beforeAll(async () => {
  const foreign = await serve('foreign')
  const own = await serve('own', () => `${foreign.address}/elsewhere`)
  // The own server comes first, because show builds its addresses from servers[0].
  servers = [own, foreign]
  // A random key makes React mount a new Image for each call, so the result belongs to this
  // request and not to a picture already shown.
  television = await openTestPage(`
    import { createElement } from 'react'
    import { createRoot } from 'react-dom/client'
    import { Image } from 'react-native'
    import { installNetwork } from '../net'
    installNetwork()
    const root = createRoot(document.body.appendChild(document.createElement('div')))
    globalThis.show = (uri, headers) => new Promise(done => root.render(createElement(Image, {
      key: Math.random(), source: { uri, headers }, style: { width: 20, height: 20 },
      onLoad: event => done('shown ' + event.nativeEvent.source.width),
      onError: () => done('failed'),
    })))`)
})

afterAll(async () => {
  await television.close()
  for (const server of servers) server.close()
})

const show = (path: string, headers?: Record<string, string>) =>
  television.page.evaluate(
    ([uri, sent]) => (globalThis as never as { show(uri: string, sent: unknown): Promise<string> }).show(uri, sent),
    [`${servers[0]?.address}${path}`, headers] as const,
  )

test('headers are sent, a refusal is an error, and a redirect to another server does not carry them along', async () => {
  const secret = { 'X-Device-Secret': 'open sesame' }
  expect(await show('/poster', secret)).toBe('shown 1')
  expect(await show('/poster')).toBe('failed')
  expect(await show('/poster', { 'X-Device-Secret': 'wrong' })).toBe('failed')
  expect(await show('/away', secret)).toBe('shown 1')
  // One entry for each request, in the order of the four calls above. The redirected one appears
  // twice: with the secret at the own server, without it at the foreign one.
  expect(heard).toEqual({ own: ['open sesame', undefined, 'wrong', 'open sesame'], foreign: [undefined] })
})
