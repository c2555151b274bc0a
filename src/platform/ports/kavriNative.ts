/** What a desktop host tells about itself. */
export type KavriNative = {
  about?(): Promise<unknown>
}

/** Empty on the TV, which publishes no such object. */
export function kavriNative(): KavriNative {
  return (globalThis as { kavriNative?: KavriNative }).kavriNative ?? {}
}
