// Whose television this is. Some of what it keeps belongs to the household and to no single viewer, logins among them:
// once the TV was given away, the next household must not find them.

import type { ActiveBootstrap } from '../../device/client'
import { createExclusive } from '../../platform/stores/exclusive'
import { createJsonStore } from '../../platform/stores/jsonStore'
import type { TextPort } from '../../platform/stores/ports'
import { isText, listOf } from '../../platform/stores/shapes'

type Ports = {
  /** One small text under a key of the secure store. */
  secret(key: string): TextPort
  /** Each drops what one concern keeps for the household. */
  belongings: readonly (() => Promise<unknown>)[]
}

export function createHousehold({ secret, belongings }: Ports) {
  const marks = createJsonStore<string[]>(secret('household'), stored => listOf(stored).filter(isText))
  const inTurn = createExclusive()
  return {
    /** Comes before anything of the household shows. If another one had the TV last, its belongings are gone then. */
    arrive: (deviceId: string, bootstrap: ActiveBootstrap): Promise<void> =>
      inTurn(async () => {
        const known = await marks.load()
        const now = marksOf(deviceId, bootstrap)
        if (known.length > 0 && !known.some(mark => now.includes(mark))) {
          // What can't be dropped can't be read either, and is no reason to keep the rest.
          await Promise.allSettled(belongings.map(drop => drop()))
        }
        if (JSON.stringify(known) !== JSON.stringify(now)) await marks.set(now)
      }),
  }
}

export type Household = ReturnType<typeof createHousehold>

/**
 * What a household is known again by; one in common is enough. It may move its TV from a provider to an account of its
 * own, change its viewers one after the other, or pair the TV again after the server has lost it.
 */
function marksOf(deviceId: string, { account, owner, profiles }: ActiveBootstrap): string[] {
  const accountId = account?.id ?? (owner?.kind === 'account' ? owner.id : undefined)
  return [deviceId, ...(accountId === undefined ? [] : [accountId]), ...profiles.map(({ id }) => id)]
}
