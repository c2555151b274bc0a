import type { Clock } from './ports'

/** Waits for something that is worth waiting for, but not for ever. */
export function soonOr(clock: Pick<Clock, 'after'>, wanted: Promise<unknown>, ms: number): Promise<void> {
  return new Promise(resolve => {
    const stopWaiting = clock.after(ms, resolve)
    const come = () => {
      stopWaiting()
      resolve()
    }
    wanted.then(come, come)
  })
}
