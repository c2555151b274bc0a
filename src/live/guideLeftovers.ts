// An app that stops in the middle of a guide download leaves up to some hundred megabytes that no header names, and so
// does a header that was damaged. So each download that has files is written down, and the next run removes those that
// are no guide.

import type { NativeFileStore } from '../platform/ports/fileStore'
import { blockKey, GUIDE_BLOCK_MS, headerKey, readHeader, removeFile } from './guideHeader'

export function createGuideLeftovers(files: NativeFileStore) {
  /** Of this run, whose writers look after their own files. */
  const begun = new Set<string>()
  let last: Promise<unknown> = Promise.resolve()

  function inTurn(step: () => Promise<void>): Promise<void> {
    // What cannot be written down or removed now is no reason to fail a download.
    last = last.then(step).catch(() => {})
    return last as Promise<void>
  }

  async function noted(sourceKey: string): Promise<string[]> {
    return ((await files.read(notesKey(sourceKey))) ?? '').split('\n').filter(id => id !== '')
  }

  async function note(sourceKey: string, ids: readonly string[]): Promise<void> {
    const key = notesKey(sourceKey)
    await (ids.length > 0 ? files.write(key, ids.join('\n')) : removeFile(files, key))
  }

  return {
    begin(generation: string): void {
      begun.add(generation)
    },

    /** Before a download's first write. */
    opened: (sourceKey: string, generation: string) =>
      inTurn(async () => {
        const ids = await noted(sourceKey)
        await note(sourceKey, [...ids, generation])
        const current = (await readHeader(files, sourceKey))?.generation
        const left = ids.filter(id => !begun.has(id) && id !== current)
        if (left.length === 0) return
        for (const id of left) await sweep(files, sourceKey, id)
        await note(sourceKey, [...ids.filter(id => !left.includes(id)), generation])
      }),

    /** Its files are gone. */
    removed: (sourceKey: string, generation: string) =>
      inTurn(async () => {
        const ids = await noted(sourceKey)
        await note(
          sourceKey,
          ids.filter(id => id !== generation),
        )
      }),
  }
}

const notesKey = (sourceKey: string) => `${headerKey(sourceKey)}:open`

/** A generation's id begins with the time of its download, and a guide reaches a week from there. */
const BLOCKS_BEFORE = 1
const BLOCKS_AFTER = 16

async function sweep(files: NativeFileStore, sourceKey: string, generation: string): Promise<void> {
  const first = Math.floor(Number(generation.split('-')[0]) / GUIDE_BLOCK_MS)
  for (let block = first - BLOCKS_BEFORE; block <= first + BLOCKS_AFTER; block += 1) {
    await removeFile(files, blockKey(sourceKey, generation, block))
  }
}
