// Brings a television's controls and the household's sealed copy together. Two televisions may write at once: the control
// plane refuses the one that has not seen the latest version, and that one reads, merges and writes again.

import type { DeviceClient } from '../client'
import type { ControlKeys } from './keys'
import { type Controls, mergeControls, NO_CONTROLS, sameControls } from './record'
import { openControls, sealControls } from './seal'

type Sealed = { version: number; ciphertext: string }

export type ControlsRemote = {
  get(lookupId: string): Promise<Sealed | null>
  /** Fails with a stale error unless the version is the current one. */
  put(lookupId: string, sealed: Sealed): Promise<unknown>
}

/** How the controls of one account travel. */
export type ControlsSync = {
  remote: ControlsRemote
  /** 12 fresh random bytes. */
  nonce(): Promise<Uint8Array>
}

export class StaleControls extends Error {
  override readonly name = 'StaleControls'
  constructor() {
    super('Category controls were changed by another TV.')
  }
}

const MAX_WRITES = 3

export async function syncControls({
  remote,
  nonce,
  keys,
  local,
  isStale = error => error instanceof StaleControls,
}: ControlsSync & {
  keys: ControlKeys
  local: Controls
  isStale?(error: unknown): boolean
}): Promise<{ controls: Controls }> {
  let controls = local
  for (let writes = 1; ; writes += 1) {
    const kept = await remote.get(keys.lookupId)
    // One that another key sealed, or that is damaged, would stay useless for ever: it is written over.
    const opened = kept && openControls(kept.ciphertext, keys.key)
    if (opened) controls = mergeControls(controls, opened)
    if (kept ? opened && sameControls(controls, opened) : sameControls(controls, NO_CONTROLS)) return { controls }
    const ciphertext = sealControls(controls, keys.key, await nonce())
    try {
      await remote.put(keys.lookupId, { version: kept?.version ?? 0, ciphertext })
      return { controls }
    } catch (error) {
      if (writes === MAX_WRITES || !isStale(error)) throw error
    }
  }
}

export function controlsRemote(
  client: Pick<DeviceClient, 'getCategoryControls' | 'putCategoryControls'>,
  deviceId: string,
): ControlsRemote {
  return {
    async get(lookupId) {
      const kept = await client.getCategoryControls(deviceId, [lookupId])
      const own = kept.find(one => one.lookupId === lookupId)
      return own ? { version: own.version, ciphertext: own.ciphertext } : null
    },
    put: (lookupId, sealed) => client.putCategoryControls(deviceId, lookupId, sealed),
  }
}
