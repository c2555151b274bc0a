// The app's way to a provider, for tests that run without a device's host.

import type { SourceHttp } from '../../src/platform/ports/sourceHttp'
import { piecesOf, randomPieces } from './pieces'

export const nodeHttp: SourceHttp = {
  async get(url) {
    const answer = await fetch(url)
    return { status: answer.status, body: await answer.text() }
  },
  async stream(url) {
    const answer = await fetch(url)
    const body = await answer.text()
    return { status: answer.status, reader: piecesOf(randomPieces(body, 7, 100_000)) }
  },
}
