import { createContext, useCallback, useContext, useState } from 'react'

/** Names the servers that are off. A television often starts before they do. */
export const ServersOffContext = createContext('')

/** The picture that failed last, and how to note one. It isn't loaded again before a server has gone or come back. */
export function useFailedPicture(): [string | undefined, (address: string | undefined) => void] {
  const serversOff = useContext(ServersOffContext)
  const [failed, setFailed] = useState<{ address: string | undefined; serversOff: string }>()
  const fail = useCallback((address: string | undefined) => setFailed({ address, serversOff }), [serversOff])
  return [failed?.serversOff === serversOff ? failed.address : undefined, fail]
}
