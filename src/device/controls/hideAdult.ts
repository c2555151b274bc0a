import { createJsonStore } from '../../platform/stores/jsonStore'
import type { TextPort } from '../../platform/stores/ports'

/** Whether a viewer wants no adult categories at all. One that can't be read counts as off. */
export function createJsonHideAdult(port: TextPort) {
  const { get, set } = createJsonStore(port, stored => stored === true)
  return { get, set }
}
