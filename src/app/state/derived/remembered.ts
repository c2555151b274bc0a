import type { AppState } from '../appState'

export type Get<T> = (state: AppState) => T

/** Keeps the value, and its identity, until one of its inputs is another object. */
export function remembered<Value>(inputs: Get<readonly unknown[]>, make: Get<Value>): Get<Value> {
  let last: { inputs: readonly unknown[]; value: Value } | undefined
  return state => {
    const now = inputs(state)
    if (!last?.inputs.every((input, index) => input === now[index])) last = { inputs: now, value: make(state) }
    return last.value
  }
}
