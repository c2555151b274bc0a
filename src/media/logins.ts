// The logins of one make of media server, read once and then kept in memory, with the name this TV goes by there.

import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { MediaServerError } from './errors'

export type Logins<State> = {
  get(): Promise<State>
  /** Fails without a change when it could not be written. */
  change(edit: (state: State) => State): Promise<void>
}

/** `complete` adds what a television's first use is missing, and answers the same object when nothing is. */
export function createLogins<State extends object>(
  port: TextPort,
  decode: (stored: unknown) => State,
  complete: (state: State) => State,
): Logins<State> {
  const store = createJsonStore(port, decode)
  let kept: State | undefined
  let loading: Promise<State> | undefined

  async function load(): Promise<State> {
    const stored = await store.load().catch(() => {
      // Going on with no logins would look like a household that disconnected all its servers, and drop their libraries.
      throw new MediaServerError('unavailable', 'logins-unreadable')
    })
    // Kept before it is written: a name that changed within a run would look like another device to the servers.
    kept = complete(stored)
    if (kept !== stored) await store.change(complete)
    return kept
  }

  async function get(): Promise<State> {
    if (loading) return loading
    if (kept) return kept
    // Everyone who asks meanwhile waits for this one reading. One that failed is tried again at the next use.
    loading = load().finally(() => {
      loading = undefined
    })
    return loading
  }

  return {
    get,
    async change(edit) {
      await get()
      kept = await store.change(stored => edit(complete(stored)))
    },
  }
}
