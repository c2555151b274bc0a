// Team logos as the service's image host offers them: small enough for a card, and drawn for a dark ground where it can.

import type { Team } from './scoreboard'

const SIDE_PX = 200

export const darkLogo = (url: string) => url.replace('/500/', '/500-dark/')

export function sized(url: string, imageOrigin: string): string {
  if (!url.startsWith(`${imageOrigin}/i/`)) return url
  // The host knows the path only as it stands: escaped slashes name no picture.
  return `${imageOrigin}/combiner/i?img=${url.slice(imageOrigin.length)}&w=${SIDE_PX}&h=${SIDE_PX}`
}

/** The best one first. */
export function logosOf({ logoUrl }: Team, imageOrigin: string): string[] {
  return logoUrl ? [...new Set([sized(darkLogo(logoUrl), imageOrigin), sized(logoUrl, imageOrigin)])] : []
}
