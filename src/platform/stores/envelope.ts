// Files in the cache outlive the version of the app that wrote them, so each says which version its value has.

import { createJsonStore, type ValueStore } from './jsonStore'
import { type KeyedTextPort, textUnder } from './ports'
import { isRecord } from './shapes'

const VERSION = 1

/** Keeps a value in a file as `{version, [name]: value}`. A file of another version reads as nothing stored. */
export function createEnvelopeStore<Value>(
  files: KeyedTextPort,
  key: string,
  name: string,
  decode: (stored: unknown) => Value | null,
): ValueStore<Value | null> {
  return createJsonStore<Value | null>(
    textUnder(key, files),
    stored => (isRecord(stored) && stored.version === VERSION ? decode(stored[name]) : null),
    value => ({ version: VERSION, [name]: value }),
  )
}
