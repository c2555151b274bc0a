import { createTextStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'

/** The id of the profile that this TV last chose, kept as bare text. */
export function createJsonCurrentProfile(port: TextPort) {
  const { load, set } = createTextStore<string | null>(port, {
    decode: text => (text === '' ? null : text),
    encode: id => id ?? '',
  })
  return { get: load, set: (id: string) => set(id) }
}
