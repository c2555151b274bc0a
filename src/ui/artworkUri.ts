/** Artwork that the app draws itself, for the demo source. */
const DEMO_ARTWORK = 'kavri-demo:'

/** An artwork address as providers write it, made loadable, or undefined where nothing could load it. */
export function artworkUri(text?: string | null): string | undefined {
  if (!text) return undefined
  if (text.startsWith(DEMO_ARTWORK)) return text
  let address = text.trim()
  // Several panels lose the first letter of the addresses that they copy.
  if (address.startsWith('ttps://')) address = `h${address}`
  if (address.includes(' ')) address = address.replace(/ /g, '%20')
  return /^https?:\/\/[^\s/?#]/i.test(address) ? address : undefined
}
