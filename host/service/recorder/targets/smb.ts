// A folder in a share of a NAS or a PC.

import type { DvrStorage } from '../../../../src/dvr/records'
import { StorageFailure } from '../failures'
import { openSmb, type SmbSession } from '../smb/client'
import type { SmbShare } from '../smb/share'
import { CHECK_CONTENT, checkName, folderParts, type Target } from './target'

/** Pieces of a film are asked for every few seconds, and a login takes as long as a piece. */
const KEPT_MS = 20_000
const READ_BYTES = 1024 * 1024

/**
 * Nothing connects until the first call. `enter` counts a user and opens a session if none is
 * usable, `leave` counts down, and later calls go on with the same session while it lasts.
 */
export function createSmbTarget(storage: Extract<DvrStorage, { kind: 'smb' }>): Target {
  const login = { username: storage.username ?? '', password: storage.password ?? '' }
  // Path '/TV/' and name 'a.ts' give 'TV/a.ts'; without a name it is the folder, 'TV'. A path with
  // '..' throws when a call needs it, not when the target is made.
  const place = (name = '') => [...folderParts(storage.path ?? ''), name].filter(Boolean).join('/')
  let opened: Promise<{ session: SmbSession; share: SmbShare }> | undefined
  let users = 0
  let leaving: NodeJS.Timeout | undefined

  async function open() {
    const session = await openSmb(storage.host, login)
    try {
      return { session, share: await session.share(storage.share) }
    } catch (error) {
      // Without its share the session reaches no caller, so nobody else could close it.
      session.close()
      throw error
    }
  }

  /** Call `leave` for each, also where this fails. */
  async function enter(): Promise<SmbShare> {
    users += 1
    clearTimeout(leaving)
    // Servers end a line that has been quiet for long.
    if (!(await opened?.then(({ session }) => session.isOpen()).catch(() => false))) opened = open()
    return (await (opened ?? open())).share
  }

  function leave(): void {
    users -= 1
    if (users > 0) return
    // An `enter` within these 20 seconds cancels the timer, and `unref` keeps it from holding the
    // process open.
    leaving = setTimeout(close, KEPT_MS).unref()
  }

  function close(): void {
    clearTimeout(leaving)
    opened?.then(({ session }) => session.close()).catch(() => {})
    opened = undefined
  }

  async function within<Result>(work: (share: SmbShare) => Promise<Result>): Promise<Result> {
    try {
      // `enter` counts its user before it can fail, so it belongs inside the `try` whose `finally`
      // counts down.
      return await work(await enter())
    } finally {
      leave()
    }
  }

  return {
    close,

    check: () =>
      within(async share => {
        const path = place(checkName())
        const file = await share.create(path)
        try {
          await file.write(CHECK_CONTENT, 0)
          if (!CHECK_CONTENT.equals(await file.read(0, CHECK_CONTENT.length))) throw new StorageFailure('failed')
        } finally {
          await file.close()
          await share.remove(path)
        }
        return share.space(place())
      }),

    files: () => within(async share => new Map((await share.list(place())).map(({ name, bytes }) => [name, bytes]))),

    // A reader that stops early still runs both `finally` blocks. While it pauses between pieces
    // it counts as a user, so the timer does not start.
    async *read(name, from, to) {
      try {
        const file = await (await enter()).openToRead(place(name))
        try {
          for (let at = from; at < to; ) {
            const bytes = await file.read(at, Math.min(READ_BYTES, to - at))
            // Empty means that the file ended before `to`.
            if (bytes.length === 0) return
            at += bytes.length
            yield bytes
          }
        } finally {
          await file.close()
        }
      } finally {
        leave()
      }
    },

    remove: name => within(share => share.remove(place(name)).catch(unlessMissing)),

    send: (sending, stop) =>
      within(async share => {
        const path = place(sending.name)
        const old = sending.isOurs ? await share.openToWrite(path).catch(unlessMissing) : undefined
        const file = old ?? (await share.create(path))
        // Set only once the file is open: a refused `create` must not claim somebody else's file.
        sending.isOurs = true
        try {
          // With `sentBytes` at 8, a file of 5 bytes is sent again from 0, while one of 10 goes on
          // at 8.
          if (file.bytes < sending.sentBytes) sending.sentBytes = 0
          for await (const chunk of sending.file.follow(sending.sentBytes, stop)) {
            await file.write(chunk, sending.sentBytes)
            sending.sentBytes += chunk.length
          }
        } finally {
          await file.close()
        }
      }),
  }
}

function unlessMissing(error: unknown): undefined {
  if (!(error instanceof StorageFailure) || error.fault !== 'missing') throw error
}
