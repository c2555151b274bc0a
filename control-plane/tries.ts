import { Refusal } from './refusal'

/** Refuses with "slow-down" once `limit` tries fell within `windowMs`. */
export function createTries(limit: number, windowMs: number, now: () => number) {
  let times: number[] = []
  return {
    check(): void {
      // A clock that was set back would otherwise hold everyone off until it had caught up.
      times = times.filter(time => time <= now() && now() - time < windowMs)
      const oldest = times[times.length - limit]
      if (oldest !== undefined) throw new Refusal('slow-down', oldest + windowMs - now())
    },
    note(): void {
      times.push(now())
    },
  }
}

export type Tries = ReturnType<typeof createTries>
