// The pieces of each recording, noted line by line while it runs: a power cut must not cost more than the last one.

import { appendFile, readFile, rm } from 'node:fs/promises'
import { parsedJson } from '../../../src/live/parsedJson'
import { isRecord } from '../../../src/platform/stores/shapes'
import { fileOf } from '../keyed'
import type { Piece } from './capture/pieces'

export function createPieceNotes(folder: string) {
  const pathOf = (id: string) => `${fileOf(folder, id)}.pieces`
  return {
    add: (id: string, pieces: readonly Piece[]): Promise<void> =>
      // Each on a line of its own, whatever a power cut left of the one before.
      appendFile(pathOf(id), pieces.map(piece => `\n${JSON.stringify(piece)}`).join(''), { mode: 0o600 }),
    async read(id: string): Promise<Piece[]> {
      const text = await readFile(pathOf(id), 'utf8').catch(() => '')
      const lines = text.split('\n').map(parsedJson)
      return lines.filter(isRecord) as unknown[] as Piece[]
    },
    remove: (id: string): Promise<void> => rm(pathOf(id), { force: true }),
  }
}
