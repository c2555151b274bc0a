// Demo titles have no picture files: their posters and backdrops are drawn from their names alone.

import { demoArtworkParts, demoHash, isDemoArtwork } from './address'
import { demoSlug, MOVIES, SERIES } from './titles'

export type Palette = readonly [dark: string, middle: string, light: string]

export type DemoArtwork =
  | {
      kind: 'poster'
      title: string
      label: string
      year: number
      palette: Palette
      /** 0 rings, 1 orb and horizon, 2 stripes, 3 arcs. */
      motif: number
      titleOnTop: boolean
    }
  | { kind: 'backdrop'; palette: Palette; motif: number }

export function demoArtwork(uri: string): DemoArtwork | null {
  if (!isDemoArtwork(uri)) return null
  const { kind, rest } = demoArtworkParts(uri)
  if (kind === 'backdrop') {
    const text = decoded(rest)
    return text === null ? null : { kind, ...look(text) }
  }
  if (kind !== 'poster') return null
  const film = MOVIES.find(({ name }) => demoSlug(name) === rest)
  const title = film ?? SERIES.find(({ name }) => demoSlug(name) === rest)
  if (!title) return null
  const genre = title.genres[0] ?? ''
  return {
    kind,
    title: title.name,
    label: film ? genre : `${genre} · Series`,
    year: title.year,
    ...look(title.name),
    titleOnTop: !film,
  }
}

export const DEMO_PALETTES: readonly Palette[] = [
  ['#1B2A4A', '#3B6EA8', '#F0B48C'],
  ['#2A1033', '#7A2E6B', '#F28C6B'],
  ['#0E2E2A', '#1F7A6B', '#D8F0C8'],
  ['#3A1408', '#A9432C', '#FFD2BC'],
  ['#101828', '#4B3F8F', '#B7A6FF'],
  ['#1E2B12', '#5E7F2A', '#F3E6A0'],
  ['#2B0F12', '#8C2232', '#F6B3A8'],
  ['#0B2233', '#1C5D80', '#9FE3F0'],
  ['#2E2208', '#9A6B12', '#FBE3A1'],
  ['#1A1230', '#3E2C74', '#F49AC1'],
  ['#0F2620', '#2E6B4F', '#F2C27A'],
  ['#25161F', '#6B3550', '#E8C4B8'],
]

/** Seeds the drawing's own chance: what is the same for a title stays the same on every TV. */
export function artworkSeed({ palette, motif }: { palette: Palette; motif: number }): number {
  let seed = motif + 1
  for (const character of palette.join('')) seed = Math.imul(seed ^ character.charCodeAt(0), 16777619) >>> 0
  return seed
}

/** Numbers from 0 up to 1 for laying out one drawing. */
export function artworkChance(seed: number): () => number {
  let state = seed >>> 0
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

function look(text: string): { palette: Palette; motif: number } {
  return {
    palette: DEMO_PALETTES[demoHash(text, DEMO_PALETTES.length)] as Palette,
    motif: demoHash(`${text}#motif`, 4),
  }
}

function decoded(text: string): string | null {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}
