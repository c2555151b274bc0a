// What is said about a title beside its name, and how large the name is written.

import type { TitleFacts } from '../../live/records'
import { u } from '../../ui/theme/layout'

export function runtimeLabel(minutes: number): string {
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}

/** One line of facts; empty when nothing is known. */
export function titleFacts(facts: TitleFacts | null | undefined, extras: readonly (string | null)[] = []): string {
  const { year, genres = [], runtimeMinutes } = facts ?? {}
  const runtime = runtimeMinutes === undefined ? null : runtimeLabel(runtimeMinutes)
  return [year === undefined ? null : String(year), ...genres.slice(0, 2), runtime, ...extras]
    .filter(fact => fact !== null && fact !== '')
    .join(' · ')
}

/** Long names are written smaller, so that two lines hold them. */
export function heroTitleSize(title: string): number {
  return u(title.length <= 16 ? 136 : title.length <= 28 ? 108 : 84)
}

export function detailTitleSize(title: string): number {
  return u(title.length <= 18 ? 104 : title.length <= 34 ? 84 : 68)
}
