// The few facts that matching games to channels reads from a name such as "USA: FOX 5 New York HD".

export type ChannelMatchFacts = {
  lower: string
  /** The bare name without its bracketed notes; null when the name holds a time or a further prefix. */
  core: string | null
  /** The network, for a local station of one. */
  station: string | null
}

export const LOCAL_NETWORKS: readonly string[] = ['abc', 'cbs', 'nbc', 'fox', 'cw', 'pbs']
export const NOT_LOCAL_WORDS: readonly string[] = ['sports', 'news', 'business', 'deportes']
const QUALITY_WORDS = new Set(['sd', 'hd', 'fhd', 'uhd', '4k'])

export function channelMatchFacts(name: string): ChannelMatchFacts {
  const bare = bareName(name)
  return {
    lower: name.toLowerCase(),
    core: coreOf(bare),
    station: isLocalName(bare) ? (bare.split(' ')[0] ?? null) : null,
  }
}

/** The name without its country code and quality marks, in lower case. */
export function bareName(name: string): string {
  return name
    .replace(/^[a-z]{2,3}\s*[:|]\s*/i, '')
    .split(/\s+/)
    .filter(word => word !== '' && !QUALITY_WORDS.has(word.toLowerCase()))
    .join(' ')
    .toLowerCase()
}

export function coreOf(bare: string): string | null {
  if (bare.includes(':')) return null
  return (
    bare
      // One that is never closed is taken whole as well, and kept: else each of many would be searched to the end.
      .replace(/\([^)]*(\)?)/g, (found, end) => (end ? ' ' : found))
      .replace(/\s+/g, ' ')
      .trim()
  )
}

export function isLocalName(bare: string): boolean {
  const [network, next] = bare.split(' ')
  return network !== undefined && LOCAL_NETWORKS.includes(network) && !!next && !NOT_LOCAL_WORDS.includes(next)
}
