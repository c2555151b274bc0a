import { createJsonStore } from '../platform/stores/jsonStore'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { flagsOf } from '../platform/stores/shapes'

export type MediaSettings = {
  /** Whether this profile uses the household's media libraries. */
  enabled: boolean
}

export type MediaSettingsStore = ReturnType<typeof createJsonMediaSettings>

export function createJsonMediaSettings(port: TextPort) {
  const { get, set } = createJsonStore<MediaSettings>(port, stored => flagsOf({ enabled: true }, stored))
  return { get, set }
}

export function createInMemoryMediaSettings(): MediaSettingsStore {
  return createJsonMediaSettings(createMemoryPort())
}
