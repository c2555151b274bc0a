// Words that several steps share.

import { PLEX_LINK_PAGE } from '../../platform/build'

/** As a viewer types it. */
export const PLEX_LINK_LABEL = PLEX_LINK_PAGE.replace(/^https:\/\//, '')

const PROVIDER_NAMES: Record<string, string> = { plex: 'Plex', jellyfin: 'Jellyfin', emby: 'Emby' }

export function providerName(provider: string): string {
  return Object.hasOwn(PROVIDER_NAMES, provider) ? (PROVIDER_NAMES[provider] ?? provider) : provider
}
