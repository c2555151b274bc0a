// Asks a server for its shares. It answers such questions as remote calls, with a layout of their own.

import { type Field, pack, wide } from './wire'

const BIND = 11
const REQUEST = 0
const LIST_SHARES = 15
const IS_FOLDER = 0

export function bindRequest(): Buffer {
  const named = (id: string, version: number) => pack(Buffer.from(id, 'hex'), [4, version])
  const service = named('c84f324b7016d30112785a47bf6ee188', 3)
  const layout = named('045d888aeb1cc9119fe808002b104860', 2)
  return call(BIND, 1, pack([2, 4280], [2, 4280], [4, 0], [4, 1], [2, 0], [2, 1], service, layout))
}

export function listRequest(host: string): Buffer {
  const server = wide(`\\\\${host}\0`)
  const letters: Field = [4, server.length / 2]
  const padding = Buffer.alloc((4 - (server.length % 4)) % 4)
  const question = pack(
    pack([4, 0x20000], letters, [4, 0], letters, server, padding),
    pack([4, 1], [4, 1], [4, 0x20004], [4, 0], [4, 0], [4, 0xffffffff], [4, 0]),
  )
  return call(REQUEST, 2, pack([4, question.length], [2, 0], [2, LIST_SHARES], question))
}

/** Folders only: printers and the server's own channels are listed with them. */
export function sharesIn(answer: Buffer): string[] {
  const content = answer.subarray(24)
  const count = content.readUInt32LE(12)
  let at = 24 + count * 12
  const text = () => {
    const letters = content.readUInt32LE(at + 8)
    const start = at + 12
    at = start + letters * 2
    at += (4 - (at % 4)) % 4
    return content.toString('utf16le', start, start + letters * 2 - 2)
  }
  const names: string[] = []
  for (let share = 0; share < count; share++) {
    const sort = content.readUInt32LE(28 + share * 12)
    const name = text()
    // Its description.
    text()
    if (sort === IS_FOLDER) names.push(name)
  }
  return names
}

function call(sort: number, id: number, body: Buffer): Buffer {
  const ALL_IN_ONE = 3
  const head = pack([1, 5], [1, 0], [1, sort], [1, ALL_IN_ONE], [4, 0x10], [2, 16 + body.length], [2, 0], [4, id])
  return pack(head, body)
}
