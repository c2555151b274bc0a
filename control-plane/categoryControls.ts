import type { SealedControls } from '../src/device/client'
import type { Household, Television } from './household'
import { Refusal } from './refusal'
import { isSha256 } from './televisions'

const MAX_LENGTH = 512 * 1024

/** Category controls of the household's own televisions. What they say stays sealed to this side. */
export function createCategoryControls({ state, save }: Household) {
  function requireAccount(television: Television): void {
    if (television.owner !== 'household') throw new Refusal('no-account')
  }

  return {
    get(television: Television, lookupIds: readonly string[]): SealedControls[] {
      requireAccount(television)
      return lookupIds.filter(isSha256).flatMap(lookupId => {
        const record = state.controls[lookupId]
        return record ? [{ lookupId, ...record }] : []
      })
    },

    /** Two televisions may edit at once: only one that saw the latest version may write, the other merges first. */
    put(television: Television, lookupId: string, { version, ciphertext }: Record<string, unknown>) {
      requireAccount(television)
      if (!isSha256(lookupId) || typeof ciphertext !== 'string') throw new Refusal('rejected')
      if (ciphertext.length > MAX_LENGTH) throw new Refusal('too-large')
      const current = state.controls[lookupId]?.version ?? 0
      if (version !== current) throw new Refusal('stale')
      state.controls[lookupId] = { version: current + 1, ciphertext }
      save()
      return { version: current + 1 }
    },
  }
}
