import type { NowNext, Programme } from '../../live/records'

/** What a guide that is known whole says about this moment. */
export function programmesNow(programmes: Programme[], nowMs: number): NowNext {
  const at = programmes.findIndex(({ startMs, endMs }) => startMs <= nowMs && nowMs < endMs)
  const next = at < 0 ? programmes.find(({ startMs }) => startMs > nowMs) : programmes[at + 1]
  return { now: programmes[at]?.title ?? null, next: next?.title ?? null, programmes }
}
