/** A short video that fills a break. */
export type Commercial = { connectionId: string; id: string; kind: string; title: string; runtimeMs: number }

export type CommercialLibrary = {
  serverId: string
  connectionId: string
  library: { id: string; name: string; kind: 'movie' | 'series' | 'other'; stamp?: string }
  items: Commercial[]
  loadedAt: number
}

export type CommercialInventory = { libraries: CommercialLibrary[] }
