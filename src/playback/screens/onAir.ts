// What a live screen says about the programme on now.

import type { NowNext, Programme } from '../../live/records'

export type OnAir = { programme: Programme | undefined; title: string; next: string }

export function onAirAt(entry: NowNext | null | undefined, now: number): OnAir {
  const programmes = entry?.programmes ?? []
  const at = programmes.findIndex(({ startMs, endMs }) => startMs <= now && now < endMs)
  const programme = programmes[at]
  const first = entry?.now?.trim() ?? ''
  const second = entry?.next?.trim() ?? ''
  if (!programme) return { programme, title: first, next: second }
  // An entry is as old as the viewer's stay on the channel: what came next then may be on by now, or over.
  const next = programmes[at + 1]?.title ?? (programme.title === first ? second : '')
  return { programme, title: programme.title, next }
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
