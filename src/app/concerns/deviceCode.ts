// One short-lived code of this TV, for its household to type at the site: asked for while it is needed and somebody can
// see it, and replaced when it runs out.

import type { DeviceCode } from '../../device/client'
import { localDeadline } from '../../device/codeDeadline'
import { type HeldCode, NO_CODE } from '../../device/codeStates'
import { ControlPlaneError, SLOW_DOWN_MS } from '../../device/errors'
import type { Clock, Stop } from '../ports'

/** A code may have run out on arrival, and so may the next one: without a pause the TV would ask without end. */
const ASK_GAP_MS = 2_000

export type CodeNeed = {
  deviceId: string | null
  wanted: boolean
  /** The page that shows it is open. */
  open: boolean
}

type Ports = {
  clock: Clock
  request(deviceId: string): Promise<DeviceCode>
  onChange(held: HeldCode): void
}

export function createDeviceCode({ clock, request, onChange }: Ports) {
  let need: CodeNeed = { deviceId: null, wanted: false, open: false }
  let held = NO_CODE
  /** The request under way; an answer to an earlier one no longer counts. */
  let asking: object | null = null
  let lastAsked = Number.NEGATIVE_INFINITY
  /** The end of a code's life, or of a wait that the server asked for. There is never both. */
  let change: { at: number; to: HeldCode; stop: Stop } | null = null
  let stopGap: Stop = () => {}

  function hold(next: HeldCode, changesAfterMs = 0, to?: HeldCode): void {
    change?.stop()
    change = to ? { at: clock.elapsed() + changesAfterMs, to, stop: clock.after(changesAfterMs, () => hold(to)) } : null
    held = next
    onChange(held)
    ask()
  }

  function ask(): void {
    const { deviceId, wanted, open } = need
    if (!deviceId || !wanted || !open || asking || held.code !== null || held.outcome !== null) return
    stopGap()
    const restMs = lastAsked + ASK_GAP_MS - clock.elapsed()
    if (restMs > 0) {
      stopGap = clock.after(restMs, ask)
      return
    }
    const mine = {}
    asking = mine
    lastAsked = clock.elapsed()
    const settle = (use: () => void) => {
      if (asking !== mine) return
      asking = null
      lastAsked = clock.elapsed()
      use()
    }
    request(deviceId).then(
      answer => settle(() => issue(answer)),
      error => settle(() => fail(error)),
    )
  }

  function issue(answer: DeviceCode): void {
    const now = clock.now()
    const lifeMs = localDeadline(answer, now) - now
    const ranOut: HeldCode = { code: null, issued: true, outcome: null }
    if (lifeMs <= 0) hold(ranOut)
    else hold({ ...ranOut, code: answer.code }, lifeMs, ranOut)
  }

  function fail(error: unknown): void {
    const kind = error instanceof ControlPlaneError ? error.kind : undefined
    if (kind === 'slow-down') {
      const { retryAfterMs = SLOW_DOWN_MS } = error as ControlPlaneError
      hold({ ...held, outcome: 'waiting' }, retryAfterMs, { ...held, outcome: null })
    } else {
      hold({ ...held, outcome: kind === 'rejected' ? 'rejected' : 'failed' })
    }
  }

  return {
    follow(next: CodeNeed): void {
      const { deviceId, wanted, open } = need
      if (next.deviceId === deviceId && next.wanted === wanted && next.open === open) return
      need = next
      asking = null
      if (next.deviceId !== deviceId) hold(NO_CODE)
      // The line that tells of the failure says to open the page again.
      else if (!next.open && held.outcome === 'failed') hold({ ...held, outcome: null })
      else ask()
    },

    /** Asks again after a refusal or failure; a wait that the server asked for goes on. */
    retry(): void {
      if (held.outcome === 'rejected' || held.outcome === 'failed') hold({ ...held, outcome: null })
    },

    /** Forgets that a code was ever shown. */
    drop: () => hold(NO_CODE),

    stop(): void {
      need = { ...need, open: false }
      asking = null
      change?.stop()
      stopGap()
    },

    /** The television slept, and its timers with it. */
    wake(): void {
      if (change) hold(held, change.at - clock.elapsed(), change.to)
    },
  }
}
