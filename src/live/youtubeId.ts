/** The video id in an id or a YouTube address. Providers send either, and much else, in the same field. */
export function parseYoutubeId(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  if (isVideoId(text)) return text
  // Read by hand: the address class of the TV's engine knows neither every scheme nor the query.
  const address = /^[a-z][a-z0-9+.-]*:\/\/(?:[^/?#@]*@)?([^/?#:@]+)(?::[0-9]*)?([^?#]*)(?:\?([^#]*))?/i.exec(text)
  if (!address) return undefined
  const [, host = '', path = '', query = ''] = address
  const site = host.toLowerCase().replace(/^www\./, '')
  const [first, second] = path.split('/').filter(segment => segment !== '')
  if (site === SHORT_LINK_HOST) return isVideoId(first) ? first : undefined
  if (!VIDEO_HOSTS.includes(site)) return undefined
  const asked = query
    .split('&')
    .find(part => part.startsWith('v='))
    ?.slice(2)
  if (isVideoId(asked)) return asked
  return (first === 'embed' || first === 'shorts' || first === 'v') && isVideoId(second) ? second : undefined
}

const SHORT_LINK_HOST = 'youtu.be'
const VIDEO_HOSTS = ['youtube.com', 'm.youtube.com', 'youtube-nocookie.com']

function isVideoId(text: string | undefined): text is string {
  return text !== undefined && /^[A-Za-z0-9_-]{11}$/.test(text)
}
