// A playlist of 100,000 entries, about 25 MB.

import parser from 'iptv-playlist-parser'
import { parseM3uPieces } from '../src/live/m3u'
import type { Playable } from '../src/live/records'
import { playlist } from '../test/servers/providerData'
import type { Comparison } from './compare'

/**
 * Reads one generated playlist with our parser, piece by piece, and with iptv-playlist-parser as a
 * single string, each from a fresh call of pieces, and sums both up as channels and letters.
 */
const pieces = () => playlist(100_000, 'http://provider.example')

const answer = (channels: number, letters: number) => `${channels} channels, ${letters} letters`

export const comparisons: Comparison[] = [
  {
    title: 'M3U, 100,000 entries',
    contenders: [
      {
        name: 'ours',
        async run(meter) {
          const { live } = await parseM3uPieces(meter.body(pieces()), meter.turns)
          // Our parser returns the channels in groups, the other one a flat list, so the groups
          // are flattened before counting.
          const channels: Playable[] = live.flatMap(({ items }) => items)
          return answer(
            channels.length,
            channels.reduce((sum, { name }) => sum + name.length, 0),
          )
        },
      },
      {
        name: 'iptv-playlist-parser',
        run(meter) {
          // This parser takes only a whole string, so the pieces are joined first, inside aside.
          const text = meter.aside(() => [...pieces()].join(''))
          const { items } = parser.parse(text)
          return answer(
            items.length,
            items.reduce((sum, { name }) => sum + name.length, 0),
          )
        },
      },
    ],
  },
]
