import { createJsonStore, type ValueStore } from '../../platform/stores/jsonStore'
import { type KeyedTextPort, textUnder } from '../../platform/stores/ports'
import { type Controls, mergeControls, NO_CONTROLS, readControls, sameControls } from './record'

export type ControlsStore = {
  /** What is kept for a source, or nothing when it can't be read. */
  get(lookupId: string): Promise<Controls>
  /** Joins the record with the kept one, and answers both: an edit may come before the kept one could be read. */
  set(lookupId: string, controls: Controls): Promise<Controls>
}

export function createControlsStore(files: KeyedTextPort): ControlsStore {
  const stores = new Map<string, ValueStore<Controls>>()

  function storeOf(lookupId: string): ValueStore<Controls> {
    const known = stores.get(lookupId)
    if (known) return known
    const port = textUnder(`category-controls:${lookupId}`, files)
    const made = createJsonStore(port, stored => readControls(stored) ?? NO_CONTROLS)
    stores.set(lookupId, made)
    return made
  }

  return {
    get: lookupId =>
      storeOf(lookupId)
        .load()
        .catch(() => NO_CONTROLS),
    set: (lookupId, controls) =>
      storeOf(lookupId).change(kept => {
        const both = mergeControls(kept, controls)
        return sameControls(kept, both) ? kept : both
      }),
  }
}
