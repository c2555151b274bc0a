// What a live screen says about the programme on now.

import type { NowNext, Programme } from '../../live/records'

export type OnAir = { programme: Programme | undefined; title: string; next: string }

export function onAirAt(entry: NowNext | null | undefined, now: number): OnAir {
  const programme = entry?.programmes?.find(({ startMs, endMs }) => startMs <= now && now < endMs)
  return { programme, title: programme?.title ?? entry?.now?.trim() ?? '', next: entry?.next?.trim() ?? '' }
}

/** How much of a programme is over, in percent. */
export function progressOf({ startMs, endMs }: Programme, now: number): number {
  if (endMs <= startMs) return 0
  return Math.min(100, Math.max(0, ((now - startMs) / (endMs - startMs)) * 100))
}

export function minutesLeft(endMs: number, now: number): string | null {
  const minutes = Math.ceil((endMs - now) / 60_000)
  if (minutes <= 0) return null
  const hours = Math.floor(minutes / 60)
  const rest = minutes % 60
  if (hours === 0) return `${minutes}m left`
  return rest === 0 ? `${hours}h left` : `${hours}h ${rest}m left`
}
