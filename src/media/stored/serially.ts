import { createExclusive, type Exclusive } from '../../platform/stores/exclusive'

const queues = new WeakMap<object, Exclusive>()

/** Runs what writes the media side of one store one after another: each builds on what the one before has left. */
export function serially<Answer>(store: object, task: () => Promise<Answer>): Promise<Answer> {
  let queue = queues.get(store)
  if (!queue) {
    queue = createExclusive()
    queues.set(store, queue)
  }
  return queue(task)
}
