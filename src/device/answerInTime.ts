/** A router that is still starting swallows what is sent to it, and no answer ever comes. */
export const ANSWER_MS = 15_000

/** Fails a request to the control plane that stays without an answer, so that whoever waits for it can go on. */
export function answerInTime<T>(request: Promise<T>, after: (ms: number, run: () => void) => () => void): Promise<T> {
  return new Promise((resolve, reject) => {
    const stopWaiting = after(ANSWER_MS, () => reject(new Error('No answer.')))
    request.then(resolve, reject).finally(stopWaiting)
  })
}
