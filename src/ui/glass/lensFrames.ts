import { useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { LensFrame } from './lensMove'

type Frames = Readonly<Record<string, LensFrame | undefined>>

/** The measured frames of a row's choices, for its lens. `track(key)` is the layout handler of the choice with that key. */
export function useLensFrames() {
  const [frames, setFrames] = useState<Frames>({})
  const [track] = useState(() => {
    const handlers = new Map<string, (event: LayoutChangeEvent) => void>()
    return (key: string) => {
      const known = handlers.get(key)
      if (known) return known
      const handler = ({ nativeEvent }: LayoutChangeEvent) => {
        const { x, y, width, height } = nativeEvent.layout
        setFrames(old => withFrame(old, key, { x, y, width, height }))
      }
      handlers.set(key, handler)
      return handler
    }
  })
  return { frames, track }
}

/** The same object unless the frame really changed: every new one redraws the row. */
export function withFrame(frames: Frames, key: string, frame: LensFrame): Frames {
  const old = frames[key]
  const same = old && old.x === frame.x && old.y === frame.y && old.width === frame.width && old.height === frame.height
  return same ? frames : { ...frames, [key]: frame }
}
