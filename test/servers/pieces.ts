// Bodies that arrive in pieces, for the tests of everything that reads one.

import type { BodyReader } from '../../src/platform/ports/sourceHttp'

export function piecesOf(pieces: Iterable<string>): BodyReader & { closed: boolean } {
  const rest = [...pieces]
  const size = rest.reduce((sum, piece) => sum + piece.length, 0)
  let read = 0
  return {
    size,
    get read() {
      return read
    },
    inCharacters: true,
    async next() {
      const piece = rest.shift() ?? null
      read += piece?.length ?? 0
      return piece
    },
    closed: false,
    close() {
      this.closed = true
    },
  }
}

/** The text cut at places that `seed` decides, in pieces of up to `longest` characters, empty ones among them. */
export function randomPieces(text: string, seed: number, longest: number): string[] {
  const pieces: string[] = []
  let state = seed
  for (let at = 0; at < text.length; ) {
    state = (state * 48_271) % 2_147_483_647
    const length = state % (longest + 1)
    pieces.push(text.slice(at, at + length))
    at += length
  }
  return pieces
}
