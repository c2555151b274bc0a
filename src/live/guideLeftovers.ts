// An app that stops in the middle of a guide download leaves up to some hundred megabytes that no header names. So each
// download under way is written down, and the next run removes what the last one did not get to.

import type { NativeFileStore } from '../platform/ports/fileStore'
import { blockKey, GUIDE_BLOCK_MS, headerKey, readHeader, removeFile } from './guideHeader'

export function createGuideLeftovers(files: NativeFileStore) {
  /** Of this run, whose writers look after their own files. */
  const begun = new Set<string>()
  const open = new Map<string, string[]>()
  let last: Promise<unknown> = Promise.resolve()

  function inTurn(step: () => Promise<void>): Promise<void> {
    // What cannot be written down or removed now is no reason to fail a download.
    last = last.then(step).catch(() => {})
    return last as Promise<void>
  }

  async function ofLastRun(sourceKey: string): Promise<string[]> {
    const ids = ((await files.read(openKey(sourceKey))) ?? '').split('\n')
    return ids.filter(id => id && !begun.has(id))
  }

  async function note(sourceKey: string, left: string[]): Promise<void> {
    const ids = [...left, ...(open.get(sourceKey) ?? [])]
    const key = openKey(sourceKey)
    await (ids.length > 0 ? files.write(key, ids.join('\n')) : removeFile(files, key))
  }

  return {
    begin(generation: string): void {
      begun.add(generation)
    },

    /** Before a download's first write. */
    opened: (sourceKey: string, generation: string) =>
      inTurn(async () => {
        open.set(sourceKey, [...(open.get(sourceKey) ?? []), generation])
        const left = await ofLastRun(sourceKey)
        await note(sourceKey, left)
        if (left.length === 0) return
        // The last run may have ended after making its guide current and before crossing it off.
        const current = (await readHeader(files, sourceKey))?.generation
        for (const id of left) if (id !== current) await sweep(files, sourceKey, id)
        await note(sourceKey, [])
      }),

    /** Once its files are current or gone. */
    closed: (sourceKey: string, generation: string) =>
      inTurn(async () => {
        open.set(
          sourceKey,
          (open.get(sourceKey) ?? []).filter(id => id !== generation),
        )
        await note(sourceKey, await ofLastRun(sourceKey))
      }),
  }
}

const openKey = (sourceKey: string) => `${headerKey(sourceKey)}:open`

/** A generation's id begins with the time of its download, and a guide reaches a week from there. */
const BLOCKS_BEFORE = 1
const BLOCKS_AFTER = 16

async function sweep(files: NativeFileStore, sourceKey: string, generation: string): Promise<void> {
  const first = Math.floor(Number(generation.split('-')[0]) / GUIDE_BLOCK_MS)
  for (let block = first - BLOCKS_BEFORE; block <= first + BLOCKS_AFTER; block += 1) {
    await removeFile(files, blockKey(sourceKey, generation, block))
  }
}
