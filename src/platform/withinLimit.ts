/** Gives up what takes longer than `limitMs`, or what `stop` ends. The step has to heed its signal. */
export async function withinLimit<T>(
  limitMs: number,
  step: (signal: AbortSignal) => Promise<T>,
  stop?: AbortSignal,
): Promise<T> {
  const request = new AbortController()
  const abort = () => request.abort()
  const limit = setTimeout(abort, limitMs)
  stop?.addEventListener('abort', abort)
  try {
    return await step(request.signal)
  } finally {
    clearTimeout(limit)
    stop?.removeEventListener('abort', abort)
  }
}
