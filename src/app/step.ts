import type { Stop } from './ports'
import type { Root } from './root'
import type { AppState } from './state/appState'

/** What the root does when it first shows and whenever a value that it watches changes. */
export type Step = {
  name: string
  /** Values that keep their identity for as long as nothing changed. */
  watch(state: AppState): readonly unknown[]
  /** Answers what cleans up, before the step runs again and when the root goes away. */
  run(root: Root): Stop | undefined
}

export const NOTHING = () => []

export function step(name: string, watch: Step['watch'], run: (root: Root) => unknown): Step {
  return {
    name,
    watch,
    run(root) {
      const stop = run(root)
      return typeof stop === 'function' ? (stop as Stop) : undefined
    },
  }
}
