// The open-source works that the television ships, with their licences as published.

import bundled from './bundled.json'
// The device's player, which is no part of the bundle.
import ffmpeg from './ffmpeg.json'

export type Credit = {
  name: string
  /** The licence's short name. */
  license: string
  /** Where the source can be had. */
  source: string
  text: string
}

export const CREDITS: readonly Credit[] = [...ffmpeg, ...bundled]

/** A licence in pieces that the remote can step through. Indents stay: titles are centred with them. */
export function paragraphsOf(text: string): string[] {
  return text
    .split(/\n(?:[ \t\r]*\n)+/)
    .map(piece => piece.trimEnd())
    .filter(piece => piece !== '')
}
