// Diagnostics are scrubbed on the thread that answers the remote. Whatever a message holds, a long one may take no longer
// than the same text in four pieces: about 1.0x, and much less where the work grows faster than the text.

import { scrubText } from '../src/platform/scrub'
import type { Comparison } from './compare'

const TEXTS = {
  'real log lines': 'GET http://joe:pw@10.0.0.1:80/live/a/b.ts?token=1 failed {"password":"x"} ',
  'a word of dots': 'a.',
  'schemes without an address': '://',
  'unclosed brackets': 'http://[',
  'unclosed quotes': 'token="',
  'schemes without a login': 'authorization:a ',
  'half a host name': 'a.plex.directo.',
  'brackets amid an address': 'http://a)a',
  colons: ':',
  'half an escaped address': ':\\',
  'half a login path': '/live/a',
  'unclosed lists': 'token=["',
}

const CHARS = 1_000_000
const PIECES = 4

export const comparisons: Comparison[] = Object.entries(TEXTS).map(([name, part]) => {
  const piece = part.repeat(Math.ceil(CHARS / PIECES / part.length))
  return {
    title: `scrub 1 MB of ${name}`,
    contenders: [
      { name: 'whole', run: () => lengthOf([piece.repeat(PIECES)]) },
      { name: 'in four', run: () => lengthOf(Array(PIECES).fill(piece)) },
    ],
  }
})

// The ends of the pieces may read differently, so only the work is compared.
function lengthOf(texts: string[]): string {
  for (const text of texts) scrubText(text)
  return 'scrubbed'
}
