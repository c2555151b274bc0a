import type { MediaCatalog } from './records'

/** What the rows of My Channels say about servers that don't answer; null while all do. */
export function unavailableMediaNotice(
  unavailable: MediaCatalog['unavailable'] | undefined,
  kids: boolean,
): string | null {
  if (!unavailable || unavailable.length === 0) return null
  const namesOf = (servers: typeof unavailable) => servers.map(({ name }) => name).join(', ')
  const signedOut = unavailable.filter(({ kind }) => kind === 'reconnect' || kind === 'gone')
  if (signedOut.length === 0) return `${namesOf(unavailable)} can’t be reached right now.`
  const line = `${namesOf(signedOut)} ${signedOut.length === 1 ? 'needs' : 'need'} signing in again.`
  return kids ? line : `${line} Open Settings → Media servers.`
}
