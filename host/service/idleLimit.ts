/** Ends what hears nothing for so long. A large file over a slow line may take as long as it needs. */
export function idleLimit(idleMs: number) {
  const stop = new AbortController()
  const silent = () => stop.abort(Object.assign(new Error('ETIMEDOUT: no data arrived'), { code: 'ETIMEDOUT' }))
  let timer = setTimeout(silent, idleMs)
  const heard = () => {
    clearTimeout(timer)
    timer = setTimeout(silent, idleMs)
  }
  return { signal: stop.signal, heard, stop: () => clearTimeout(timer) }
}
