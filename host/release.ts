// A release of the app for the workstation, which has no packages of its own: any file whose first line says which
// version it is. The television's host and the control plane both read it.

import { open } from 'node:fs/promises'

export type Release = { versionCode: number; versionName: string }

const MOST_LINE_BYTES = 1024

/** Undefined for a file that is missing or says nothing of the kind. */
export async function releaseIn(path: string): Promise<Release | undefined> {
  try {
    const file = await open(path)
    try {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(MOST_LINE_BYTES), 0, MOST_LINE_BYTES, 0)
      const [line = ''] = buffer.toString('utf8', 0, bytesRead).split('\n')
      const { versionCode, versionName } = JSON.parse(line)
      if (Number.isSafeInteger(versionCode) && typeof versionName === 'string') return { versionCode, versionName }
    } finally {
      await file.close()
    }
  } catch {
    // Another kind of file.
  }
  return undefined
}
