/*
 * Keeps one on/off choice as JSON behind a text port; a missing or unparsable text, or an
 * `enabled` that is no boolean, reads as true, and other stored fields are dropped.
 */
import { createJsonStore } from './jsonStore'
import { createMemoryPort, type TextPort } from './ports'
import { flagsOf } from './shapes'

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
