// Jellyfin's preview stills: small pictures, many to a sheet.

import type { PreviewFrames } from '../../live/descriptor'
import { positiveOf, recordOf } from '../../platform/read'
import { formQuery } from '../formQuery'
import { addressKeys, type JellyfinServer } from './access'

const WANTED_WIDTH = 320
/** Larger pictures than this many televisions cannot draw. */
const LARGEST_SHEET = 4096

/**
 * Width and height are those of one still in pixels. A sheet holds across times down stills, and
 * count runs over all the sheets together.
 */
type Stills = { width: number; height: number; across: number; down: number; count: number; everyMs: number }

export function trickplay(server: JellyfinServer, itemId: string, trickplay: unknown): PreviewFrames | null {
  // Sizes are grouped by media source. Only the first source is used, and its id goes along in the
  // query so that the sheets come from that same source.
  const [found] = Object.entries(recordOf(trickplay))
  if (!found) return null
  const [sourceId, sizes] = found
  // Starting from null lets an item without a usable size end as null, where reduce would
  // otherwise throw on an empty list.
  const stills = Object.values(recordOf(sizes)).map(stillsOf).reduce(nearer, null)
  if (!stills) return null
  const { width, height, across, down, count, everyMs } = stills
  const query = formQuery({ MediaSourceId: sourceId, ...addressKeys(server) })
  const folder = `${server.baseUrl}/Videos/${encodeURIComponent(itemId)}/Trickplay/${width}`
  return {
    frameAt(ms) {
      // Times before the start show the first still, and times past the end the last. With a still
      // every 10_000 ms and sheets of 10 by 10, 1_234_567 ms gives index 123: sheet 1, cell 23, so
      // column 3 of row 2. At 320 by 180, its corner is at x 960, y 360.
      const index = Math.min(count - 1, Math.max(0, Math.floor(ms / everyMs)))
      const cell = index % (across * down)
      return {
        uri: `${folder}/${Math.floor(index / (across * down))}.jpg?${query}`,
        atMs: index * everyMs,
        width,
        height,
        sheet: {
          x: (cell % across) * width,
          y: Math.floor(cell / across) * height,
          width: across * width,
          height: down * height,
        },
      }
    },
  }
}

function stillsOf(stored: unknown): Stills | null {
  const record = recordOf(stored)
  const width = positiveOf(record.Width)
  const height = positiveOf(record.Height)
  const across = positiveOf(record.TileWidth)
  const down = positiveOf(record.TileHeight)
  const count = positiveOf(record.ThumbnailCount)
  const everyMs = positiveOf(record.Interval)
  // Each number is a divisor, a size or a limit in frameAt, so a record that lacks one is of no
  // use.
  if (!width || !height || !across || !down || !count || !everyMs) return null
  const fits = width * across <= LARGEST_SHEET && height * down <= LARGEST_SHEET
  return fits ? { width, height, across, down, count, everyMs } : null
}

function nearer(best: Stills | null, next: Stills | null): Stills | null {
  // On a tie the earlier one stays: 240 and 400 are both 80 away from 320.
  const distance = ({ width }: Stills) => Math.abs(width - WANTED_WIDTH)
  if (!best || !next) return best ?? next
  return distance(next) < distance(best) ? next : best
}
