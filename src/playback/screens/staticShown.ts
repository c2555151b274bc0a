import { useEffect, useState } from 'react'

const STALLED_MS = 2000

/** Whether one of My Channels is between pictures. A card says more than static does. */
export function channelStaticActive(of: {
  tuned: boolean
  upNext: boolean
  playing: boolean
  buffering: boolean
}): boolean {
  return of.tuned && !of.upNext && (!of.playing || of.buffering)
}

/** True once the static has been up for longer than a change of channel takes. */
export function useStaticStalled(active: boolean): boolean {
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    if (!active) return undefined
    const timer = setTimeout(() => setLong(true), STALLED_MS)
    return () => {
      clearTimeout(timer)
      setLong(false)
    }
  }, [active])
  return active && isLong
}
