// Plex servers tell of changed libraries on a socket.

import { keyOf, recordOf, recordsOf } from '../../platform/read'
import { formQuery } from '../formQuery'
import type { MediaClient } from '../records'
import type { Wait } from '../request'
import { connectionIdOf, type PlexAccess, type PlexServer } from './access'

/**
 * With `never` as the parameter, a handler for any event shape can be assigned, such as the one
 * below that reads `data`.
 */
export type ServerSocket = {
  onmessage: ((event: never) => void) | null
  onclose: ((event: never) => void) | null
  close(): void
}

export type OpenSocket = (url: string) => ServerSocket

/**
 * Without the pause, a server that is switched off would be tried again the moment each socket
 * closes.
 */
const REOPEN_PAUSE_MS = 30_000

export function createPlexNotices({ logins }: PlexAccess, open: OpenSocket, wait: Wait): Pick<MediaClient, 'watch'> {
  return {
    watch(listener) {
      let isStopped = false
      const sockets = new Map<string, ServerSocket>()

      function listen(server: PlexServer): void {
        // Also runs once the logins are read and after each pause. The caller may have stopped by
        // then, and a socket opened now would have nobody left to close it.
        if (isStopped) return
        const socket = open(socketUrl(server))
        sockets.set(server.id, socket)
        socket.onmessage = ({ data }: { data?: unknown }) => {
          if (isStopped) return
          for (const libraryId of changedLibraries(data)) {
            const connectionId = connectionIdOf(server)
            listener(libraryId === undefined ? { connectionId } : { connectionId, libraryId })
          }
        }
        socket.onclose = () => {
          if (!isStopped) wait(REOPEN_PAUSE_MS).then(() => listen(server))
        }
      }

      // Whoever looks at the libraries next hears of logins that can't be read.
      logins.get().then(
        ({ servers }) => servers.forEach(listen),
        () => {},
      )
      return () => {
        // Goes before the closing, since `close()` can set off `onclose`, which would otherwise
        // plan a new socket.
        isStopped = true
        for (const socket of sockets.values()) socket.close()
        sockets.clear()
      }
    },
  }
}

function socketUrl({ baseUrl, token }: PlexServer): string {
  // Only the first four letters are swapped, so http becomes ws and https becomes wss.
  return `${baseUrl.replace(/^http/, 'ws')}/:/websockets/notifications?${formQuery({ 'X-Plex-Token': token })}`
}

/** undefined stands for no library in particular. */
export function changedLibraries(message: unknown): (string | undefined)[] {
  const { type, TimelineEntry } = recordOf(recordOf(parsed(message)).NotificationContainer)
  if (type !== 'timeline') return []
  const changed = recordsOf(TimelineEntry)
    .filter(isLibraryChange)
    .map(({ sectionID }) => keyOf(sectionID))
  // Several entries for one library make one notice: sections 2, 2 and -1 give '2' and undefined.
  return [...new Set(changed.map(id => (id === '-1' ? undefined : id)))]
}

/** A new title passes through several states; only done (5) and deleted (9) change what the library answers. */
function isLibraryChange({ identifier, state, type }: Record<string, unknown>): boolean {
  // Both the sender and the state must fit; an entry without a type still counts as a change.
  if (identifier !== 'com.plexapp.plugins.library' || (state !== 5 && state !== 9)) return false
  return type === undefined || TITLE_TYPES.includes(type)
}

const TITLE_TYPES: unknown[] = [1, 2, 3, 4]

/**
 * Broken JSON and binary data both become undefined, so a bad message ends as an empty list and
 * does not throw inside the socket's handler.
 */
function parsed(message: unknown): unknown {
  try {
    return typeof message === 'string' ? JSON.parse(message) : undefined
  } catch {
    return undefined
  }
}
