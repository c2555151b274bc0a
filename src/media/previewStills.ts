import { parseMediaUrl } from '../household/titleUrl'
import type { PreviewFrames } from '../live/descriptor'
import type { MediaClient } from './records'

/** Stills of the title that plays, for whoever seeks in it. The controls and the seek bar ask one after the other. */
export function createPreviewStills(client: Pick<MediaClient, 'previewFrames'>) {
  let last: { key: string; frames: Promise<PreviewFrames | null> } | null = null
  return (key: string): Promise<PreviewFrames | null> => {
    if (last?.key === key) return last.frames
    const title = parseMediaUrl(key)
    const frames = (title && client.previewFrames?.(title.connectionId, title.itemId)) ?? Promise.resolve(null)
    const asked = { key, frames }
    last = asked
    frames.catch(() => {
      if (last === asked) last = null
    })
    return frames
  }
}
