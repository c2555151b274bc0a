import { useEffect, useState } from 'react'
import type { PreviewFrame, PreviewFrames } from '../../live/descriptor'

/** Answers null for a title without stills. */
export type PreviewFramesLoader = (url: string) => Promise<PreviewFrames | null>

const NEAR_MS = 30_000

/** Loads a title's stills the first time the viewer moves through it. */
export function usePreviewFrames(
  loader: PreviewFramesLoader | undefined,
  url: string,
  active: boolean,
): PreviewFrames | null {
  const [held, setHeld] = useState<{ url: string; frames: PreviewFrames | null }>()
  const isHeld = held?.url === url
  useEffect(() => {
    if (!active || !loader || isHeld) return undefined
    let left = false
    loader(url).then(
      frames => !left && setHeld({ url, frames }),
      () => {},
    )
    return () => {
      left = true
    }
  }, [loader, url, active, isHeld])
  return isHeld ? held.frames : null
}

/** Which still to show while another one loads: itself when its picture is there, else one from close by, else none. */
export function shownFrame(wanted: PreviewFrame, loaded: PreviewFrame | null, atMs: number): PreviewFrame | null {
  if (loaded?.uri === wanted.uri) return wanted
  const isNear = loaded && !loaded.sheet && Math.abs(loaded.atMs - atMs) <= NEAR_MS
  return isNear ? loaded : null
}
