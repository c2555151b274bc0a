export type Exclusive = <T>(step: () => Promise<T>) => Promise<T>

/** A queue of its own: steps given to it run one after another, and one that fails does not hold up the next. */
export function createExclusive(): Exclusive {
  let last: Promise<unknown> = Promise.resolve()
  return step => {
    const next = last.then(step, step)
    last = next
    return next
  }
}
