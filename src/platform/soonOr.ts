/** Waits for something, but no longer than `ms`: what comes later is used when it is there. */
export function soonOr(
  wanted: Promise<unknown>,
  ms: number,
  after: (ms: number, run: () => void) => () => void,
): Promise<void> {
  return new Promise(resolve => {
    const stopWaiting = after(ms, resolve)
    void wanted.then(() => {
      stopWaiting()
      resolve()
    })
  })
}
