// Pictures that come through the media proxy are loaded with request headers; every other server must not see them.

import type { ReactNode } from 'react'
import { createContext, useCallback, useContext } from 'react'
import { ServersOffContext } from './failedPicture'

export type ArtworkHeaders = {
  /** The start of every address that needs the headers. */
  prefix: string
  headers: Record<string, string>
}

export type ArtworkSource = { uri: string; headers?: Record<string, string> }

const HeadersContext = createContext<ArtworkHeaders | null>(null)

type Props = { value?: ArtworkHeaders | null; serversOff?: string; children?: ReactNode }

export function ArtworkHeadersProvider({ value, serversOff = '', children }: Props) {
  return (
    <HeadersContext value={value ?? null}>
      <ServersOffContext value={serversOff}>{children}</ServersOffContext>
    </HeadersContext>
  )
}

/** Turns a picture's address into what an image view loads. */
export function useArtworkSource(): (uri: string) => ArtworkSource {
  const artwork = useContext(HeadersContext)
  return useCallback(uri => artworkSource(uri, artwork), [artwork])
}

export function artworkSource(uri: string, artwork: ArtworkHeaders | null): ArtworkSource {
  return artwork && uri.startsWith(artwork.prefix) ? { uri, headers: artwork.headers } : { uri }
}
