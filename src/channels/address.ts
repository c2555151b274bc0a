// My Channels channels are played by an address of their own, which no player opens.

const SCHEME = 'kavri-channel://'

export const channelUrl = (channelId: string) => `${SCHEME}${channelId}`

/** The channel of such an address, or null for any other. */
export const channelIdOf = (url: string) => (url.startsWith(SCHEME) ? url.slice(SCHEME.length) : null)
