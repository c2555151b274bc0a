// The file cache: larger texts, each under a key.

import { nativeModules } from '../native'
import type { KeyedTextPort } from '../stores/ports'

/** A host may lack `append` and `remove`. Its callers then write an empty text, which reads as nothing stored. */
export type NativeFileStore = KeyedTextPort & {
  append?(key: string, text: string): Promise<void>
  remove?(key: string): Promise<void>
}

export function createNativeFileStore(): NativeFileStore {
  const native = nativeModules.FileCacheModule
  if (!native) throw new Error('FileCacheModule is not linked')
  return {
    read: async key => (await native.read(key)) ?? null,
    write: (key, text) => native.write(key, text),
    ...(native.appendKey && { append: (key: string, text: string) => native.appendKey?.(key, text) }),
    ...(native.removeKey && { remove: (key: string) => native.removeKey?.(key) }),
  } as NativeFileStore
}
