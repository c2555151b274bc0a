// Settings fixed when the app is built.

declare const process: { env: Record<string, string | undefined> }

/** Where the app's own server answers, without a slash at the end. */
export const CONTROL_PLANE_URL = checkedOrigin(process.env.KAVRI_CONTROL_PLANE_URL ?? '')

/** The one origin that pictures of films, series and people come from. */
export const TITLE_ARTWORK_URL = checkedOrigin(process.env.KAVRI_TITLE_ARTWORK_URL ?? CONTROL_PLANE_URL)

/** Where crash reports go. Without an address nothing is sent. */
export const CRASH_REPORT_URL = process.env.KAVRI_CRASH_REPORT_URL ?? ''

/** "store" for the build that viewers install, else a development build. */
export const BUILD_CHANNEL = process.env.KAVRI_BUILD_CHANNEL ?? ''

/** Where a Plex account signs in and lists its servers. */
export const PLEX_ACCOUNT_URL = process.env.KAVRI_PLEX_ACCOUNT_URL ?? 'https://plex.tv'

/** Where a viewer types the code that links a Plex account. */
export const PLEX_LINK_PAGE = process.env.KAVRI_PLEX_LINK_PAGE ?? 'https://plex.tv/link'

/** Where games and their scores come from. Without an address there are none. */
export const SCOREBOARD_URL = process.env.KAVRI_SCOREBOARD_URL ?? 'https://site.api.espn.com'

/** Where the teams' logos lie. */
export const SCOREBOARD_IMAGE_URL = process.env.KAVRI_SCOREBOARD_IMAGE_URL ?? 'https://a.espncdn.com'

// The device secret travels in every request's headers, so plain http may only reach this same machine.
function checkedOrigin(url: string): string {
  if (url === '' || /^https:\/\/[^/]+$/.test(url)) return url
  if (/^http:\/\/(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/.test(url)) return url
  throw new Error('The control plane must be reached over https.')
}
