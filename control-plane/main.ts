// The local control plane: what the app's maker runs for all televisions, for one household on this machine.

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createCategoryControls } from './categoryControls'
import { sendSampleVideo } from './demo/sampleVideo'
import { createDeviceCalls } from './deviceCalls'
import { openHousehold } from './household'
import { createMediaProxy } from './media/proxy'
import { createMediaRelay } from './media/relay'
import { Refusal } from './refusal'
import { createReleases, PACKAGE_PATH } from './release'
import { createSealedFile } from './sealedFile'
import { createSite } from './site/site'
import { createTelevisions } from './televisions'
import { sendPicture } from './titles/pictures'
import { createTitleCalls } from './titles/titleCalls'
import type { TvdbOptions } from './titles/tvdbCalls'
import { createViewers } from './viewers'
import { sendJson } from './web'

export type ControlPlaneOptions = {
  dataFolder: string
  /** A free one when absent. */
  port?: number
  /** The server's clock, which need not agree with the television's. */
  now?: () => number
  /** Looks titles up at TheTVDB. Without it a few invented ones are known. */
  tvdb?: TvdbOptions | undefined
}

export type ControlPlane = {
  /** An origin, without a trailing slash. */
  address: string
  /** Typed on a television, it brings the demo source. Works once. */
  setupCode: string
  close(): Promise<void>
}

export async function startControlPlane({
  dataFolder,
  port = 0,
  now = Date.now,
  tvdb,
}: ControlPlaneOptions): Promise<ControlPlane> {
  const household = openHousehold(createSealedFile(dataFolder, 'household'), now)
  const televisions = createTelevisions(household)
  const viewers = createViewers(household)
  const releases = createReleases(dataFolder)
  const controls = createCategoryControls(household)
  const answerDevice = createDeviceCalls({ televisions, viewers, controls, releases })
  const answerSite = createSite({ household, televisions, viewers })
  const answerRelay = createMediaRelay({ televisions, now })
  const answerTitles = createTitleCalls({ televisions, now, tvdb, address: () => address })
  const answerMedia = createMediaProxy({ dataFolder, televisions })

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // Joined as text: a path such as "//" would be read as another host's address.
    const { pathname: path, searchParams: query } = new URL(address + request.url)
    const { method = 'GET' } = request
    const call = { method, path, query, request, response }
    if (method === 'GET' || method === 'HEAD') {
      if (path === '/demo/sample.mp4') return sendSampleVideo(call)
      if (path === PACKAGE_PATH) return releases.send(call)
    }
    if ((await answerRelay(call, address)) || (await answerMedia(call))) return
    if (sendPicture(call) || (await answerTitles(call)) || (await answerDevice(call))) return
    if (path.startsWith('/api/')) return sendJson(response, 404, { error: 'not-found' })
    await answerSite(call)
  }

  const server = createServer((request, response) => {
    response.setHeader('date', new Date(now()).toUTCString())
    if (!isForUs(request, address)) {
      response.writeHead(403).end()
      return
    }
    answer(request, response).catch(error => {
      // Whoever asked is gone, as a television is whose cord was pulled.
      if (request.destroyed && !request.complete) return
      if (response.headersSent) return response.destroy()
      if (error instanceof Refusal && error.kind === 'too-large') return response.writeHead(413).end()
      console.error('The control plane failed to answer:', error)
      response.writeHead(500).end()
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    // This machine only: the site asks nobody for a password.
    server.listen(port, '127.0.0.1', resolve)
  })
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  return {
    address,
    setupCode: televisions.setupCode,
    close() {
      server.closeAllConnections()
      return new Promise(resolve => server.close(() => resolve()))
    },
  }
}

/**
 * Turns away what a foreign web page sends through the browser at this machine: calls under a name that it made point
 * here, and calls that a browser marks as coming from elsewhere.
 */
function isForUs({ headers, url }: IncomingMessage, address: string): boolean {
  const { port } = new URL(address)
  const ours = [`127.0.0.1:${port}`, `localhost:${port}`]
  const isAskedHere = ours.includes(headers.host ?? '') && url?.startsWith('/') === true
  return isAskedHere && (!headers.origin || ours.some(host => headers.origin === `http://${host}`))
}
