// Everything in demo mode plays one sample video; what follows "#" tells the titles apart. Artwork has addresses too,
// but no files: it is drawn from them.

import { CONTROL_PLANE_URL } from '../../platform/build'
import { hash } from '../random'
import { demoSlug, MOVIES, SERIES } from './titles'

export const DEMO_VIDEO_URL = `${CONTROL_PLANE_URL}/demo/sample.mp4`

const ARTWORK_SCHEME = 'kavri-demo:'

export function demoChannelUrl(channel: number): string {
  return `${DEMO_VIDEO_URL}#live/${channel}`
}

export function demoMovieUrl(slug: string): string {
  return `${DEMO_VIDEO_URL}#movie/${slug}`
}

/** Seasons and episodes count from 1. */
export function demoEpisodeUrl(seriesSlug: string, season: number, episode: number): string {
  return `${DEMO_VIDEO_URL}#episode/${seriesSlug}/${season}/${episode}`
}

export function demoPosterUri(slug: string): string {
  return `${ARTWORK_SCHEME}poster/${slug}`
}

export function demoBackdropUri(text: string): string {
  return `${ARTWORK_SCHEME}backdrop/${encodeURIComponent(text)}`
}

export function isDemoArtwork(uri: string | undefined): boolean {
  return uri?.startsWith(ARTWORK_SCHEME) ?? false
}

/** The kind of an artwork address and what it is drawn from. */
export function demoArtworkParts(uri: string): { kind: string; rest: string } {
  const [kind = '', rest = ''] = uri.slice(ARTWORK_SCHEME.length).split('/')
  return { kind, rest }
}

/** How long the film or episode behind a sample-video address is said to run. */
export function demoDurationMs(url: string): number | null {
  const [video, fragment = ''] = url.split('#')
  if (video !== DEMO_VIDEO_URL) return null
  const [kind, slug] = fragment.split('/')
  const titles = kind === 'movie' ? MOVIES : kind === 'episode' ? SERIES : []
  const title = titles.find(({ name }) => demoSlug(name) === slug)
  return title ? title.minutes * 60_000 : null
}

/** A choice that a text always makes the same way; by default among the palettes of the artwork. */
export function demoHash(text: string, modulus = 12): number {
  return hash(text) % modulus
}
