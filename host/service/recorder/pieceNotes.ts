// The pieces of each recording, noted line by line while it runs: a power cut must not cost more than the last one.

import { appendFile, readFile, rm } from 'node:fs/promises'
import { fileOf } from '../keyed'
import type { Piece } from './capture/pieces'

export function createPieceNotes(folder: string) {
  const pathOf = (id: string) => `${fileOf(folder, id)}.pieces`
  return {
    add: (id: string, pieces: readonly Piece[]): Promise<void> =>
      appendFile(pathOf(id), pieces.map(piece => `${JSON.stringify(piece)}\n`).join(''), { mode: 0o600 }),
    async read(id: string): Promise<Piece[]> {
      const text = await readFile(pathOf(id), 'utf8').catch(() => '')
      // The last line may be cut off.
      const lines = text.split('\n').slice(0, -1)
      return lines.map(line => JSON.parse(line) as Piece)
    },
    remove: (id: string): Promise<void> => rm(pathOf(id), { force: true }),
  }
}
