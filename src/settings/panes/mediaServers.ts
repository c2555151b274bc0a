import { deviceWords } from '../../household/deviceWords'
import type { MediaSettings } from '../../household/mediaSettings'
import { MediaServerError, type MediaServerErrorKind } from '../../media/errors'
import type { MediaConnection } from '../../media/records'

export type MediaServersSection = {
  settings: MediaSettings
  /** null while they are not yet known. */
  servers: readonly MediaConnection[] | null
  /** Those whose libraries did not load the last time. */
  unavailable: readonly { name: string; kind: MediaServerErrorKind }[]
  onChange(settings: MediaSettings): void
  onAdd(): void
  /** Rejects with the reason why the server is still there. */
  onDisconnect(connectionId: string): Promise<unknown>
  /** To choose which of a server's libraries are shown. */
  onLibraries?: (server: MediaConnection) => void
  onEditLineup?: () => void
}

export function mediaServersSummary({ settings, servers }: MediaServersSection): string {
  if (!settings.enabled) return 'Off'
  if (!servers) return 'On'
  return servers.map(({ name }) => name).join(' · ') || 'No servers yet'
}

export function unavailableLine({ name, kind }: { name: string; kind: MediaServerErrorKind }): string {
  return kind === 'reconnect' || kind === 'gone'
    ? `${name} needs signing in again. Disconnect it, then add it again.`
    : `${name} can’t be reached right now`
}

export function disconnectFailedLine(error: unknown): string {
  if (error instanceof MediaServerError) return deviceWords.mediaServerMessage(error)
  return (error instanceof Error && error.message) || 'Something went wrong. Try again.'
}
