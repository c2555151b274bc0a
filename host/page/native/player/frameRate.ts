/** The frame rate of what the element shows, for streams that don't tell theirs. null until enough frames came. */
export function frameRateOf(video: HTMLVideoElement): () => number | null {
  const steps: number[] = []
  let last: number | undefined
  const look: VideoFrameRequestCallback = (_now, { mediaTime }) => {
    const step = mediaTime - (last ?? mediaTime)
    last = mediaTime
    if (step > 0) steps.push(step)
    if (steps.length < ENOUGH_STEPS) video.requestVideoFrameCallback(look)
  }
  video.requestVideoFrameCallback(look)
  return () => {
    if (steps.length < ENOUGH_STEPS) return null
    // Dropped frames make some steps longer, and rounded times make some uneven: the one in the middle is neither.
    const middle = [...steps].sort((a, b) => a - b)[ENOUGH_STEPS / 2] ?? 0
    return middle > 0 ? Math.round(100 / middle) / 100 : null
  }
}

const ENOUGH_STEPS = 24
