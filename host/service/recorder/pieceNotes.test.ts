/*
 * Writes piece notes to a real temporary folder, damages them as a power cut would, and reads them
 * back for films of different lengths.
 */
import { appendFile, mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Piece } from './capture/pieces'
import { createPieceNotes } from './pieceNotes'

test('a recording that goes on after a power cut keeps every piece but the one cut off', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kavri-pieces-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const notes = createPieceNotes(folder)
  const piece = (from: number): Piece => ({ from, to: from + 9, seconds: 4, isAfterCut: false })
  const [first, second, third] = [piece(0), piece(9), piece(18)]
  await notes.add('film', [first, second])
  const [file = ''] = await readdir(folder)
  // A line broken off midway, with no line break after it. The next add starts with one, so the
  // third piece isn't glued to this remnant, which alone fails to parse.
  await appendFile(join(folder, file), '\n{"from":1')
  // The second piece ends at 18 exactly, and that still counts as being on the disk.
  expect(await notes.read('film', 18)).toEqual([first, second])
  await notes.add('film', [third])
  expect(await notes.read('film', 27)).toEqual([first, second, third])
  // The film itself was not yet on the disk as far as its notes were.
  expect(await notes.read('film', 26)).toEqual([first, second])
})
