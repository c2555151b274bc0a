import { CONTROL_PLANE_URL } from '../platform/build'

/** How the addresses of artwork begin that the control plane passes on. It asks whose television wants it. */
export const PROXY_ARTWORK = `${CONTROL_PLANE_URL}/api/media/`

export const isProxyArtwork = (url: string) => url.startsWith(PROXY_ARTWORK)
