import { useEffect, useState } from 'react'
import { createSlowArtGate } from './slowArtGate'

export const waitForSlowArt = createSlowArtGate({
  now: () => Date.now(),
  after(ms, run) {
    const timer = setTimeout(run, ms)
    return () => clearTimeout(timer)
  },
})

/**
 * The last value that stayed for SLOW_ART_MS. A card passes its picture's address until the picture has loaded, and shows
 * its title while the answer equals that address.
 */
export function useSlowArt(value: string | undefined): string | undefined {
  const [slow, setSlow] = useState<string>()
  useEffect(() => (value === undefined ? undefined : waitForSlowArt(() => setSlow(value))), [value])
  return slow
}
