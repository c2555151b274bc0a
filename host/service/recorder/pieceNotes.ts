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
    /** `bytes` is how much there is of the file: after a power cut it may lack what was noted already. */
    async read(id: string, bytes: number): Promise<Piece[]> {
      const text = await readFile(pathOf(id), 'utf8').catch(() => '')
      const pieces = text.split('\n').map(parsedJson).filter(isRecord) as unknown[] as Piece[]
      return pieces.filter(({ to }) => to <= bytes)
    },
    remove: (id: string): Promise<void> => rm(pathOf(id), { force: true }),
  }
}
